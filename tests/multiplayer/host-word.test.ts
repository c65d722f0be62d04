import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeUnit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { getSlot } from '../../src/match/world/seats';
import { clock, match, sides } from '../../src/match/world/state';
import { mpGameClockNote, mpGameClockSlew } from '../../src/multiplayer/guest/clocks';
import { page } from '../../src/multiplayer/hooks';
import { shared } from '../../src/multiplayer/net';
import { onMpMessage } from '../../src/multiplayer/session/dispatch';
import type { RelayMessage } from '../../src/relay/protocol';
import { emptyWorld } from '../world/fixture';
import { openMachine } from './machine';

/** The messages and results that the player has been shown. */
let told: unknown[];

/** This machine is the guest `player2`, on a team with `enemy`. */
beforeEach(() => {
  emptyWorld({ player2: { type: 'human', team: 2 }, enemy: { team: 2 }, player3: { type: 'human', name: 'Cem' } });
  openMachine();
  told = [];
  hooks.showNotification = (text) => told.push(text);
  hooks.aiChatShow = undefined;
  hooks.showEndScreen = (isWon) => told.push(isWon);
  page.applyPause = (paused, label) => {
    clock.gamePaused = paused;
    told.push(label);
  };
  page.setPauseByLabel = (label) => told.push(`still ${label}`);
  Object.assign(match, { isMultiplayer: true, isHost: false, localSide: 'player2', mpNetSide: 'player2' });
  clock.gameRunning = true;
});

const hear = (message: RelayMessage) => {
  told = [];
  onMpMessage({ fromSide: 'player', ...message });
  return told;
};

test('a guest reads who has paused the match', () => {
  const pause = (paused: unknown, bySide?: unknown, by?: unknown) => hear({ type: 'PAUSE_SYNC', paused, bySide, by });
  const cases: [told: unknown[], expected: unknown[]][] = [
    [pause(true, 'player3', '<b>Cem</b>, who has a long name'), ['Paused by bCem/b, who has a lo']],
    [pause(true, 'player2', 'Bea'), ['still Paused by you']],
    [pause(true, { toString: 1 }, 'Bea'), ['still ']],
    [pause(false, 'player3', 'Cem'), ['']],
    [pause('yes'), []],
  ];
  for (const [told, expected] of cases) assert.deepEqual(told, expected);
  assert.equal(shared.mpPauseOwner, null);
});

test('a guest reads in the result whether his team has won', () => {
  const cases: [winTeam: unknown, isWon: boolean][] = [
    ['t2', true],
    ['splayer', false],
    [null, false],
    [undefined, false],
  ];
  for (const [winTeam, isWon] of cases) {
    clock.gameOver = false;
    assert.deepEqual(hear({ type: 'GAME_OVER', winTeam }), [isWon]);
    assert.deepEqual(hear({ type: 'GAME_OVER', winTeam }), [], 'the result is shown once');
  }
});

test('a guest reads what computers say to everybody or to his team, but not what enemies say to their own team', () => {
  hooks.aiChatShow = (_, text) => told.push(text);
  const cases: [side: string, team: true | undefined, isHeard: boolean][] = [
    ['enemy', true, true],
    ['player3', true, false],
    ['player3', undefined, true],
  ];
  for (const [side, team, isHeard] of cases) {
    assert.deepEqual(hear({ type: 'AI_CHAT', side, text: 'attack', team }), isHeard ? ['attack'] : []);
  }
});

test('a guest’s result shows the same duration as the host’s', () => {
  clock.gameTime = 58.9;
  mpGameClockNote(59.1);
  for (let i = 0; i < 9; i++) clock.gameTime += 0.016 + mpGameClockSlew(0.016);
  hear({ type: 'GAME_OVER', winTeam: 't2' });
  assert.equal(clock.gameTime, 59.1);
});

test('the statistics in the result are always numbers, whatever the host sends', () => {
  sides.gameStats.shared.mouseClicks = 7;
  const history = [...Array(600).fill({ t: 30, units: 4, extra: 1 }), null, { t: '<img>' }];
  const gameStats = {
    shared: { mouseClicks: 99 },
    enemy: { unitsKilled: 5, unitsLost: '<b>', extra: 1, history },
    x: {},
  };
  hear({ type: 'GAME_OVER', gameStats, slotOil: { enemy: 300, player: 'x' } });
  const { shared: own, enemy, player } = sides.gameStats;
  assert.deepEqual([own.mouseClicks, enemy.unitsKilled, enemy.unitsLost, player.unitsKilled], [7, 5, 0, 0]);
  assert.deepEqual([enemy.history.length, enemy.history[0].units, enemy.history.at(-1)!.t], [511, 4, 0]);
  assert.ok(!('extra' in enemy) && !('x' in sides.gameStats));
  assert.deepEqual([sides.slotOil.enemy, sides.slotOil.player], [300, 0]);
});

test('a guest is told once when a computer takes over a player’s seat, and when the player is back', () => {
  const seat = (side: unknown, ai: unknown) => hear({ type: 'SEAT_AI', side, ai });
  assert.deepEqual(seat('player3', true), ['AI has taken over for Cem']);
  for (const side of ['player3', 'enemy', 'neutral', null]) assert.deepEqual(seat(side, true), []);
  assert.deepEqual(seat('player3', 'x'), ['Cem is back in command']);
  assert.equal(getSlot('enemy')!.aiTakeover, false);

  seat('player3', true);
  hear({ type: 'REJOINED_ROOM' });
  assert.equal(getSlot('player3')!.aiTakeover, false, 'Cem may be back by now; if not, the host says so again');
  assert.deepEqual([seat('player3', true), getSlot('player3')!.aiTakeover], [[], true], 'this is no news');
});

test('a player who gets his seat back from a computer is told, and his units no longer hold their position', () => {
  const tank = makeUnit('TANK', 900, 900, 'player2');
  tank.order.holdPos = { x: 900, y: 900 };
  assert.deepEqual(hear({ type: 'SEAT_AI', side: 'player2', ai: false }), ['You are back in command']);
  assert.equal(tank.order.holdPos, null);
});
