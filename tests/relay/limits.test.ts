import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { openRelay, wait } from './fixture';

const MB = 2 ** 20;
const PUBLIC = '203.0.113.7';

test('the connections and rooms of an address are limited, and closing one allows a new one', () => {
  const { connect, relay } = openRelay({ limits: { maxConnectionsPerIp: 3, maxRoomsPerIp: 2 } });
  const [first, second, third] = [1, 2, 3].map(() => connect(PUBLIC));
  const refused = connect(PUBLIC);
  assert.equal(refused.next('JOIN_ERROR').reason, 'Too many connections from your network. Try again later.');
  assert.equal(refused.closedWith, '1013 Too many connections');
  for (const client of [first, second, third]) client.say({ type: 'CREATE_ROOM' });
  assert.deepEqual([second.types(), third.types()], [['ROOM_CREATED'], ['ROOM_CLOSED']]);
  first.hangUp();
  third.say({ type: 'CREATE_ROOM' });
  third.next('ROOM_CREATED');
  assert.equal(connect(PUBLIC).closedWith, null);
  for (let i = 0; i < 9; i++) assert.equal(connect('192.168.1.5').closedWith, null);
  assert.equal(relay.readStats().activeConnections, 12);
});

test('a client cannot escape its limits by connecting again', () => {
  const { connect, events, relay } = openRelay();
  const heard = [1, 2, 3].map(() => {
    const host = connect(PUBLIC);
    host.say({ type: 'CREATE_ROOM' });
    for (let i = 0; i < 2; i++) host.say(`{"type":"PING","x":"${'x'.repeat(1.9 * MB)}"}`);
    host.hangUp();
    return host.types().length;
  });
  assert.deepEqual(heard, [3, 3, 1]);

  const arrive = () => {
    const client = connect(PUBLIC);
    if (client.closedWith === null) client.hangUp();
    return client.closedWith;
  };
  const refused = Array.from({ length: 200 }, arrive).filter((reason) => reason === '1013 Too many connections');
  assert.equal(refused.length, 75);
  assert.equal(events.filter((line) => line.includes('too many new ones')).length, 10);
  wait(1000);
  assert.equal(arrive(), null);
  const neighbour = connect('203.0.113.8');
  assert.equal(neighbour.closedWith, null);
  wait(200_000);
  relay.sweepStaleRooms();
  // This fails if the relay has forgotten the neighbour's address, though the neighbour was connected all the time.
  neighbour.hangUp();
});

test('a client can guess only a few room codes, and all clients of one address together not many more', () => {
  const { connect, openLobby } = openRelay();
  const { code } = openLobby(0);
  const guess = (client = connect(PUBLIC)) => {
    for (let i = 0; i < 8; i++) client.say({ type: i % 2 ? 'JOIN_ROOM' : 'REJOIN_ROOM', code: 'AAAAAA' });
    client.types();
    client.say({ type: 'JOIN_ROOM', code });
    return client.heard.pop();
  };
  const refusal = { type: 'JOIN_ERROR', reason: 'Too many attempts. Wait a minute and try again.' };
  for (let i = 0; i < 5; i++) assert.deepEqual(guess(), refusal);
  const innocent = connect(PUBLIC);
  innocent.say({ type: 'JOIN_ROOM', code });
  assert.deepEqual(innocent.heard, [refusal]);
  connect('203.0.113.8').say({ type: 'JOIN_ROOM', code });
  wait(60_001);
  innocent.say({ type: 'JOIN_ROOM', code });
  innocent.next('JOINED_ROOM');
});

test('too large, too many or too nested messages are dropped, and clients that go on are cut off', () => {
  const { connect, events, openLobby } = openRelay();
  const say = (bytes: number, times = 1, client = connect()) => {
    for (let i = 0; i < times; i++) client.say(`{"type":"PING","x":"${'x'.repeat(bytes - 22)}"}`);
    return client;
  };
  assert.equal(say(64 * 1024 + 1).types().length, 0);
  assert.equal(events.at(-1), '[RELAY] dropped oversized (65537 bytes) message from Commander (no seat)');
  const chatty = say(60 * 1024, 18);
  assert.equal(chatty.types().length, 17);
  assert.equal(say(60 * 1024, 70, chatty).closedWith, '1008 byte limit');
  assert.equal(say(30, 1, chatty).types().length, 0);

  assert.equal(say(30, 121).types().length, 120);
  assert.equal(say(30, 1201).closedWith, '1008 message limit');
  assert.ok(events.filter((line) => line.includes('over the byte budget')).length <= 10, 'refusals fill the log');

  const nested = connect();
  nested.say('['.repeat(65));
  assert.equal(nested.closedWith, '1008 nesting limit');

  const { host, guests } = openLobby(1);
  host.types();
  assert.equal(say(MB, 3, host).types().length, 3);
  assert.equal(say(3 * MB, 1, host).types().length, 0);
  host.say({ type: 'START_GAME' });
  guests[0].types();
  host.say(new Uint8Array(3 * MB).fill(255));
  assert.deepEqual(guests[0].types(), ['frame']);
});

test('a message of many small values counts for more than its length', () => {
  const { connect, events } = openRelay();
  const host = connect(PUBLIC);
  host.say({ type: 'CREATE_ROOM' });
  host.types();
  const say = (values: number) => {
    host.say(`{"type":"PING","x":[${'{},'.repeat(values / 2)}0]}`);
    return host.types().length;
  };
  assert.equal(say(70_000), 0);
  assert.match(events.at(-1)!, /dropped message of 70\d\d\d values from/);
  assert.deepEqual(
    Array.from({ length: 6 }, () => say(60_000)),
    [1, 1, 1, 1, 1, 0],
  );
  assert.match(events.at(-1)!, /its address is over the byte budget/);
});

test('the relay stops reading for a moment when a host sends too many frames', async () => {
  const { openLobby } = openRelay();
  const { host } = openLobby(0);
  const pour = (times: number) => {
    for (let i = 0; i < times; i++) host.say(new Uint8Array(MB));
    return host.isPaused;
  };
  assert.equal(pour(32), false);
  assert.equal(pour(1), true);
  await pause(200);
  assert.equal(host.isPaused, false);
});

test('a client may chat only a little at once, and more after a while', () => {
  const { events, openLobby } = openRelay();
  const { host, guests } = openLobby(1);
  host.types();
  const chat = () => guests[0].say({ type: 'CHAT', text: 'spam' });
  for (let i = 0; i < 8; i++) chat();
  wait(1000);
  chat();
  assert.equal(host.types().length, 6);
  assert.equal(events.filter((line) => line.includes('over the chat rate')).length, 1);
});

test('a client that never reads is cut off, and when memory runs low, so is one at the address with the most unsent data', () => {
  const { connect, openLobby, relay } = openRelay();
  const { host, guests } = openLobby(2);
  guests[0].waiting = 33 * MB;
  host.say({ type: 'LOBBY_SETTINGS' });
  assert.equal(guests[0].closedWith, 'dropped');
  guests[1].next('LOBBY_SETTINGS');

  const greedy = [1, 2, 3].map(() => connect(PUBLIC));
  const modest = connect('203.0.113.8');
  greedy[0].say({ type: 'CREATE_ROOM' });
  greedy.forEach((client, i) => {
    client.waiting = (110 - i) * MB;
  });
  modest.waiting = 20 * MB;
  relay.sweepStaleRooms();
  assert.deepEqual(
    [...greedy, modest].map((client) => client.closedWith),
    [null, 'dropped', null, null],
    'the host is dropped only after the others of its address',
  );
  assert.equal(relay.readStats().recipientsDropped, 2);
});

test('names can’t forge lines of the log', () => {
  const { connect, events } = openRelay();
  const client = connect();
  client.say({ type: 'CREATE_ROOM', name: 'a\nRoom [X] closed' });
  assert.match(events.at(-1)!, /created by a Room \[X\] closed$/);
  client.say({ type: 'x'.repeat(60_000) });
  assert.ok(events.at(-1)!.length <= 300);
});
