import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { getSlot } from '../../src/match/world/seats';
import { field, match, pointer, selection } from '../../src/match/world/state';
import { net } from '../../src/multiplayer/net';
import { coPresenceOrder, coPresenceTick, coPresLive } from '../../src/multiplayer/session/co-presence';
import { onMpMessage } from '../../src/multiplayer/session/dispatch';
import { PRESENCE_MAX_BYTES } from '../../src/relay/protocol';
import { make, openMeadow } from '../every-order';
import { openLine } from './machine';

/** What this machine has told its partner, as text. */
let told: string[];

/** This machine hosts a match, and another player shares its side. */
beforeEach(() => {
  openMeadow();
  Object.assign(match, { isMultiplayer: true, isHost: true, localSide: 'player', mpSharedControl: true });
  getSlot('player2')!.coOf = 'player';
  pointer.mouseOnCanvas = true;
  told = [];
  net.mpWs = openLine((text) => told.push(text as string));
});

function wait(seconds: number, meanwhile = () => {}): void {
  for (let pass = 0; pass < 60 * seconds; pass++) {
    meanwhile();
    coPresenceTick(1 / 60);
  }
}

/** Receives the last message of this machine, as if the partner had sent it. */
function mirror(fromSide = 'player2', rest: object = {}): void {
  onMpMessage({ ...JSON.parse(told.at(-1)!), ...rest, fromSide });
}

test('a player sees where the partner points, what the partner selects and which orders the partner gives', () => {
  const bombers = [1000, 1200].map((attackGroundX) => make('BOMBER', 'player', { attackGroundX, attackGroundY: 900 }));
  const base = make('RADAR');
  const ids = [base, ...bombers].map(({ id }) => id);
  selection.selectedIds = new Set(ids);
  pointer.mouseWorld = { x: 700.4, y: 800.6 };
  coPresenceOrder('attack', 1200, 900);
  coPresenceOrder('attack', 1000, 900);
  wait(0.01);
  mirror('enemy');
  assert.equal(coPresLive(), null, 'an ally who is no partner doesn’t count');
  mirror();
  const partner = coPresLive()!;
  assert.deepEqual([partner.c, partner.s], [[700, 801], ids]);
  const order = { k: 'attack', x: 1200, y: 900, t: null, u: ids.slice(1), p: [1000, 900, 1200, 900] };
  assert.deepEqual(partner.o, order);

  pointer.mouseOnCanvas = false;
  wait(0.5);
  mirror();
  assert.deepEqual([coPresLive()!.c, coPresLive()!.o], [null, order]);
  mirror('player2', { c: ['<b>', 1], v: [1], s: {}, o: { k: 1 } });
  assert.deepEqual(coPresLive()!.s, ids, 'nonsense changes nothing');
  wait(3.1);
  assert.equal(coPresLive(), null, 'a silent partner disappears');
});

test('partners send little while nothing happens, and no message longer than the relay accepts', () => {
  wait(5);
  assert.equal(told.length, 5);
  wait(5, () => pointer.mouseWorld.x++);
  assert.ok(told.length > 40 && told.length <= 46, `${told.length} messages`);

  field.nextEntityId = 1_000_000;
  selection.selectedIds = new Set(Array.from({ length: 200 }, () => make('TANK').id));
  for (let i = 0; i < 60; i++) coPresenceOrder('attack', 1000 + i, 900);
  told = [];
  wait(0.3);
  const [order, next] = told.map((text) => JSON.parse(text));
  assert.deepEqual([order.o.u.length, order.s, next.s.length], [60, undefined, 120]);
  assert.ok(told.every((text) => text.length <= PRESENCE_MAX_BYTES));
});
