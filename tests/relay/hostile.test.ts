import assert from 'node:assert/strict';
import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { after, before, test } from 'node:test';
import { setInterval } from 'node:timers/promises';
import { WebSocket } from 'ws';
import { openRelayServer, type RelayServer } from '../../tools/relay';

const MB = 2 ** 20;
/** Time between two snapshots to the neighbours, who are the players of another match. */
const FRAME_MS = 20;
const FRAMES = 150;
/** The median delay of the neighbours' frames must stay below this much computing time. */
const LATE_MS = 100;

let server: RelayServer;
const events: string[] = [];

before(async () => {
  server = await openRelayServer(0, { onEvent: (line) => events.push(line), trustProxy: 0 });
});
after(() => server.close());

/** Attacks on the relay, and what its log says when it ends them. */
const ATTACKS: Record<string, { act: (attacker: Player) => unknown; end: string }> = {
  'a flood of empty messages': { act: ({ socket }) => repeat(20_000, () => socket.send('')), end: 'message flood' },
  'a flood of pings': { act: ({ socket }) => repeat(20_000, () => socket.ping()), end: 'message flood' },
  'a flood of large messages': {
    act: ({ socket }) => repeat(200, () => socket.send(Buffer.alloc(60_000, '"'))),
    end: 'byte flood',
  },
  'deep nesting': { act: ({ socket }) => socket.send('['.repeat(60_000)), end: 'JSON nested past 64' },
  'a message over the limit': { act: ({ socket }) => socket.send(Buffer.alloc(5 * MB)), end: 'Max payload size' },
  'a message in countless pieces': {
    act: ({ socket }) => repeat(300, () => socket.send('x', { fin: false })),
    end: 'Too many message fragments',
  },
  'a large message that never ends': {
    act: ({ wire }) =>
      wire.write(Buffer.concat([Buffer.from('82ff000000000030000000000000', 'hex'), Buffer.alloc(MB)])),
    end: 'unfinished message',
  },
  'broken frames': { act: ({ wire }) => wire.write(Buffer.alloc(1000, 0xff)), end: 'Invalid WebSocket frame' },
};

test('the relay disconnects attackers, and other matches notice nothing', async () => {
  const neighbours = await openMatch();
  const attackers = await Promise.all(Object.keys(ATTACKS).map(() => join('203.0.113.66')));
  const ends = attackers.map(({ socket }) => once(socket, 'close'));
  const delay = usualDelay(neighbours);
  Object.values(ATTACKS).forEach(({ act }, i) => {
    act(attackers[i]);
  });
  assert.ok((await delay) < LATE_MS, `neighbours' frames wait for ${await delay} ms of work`);
  await Promise.all(ends);
  for (const [name, { end }] of Object.entries(ATTACKS)) {
    assert.ok(
      events.some((line) => line.includes(end)),
      `${name} went on`,
    );
  }
  for (const { socket } of neighbours) assert.equal(socket.readyState, WebSocket.OPEN);
});

test('a client that asks a thousand times without waiting for an answer is disconnected', async () => {
  const wire = connect(server.port, '127.0.0.1');
  let answers = '';
  wire.on('error', () => {});
  wire.on('data', (data) => {
    answers += data;
  });
  wire.write('GET /health HTTP/1.1\r\nHost: relay\r\n\r\n'.repeat(1000));
  await once(wire, 'close');
  assert.ok(answers.split('200 OK').length <= 2);
});

test('room codes can’t be guessed', async () => {
  const attacker = await join('203.0.113.67');
  for (let i = 0; i < 50; i++) attacker.say({ type: 'JOIN_ROOM', code: `AAAA${i}` });
  while (attacker.heard.length < 50) await once(attacker.socket, 'message');
  const refusals = attacker.heard.filter(({ reason }) => String(reason).startsWith('Too many attempts'));
  assert.equal(refusals.length, 42);
});

test('a guest who never reads is disconnected, and the others miss nothing', async () => {
  const [host, guest, sleeper] = await openMatch(2);
  sleeper.wire.pause();
  const full = Buffer.concat([Buffer.from('DVS1\xff\x0d\0\0\0{"full":true}', 'latin1'), Buffer.alloc(MB)]);
  for (let i = 0; i < 60; i++) {
    host.socket.send(full);
    await once(guest.socket, 'message');
  }
  assert.ok(events.some((line) => line.startsWith('[RELAY] dropping Guest (player3): too far behind')));
  assert.equal(guest.socket.readyState, WebSocket.OPEN);
  for (const { socket } of [host, guest, sleeper]) socket.terminate();
});

test('no client can send messages as another player, or take a seat without its token', async () => {
  const [host, guest] = await openMatch();
  guest.say({ type: 'GAME_OVER', winTeam: 1, fromSide: 'player' });
  guest.say({ type: 'CMD', action: 'STOP', fromSide: 'player', fromPid: 0 });
  const [data] = await once(host.socket, 'message');
  assert.deepEqual(JSON.parse(data), { type: 'CMD', action: 'STOP', fromSide: 'player2', fromPid: 1 });

  const [stranger] = await openMatch();
  const thief = await join('203.0.113.66');
  for (const rejoinToken of ['', '0'.repeat(48), stranger.token]) {
    thief.say({ type: 'REJOIN_ROOM', code: host.code, rejoinToken });
    const [answer] = await once(thief.socket, 'message');
    assert.equal(JSON.parse(answer).reason, 'That game session is no longer available.');
  }
  assert.equal(host.socket.readyState, WebSocket.OPEN);
});

interface Player {
  socket: WebSocket;
  /** The raw connection under the socket, for data that no normal client sends. */
  wire: Socket;
  heard: Record<string, unknown>[];
  code: string;
  token: string;
  say(message: object): void;
}

/** Connects a player whom the relay sees at `address`, as if a proxy had reported it. */
async function join(address: string): Promise<Player> {
  const headers = { 'x-forwarded-for': address };
  const socket = new WebSocket(`ws://127.0.0.1:${server.port}`, { headers, perMessageDeflate: false });
  socket.on('error', () => {});
  const opened = once(socket, 'open');
  const [{ socket: wire }] = await once(socket, 'upgrade');
  wire.on('error', () => {});
  const player: Player = {
    socket,
    wire,
    heard: [],
    code: '',
    token: '',
    say: (message) => socket.send(JSON.stringify(message)),
  };
  socket.on('message', (data, isBinary) => {
    if (!isBinary) player.heard.push(JSON.parse(String(data)));
  });
  await opened;
  return player;
}

/** A host and guests in a running match. */
async function openMatch(guests = 1): Promise<Player[]> {
  const host = await join('198.51.100.1');
  host.say({ type: 'CREATE_ROOM', name: 'Host', codeLength: 6 });
  await once(host.socket, 'message');
  const players = [host];
  for (let i = 0; i < guests; i++) {
    const guest = await join('198.51.100.2');
    guest.say({ type: 'JOIN_ROOM', name: 'Guest', code: host.heard[0].code });
    await once(guest.socket, 'message');
    players.push(guest);
  }
  for (const player of players) {
    player.code = String(player.heard[0].code);
    player.token = String(player.heard[0].rejoinToken);
  }
  host.say({ type: 'START_GAME' });
  await Promise.all(players.map(({ socket }) => once(socket, 'message')));
  return players;
}

/**
 * The median delay of a frame from the host to its guest. It is measured in ms of computing time of this process, so
 * that other programs on the machine don't change it.
 */
async function usualDelay([host, guest]: Player[]): Promise<number> {
  const frame = Buffer.from('DVS1\xff\x02\0\0\0{}\0\0\0\0', 'latin1');
  const delays: number[] = [];
  for await (const _ of setInterval(FRAME_MS)) {
    const before = process.cpuUsage();
    host.socket.send(frame);
    await once(guest.socket, 'message');
    const { user, system } = process.cpuUsage(before);
    delays.push((user + system) / 1000);
    if (delays.length === FRAMES) break;
  }
  return delays.sort((a, b) => a - b)[delays.length >> 1];
}

function repeat(times: number, act: () => void): void {
  for (let i = 0; i < times; i++) act();
}
