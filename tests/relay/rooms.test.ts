import assert from 'node:assert/strict';
import { test } from 'node:test';
import { CLOSE_CODES, LEFT_ON_PURPOSE, SERVER_STOPPED } from '../../src/relay/protocol';
import { openRelay, wait } from './fixture';

const MINUTE = 60_000;

test('a host opens a lobby, guests join it by its code, and everyone gets the seat that the host’s settings name', () => {
  const { connect, openLobby, events } = openRelay();
  const { host, guests, code } = openLobby(0);
  assert.match(code, /^[A-HJ-NP-Z2-9]{6}$/);
  for (const name of ['Commander', 'Commander', 'Ann<b>']) {
    const guest = connect();
    guest.say({ type: 'JOIN_ROOM', code: ` ${code.toLowerCase()} `, name, version: '0.1.0' });
    guests.push(guest);
  }
  assert.deepEqual(host.next('PLAYER_JOINED'), { type: 'PLAYER_JOINED', name: 'Commander', pid: 1, version: '0.1.0' });
  const joined = guests[1].next('JOINED_ROOM');
  assert.deepEqual([joined.hostName, joined.code, joined.pid], ['Host', code, 2]);
  assert.match(joined.rejoinToken as string, /^[0-9a-f]{48}$/);

  const settings = {
    slots: [
      { side: 'player', type: 'human', team: 1 },
      { side: 'enemy', type: 'human', name: 'Commander', pid: 2 },
      { side: 'enemy2', type: 'ai' },
      { side: 'player2', type: 'human', name: 'Annb', pid: 9 },
      { side: 'enemy3', type: 'human', name: 'Commander', pid: 1 },
    ],
  };
  host.say({ type: 'START_GAME', settings });
  const start = {
    type: 'GAME_START',
    settings,
    playerNames: ['Host', 'Commander', 'Commander', 'Ann<b>'],
    seated: ['player', 'enemy3', 'enemy', 'player2'],
  };
  assert.deepEqual(host.next('GAME_START'), { ...start, side: 'player', isHost: true });
  assert.deepEqual(guests[2].next('GAME_START'), { ...start, side: 'player2', isHost: false });
  assert.ok(events.includes(`Room [${code}] — Game started with 4 players: Host, Commander, Commander, Ann<b>`));
});

test('a guest without a free slot is sent away before the match starts', () => {
  const { openLobby } = openRelay();
  const { host, guests } = openLobby(2);
  host.say({ type: 'START_GAME', settings: { slots: [{ side: 'enemy', type: 'human' }] } });
  assert.deepEqual(guests[1].next('JOIN_ERROR'), { type: 'JOIN_ERROR', reason: 'No open slot in this match.' });
  assert.equal(guests[1].closedWith, 'no code');
  assert.deepEqual(host.next('GAME_START').seated, ['player', 'enemy']);
});

test('a match needs guests and valid settings; without slots, guests are seated in the order they joined', () => {
  const { openLobby } = openRelay();
  const alone = openLobby(0).host;
  alone.say({ type: 'START_GAME' });
  assert.equal(alone.next('START_REFUSED').reason, 'Nobody else is in the lobby any more.');

  const { host, guests } = openLobby(2);
  host.types();
  for (const settings of [[], true, 'x', { slots: null }, { slots: {} }]) host.say({ type: 'START_GAME', settings });
  assert.deepEqual(host.types(), []);
  guests[0].say({ type: 'START_GAME' });
  assert.deepEqual(host.types(), []);
  host.say({ type: 'START_GAME' });
  assert.deepEqual(host.next('GAME_START').seated, ['player', 'player2', 'player3']);
});

test('a room holds eight people, and nobody can join after the match has started', () => {
  const { connect, openLobby } = openRelay();
  const { host, code } = openLobby(7);
  const late = connect();
  late.say({ type: 'JOIN_ROOM', code, name: 'Late' });
  host.say({ type: 'START_GAME' });
  late.say({ type: 'JOIN_ROOM', code, name: 'Late' });
  late.say({ type: 'JOIN_ROOM', code: 'NOBODY', name: 'Late' });
  const reasons = late.heard.map((message) => (message as { reason?: string }).reason);
  assert.deepEqual(reasons, ['Room is full.', 'Game already in progress.', 'Room not found.']);
});

test('the host can remove a guest, who can’t come back with the old token', () => {
  const { connect, openLobby } = openRelay();
  const { host, guests, code } = openLobby(2);
  const { rejoinToken } = guests[0].next('JOINED_ROOM');
  host.types();
  host.say({ type: 'KICK', pid: '1' });
  guests[1].say({ type: 'KICK', pid: 1 });
  assert.equal(guests[0].closedWith, null);
  host.say({ type: 'KICK', pid: 1, reason: '  ' });
  assert.equal(guests[0].next('KICKED').reason, 'The host removed you from the lobby.');
  assert.equal(guests[0].closedWith, '4000 KICKED');
  const left = { type: 'PLAYER_LEFT', name: 'Guest 1', pid: 1, remaining: 2, kicked: true };
  assert.deepEqual(host.heard, [left]);
  const again = connect();
  again.say({ type: 'REJOIN_ROOM', code, rejoinToken });
  assert.equal(again.next('REJOIN_ERROR').reason, 'That game session is no longer available.');
});

test('the host removes the right guest, even after another one has left and a new one has joined', () => {
  const { connect, openLobby } = openRelay();
  const { host, guests, code } = openLobby(3);
  guests[0].hangUp();
  const newcomer = connect();
  newcomer.say({ type: 'JOIN_ROOM', code, name: 'Late' });
  host.say({ type: 'KICK', pid: newcomer.next('JOINED_ROOM').pid });
  assert.deepEqual(
    [newcomer, ...guests.slice(1)].map(({ closedWith }) => closedWith),
    ['4000 KICKED', null, null],
  );
});

test('all players of a match can reconnect, each to their own side', () => {
  const { connect, openLobby, relay } = openRelay();
  const { host, code } = openLobby(7);
  host.say({ type: 'START_GAME' });
  const sides = [...relay.rooms.get(code)!.seats.keys()].map((rejoinToken) => {
    const back = connect();
    back.say({ type: 'REJOIN_ROOM', code, rejoinToken });
    return back.next('REJOINED_ROOM').side;
  });
  assert.deepEqual(sides, host.next('GAME_START').seated);
});

test('a player who reconnects gets the seat back, and nobody is told that the old connection ended', async () => {
  const { connect, openLobby, relay } = openRelay();
  const { host, guests, code } = openLobby(2);
  const { rejoinToken } = guests[0].next('JOINED_ROOM');
  host.say({ type: 'START_GAME' });
  host.types();
  guests[1].types();
  const back = connect();
  back.say({ type: 'REJOIN_ROOM', code, rejoinToken });
  assert.deepEqual(back.heard, [{ type: 'REJOINED_ROOM', code, side: 'player2', frameMask: true }]);
  assert.equal(guests[0].closedWith, '4001 REPLACED');
  await Promise.resolve();
  assert.deepEqual(host.heard, [{ type: 'PLAYER_RECONNECTED', name: 'Guest 1', side: 'player2' }]);
  assert.equal(relay.readStats().activeConnections, 3);

  back.hangUp();
  assert.deepEqual(guests[1].types(), ['PLAYER_RECONNECTED', 'PLAYER_DISCONNECTED']);
  const thief = connect();
  thief.say({ type: 'REJOIN_ROOM', code, rejoinToken: '' });
  thief.say({ type: 'REJOIN_ROOM', code, rejoinToken: { toString: 1 } });
  thief.say({ type: 'REJOIN_ROOM', code: openLobby(0).code, rejoinToken });
  assert.deepEqual(thief.types(), ['REJOIN_ERROR', 'REJOIN_ERROR', 'REJOIN_ERROR']);
});

test('a player can reconnect many times, but not too often in a short time', () => {
  const { connect, openLobby } = openRelay();
  const { host, guests, code } = openLobby(1);
  const { rejoinToken } = guests[0].next('JOINED_ROOM');
  host.say({ type: 'START_GAME' });
  host.types();
  const comeBack = () => {
    const back = connect();
    back.say({ type: 'REJOIN_ROOM', code, rejoinToken });
    return back.types()[0];
  };
  const answers = Array.from({ length: 300 }, comeBack);
  assert.equal(answers.lastIndexOf('REJOINED_ROOM'), 19);
  assert.equal(host.types().length, 20);
  wait(10_000);
  assert.deepEqual([comeBack(), comeBack()], ['REJOINED_ROOM', 'REJOIN_ERROR']);
});

test('a host who comes back leads the room again and learns who is there', () => {
  const { connect, openLobby, relay } = openRelay();
  const { guests, code, host } = openLobby(0);
  const token = [...relay.rooms.get(code)!.seats.keys()][0];
  for (const name of ['A', 'B']) {
    const guest = connect();
    guest.say({ type: 'JOIN_ROOM', code, name });
    guests.push(guest);
  }
  host.say({ type: 'START_GAME' });
  host.hangUp();
  guests[0].hangUp();
  const back = connect();
  back.say({ type: 'REJOIN_ROOM', code, rejoinToken: token });
  assert.deepEqual(back.next('REJOINED_ROOM').live, ['player3']);
  assert.equal(relay.rooms.get(code)!.players[0].name, 'Host');
});

test('a lobby ends when its host leaves, but a guest who leaves only frees a place', async () => {
  const { openLobby, relay } = openRelay();
  const { host, guests, code } = openLobby(2);
  host.types();
  guests[0].hangUp();
  assert.deepEqual(host.heard, [
    { type: 'PLAYER_DISCONNECTED', side: null, name: 'Guest 1' },
    { type: 'PLAYER_LEFT', name: 'Guest 1', pid: 1, remaining: 2 },
  ]);
  guests[1].types();
  host.hangUp();
  assert.deepEqual(guests[1].heard, [
    { type: 'PLAYER_DISCONNECTED', side: 'player', name: 'Host' },
    { type: 'ROOM_CLOSED', reason: 'The host left the lobby.' },
  ]);
  assert.equal(guests[1].closedWith, '4000 ROOM_CLOSED');
  assert.equal(relay.rooms.has(code), false);

  const pair = openLobby(1);
  pair.host.types();
  pair.guests[0].hangUp();
  assert.deepEqual(pair.host.heard.at(-1), { type: 'PLAYER_LEFT', name: 'Guest 1', pid: 1, remaining: 1 });
});

test('a match ends when its host leaves on purpose, but not when the host loses the connection', async () => {
  for (const code of [1005, LEFT_ON_PURPOSE]) {
    const { openLobby, relay } = openRelay();
    const { host, guests, code: room } = openLobby(2);
    host.say({ type: 'START_GAME' });
    guests[0].hangUp(LEFT_ON_PURPOSE);
    guests[1].types();
    host.hangUp(code);
    await Promise.resolve();
    const isOver = code === LEFT_ON_PURPOSE;
    assert.deepEqual(guests[1].types(), isOver ? [] : ['PLAYER_DISCONNECTED']);
    assert.equal(guests[1].closedWith, isOver ? `${CLOSE_CODES.stopped} ${SERVER_STOPPED}` : null);
    assert.equal(relay.rooms.has(room), !isOver);
  }
});

test('an abandoned match waits two minutes for its players; if there are too many such matches, the oldest ends', async () => {
  const { connect, openLobby, relay } = openRelay({ limits: { maxEmptyRooms: 2 } });
  const abandon = () => {
    const { host, guests, code } = openLobby(1);
    const { rejoinToken } = guests[0].next('JOINED_ROOM');
    host.say({ type: 'START_GAME' });
    host.hangUp();
    guests[0].hangUp();
    return { code, rejoinToken };
  };
  const first = abandon();
  wait(MINUTE);
  const second = abandon();
  relay.sweepStaleRooms();
  const back = connect();
  back.say({ type: 'REJOIN_ROOM', ...first });
  assert.deepEqual(back.types(), ['REJOINED_ROOM', 'PLAYER_DISCONNECTED'], 'the host isn’t there');
  for (let minutes = 0; minutes < 2; minutes++) {
    wait(MINUTE);
    relay.sweepStaleRooms();
  }
  assert.deepEqual([...relay.rooms.keys()], [first.code]);
  assert.notEqual(second.code, first.code);

  back.hangUp();
  relay.sweepStaleRooms();
  assert.ok(relay.rooms.has(first.code), 'a match that is empty again waits anew');
  const codes = [1, 2].map(() => {
    wait(1000);
    return abandon().code;
  });
  assert.deepEqual([...relay.rooms.keys()], codes);
});

test('silent clients, idle clients and old lobbies are closed', async () => {
  const { connect, openLobby, relay } = openRelay();
  const { host, guests, code } = openLobby(1);
  const { guests: players, host: leader } = openLobby(1);
  leader.say({ type: 'START_GAME' });
  const idle = connect();
  const mute = connect();
  mute.answersPings = false;
  players[0].answersPings = false;
  relay.sweepStaleRooms();
  await Promise.resolve();
  assert.equal(mute.closedWith, null);
  relay.sweepStaleRooms();
  await Promise.resolve();
  assert.deepEqual([mute.closedWith, players[0].closedWith, idle.closedWith], ['dropped', 'dropped', null]);
  leader.next('PLAYER_DISCONNECTED');

  wait(10 * MINUTE + 1);
  relay.sweepStaleRooms();
  await Promise.resolve();
  assert.equal(idle.next('JOIN_ERROR').reason, 'Disconnected after being idle. Enter the code again to join.');
  assert.equal(idle.closedWith, '4000 JOIN_ERROR');
  assert.equal(host.closedWith, null);

  wait(120 * MINUTE);
  relay.sweepStaleRooms();
  assert.equal(guests[0].next('ROOM_CLOSED').reason, 'The lobby expired.');
  assert.equal(relay.rooms.has(code), false);
  assert.equal(leader.closedWith, null);
});
