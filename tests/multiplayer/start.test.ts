import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { bytesToBase64 } from '../../src/match/map/base64';
import { hooks } from '../../src/match/world/hooks';
import { SLOT_SIDES } from '../../src/match/world/match-setup';
import { getSlot, type Slot } from '../../src/match/world/seats';
import { clock, match } from '../../src/match/world/state';
import { MP_WIRE_VERSION } from '../../src/match/world/version';
import { page } from '../../src/multiplayer/hooks';
import type { LobbySettings } from '../../src/multiplayer/messages';
import { lobby, net, starting } from '../../src/multiplayer/net';
import { leaveRoom } from '../../src/multiplayer/session/connection';
import { onMpMessage } from '../../src/multiplayer/session/dispatch';
import { lobbySettings } from '../../src/multiplayer/session/lobby-settings';
import { onSnapshot } from '../../src/multiplayer/session/match-messages';
import { mpCoopStatusText } from '../../src/multiplayer/session/staged-start';
import { sendStartGame } from '../../src/multiplayer/session/start-handshake';
import { emptyWorld } from '../world/fixture';
import { openLine, openMachine, wait } from './machine';

type Sent = { type: string; action?: string; [member: string]: unknown };
let sent: Sent[];
/** What the player has read. */
let told: string[];
/** Ends the loading of the match; null before a match loads. */
let endLoading: (() => void) | null;

function openLobby(seats: { [side: string]: Partial<Slot> }): void {
  emptyWorld(seats);
  openMachine();
  leaveRoom();
  sent = [];
  told = [];
  endLoading = null;
  hooks.showNotification = (text) => told.push(text);
  Object.assign(page, {
    getLobbyName: () => 'Clara',
    updateLoading: (_: number, text: string) => told.push(text),
    loadMatch: () => new Promise<void>((resolve) => (endLoading = resolve)),
    enterMatch: () => {
      clock.gameRunning = true;
    },
  });
  net.mpWs = openLine((said) => sent.push(typeof said === 'string' ? JSON.parse(said) : { type: 'frame' }));
  lobby.mpRoomCode = 'K7QF4M';
  Object.assign(match, { isMultiplayer: false, isHost: true, matchState: 'lobby', loadedMapData: null });
}

const guest = (name: string, seat: Partial<Slot> = {}): Partial<Slot> => {
  return { type: 'human', name, mpPid: name.length, mpWire: MP_WIRE_VERSION, ...seat };
};
const sentOf = (type: string) => sent.filter((message) => message.type === type || message.action === type);

async function load(): Promise<void> {
  wait(1200);
  endLoading!();
  await settled();
}

beforeEach(() => openLobby({ player2: guest('Bernhard'), player3: { type: 'open', team: 4 } }));

test('a match that fails to start leaves the lobby as it was', () => {
  match.spawnAssignments = { 0: 3 };
  const before = structuredClone([match.gameSlots, match.spawnAssignments]);
  const long = 'x'.repeat(300);
  const ends: [end: () => void, reason: string][] = [
    [() => onMpMessage({ type: 'START_REFUSED' }), 'The match could not start.'],
    [() => onMpMessage({ type: 'START_REFUSED', reason: long }), long.slice(0, 100)],
    [() => wait(8000), 'The server did not start the match — try again.'],
  ];
  for (const [end, reason] of ends) {
    sendStartGame();
    sendStartGame();
    const starts = sentOf('START_GAME').map(({ settings }) => settings as LobbySettings);
    assert.equal(starts.length, 1);
    const { slots, spawnAssignments } = starts[0];
    assert.deepEqual([slots[4].type, slots[4].team, Object.keys(spawnAssignments)], ['closed', 0, ['0', '1', '2']]);
    end();
    assert.deepEqual([match.gameSlots, match.spawnAssignments], before, reason);
    assert.equal(told.at(-1), reason);
    assert.equal(sentOf('LOBBY_SETTINGS').length, 1);
    sent = [];
  }
  onMpMessage({ type: 'START_REFUSED' });
  assert.equal(told.length, ends.length, 'a refusal is ignored while no match is starting');
  sendStartGame();
  onMpMessage({ type: 'PLAYER_LEFT', pid: 8, name: 'Bernhard', remaining: 1 });
  assert.equal(told.at(-1), 'Bernhard left — nobody to start the match with.');
});

test('a match needs two teams, and a seat for the host', () => {
  const alone = 'Need at least 2 teams: add an AI or change a team';
  const seats: [table: { [side: string]: Partial<Slot> }, refusal: string | undefined][] = [
    [{ player: { team: 1 }, player2: guest('Bernhard', { team: 1 }), enemy: { type: 'open' } }, alone],
    [{ player: { type: 'open' }, player2: guest('Bernhard') }, 'Your own slot is closed'],
    [{ player2: guest('Bernhard', { coOf: 'player' }), enemy: { type: 'closed' } }, alone],
    [{ player2: guest('Bernhard', { coOf: 'player' }) }, undefined],
  ];
  for (const [table, refusal] of seats) {
    openLobby(table);
    match.mpSharedControl = true;
    sendStartGame();
    assert.deepEqual([told[0], match.matchState], [refusal, refusal ? 'lobby' : 'starting']);
  }
});

test('a guest plays by the host’s settings, and a co-pilot commands the partner’s side', () => {
  const map = { name: 'Two Fords', width: 160, height: 160, tileData: bytesToBase64(new Uint8Array(160 * 160)) };
  Object.assign(match, { mpSharedControl: true, startingOil: 500 });
  Object.assign(getSlot('player2')!, { coOf: 'player' });
  Object.assign(getSlot('player3')!, guest('Dora <3'));
  const settings = { ...lobbySettings(), loadedMap: map };
  const start = { type: 'GAME_START', side: 'player2', isHost: false, settings, seated: ['player', 'player2'] };

  openLobby({});
  Object.assign(match, { isHost: false, startingOil: 2500 });
  onMpMessage(start);
  const { mpNetSide, localSide, startingOil, loadedMapData } = match;
  assert.deepEqual([mpNetSide, localSide, startingOil], ['player2', 'player', 500]);
  assert.deepEqual([loadedMapData?.name, loadedMapData?.fromHost], ['Two Fords', true]);
  assert.deepEqual([getSlot('player2')?.name, getSlot('player3')?.name], ['Clara', 'Dora 3']);
  onMpMessage({ ...start, side: 'enemy' });
  assert.equal(match.mpNetSide, 'player2', 'a second start of the match must be ignored');

  openLobby({});
  onMpMessage({ ...start, settings: null });
  assert.equal(match.mpSharedControl, false);
});

test('a guest who leaves right after START GAME is noted as missing, whichever list of players the relay sends', () => {
  Object.assign(getSlot('player3')!, guest('Dora'));
  const settings = lobbySettings();
  for (const word of [{ seated: ['player', 'player2'] }, { playerNames: ['Anna', 'Bernhard'] }]) {
    match.matchState = 'lobby';
    sendStartGame();
    onMpMessage({ type: 'PLAYER_LEFT', pid: 4, name: 'Dora', remaining: 2 });
    onMpMessage({ type: 'GAME_START', side: 'player', isHost: true, settings, ...word });
    assert.deepEqual([...starting.mpLoadDrops], [['player3', 'Dora']]);
  }
});

test('a host waits for guests who are still loading, but only for about a minute', async () => {
  const names = ['Anna', 'Bea', 'Cem', 'Dora', 'Emil', 'Finn', 'Gül', 'Hans'];
  openLobby(Object.fromEntries(SLOT_SIDES.map((side, i) => [side, guest(names[i])])));
  const seated = SLOT_SIDES.slice(0, 7);
  const [, ...others] = seated;
  const loaded = (fromSide: unknown, action = 'MATCH_LOADED') => onMpMessage({ type: 'CMD', action, fromSide });
  sendStartGame();
  onMpMessage({ type: 'GAME_START', side: 'player', isHost: true, settings: lobbySettings(), seated });
  // A guest whose page was reloaded sends this request instead of MATCH_LOADED.
  loaded(others[0], 'RESYNC_REQUEST');
  await load();
  for (const side of others.slice(1, 4)) loaded(side);
  const slow = others.slice(4).map((side) => getSlot(side)!.name);
  assert.equal(told.at(-1), `Waiting for players… 4 of 6 loaded (${slow.join(', ')})`);
  wait(60_000);
  assert.equal(clock.gameRunning, false);
  wait(250);
  assert.equal(clock.gameRunning, true);
  const lost = 'Hans disconnected — holding their 0 units/buildings for 30s';
  assert.deepEqual(told.slice(-2), ['Co-op: 8 players!', lost]);
  clock.gamePaused = true;
  wait(250);
  assert.ok(sentOf('frame').length > 0, 'guests can begin even if the host pauses at once');
});

test('a guest repeats that it has loaded until the world comes, and then asks for missing parts', async () => {
  const delta = { entities: [], keep: [] };
  const whole = { ...delta, tileMap: Array(160 * 160).fill(0), reset: true };
  for (const [snapshot, requests] of [[whole, 0] as const, [delta, 1] as const]) {
    openLobby({ player2: guest('Bernhard') });
    match.isHost = false;
    onMpMessage({ type: 'GAME_START', side: 'player2', settings: lobbySettings() });
    await load();
    wait(5000);
    assert.equal(sentOf('MATCH_LOADED').length, 3);
    onSnapshot(snapshot);
    assert.deepEqual([clock.gameRunning, sentOf('RESYNC_REQUEST').length], [true, requests]);
  }
});

test('a match doesn’t start for a player who leaves while it loads', async () => {
  const begin = () => onMpMessage({ type: 'GAME_START', side: 'player', isHost: true, settings: lobbySettings() });
  begin();
  leaveRoom();
  wait(5000);
  assert.equal(endLoading, null);

  match.matchState = 'lobby';
  begin();
  await load();
  leaveRoom();
  wait(200_000);
  assert.equal(clock.gameRunning, false);
});

test('the top bar says who plays with or against whom', () => {
  const teams: [teams: number[], text: string][] = [
    [[1, 1], 'CO-OP: Bernhard'],
    [[0, 0], 'VS: Bernhard'],
    [[1, 1, 1], 'CO-OP: 3 PLAYERS'],
    [[1, 2, 3, 4], 'FFA: 4 PLAYERS'],
    [[1, 1, 2, 2], 'TEAMS: 4 PLAYERS'],
  ];
  lobby.mpOpponentName = 'Bernhard';
  for (const [numbers, text] of teams) {
    for (const [i, slot] of match.gameSlots.entries()) {
      Object.assign(slot, { type: i < numbers.length ? 'human' : 'closed', team: numbers[i] ?? 0 });
    }
    assert.equal(mpCoopStatusText(), text);
  }
});
