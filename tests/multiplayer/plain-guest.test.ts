import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BDEF, type BuildingType } from '../../src/match/world/buildings';
import { getOil } from '../../src/match/world/oil';
import { match } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { mpApplySnapshot } from '../../src/multiplayer/guest/apply-frame';
import { net } from '../../src/multiplayer/net';
import { giveOrder } from '../../src/multiplayer/orders/giving';
import { mpSendCmd } from '../../src/multiplayer/orders/sending';
import { onMpMessage } from '../../src/multiplayer/session/dispatch';
import { serializeEntity } from '../../src/multiplayer/wire/entity-records';
import { make, openMeadow } from '../every-order';
import { recordBattle, TYPES } from './great-battle';
import { openLine, openMachine } from './machine';
import { HEADER, KINDS, MEMBERS, readPlainly, sumPlainly } from './plain-guest';

const fullHp = (kind: string) => (UDEF[kind as UnitType] ?? BDEF[kind as BuildingType]).hp;

/** The advice for a developer whose change makes frames unreadable for `plain-guest.ts`. */
const NEWS = 'Guests written by others rely on this format: raise MP_WIRE_VERSION, then update plain-guest.ts.';

test('a guest written by others can read a battle of all units and buildings', () => {
  assert.deepEqual(KINDS, TYPES, NEWS);
  const world = new Map<unknown, { [member: string]: unknown }>();
  const kinds = new Set<unknown>();
  const told = new Set<string>();
  let seen = 0;
  for (const frame of recordBattle()) {
    const { header, entities, keep, missiles = [], bombs = [], shells = [] } = readPlainly(frame, fullHp);
    assert.ok((header._ht as number) >= 0);
    assert.deepEqual(
      Object.keys(header),
      HEADER.filter((member) => member in header),
    );
    if (header.reset) world.clear();
    for (const id of (header.removed ?? []) as number[]) world.delete(id);
    for (const entity of entities) {
      world.set(entity.id, entity);
      kinds.add(entity.type);
      for (const name in entity) told.add(name);
    }
    for (const id of keep) assert.ok(world.has(id));
    for (const { x, y, side } of [...missiles, ...bombs, ...shells])
      assert.ok(side && Number.isInteger(x) && Number.isInteger(y));
    seen += missiles.length * bombs.length * shells.length;
    if (!header.full) continue;
    // A sum of many fractions may be rounded either way.
    const difference =
      sumPlainly(world.values(), header.slotOil as object as { [side: string]: unknown }) -
      (header._stateHash as number);
    assert.ok(Math.abs(difference) <= 1, `the checksum is ${difference} off`);
  }
  assert.deepEqual([...kinds].sort(), [...TYPES].sort());
  assert.ok(seen > 0);
  // A guest may ignore these two members.
  assert.deepEqual(
    [...told].filter((name) => !MEMBERS.has(name)),
    ['scudLoaded', 'pb'],
    NEWS,
  );
  for (const name of ['_dk', '_cb', '_sm', '_salvoLeft', 'constructing', 'powered', 'fu'])
    assert.ok(told.has(name), name);
});

test('a guest written by others gets an answer each time it sends an order, and the order is carried out once', () => {
  openMeadow();
  openMachine();
  const answers: unknown[] = [];
  net.mpWs = openLine((message) => typeof message === 'string' && answers.push(JSON.parse(message)));
  Object.assign(match, { isMultiplayer: true, isHost: true, localSide: 'player' });
  const send = (order: object) => onMpMessage({ type: 'CMD', fromSide: 'player2', fromPid: 1, ...order });
  send({ action: 'VERSION_CHECK', version: '0.9.72', wire: 35, pid: 1 });

  const barracks = make('BARRACKS', 'player2');
  const oil = getOil('player2');
  const train = { action: 'TRAIN', buildingId: barracks.id, utype: 'INFANTRY', _cmdId: 41 };
  for (let tries = 0; tries < 4; tries++) send(train);
  assert.deepEqual(barracks.trainQueue, ['INFANTRY']);
  assert.equal(getOil('player2'), oil - UDEF.INFANTRY.cost);
  const answered = answers.map((answer) => (answer as { cmdId: unknown }).cmdId);
  assert.deepEqual(answered, [41, 41, 41, 41]);

  const prey = make('TANK', 'player');
  const tank = make('TANK', 'player2', { x: prey.x + 60, y: prey.y });
  send({ action: 'ATTACK', unitId: tank.id, targetId: prey.id });
  assert.equal(tank.targetId, prey.id);

  // An order in two parts is carried out when both have arrived.
  const halves = [make('TANK', 'player2'), make('TANK', 'player2')];
  for (const [part, { id }] of halves.entries()) {
    assert.ok(halves.every(({ state }) => state === 'idle'));
    send({ action: 'MOVE', unitIds: [id], wx: 1500, wy: 1400, _batch: 1, _part: part, _of: 2 });
  }
  assert.ok(halves.every(({ state }) => state === 'moving'));
});

test('a host written by others can read the orders of this game’s guest', () => {
  openMeadow();
  openMachine();
  const orders: { [member: string]: unknown }[] = [];
  net.mpWs = openLine((message) => orders.push(JSON.parse(String(message))));
  Object.assign(match, { isMultiplayer: true, isHost: false, localSide: 'player2' });
  const unitIds = Array.from({ length: 401 }, () => 7);
  mpSendCmd({ action: 'ATTACK', unitIds: [7, 8], targetId: 9 });
  mpSendCmd({ action: 'MOVE', unitIds, wx: 1, wy: 2 });
  const [attack, first, second] = orders;
  const { _cmdId } = attack;
  assert.ok(Number.isInteger(_cmdId));
  assert.deepEqual(attack, { type: 'CMD', action: 'ATTACK', unitId: 7, unitIds: [7, 8], targetId: 9, _cmdId });
  assert.deepEqual([first._part, second._part, second._of, first._batch], [0, 1, 2, second._batch]);
});

test('an order costs its oil once, even if a host written by others doesn’t say when it carried out the order', () => {
  openMeadow();
  openMachine();
  const orders: { _cmdId: number }[] = [];
  net.mpWs = openLine((message) => orders.push(JSON.parse(String(message))));
  Object.assign(match, { isMultiplayer: true, isHost: false, localSide: 'player2' });
  net.mpSnapDt = 0.066;
  const barracks = make('BARRACKS', 'player2');
  const tell = (ht: number, oil: number) => {
    mpApplySnapshot({
      type: 'SNAPSHOT',
      ht,
      slotOil: { player2: oil },
      entities: [serializeEntity(barracks)],
      keep: [],
    });
    return getOil('player2');
  };
  tell(1000, 500);
  giveOrder({ action: 'TRAIN', buildingId: barracks.id, utype: 'INFANTRY' });
  const rest = 500 - UDEF.INFANTRY.cost;
  assert.equal(getOil('player2'), rest);
  onMpMessage({ type: 'CMD_ACK', fromSide: 'player', forSide: 'player2', cmdId: orders[0]._cmdId });
  assert.equal(tell(1066, 500), rest, 'this snapshot is older than the order');
  assert.equal(tell(1300, rest), rest);
});
