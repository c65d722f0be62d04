import assert from 'node:assert/strict';
import { after, beforeEach, test } from 'node:test';
import { carryOut, type Order } from '../../src/match/order';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { fog, ground, match } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { mpGuestOrderSync } from '../../src/multiplayer/guest/order-feedback';
import { giveOrder } from '../../src/multiplayer/orders/giving';
import { serializeEntity } from '../../src/multiplayer/wire/entity-records';
import { openField, play } from '../combat/field';

/** Two islands with a strait of 16 tiles between them. */
beforeEach(() => openField((tx) => (tx >= 20 && tx < 36 ? T_WATER : T_GRASS)));
after(() => {
  Object.assign(match, { isMultiplayer: false, isHost: true });
  fog.fogMap = null;
});

const unitAt = (type: UnitType, tx: number) => makeUnit(type, (tx + 0.5) * TILE, 30.5 * TILE, 'player');
const placeAt = (tx: number) => ({ wx: (tx + 0.5) * TILE, wy: 30.5 * TILE });

const leg = { action: 'WAYPOINT', wpType: 'move' } as const;
const ORDERS: readonly [who: UnitType, from: number, action: Order['action'], to: number, hasWay: boolean][] = [
  ['TANK', 12, 'MOVE', 50, false],
  ['TANK', 12, 'PATROL_SET', 50, false],
  ['TANK', 12, 'WAYPOINT', 50, false],
  ['TANK', 12, 'ATTACK', 37, false],
  ['TANK', 12, 'MOVE', 28, false],
  // From tile 12 the tank can go to the shore. At tile 19 it stands there already, so the order is refused.
  ['TANK', 12, 'MOVE', 23, true],
  ['TANK', 19, 'MOVE', 23, false],
  // The tank would hardly move between the ends of this patrol.
  ['TANK', 17, 'PATROL_SET', 23, false],
  ['TANK', 16, 'PATROL_SET', 23, true],
  ['ARTILLERY', 12, 'ATTACK', 31, true],
  ['ARTILLERY', 12, 'ATTACK_GROUND', 31, true],
  ['ARTILLERY', 12, 'ATTACK_GROUND', 50, false],
  ['DESTROYER', 28, 'MOVE', 50, false],
  ['DESTROYER', 28, 'ATTACK', 38, true],
  ['DESTROYER', 28, 'ATTACK', 50, false],
  ['ACV', 28, 'MOVE', 50, true],
  ['HELICOPTER', 12, 'ATTACK', 50, true],
];

for (const isHost of [true, false]) {
  test(`${isHost ? 'a player' : 'a guest'} is told when no unit can reach the goal, and units that can’t reach it stay idle`, () => {
    Object.assign(match, { isMultiplayer: !isHost, isHost });
    for (const [who, from, action, to, hasWay] of ORDERS) {
      const unit = unitAt(who, from);
      const targetId = makeBuilding('BARRACKS', to, 30, 'enemy').id;
      const order = { ...(action === 'WAYPOINT' ? leg : { action }), unitIds: [unit.id], ...placeAt(to), targetId };
      const { taken, refusal } = giveOrder(order as Order);
      const told = `${who} ${from} ${action} ${to}`;
      assert.deepEqual([taken, refusal?.text], hasWay ? [[unit.id], undefined] : [[], 'No way there'], told);
      assert.equal(unit.state !== 'idle', hasWay, told);
    }
    const [tank, gunship] = [unitAt('TANK', 12), unitAt('GUNSHIP', 12)];
    const { taken, refusal } = giveOrder({ action: 'MOVE', unitIds: [tank.id, gunship.id], ...placeAt(50) });
    assert.deepEqual([taken, refusal, tank.state], [[gunship.id], null, 'idle']);
  });
}

test('in peace time an attack across the border is refused, unless the target is already in range', () => {
  openField(() => T_GRASS);
  match.peaceTime = 5;
  ground.peaceCells = Array.from({ length: 64 * 64 }, (_, i) => (i % 64 < 32 ? 'player' : 'enemy'));
  try {
    const attack = (type: UnitType, from: number, to: number) =>
      giveOrder({
        action: 'ATTACK',
        unitIds: [unitAt(type, from).id],
        targetId: makeBuilding('BARRACKS', to, 30, 'enemy').id,
      });
    for (const type of ['TANK', 'FIGHTER', 'STEALTH_BOMBER'] as const) {
      assert.match(attack(type, 12, 55).refusal?.text ?? '', /^Peace time/, type);
    }
    assert.equal(attack('TANK', 31, 33).taken.length, 1);
    const group = [unitAt('TANK', 12).id, unitAt('ARTILLERY', 14).id];
    const shelling = giveOrder({ action: 'ATTACK_GROUND', unitIds: group, ...placeAt(40) });
    assert.match(shelling.refusal?.text ?? '', /^Peace time/, 'not that a Tank can’t fire at the ground');
  } finally {
    Object.assign(match, { peaceTime: 0 });
    ground.peaceCells = null;
  }
});

test('a rally point must be unexplored, or within reach of some unit that the factory makes', () => {
  const none = 'No way there';
  const cases: [factory: BuildingType, inland: string, atSea: string, beyond: string][] = [
    ['BARRACKS', '', none, none],
    ['AIRFIELD', '', '', ''],
    ['NAVAL_DOCK', 'Naval Dock: only ACV can go there', '', 'Naval Dock: only ACV can go there'],
  ];
  const rally = ({ id: buildingId }: Building, tx: number) => {
    const { wx: x, wy: y } = placeAt(tx);
    const { refusal, note } = giveOrder({ action: 'SET_RALLY', buildingId, x, y, path: [{ x, y }] });
    return refusal?.text ?? note?.text ?? '';
  };
  for (const [type, ...answers] of cases) {
    const factory = makeBuilding(type, 17, 40, 'player');
    const told = [5, 29, 55].map((tx) => rally(factory, tx));
    assert.deepEqual(told, answers, type);
    assert.equal(factory.rallyPoint?.x, placeAt(type === 'BARRACKS' ? 5 : 55).wx);
    fog.fogMap = new Uint8Array(ground.MAP_W * ground.MAP_H);
    assert.equal(rally(factory, 55), '');
    fog.fogMap = null;
  }
});

test('units sent to an unexplored place beyond the sea go to the shore, and no message reveals the sea', () => {
  fog.fogMap = new Uint8Array(ground.MAP_W * ground.MAP_H);
  const tank = unitAt('TANK', 5);
  assert.deepEqual(giveOrder({ action: 'MOVE', unitIds: [tank.id], ...placeAt(50) }).taken, [tank.id]);
  play(20);
  assert.ok(Math.abs(tank.x / TILE - 19.5) < 1, `${tank.x / TILE}`);

  // A group doesn't reveal the sea either: all units accept the order, even the tank that is at the shore already.
  const group = [tank, unitAt('TANK', 5), unitAt('DESTROYER', 22), unitAt('HELICOPTER', 5)];
  const unitIds = group.map(({ id }) => id);
  assert.deepEqual(new Set(giveOrder({ action: 'MOVE', unitIds, ...placeAt(50) }).taken), new Set(unitIds));
  play(25);
  const places = group.map(({ x }) => Math.floor(x / TILE));
  assert.ok(places[1] >= 17 && places[2] >= 33 && places[3] >= 49, `${places}`);
});

test('soldiers who wait for a transport or are aboard can be told where to go once they get out', () => {
  const soldiers = [12, 13, 19].map((tx) => unitAt('INFANTRY', tx));
  const unitIds = soldiers.map(({ id }) => id);
  for (const [hawkAt, isAboard] of [
    [2, false],
    [12, true],
  ] as const) {
    const hawk = unitAt('THUNDERHAWK', hawkAt);
    giveOrder({ action: 'THAWK_LOAD', hawkId: hawk.id, unitIds, loadType: 'infantry' });
    play(0.2);
    assert.equal(soldiers[0].state === 'garrisoned', isAboard);
    assert.deepEqual(giveOrder({ ...leg, unitIds, ...placeAt(55) }).taken, unitIds);
    play(15);
    giveOrder({ action: 'MOVE', unitIds: [hawk.id], ...placeAt(40) });
    play(15);
    giveOrder({ action: 'THAWK_UNLOAD', hawkId: hawk.id });
    play(25);
    for (const soldier of soldiers) {
      assert.ok(soldier.x > 53 * TILE, `${soldier.x / TILE}`);
      soldier.x -= 43 * TILE;
    }
    hawk.dead = true;
  }
});

test('a guest can also send waypoints to soldiers who wait for a transport, though no snapshot shows that they wait', () => {
  Object.assign(match, { isMultiplayer: true, isHost: false });
  const [hawk, soldier] = [unitAt('THUNDERHAWK', 2), unitAt('INFANTRY', 12)];
  const unitIds = [soldier.id];
  carryOut({ action: 'THAWK_LOAD', hawkId: hawk.id, unitIds, loadType: 'infantry' }, 'player');
  mpGuestOrderSync(soldier, serializeEntity(soldier));
  assert.deepEqual(giveOrder({ ...leg, unitIds, ...placeAt(50) }).taken, unitIds);
});

test('no tank of a group sent to a narrow strait stays behind, even if its place in the group lies beyond the water', () => {
  openField((tx) => (tx === 30 || tx === 31 ? T_WATER : T_GRASS));
  const tanks = Array.from({ length: 30 }, (_, i) =>
    makeUnit('TANK', (6 + (i % 5) * 1.2) * TILE, (20 + Math.floor(i / 5) * 1.2) * TILE, 'player'),
  );
  giveOrder({ action: 'MOVE', unitIds: tanks.map(({ id }) => id), ...placeAt(29) });
  play(25);
  for (const { x } of tanks) assert.ok(x > 20 * TILE, `${x / TILE}`);
});

test('a unit without a weapon for a target says so, and continues its previous order', () => {
  const against = (type: UnitType, targetTx: number, ...units: Unit[]) => {
    const { id: targetId } = makeUnit(type, (targetTx + 0.5) * TILE, 30.5 * TILE, 'enemy');
    const { taken, refusal } = giveOrder({ action: 'ATTACK', unitIds: units.map(({ id }) => id), targetId });
    return refusal?.text ?? taken;
  };
  const [tank, flak] = [unitAt('TANK', 5), unitAt('ANTIAIR', 6)];
  giveOrder({ action: 'MOVE', unitIds: [tank.id], ...placeAt(15) });
  assert.equal(against('HELICOPTER', 12, tank), 'Tank cannot attack that');
  assert.deepEqual(against('HELICOPTER', 12, tank, flak), [flak.id]);
  assert.equal(tank.state, 'moving');
  const boat = unitAt('SUBMARINE', 22);
  assert.equal(against('DESTROYER', 28, boat), 'Submarine: dive before attacking that');
  boat.subSurfaced = false;
  assert.deepEqual(against('DESTROYER', 28, boat), [boat.id]);
});

test('a launcher that is ordered to attack says why it can’t fire yet', () => {
  const [scud, near, far] = [unitAt('SCUD', 2), unitAt('TANK', 15), makeUnit('TANK', 100, 2000, 'enemy')];
  near.side = 'enemy';
  const attack = ({ id: targetId }: Unit) => giveOrder({ action: 'ATTACK', unitIds: [scud.id], targetId }).note?.text;
  assert.equal(attack(near), 'SCUD Launcher: deploy before firing');
  giveOrder({ action: 'SCUD_DEPLOY', unitIds: [scud.id], deploy: true });
  assert.equal(attack(near), undefined);
  assert.equal(attack(far), 'SCUD Launcher: target out of range — a deployed launcher cannot move');
});
