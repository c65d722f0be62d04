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
import { onLobbySettings, sendLobbySettings } from '../../src/multiplayer/session/lobby-settings';
import {
  mpExtractRoomCode,
  mpInviteText,
  mpToggleReady,
  onJoinedRoom,
  onLobbyRoster,
  onLobbyStatus,
  onPlayerJoined,
  onPlayerLeft,
  onRoomCreated,
} from '../../src/multiplayer/session/rooms';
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
  onRoomCreated({ code: 'K7QF4M' });
});

const join = (pid: number, name = 'Commander') => onPlayerJoined({ pid, name });
const leave = (pid: number) => onPlayerLeft({ pid, name: 'Commander' });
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

test('many guests who come and go quickly cause only one update of the lobby, and a guest without a seat none', () => {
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

  join(103);
  leave(103);
  assert.deepEqual([seen, sent.map(({ type }) => type), waiting], [['map'], ['KICK'], []]);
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
  const set = { mapMode: 'islands', mapSize: 'large', startingOil: 500, peaceTime: 15, oilRich: true } as const;
  Object.assign(match, { ...set, currentMapSeed: 0xfedcba98, loadedMapData: map, spawnAssignments: { 0: 3, 1: 5 } });
  sent = [];
  sendLobbySettings();
  const [{ settings }] = takeSent('LOBBY_SETTINGS') as [{ type: string; settings: Record<string, unknown> }];

  emptyWorld();
  Object.assign(match, {
    mapSize: 'normal',
    startingOil: 2500,
    oilRich: false,
    currentMapSeed: 1,
    loadedMapData: null,
  });
  onJoinedRoom({ code: 'K7QF4M', pid: 7, hostName: 'Anna' });
  onLobbySettings({ settings });
  for (const [rule, value] of Object.entries(set)) assert.equal(match[rule as keyof typeof match], value, rule);
  assert.deepEqual([match.currentMapSeed, match.spawnAssignments, ground.MAP_W], [0xfedcba98, { 0: 3, 1: 5 }, 320]);
  assert.deepEqual(lobby.mpLobbyMap, map);
  assert.deepEqual([getSlot('player2')?.name, getSlot('player2')?.mpPid], ['Bernhard', 7]);

  const tiles = bytesToBase64(new Uint8Array(160 * 160).fill(4));
  const nonsense = {
    ...{ mapMode: 'toString', mapSize: 'huge', startingOil: 1e9, peaceTime: '5', mapSeed: Number.NaN, slots: {} },
    ...{ victoryCondition: null, loadedMap: { name: 'Bad', width: 160, height: 160, tileData: tiles } },
  };
  onLobbySettings({ settings: nonsense });
  assert.deepEqual([match.mapMode, match.mapSize, match.startingOil, match.peaceTime], ['islands', 'large', 500, 15]);
  assert.deepEqual([match.currentMapSeed, match.victoryCondition], [0xfedcba98, 'command']);
  assert.equal(lobby.mpLobbyMap, null);
});

test('quick changes in the lobby reach guests together, and don’t overwrite a guest’s own state', () => {
  join(1);
  join(2);
  onLobbyStatus({ pid: 1, ready: true, rtt: 40.4 });
  onLobbyStatus({ pid: 2, ready: 'yes', rtt: 1e9 });
  onLobbyStatus({ pid: 3, ready: true, rtt: 1 });
  sent = [];
  assert.equal(waiting.length, 1);
  waiting[0]();
  const [roster, ...others] = takeSent('LOBBY_ROSTER');
  assert.deepEqual(others, []);
  assert.deepEqual(roster.seats, [
    { pid: 1, ready: true, rtt: 40 },
    { pid: 2, ready: false, rtt: 9999 },
  ]);

  onJoinedRoom({ code: 'K7QF4M', pid: 2 });
  lobby.mpLobbyRoster.set(2, { ready: true, rtt: 30 });
  onLobbyRoster(roster);
  assert.deepEqual(Object.fromEntries(lobby.mpLobbyRoster), {
    1: { ready: true, rtt: 40 },
    2: { ready: true, rtt: 30 },
  });
});

test('the host is told when a guest presses READY', () => {
  match.isHost = false;
  onJoinedRoom({ code: 'K7QF4M', pid: 2 });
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
