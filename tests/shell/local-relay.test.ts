import assert from 'node:assert/strict';
import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import { syncBuiltinESMExports } from 'node:module';
import type { AddressInfo } from 'node:net';
import os from 'node:os';
import { after, afterEach, before, mock, test } from 'node:test';
import { WebSocket } from 'ws';
import type { ServerStatus } from '../../src/page/desktop';
import { isFromThisMachine } from '../../src/shell/discovery';
import { isAllowedRelayOrigin } from '../../src/shell/guards';
import { getLocalIPs } from '../../src/shell/lan-address';
import {
  connectedSockets,
  getServerStatus,
  onServerStatus,
  ports,
  startServer,
  stopServer,
} from '../../src/shell/local-relay';
import { stopRelayBeforeQuit } from '../../src/shell/quit';
import { PATIENCE_MS } from './game-process';

const pushed: ServerStatus[] = [];

before(async () => {
  mock.method(console, 'log', () => {});
  onServerStatus((status) => pushed.push(status));
  Object.assign(ports, { ws: await freePort(), http: await freePort() });
});
afterEach(() => {
  stopServer();
  pushed.length = 0;
});
after(() => mock.restoreAll());

test('a host opens a room on the local relay, guests can find the relay, and quitting the game stops it', async () => {
  await Promise.all([startServer(), startServer()]);
  assert.deepEqual([pushed.length, pushed[0].running, pushed[0].bindError], [1, true, null]);

  const host = await connect();
  host.send(JSON.stringify({ type: 'CREATE_ROOM', name: 'Ann', codeLength: 6 }));
  await once(host, 'message');
  const [room] = getServerStatus().rooms;
  assert.deepEqual([room.players, room.started], [['Ann'], false]);
  assert.deepEqual(pushed.at(-1)!.rooms, [room]);

  const found = await ask('/api/discover', { origin: 'file://' });
  assert.equal(found.headers.get('access-control-allow-origin'), 'file://');
  const { type, wsPort, activeRooms } = (await found.json()) as Record<string, unknown>;
  assert.deepEqual([type, wsPort, activeRooms], ['DROVANE_SERVER', ports.ws, 1]);
  assert.equal((await ask('/api/discover?x')).status, 404);

  const own = (await (await ask('/api/stats')).json()) as ServerStatus;
  assert.deepEqual([own.rooms[0].code, own.log.length > 0], [room.code, true]);
  const foreign = (await (await ask('/api/stats', { origin: 'https://example.com' })).json()) as ServerStatus;
  assert.deepEqual([foreign.rooms[0].code, foreign.rooms[0].players, foreign.log], ['Room 1', ['Player 1'], []]);

  const sockets = connectedSockets();
  void stopRelayBeforeQuit();
  const [code, reason] = await once(host, 'close', { signal: AbortSignal.timeout(PATIENCE_MS) });
  assert.deepEqual([code, String(reason)], [1001, 'Server stopped']);
  assert.deepEqual([pushed.at(-1)!.running, pushed.at(-1)!.rooms], [false, []]);
  assert.deepEqual([sockets.length, connectedSockets().length], [1, 0]);
});

test('the player learns that a port is taken, and the relay starts once it is free', async () => {
  const other = createServer().listen(ports.ws);
  await once(other, 'listening');
  await startServer();
  const { running, bindError } = getServerStatus();
  const why = `Port ${ports.ws} is already in use — close whatever is using it and try again.`;
  assert.deepEqual([running, bindError], [false, why]);
  await assert.rejects(ask('/api/discover'));
  void startServer();
  stopServer();
  other.close();
  await once(other, 'close');
  await startServer();
  assert.equal(getServerStatus().running, true);
});

test('stopping the relay while it starts cancels that start, but not the next one', async () => {
  const start = startServer();
  stopServer();
  await start;
  assert.equal(getServerStatus().running, false);
  await assert.rejects(connect());
  void startServer();
  stopServer();
  await startServer();
  assert.equal(getServerStatus().running, true);
});

test('other web pages can’t connect to the relay, or read player names through a domain that points to this machine', async () => {
  const allowed = [undefined, '', 'file://', 'http://localhost:5173', 'https://127.0.0.1', 'http://[::1]:80'];
  const refused = ['null', 'https://example.com', 'http://localhost.example.com', 'ftp://localhost', 'localhost'];
  assert.deepEqual(allowed.filter(isAllowedRelayOrigin), allowed);
  assert.deepEqual(refused.filter(isAllowedRelayOrigin), []);
  await startServer();
  await assert.rejects(connect('https://example.com'), /401/);

  const readable = await ask('/api/discover', { origin: 'https://example.com' });
  assert.equal(readable.headers.get('access-control-allow-origin'), null);

  const comesFromHere = (host: string | undefined, remoteAddress = '127.0.0.1') =>
    isFromThisMachine({ headers: { host }, socket: { remoteAddress } as IncomingMessage['socket'] });
  for (const host of [undefined, 'localhost:8081', '127.0.0.1:8081', '[::1]:8081']) assert.ok(comesFromHere(host));
  for (const host of ['example.com:8081', '127.0.0.1.example.com', ':']) assert.ok(!comesFromHere(host));
  assert.ok(!comesFromHere('127.0.0.1', '192.168.1.7'));
});

test('a small compressed message that unpacks to a huge one is refused', async () => {
  await startServer();
  const attacker = await connect();
  assert.match(attacker.extensions, /permessage-deflate/);
  attacker.send(Buffer.alloc(100 * 2 ** 20));
  const [code] = await once(attacker, 'close');
  assert.equal(code, 1009);
});

test('guests are given the address that most likely reaches this machine', () => {
  const address = (text: string, internal = false) => [{ address: text, family: 'IPv4', internal }] as never;
  const adapters = {
    lo: address('127.0.0.1', true),
    'vEthernet (Default)': address('172.20.0.1'),
    tun0: address('10.8.0.2'),
    'br-12ab': address('192.168.99.1'),
    wlan0: address('169.254.3.4'),
    eth1: address('100.70.0.1'),
    eth0: address('192.168.1.20'),
    eth2: address('10.0.0.3'),
  };
  const order = ['192.168.1.20', '10.0.0.3', '100.70.0.1', '169.254.3.4', '192.168.99.1', '10.8.0.2', '172.20.0.1'];
  assert.deepEqual(getLocalIPs(adapters), order);
});

test('a match can be hosted even if the system hides its network addresses', async () => {
  const hidden = mock.method(os, 'networkInterfaces', () => {
    throw new Error('permission denied');
  });
  syncBuiltinESMExports();
  try {
    await startServer();
    const { running, ip, ips } = getServerStatus();
    assert.deepEqual([running, ip, ips], [true, '127.0.0.1', []]);
  } finally {
    hidden.mock.restore();
    syncBuiltinESMExports();
  }
});

async function connect(origin?: string): Promise<WebSocket> {
  const socket = new WebSocket(`ws://127.0.0.1:${ports.ws}`, { origin });
  await once(socket, 'open');
  return socket;
}

function ask(path: string, headers: Record<string, string> = {}): Promise<Response> {
  return fetch(`http://127.0.0.1:${ports.http}${path}`, { headers });
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0);
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  await once(server, 'close');
  return port;
}
