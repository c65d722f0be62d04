import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { bytesToBase64 } from '../../src/match/map/base64';
import { hooks } from '../../src/match/world/hooks';
import type { MapRecipe } from '../../src/match/world/records/ground';
import { getSlot } from '../../src/match/world/seats';
import { ground, match } from '../../src/match/world/state';
import { MP_WIRE_VERSION } from '../../src/match/world/version';
import { machine, page } from '../../src/multiplayer/hooks';
import { lobby, net, newLobby } from '../../src/multiplayer/net';
import { mpAssignCoPilot } from '../../src/multiplayer/session/co-pilot';
import { onMpMessage } from '../../src/multiplayer/session/dispatch';
import { sendLobbySettings, sendSpawnUpdate } from '../../src/multiplayer/session/lobby-settings';
import { mpExtractRoomCode, mpInviteText, mpToggleReady } from '../../src/multiplayer/session/rooms';
import { emptyWorld } from '../world/fixture';
import { openLine } from './machine';

/** The messages that were sent to the relay. */
let sent: { type: string; [member: string]: unknown }[];
/** Delayed work that hasn't run yet. */
let waiting: (() => void)[];

beforeEach(() => {
  emptyWorld({ player: { name: 'Anna' }, player2: { type: 'open' }, enemy: { type: 'ai' }, enemy2: { type: 'open' } });
  sent = [];
  waiting = [];
  machine.after = (_, run) => {
    waiting.push(run);
    return { cancel: () => {} };
  };
  net.mpWs = openLine((text) => sent.push(JSON.parse(text as string)));
  Object.assign(lobby, newLobby());
  Object.assign(match, { isHost: true, matchState: 'lobby' });
  hear('ROOM_CREATED', { code: 'K7QF4M' });
});

/** Delivers a message from the relay, with the host as its sender unless `message` names another side. */
const hear = (type: string, message: object) => onMpMessage({ type, fromSide: 'player', ...message });
const join = (pid: number, name = 'Commander') => hear('PLAYER_JOINED', { pid, name });
const leave = (pid: number) => hear('PLAYER_LEFT', { pid, name: 'Commander' });
const seats = () => match.gameSlots.filter((slot) => slot.mpPid !== null).map((slot) => [slot.side, slot.mpPid]);
const takeSent = (type: string) => sent.splice(0).filter((message) => message.type === type);

test('guests with the same name get a seat each, and free their own when they leave', () => {
  join(1);
  join(2);
  assert.deepEqual(seats(), [
    ['player2', 1],
    ['enemy2', 2],
  ]);
  join(3);
  assert.deepEqual(takeSent('KICK'), [{ type: 'KICK', pid: 3, reason: 'The lobby is full.' }]);
  leave(1);
  join(4);
  assert.deepEqual(seats(), [
    ['player2', 4],
    ['enemy2', 2],
  ]);
});

test('many guests who come and go quickly cause only one update of the lobby', () => {
  const seen: string[] = [];
  hooks.showNotification = (text) => seen.push(text);
  page.refreshSpawnMarkers = () => seen.push('map');
  for (let pid = 1; pid <= 100; pid++) {
    join(pid);
    leave(pid);
  }
  join(101);
  join(102);
  assert.ok(!seen.includes('map'));
  assert.equal(waiting.length, 1);
  seen.length = 0;
  waiting.shift()!();
  assert.deepEqual(seen, ['map']);
  assert.equal(takeSent('LOBBY_SETTINGS').length, 1);
});

test('the host hears of a guest who found no seat', () => {
  const told: string[] = [];
  join(1);
  join(2);
  hooks.showNotification = (text) => told.push(text);
  join(3, 'Carl');
  hear('PLAYER_LEFT', { pid: 3, name: 'Carl', kicked: true });
  assert.deepEqual(told, ['Carl joined the lobby', 'Carl was removed from the lobby']);
});

test('a co-pilot keeps the role until he leaves, and plays on the partner’s team', () => {
  const host = getSlot('player')!;
  const first = getSlot('player2')!;
  const second = getSlot('enemy2')!;
  getSlot('enemy')!.team = 1;
  join(1);
  join(2);
  match.mpSharedControl = true;
  mpAssignCoPilot(true);
  assert.deepEqual([first.coOf, second.coOf], ['player', null]);
  assert.deepEqual([host.team, first.team, second.team], [2, 2, 0], 'the first team that is free');

  leave(1);
  assert.deepEqual([first.coOf, second.coOf], [null, null], 'the role waits for the next guest');
  join(3);
  assert.equal(first.coOf, 'player');
  match.mpSharedControl = false;
  mpAssignCoPilot();
  assert.deepEqual([first.coOf, host.team, first.team], [null, 0, 0]);
});

test('a guest uses the host’s settings, but ignores impossible ones', () => {
  const starts = [{ x: 14, y: 150, position: 4, team: 2 }];
  const recipe: MapRecipe = { seed: 7, mapMode: 'islands', oilRich: true, starts };
  const map = { name: 'Two Fords', width: 320, height: 320, tileData: new Uint8Array(320 * 320).fill(1), recipe };
  join(7, 'Bernhard');
  Object.assign(getSlot('enemy')!, { team: 3, colorIdx: 6, personality: 'calm' });
  const set = {
    ...{ mapMode: 'islands', mapSize: 'large', startingOil: 500, peaceTime: 15, victoryCondition: 'base' },
    ...{ oilRich: true, doubleIncome: true, randomSpawns: true, mpAllowCheats: true, mpSharedControl: true },
    ...{ currentMapSeed: 0xfedcba98, spawnAssignments: { 0: 3, 1: 5 } },
  };
  const rules = () => Object.keys(set).map((rule) => [rule, match[rule as keyof typeof match]]);
  const seats = () =>
    match.gameSlots.map(({ type, name, team, colorIdx, personality }) => [type, name, team, colorIdx, personality]);
  const usual = Object.fromEntries(rules());
  const table = seats();
  Object.assign(match, { ...set, loadedMapData: map });
  sent = [];
  sendLobbySettings();
  const [{ settings }] = takeSent('LOBBY_SETTINGS') as [{ type: string; settings: Record<string, unknown> }];
  match.spawnAssignments = { 0: 6 };
  sendSpawnUpdate();
  const [update] = takeSent('SPAWN_UPDATE');

  emptyWorld();
  Object.assign(match, { ...usual, loadedMapData: null });
  hear('JOINED_ROOM', { code: 'K7QF4M', pid: 7, hostName: 'Anna' });
  hear('LOBBY_SETTINGS', { settings });
  assert.deepEqual([rules(), seats(), ground.MAP_W], [Object.entries(set), table, 320]);
  assert.deepEqual([lobby.mpLobbyMap, getSlot('player2')!.mpPid], [map, 7]);
  hear('SPAWN_UPDATE', update);
  assert.deepEqual(match.spawnAssignments, { 0: 6 });

  const tiles = bytesToBase64(new Uint8Array(160 * 160).fill(4));
  const nonsense = {
    ...{ mapMode: 'toString', mapSize: 'huge', startingOil: 1e9, peaceTime: '5', mapSeed: Number.NaN, slots: {} },
    ...{ victoryCondition: null, loadedMap: { name: 'Bad', width: 160, height: 160, tileData: tiles } },
  };
  hear('LOBBY_SETTINGS', { settings: nonsense });
  assert.deepEqual([match.mapMode, match.mapSize, match.startingOil, match.peaceTime], ['islands', 'large', 500, 15]);
  assert.deepEqual([match.currentMapSeed, match.victoryCondition], [0xfedcba98, 'base']);
  assert.equal(lobby.mpLobbyMap, null);
});

test('quick changes in the lobby reach guests together, and don’t overwrite a guest’s own state', () => {
  join(1);
  join(2);
  hear('LOBBY_STATUS', { pid: 1, ready: true, rtt: 40.4 });
  hear('LOBBY_STATUS', { pid: 2, ready: 'yes', rtt: 1e9 });
  hear('LOBBY_STATUS', { pid: 3, ready: true, rtt: 1 });
  sent = [];
  assert.equal(waiting.length, 1);
  waiting[0]();
  const [roster, ...others] = takeSent('LOBBY_ROSTER');
  assert.deepEqual(others, []);
  assert.deepEqual(roster.seats, [
    { pid: 1, ready: true, rtt: 40 },
    { pid: 2, ready: false, rtt: 9999 },
  ]);

  hear('JOINED_ROOM', { code: 'K7QF4M', pid: 2 });
  lobby.mpLobbyRoster.set(2, { ready: true, rtt: 30 });
  hear('LOBBY_ROSTER', roster);
  assert.deepEqual(Object.fromEntries(lobby.mpLobbyRoster), {
    1: { ready: true, rtt: 40 },
    2: { ready: true, rtt: 30 },
  });
});

test('the host is told when a guest presses READY', () => {
  match.isHost = false;
  hear('JOINED_ROOM', { code: 'K7QF4M', pid: 2 });
  lobby.mpHostWire = MP_WIRE_VERSION;
  mpToggleReady();
  mpToggleReady();
  const told = takeSent('LOBBY_STATUS').map(({ ready }) => ready);
  assert.deepEqual(told, [true, false]);
});

test('a room’s code is found in whatever text a friend has sent', () => {
  const cases: [text: string, code: string][] = [
    [mpInviteText(), 'K7QF4M'],
    ['Room code: ab2c', 'AB2C'],
    [' k7q-f4m ', 'K7QF4M'],
    ['room code ABCDEFG', 'ROOMCO'],
    ['', ''],
  ];
  for (const [text, code] of cases) assert.equal(mpExtractRoomCode(text), code, text);
});
