import assert from 'node:assert/strict';
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { afterEach, beforeEach, test } from 'node:test';
import { WebSocketServer } from 'ws';
import { hooks } from '../../src/match/world/hooks';
import { clock, match } from '../../src/match/world/state';
import { MP_WIRE_VERSION } from '../../src/match/world/version';
import { machine, page, type SocketListener } from '../../src/multiplayer/hooks';
import { mpSend } from '../../src/multiplayer/line';
import { lobby, net } from '../../src/multiplayer/net';
import { later, leaveRoom, mpConnect, mpGiveUpToMenu } from '../../src/multiplayer/session/connection';
import { openRelayServer } from '../../tools/relay';
import { emptyWorld } from '../world/fixture';
import { openLine, openMachine, until, wait } from './machine';

/** The messages that the player has seen. */
let told: string[];

beforeEach(() => {
  emptyWorld();
  openMachine();
  leaveRoom();
  told = [];
  Object.assign(match, { isMultiplayer: false, isHost: true, matchState: 'lobby' });
  hooks.showNotification = (text) => told.push(text);
  page.mpSetConnState = (state, detail) => told.push(`${state}: ${detail}`);
  page.returnToMenu = () => told.push('menu');
});
afterEach(leaveRoom);

test('the game keeps trying to reach a relay that is silent or refuses at first', async () => {
  const silent = createServer().listen(0);
  await once(silent, 'listening');
  const { port } = silent.address() as AddressInfo;
  net.activeWsUrl = `ws://127.0.0.1:${port}`;
  mpConnect(() => mpSend({ type: 'CREATE_ROOM', name: 'Anna', codeLength: 6 }));
  mpConnect(() => assert.fail('Only the first call connects.'));
  wait(7999);
  assert.deepEqual(told, ['connecting: Connecting…']);
  wait(1);
  assert.equal(told.at(-1), 'connecting: Connecting… (2)');

  silent.close();
  wait(800);
  await until(() => told.at(-1) === 'connecting: Connecting… (3)');
  const relay = await openRelayServer(port, {});
  wait(800);
  await until(() => lobby.mpRoomCode.length === 6);
  mpConnect(() => told.push('reused'));
  assert.equal(told.at(-1), 'reused');
  await relay.close();
  await until(() => told.at(-1) === 'failed: Lost the connection to the server.');
});

test('the game gives up on a relay that it can’t reach, and tries the online one for longer', () => {
  let opened = 0;
  machine.openSocket = (_, { onClose }) => {
    opened++;
    machine.after(0, () => onClose(1006, ''));
    return openLine(undefined, { isOpen: () => false });
  };
  const attempts = (onFail?: () => void) => {
    opened = 0;
    mpConnect(() => assert.fail('Nobody is there.'), onFail);
    wait(60_000);
    return [opened, told.at(-1)];
  };
  assert.deepEqual(attempts(), [4, 'failed: Could not connect to server.']);
  assert.deepEqual(
    attempts(() => told.push('gone')),
    [1, 'gone'],
  );
  net.isOnlineMode = true;
  const asleep = 'failed: Could not reach the online server. It may be asleep — try again in a minute.';
  assert.deepEqual(attempts(), [13, asleep]);
  assert.ok(told.includes('connecting: Server waking up… 9s (free tier, first connect can take ~60s)'));

  lobby.mpRejoinDeadline = machine.wallClock() + 10_000;
  assert.equal(attempts()[0], 5, 'the last attempt begins just before the time to rejoin is up');
});

test('nonsense from a relay does no harm', async () => {
  const relay = new WebSocketServer({ port: 0 });
  const nonsense = ['{', 'null', '[]', '7', '{"type":5}', '{"type":"constructor"}', '{"type":"PONG","n":{}}'];
  relay.on('connection', (socket) => {
    for (const text of nonsense) socket.send(text);
    for (const bytes of ['', 'DVS', 'DVS1\xff\xff\xff\xff\x7f{}']) socket.send(Buffer.from(bytes, 'latin1'));
    socket.send('{"type":"ROOM_CREATED","code":"K7QF4M"}');
  });
  lobby.mpHostWire = MP_WIRE_VERSION;
  net.activeWsUrl = `ws://127.0.0.1:${(relay.address() as AddressInfo).port}`;
  mpConnect(() => {});
  await until(() => lobby.mpRoomCode === 'K7QF4M');
  relay.close();
});

test('a player whom the relay disconnects reads why', async () => {
  const relay = await openRelayServer(0, { limits: { unjoinedIdleMs: -1 } });
  let status = '';
  page.mpSetLobbyStatus = (text) => {
    status = text;
  };
  net.activeWsUrl = `ws://127.0.0.1:${relay.port}`;
  mpConnect(() => relay.relay.sweepStaleRooms());
  await until(() => told.at(-1) === 'failed: Lost the connection to the server.');
  assert.equal(status, 'Disconnected after being idle. Enter the code again to join.');
  await relay.close();
});

test('a guest whose connection ends returns to the menu, and nothing of the match happens afterwards', () => {
  let relay!: SocketListener;
  machine.openSocket = (_, listener) => {
    relay = listener;
    return openLine();
  };
  const lose = (state: object, code = 1006, reason = '', isMultiplayer = true) => {
    leaveRoom();
    mpConnect(() => {});
    relay.onOpen();
    Object.assign(match, { isMultiplayer, isHost: false, matchState: 'ingame' });
    Object.assign(clock, { gameRunning: true, gameOver: false, gamePaused: false, ...state });
    told = [];
    relay.onClose(code, reason);
    wait(3000);
    return told;
  };
  const closed = 'The host closed the game — returning to the menu';
  assert.deepEqual(lose({}, 1001, 'Server stopped'), [closed, 'menu']);
  assert.deepEqual(lose({ gameRunning: false, gameOver: true }, 1001, 'Server stopped'), [closed, 'menu']);
  assert.deepEqual(lose({ gameRunning: false }, 1001, 'Server stopped', false), ['menu', 'The host left the lobby.']);
  assert.deepEqual(lose({ gameOver: true }), []);
  assert.equal(lose({}).at(-1), 'menu');

  mpGiveUpToMenu('Enough');
  later(1000, () => told.push('late'));
  leaveRoom();
  told = [];
  wait(60_000);
  assert.deepEqual(told, []);
});
