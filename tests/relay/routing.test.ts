import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { type Client, openRelay, type Table, wait } from './fixture';

let table: Table;
/** The teams: `player3`, `enemy` and a computer are allies. The host, `player2` and `enemy2` have no allies. */
let seats: Record<string, Client>;

beforeEach(() => {
  table = openRelay();
  const { host, guests } = table.openLobby(4);
  const [player2, player3, enemy, enemy2] = guests;
  seats = { player: host, player2, player3, enemy, enemy2 };
  const teams = { player: 1, player2: 2, player3: 3, enemy: '3', enemy2: 0 };
  const slots: object[] = Object.entries(teams).map(([side, team], pid) => ({ side, team, pid, type: 'human' }));
  host.say({ type: 'START_GAME', settings: { slots: [...slots, { side: 'enemy4', team: 3, type: 'ai' }] } });
  forgetAll();
});

function forgetAll(): void {
  for (const client of Object.values(seats)) client.heard = [];
}

/** Who hears what `sender` says. */
function hearers(sender: string, message: object): string[] {
  forgetAll();
  seats[sender].say(message);
  return Object.keys(seats).filter((side) => seats[side].heard.length > 0);
}

test('each message reaches only the players that it concerns, and arrives unchanged', () => {
  const cases: [sender: string, message: object, hearers: string[]][] = [
    ['enemy', { type: 'CMD', action: 'MOVE' }, ['player']],
    ['player', { type: 'CMD_ACK', forSide: 'enemy' }, ['enemy']],
    ['player', { type: 'CMD_ACK' }, ['player2', 'player3', 'enemy', 'enemy2']],
    ['player', { type: 'SCOREBOARD', rows: [] }, ['player2', 'player3', 'enemy', 'enemy2']],
    ['player', { type: 'OIL_TRANSFER_NOTIFY', to: 'enemy2' }, ['enemy2']],
    ['player', { type: 'OIL_TRANSFER_NOTIFY' }, []],
    ['player', { type: 'AI_CHAT', side: 'enemy4', team: true }, ['player3', 'enemy']],
    ['player', { type: 'AI_CHAT', side: 'enemy4' }, ['player2', 'player3', 'enemy', 'enemy2']],
    ['enemy', { type: 'PING', wx: 1, wy: 2 }, ['player3']],
    ['enemy2', { type: 'PING', wx: 1, wy: 2 }, []],
    ['enemy', { type: 'PING', wx: '1', wy: 2 }, []],
    ['enemy', { type: 'PING', n: 7 }, ['enemy']],
    ['enemy', { type: 'PRESENCE', c: [1, 2] }, ['player3']],
    ['enemy', { type: 'CHAT', text: 'hello' }, ['player', 'player2', 'player3', 'enemy2']],
    // The host runs the computer ally and gets a copy for it.
    ['enemy', { type: 'CHAT', text: 'hello', to: 'team' }, ['player', 'player3']],
    ['player2', { type: 'CHAT', text: 'hello', to: 'team' }, []],
    ['player2', { type: 'CHAT', text: '\n \t' }, []],
    ['enemy', { type: 'LOBBY_STATUS', ready: true }, []],
    // Only the host may send the first two, and no client may send the relay's own messages.
    ['enemy', { type: 'GAME_OVER', winTeam: 3 }, []],
    ['enemy', { type: 'PAUSE_SYNC', paused: true }, []],
    ['player', { type: 'GAME_START', side: 'enemy' }, []],
    ['player', { type: 'constructor' }, []],
    ['player', [], []],
  ];
  for (const [sender, message, expected] of cases) {
    const name = `${sender}: ${JSON.stringify(message)}`;
    assert.deepEqual(hearers(sender, message), expected, name);
    for (const side of expected) {
      const heard = seats[side].heard[0] as { [member: string]: unknown };
      // The relay answers a `PING` without a place with a message of another type.
      const kept = Object.keys(message).filter((member) => member in heard && member !== 'type');
      for (const member of kept) assert.deepEqual(heard[member], message[member as never], `${name}, ${member}`);
    }
  }
  assert.ok(table.events.includes("[RELAY] dropped host-only 'GAME_OVER' from Guest 3 (enemy)"));
});

test('a message arrives with its true sender, whatever sender it claims', () => {
  seats.enemy.say({ type: 'CMD', fromSide: 'player', fromPid: 1, action: 'STOP' });
  assert.deepEqual(seats.player.next('CMD'), { type: 'CMD', fromSide: 'enemy', fromPid: 3, action: 'STOP' });
  seats.enemy.say({ type: 'CHAT', name: 'Host', fromSide: 'player', text: ' a\u0007\nb ', to: 'team', secret: 1 });
  const line = { type: 'CHAT', name: 'Guest 3', text: 'a b', fromSide: 'enemy', team: true };
  assert.deepEqual(seats.player3.heard, [line]);
  assert.deepEqual(seats.player.heard, [{ ...line, aiOnly: true }]);
  seats.player3.heard = [];
  const order = { k: 'move', x: 1, y: 2, u: [5, 6] };
  seats.enemy.say({ type: 'PRESENCE', fromSide: 'player', v: [1, 2, 3], s: [4], o: { ...order, p: [1], z: 1 } });
  const presence = { type: 'PRESENCE', fromSide: 'enemy', s: [4], o: { ...order, t: null } };
  assert.deepEqual(seats.player3.heard, [presence]);
});

test('frames go only to the seats that they name, and only the host may send any', () => {
  const hearersOf = (kind: string, target: number) => hearers('player', frame('{}', kind, target));
  assert.deepEqual(hearersOf('DVS1', 255), ['player2', 'player3', 'enemy', 'enemy2']);
  assert.deepEqual(hearersOf('DVS1', 4), ['enemy']);
  assert.deepEqual(hearersOf('DVS1', 9), []);
  assert.deepEqual(hearersOf('DVS2', 0b10010), ['player2', 'enemy']);
  assert.deepEqual(hearers('enemy', frame('{}')), []);
  // A frame that was sent as text is still treated as a frame.
  forgetAll();
  seats.player.say('DVS1\u0004');
  assert.deepEqual(seats.enemy.heard, [Buffer.from('DVS1\u0004')]);
});

test('a guest who lags gets fewer small updates, and the other guests still get all', () => {
  const { enemy, player, player2 } = seats;
  const send = (header: string, times = 1) => {
    for (let i = 0; i < times; i++) player.say(frame(header));
    return enemy.types().length;
  };
  enemy.waiting = 1000;
  assert.equal(send('{"seq":1}'), 1);
  wait(501);
  assert.equal(send('{"seq":2}', 30), 0);
  assert.equal(send('{"seq":3}', 2), 1);
  for (const header of ['{"full":true}', '{"a":1,"reset":true}', '{"tileMap":[]}', '[]']) assert.equal(send(header), 1);
  assert.equal(player2.heard.length, 37);
  enemy.waiting = 0;
  assert.equal(send('{"seq":4}'), 1);
  assert.deepEqual(
    table.events.filter((line) => line.includes('Guest 3 (enemy)')),
    [
      '[RELAY] Guest 3 (enemy) is behind; skipping snapshot deltas until it catches up',
      '[RELAY] Guest 3 (enemy) caught up',
    ],
  );
});

function frame(header: string, kind = 'DVS1', target = 255): Uint8Array {
  const start = Buffer.from(`${kind}\0\0\0\0\0${header}\0\0\0\0`);
  start[4] = target;
  start.writeUInt32LE(header.length, 5);
  return start;
}
