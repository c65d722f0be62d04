import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { carryOut } from '../../src/match/order';
import { stepHeadlessMatch } from '../../src/match/step';
import type { Entity } from '../../src/match/world/entity';
import { type Fields, give } from '../../src/match/world/fields';
import { hooks } from '../../src/match/world/hooks';
import type { SeatKey } from '../../src/match/world/match-setup';
import { getSlot } from '../../src/match/world/seats';
import { clock, field, match } from '../../src/match/world/state';
import { page } from '../../src/multiplayer/hooks';
import { mpSeatGroups } from '../../src/multiplayer/host/seat-groups';
import { net, shared } from '../../src/multiplayer/net';
import { onMpMessage } from '../../src/multiplayer/session/dispatch';
import { resetConnection } from '../../src/multiplayer/session/match-reset';
import { startMultiplayerTimers } from '../../src/multiplayer/timers';
import { make, openMeadow, orderTo, trialsFor } from '../every-order';
import { openLine, openMachine, wait } from './machine';

/** What the host has sent to its guests, and told its own player. */
let sent: { [member: string]: unknown }[];
let told: string[];

/** This machine hosts a match of three players. */
beforeEach(() => {
  openMeadow();
  openMachine();
  startMultiplayerTimers();
  sent = [];
  told = [];
  net.mpWs = openLine((message) => typeof message === 'string' && sent.push(JSON.parse(message)));
  hooks.showNotification = (text) => told.push(text);
  page.applyPause = (paused) => {
    clock.gamePaused = paused;
  };
  Object.assign(match, { isMultiplayer: true, isHost: true, localSide: 'player', matchState: 'ingame' });
});

const lose = (side: SeatKey) => onMpMessage({ type: 'PLAYER_DISCONNECTED', side, name: 'Bea' });
const regain = (side: SeatKey) => onMpMessage({ type: 'PLAYER_RECONNECTED', side, name: 'Bea' });
const seatNews = () => sent.filter(({ type }) => type === 'SEAT_AI').map(({ side, ai }) => [side, ai]);

function play(seconds: number): void {
  for (let step = 0; step < seconds * 60; step++) stepHeadlessMatch();
}

/** `player2` loses the Command Center, then the connection, and stays away. */
function leaveAfterDefeat(): void {
  field.entities.find(({ type, side }) => type === 'COMMAND_CENTER' && side === 'player2')!.dead = true;
  clock.gameTime += 10;
  play(1);
  lose('player2');
  clock.gameTime += 30;
  wait(1000);
}

test('a disconnected player’s side stops, and he finds it as he left it', () => {
  const trials = trialsFor('player2');
  // The airfield launches nothing without power.
  for (let i = 0; i < 3; i++) make('POWER_PLANT', 'player2');
  const order = (action: 'MOVE' | 'MISSILE' | 'TACTICAL' | 'CARRIER_LAUNCH', fields: Fields = {}): Entity => {
    const trial = trials[action];
    const one = make(trial[0], 'player2');
    trial[5]?.(one);
    give(one, fields);
    carryOut(orderTo(one, action, trial), 'player2');
    return one;
  };
  const tank = order('MOVE');
  const silo = order('MISSILE');
  const launcher = order('TACTICAL', { ammo: 3 });
  carryOut(orderTo(launcher, 'TACTICAL', trials.TACTICAL), 'player2');
  const airfield = order('CARRIER_LAUNCH', { airOp: { x: 1500, y: 1400 } });
  assert.deepEqual([field.missiles.length, launcher.strikeQueue.length], [1, 1]);

  const jet = field.entities.find(({ homeBaseId }) => homeBaseId === airfield.id)!;

  const { x, y } = tank;
  lose('player2');
  play(10);
  assert.deepEqual([field.missiles.length, jet.flight!.deckPhase], [0, 'parked']);
  assert.ok(Math.hypot(tank.x - x, tank.y - y) < 20);
  regain('player2');
  assert.deepEqual([silo.ammo, launcher.ammo], [1, 2]);
  play(10);
  assert.notEqual(jet.flight!.deckPhase, 'parked', 'no jet flies out for the Air Operation any more');
});

test('a computer plays for a disconnected player after 30 s of match time and stops when the player is back', () => {
  const tank = make('TANK', 'player2');
  lose('player2');
  wait(60_000);
  assert.deepEqual(seatNews(), [], 'time counts only while the match runs');
  clock.gameTime += 30;
  wait(1000);
  assert.deepEqual(seatNews(), [['player2', true]]);
  const before = field.entities.length;
  play(20);
  assert.ok(field.entities.length > before);

  // The computer opponent gives such orders when it attacks.
  carryOut({ action: 'MOVE', unitIds: [tank.id], wx: 4000, wy: 4000 }, 'player2');
  play(1);
  assert.equal(tank.state, 'moving');
  regain('player2');
  assert.equal(tank.state, 'idle');
  assert.deepEqual(seatNews().at(-1), ['player2', false]);
  assert.equal(told.at(-1), 'Player is back in command');
  play(1);
  assert.equal(getSlot('player2')!.aiTakeover, false);
});

test('a computer also plays for a missing player who has lost the Command Center, while a teammate stands', () => {
  for (const side of ['player', 'player2'] as const) getSlot(side)!.team = 1;
  for (const type of ['POWER_PLANT', 'BARRACKS'] as const) make(type, 'player2');
  leaveAfterDefeat();
  const before = field.entities.length;
  play(30);
  assert.ok(field.entities.length > before);
});

test('a friend whose side a computer has taken over gets a picture again in the next match', () => {
  lose('player2');
  clock.gameTime += 30;
  wait(1000);
  resetConnection();
  assert.ok(mpSeatGroups().some(({ sides }) => sides.includes('player2')));
});

test('no computer takes over a side of a match that the host has left', () => {
  lose('player2');
  Object.assign(match, { isMultiplayer: false });
  clock.gameRunning = false;
  clock.gameTime += 30;
  told = [];
  wait(1000);
  assert.deepEqual(told, []);
});

test('no computer takes over a side that has nothing left', () => {
  for (const entity of field.entities) if (entity.side === 'player2') entity.dead = true;
  lose('player2');
  clock.gameTime += 30;
  wait(1000);
  assert.deepEqual([seatNews(), shared.mpDisconnectGrace.size], [[], 0]);
});

test('no computer takes over for a player who leaves after losing the match', () => {
  make('BARRACKS', 'player2');
  leaveAfterDefeat();
  assert.deepEqual([seatNews(), clock.gameOver], [[], false]);
  assert.ok(!mpSeatGroups().some(({ sides }) => sides.includes('player2')), 'nobody reads that seat’s snapshots');
});

test('a co-pilot who is disconnected stops neither the match nor the partner’s units', () => {
  match.mpSharedControl = true;
  getSlot('player2')!.coOf = 'player';
  const tank = make('TANK', 'player');
  Object.assign(tank, { state: 'moving' });
  clock.gamePaused = true;
  shared.mpPauseOwner = 'player2';
  lose('player2');
  assert.deepEqual([clock.gamePaused, tank.state, shared.mpDisconnectGrace.size], [false, 'moving', 0]);
  assert.deepEqual(sent.at(-1), { type: 'PAUSE_SYNC', paused: false });
});

test('a host that reconnects learns who came back or left meanwhile', () => {
  lose('player2');
  told = [];
  const live = ['player2', 'nobody', ...Array(20).fill('enemy')];
  onMpMessage({ type: 'REJOINED_ROOM', side: 'player', live });
  assert.deepEqual(told, ['Reconnected', 'Player reconnected']);
  onMpMessage({ type: 'REJOINED_ROOM', side: 'player', live: ['player2'] });
  onMpMessage({ type: 'REJOINED_ROOM', side: 'player', live: ['player2'] });
  assert.deepEqual([...shared.mpDisconnectGrace.keys()], ['enemy']);

  clock.gameTime += 30;
  wait(1000);
  sent = [];
  onMpMessage({ type: 'REJOINED_ROOM', side: 'player', live: ['player2'] });
  assert.deepEqual(seatNews(), [['enemy', true]], 'guests hear again that a computer plays for the third player');
});
