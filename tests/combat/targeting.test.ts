/*
 * Checks how units choose, keep and drop their targets, on their own and under orders. The shooter
 * usually stands at `HERE`, with enemies that survive all fire placed to the east of it. `fight`
 * is used where nobody should move, so distances stay as set, and `play` where units have to walk,
 * dive or let a missile fly. Several tests change the shared match settings, such as the type of a
 * player or peace time.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { doDamage } from '../../src/match/combat/damage';
import { setDeployed } from '../../src/match/movement/deploying';
import { setDived } from '../../src/match/movement/submarines';
import { attackTogether } from '../../src/match/orders/attacks';
import { queueWaypoint } from '../../src/match/orders/formations';
import { type Entity, makeBuilding, makeUnit, type Submarine, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { ground, match } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { fight, lost, openField, play } from './field';

/** Its x and y differ, so that a test fails when the game mixes them up. */
const HERE = { x: 30 * TILE, y: 18 * TILE };

beforeEach(() => openField(() => T_GRASS));

/** An enemy `tiles` east of `HERE`. */
function foe(type: UnitType | 'WALL' | 'POWER_PLANT', tiles: number): Entity {
  // Buildings are made from tile numbers and units from pixels, so the distance is turned into a
  // position in two ways.
  const unarmed = type === 'WALL' || type === 'POWER_PLANT';
  const made = unarmed
    ? makeBuilding(type, 30 + tiles, 18, 'enemy')
    : makeUnit(type, HERE.x + tiles * TILE, HERE.y, 'enemy');
  made.hp = made.maxHp = 1e6;
  return made;
}

test('an idle unit picks the enemy that suits its weapon best', () => {
  // `picked` is an index into `foes`, or null if the unit should find no target. In most rows the
  // better target is the farther one, so that choosing by distance fails.
  const cases: [shooter: UnitType, foes: [UnitType | 'WALL', number][], picked: number | null][] = [
    [
      'INFANTRY',
      [
        ['MEDIC', 4],
        ['TANK', 3],
      ],
      1,
    ],
    [
      'SNIPER',
      [
        ['TANK', 4],
        ['MEDIC', 11],
      ],
      1,
    ],
    [
      'SNIPER',
      [
        ['BASTION', 6],
        ['TANK', 4],
      ],
      1,
    ],
    [
      'ROCKET_LAUNCHER',
      [
        ['MEDIC', 2],
        ['TANK', 5],
      ],
      1,
    ],
    [
      'ROCKET_LAUNCHER',
      [
        ['TANK', 2],
        ['HELICOPTER', 5],
      ],
      1,
    ],
    // The soldier is too close for a mortar to hit.
    [
      'MORTAR',
      [
        ['MEDIC', 1],
        ['TANK', 5],
      ],
      1,
    ],
    ['MORTAR', [['MEDIC', 1]], null],
    ['MEDIC', [['TANK', 2]], null],
  ];
  for (const [type, foes, picked] of cases) {
    openField(() => T_GRASS);
    const shooter = makeUnit(type, HERE.x, HERE.y, 'player');
    const around = foes.map(([kind, tiles]) => foe(kind, tiles));
    fight(0.1);
    assert.equal(shooter.targetId, picked === null ? null : around[picked].id, `${type} among ${foes.join(' and ')}`);
  }
});

test("a computer player's idle unit attacks a building rather than a nearer soldier", () => {
  match.gameSlots.find((slot) => slot.side === 'player')!.type = 'ai';
  const soldier = makeUnit('INFANTRY', HERE.x, HERE.y, 'player');
  // Delays `lookForFight`, so that `lookAroundIdle` chooses the target.
  soldier.aggroTimer = 1;
  // Half a tile nearer than the wall.
  foe('MEDIC', 3.5);
  const wall = foe('WALL', 4);
  // Shorter than the `aggroTimer` of one second set above.
  fight(0.1);
  assert.equal(soldier.targetId, wall.id);
});

test('soldiers on a coast ignore ships out of their reach that fire at them, and attack tanks that have landed', () => {
  for (const type of ['human', 'ai'] as const) {
    // The soldier stands in tile column 30, the last one on land.
    openField((tx) => (tx > 30 ? T_WATER : T_GRASS));
    match.gameSlots.find((slot) => slot.side === 'player')!.type = type;
    const guard = makeUnit('INFANTRY', HERE.x, HERE.y, 'player');
    const ship = foe('DESTROYER', 4);
    // Naming the ship as the attacker gives the soldier a reason to strike back. It must not, as
    // the ship is on water and out of its reach.
    doDamage(guard, 1, ship);
    assert.equal(guard.targetId, null);
    // West of the soldier and farther away than the ship, but on land.
    const landed = foe('TANK', -4.5);
    fight(0.5);
    assert.equal(guard.targetId, landed.id, type);
  }
});

test('a unit that is ordered to move fires at enemies on its way without stopping', () => {
  const walker = makeUnit('INFANTRY', HERE.x, HERE.y, 'player');
  // The path leads west, away from the enemy in the east.
  give(walker, { state: 'moving', playerOrder: true, path: [{ x: 0, y: HERE.y }] });
  const near = foe('TANK', 2);
  fight(0.5);
  assert.ok(near.hp < near.maxHp);
  assert.equal(walker.state, 'moving');
  // The shots must not turn into a target, since that would pull the soldier off its way.
  assert.equal(walker.targetId, null);
  assert.equal(walker.path.length, 1);
});

test('a weapon has to reach the wall of a building, but the centre of a unit', () => {
  // The shooter's range is 3 tiles. The plant's centre is 3.4 tiles away, its wall less than 3.
  const plant = foe('POWER_PLANT', 0);
  // Sets the range by hand, so that the test doesn't depend on the unit's own value.
  const gunner = (type: UnitType, x: number): Unit => {
    const unit = makeUnit(type, x, plant.y, 'player');
    unit.range = 3 * TILE;
    return unit;
  };
  const shooter = gunner('INFANTRY', plant.x + 3.4 * TILE);
  // Holding position rules out a step towards the target.
  shooter.order.holdPos = { x: shooter.x, y: shooter.y };
  fight(0.5);
  assert.ok(plant.hp < plant.maxHp);

  openField(() => T_GRASS);
  const tank = foe('TANK', 3.4);
  const other = gunner('INFANTRY', HERE.x);
  // `gunner` places units on the height of the power plant from the first half, so the second
  // shooter is moved to the tank's row.
  other.y = HERE.y;
  other.order.holdPos = { ...HERE };
  fight(0.5);
  assert.equal(tank.hp, tank.maxHp);
});

test('an ordered chase ends only when the target has run far from where it was last seen', () => {
  const hunter = makeUnit('INFANTRY', HERE.x, HERE.y, 'player');
  const prey = foe('TANK', 3);
  // Puts the hunter on the prey. `orderTX` and `orderTY` record where the prey is at this moment,
  // which is the spot the leash is measured from; null as the argument means that the unit chose
  // the target itself.
  const chase = (orderedTargetId: number | null) => {
    give(hunter, { state: 'attacking', playerOrder: true, targetId: prey.id });
    give(hunter, { orderedTargetId: orderedTargetId, orderTX: prey.x, orderTY: prey.y });
  };
  const leash = hunter.vision + 8 * TILE;

  chase(prey.id);
  prey.x = HERE.x + leash - 10;
  // Exactly one frame, so each position is judged once.
  fight(1 / 60);
  assert.equal(hunter.targetId, prey.id);
  // The recorded spot is 3 tiles east of the hunter, so this is 10 px beyond the leash.
  prey.x = HERE.x + 3 * TILE + leash + 10;
  fight(1 / 60);
  assert.equal(hunter.targetId, null);

  // A target that the unit chose itself is dropped when it is out of sight.
  prey.x = HERE.x + hunter.vision + 10;
  // Without an order the limit is the unit's vision, 8 tiles shorter than the leash.
  chase(null);
  fight(1 / 60);
  assert.equal(hunter.targetId, null);
});

test('a deployed SCUD fires at its ordered building, even if only the edge is in range and a wall is nearer', () => {
  const airfield = makeBuilding('AIRFIELD', 50, 30, 'enemy');
  airfield.hp = airfield.maxHp = 1e6;
  // The 33 tiles are measured to the centre of the airfield, and its near edge is closer.
  const scud = makeUnit('SCUD', airfield.x - 33 * TILE, airfield.y, 'player');
  // Four tile columns in front of the launcher, on the line to the airfield.
  const near = makeBuilding('WALL', Math.floor(scud.x / TILE) + 4, 30, 'enemy');
  near.hp = near.maxHp = 1e6;
  attackTogether([scud], airfield.id);
  setDeployed(scud, true);
  // The missile has to fly and hit, so the whole match is stepped.
  play(30);
  assert.deepEqual([scud.targetId === airfield.id, lost(airfield) > 0, lost(near)], [true, true, 0]);
});

test('a submarine that dives is still hunted, and keeps a target that it is given while diving', () => {
  openField(() => T_WATER);
  const hunter = makeUnit('DESTROYER', HERE.x, HERE.y, 'player');
  const boat = makeUnit('SUBMARINE', HERE.x + 12 * TILE, HERE.y, 'enemy');
  // The order of these calls matters: the hunter gets its target before the dive begins, and the
  // submarine gets its own while going down.
  attackTogether([hunter], boat.id);
  setDived(boat as Submarine, true);
  attackTogether([boat], hunter.id);
  play(2);
  // The first value shows that the dive was completed, so the targets were kept through all of it.
  assert.deepEqual([boat.subSurfaced, hunter.targetId, boat.targetId], [false, boat.id, hunter.id]);
});

test('soldiers go on to their queued waypoints after a fight, whether the fight was ordered or not', () => {
  for (const isOrdered of [true, false]) {
    openField(() => T_GRASS);
    const squad = Array.from({ length: 12 }, (_, i) => makeUnit('INFANTRY', HERE.x + 20 * i, HERE.y, 'player'));
    // Medics don't shoot back, and with normal hit points they die, so the fight comes to an end.
    const foes = [3, 4].map((tiles) => makeUnit('MEDIC', HERE.x + tiles * TILE, HERE.y + 2 * TILE, 'enemy'));
    // Without an order, half a second of play lets the soldiers start the fight themselves before
    // the waypoints are queued.
    if (isOrdered) attackTogether(squad, foes[0].id);
    else play(0.5);
    for (const soldier of squad) queueWaypoint(soldier, { type: 'move', x: HERE.x, y: 50 * TILE });
    play(60);
    // The waypoint is at 50 tiles; anyone past 45 has clearly walked on from row 18, with some
    // room for a crowd at the goal.
    assert.equal(squad.filter(({ y }) => y > 45 * TILE).length, 12, isOrdered ? 'ordered' : 'not ordered');
  }
});

test("in peace time units keep their targets but don't fire, and stop shelling foreign territory", () => {
  const soldier = makeUnit('INFANTRY', HERE.x, HERE.y, 'player');
  const target = foe('TANK', 2);
  give(soldier, { state: 'attacking', playerOrder: true, targetId: target.id, orderedTargetId: target.id });
  // One gun shells column 20, the other column 40. The border set below lies at column 32, so the
  // first target is on home ground and the second on enemy ground.
  const guns = [20 * TILE, 40 * TILE].map((x) => {
    const gun = makeUnit('ARTILLERY', HERE.x, HERE.y, 'player');
    return give(gun, { state: 'attackground', attackGroundX: x, attackGroundY: HERE.y });
  });
  match.peaceTime = 5;
  // One owner per tile, row by row, so `i % 64` is the column.
  ground.peaceCells = Array.from({ length: 64 * 64 }, (_, i) => (i % 64 < 32 ? 'player' : 'enemy'));
  try {
    fight(0.3);
  } finally {
    // Both settings are shared with the tests that follow, so they are reset even if the step
    // throws.
    match.peaceTime = 0;
    ground.peaceCells = null;
  }
  // A timer still at 0 shows that the soldier hasn't fired, though its target is in range and
  // kept.
  assert.deepEqual([soldier.targetId, soldier.attackTimer], [target.id, 0]);
  assert.equal(target.hp, target.maxHp);
  assert.deepEqual(
    guns.map((gun) => [gun.state, gun.attackTimer > 0]),
    [
      ['attackground', true],
      ['idle', false],
    ],
  );
});

test('a Zeus that holds its fire picks no target, and goes idle when its ordered target is gone', () => {
  openField(() => T_WATER);
  const boat = makeUnit('ZEUS_SUB', HERE.x, HERE.y, 'player');
  // The boat is attacking by order but has no target, as after the loss of one. The destroyer 4
  // tiles away would be a tempting replacement.
  give(boat, { weaponsHold: true, state: 'attacking', playerOrder: true });
  foe('DESTROYER', 4);
  fight(0.6);
  assert.deepEqual([boat.state, boat.targetId, boat.submarine!.zeusSalvoLeft], ['idle', null, 0]);
});
