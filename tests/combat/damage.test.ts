/*
 * Checks what one hit, kill or blast does to hit points, ranks, match statistics and oil. Before
 * each test a new grass field is opened. The tests then put units down by hand and call the damage
 * functions directly, without stepping the match, so no time passes between two calls. Effects are
 * read back from the units and from the shared per-side records in `sides`.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { doDamage } from '../../src/match/combat/damage';
import { triggerSelfDestruct } from '../../src/match/combat/self-destruct';
import { type Building, type Entity, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { buildCombatGrid } from '../../src/match/world/grids';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { getOil } from '../../src/match/world/oil';
import { field, ground, sides } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { openField } from './field';

const X = 20 * TILE;

beforeEach(() => openField(() => T_GRASS));

test('the damage of a hit depends on the types of attacker and target', () => {
  // `amount` goes into `doDamage` and `landed` is what the target loses, in whole points. For
  // example, 55 from a Rocket Launcher costs a tank 83, which is 1.5 times 55 (82.5) rounded up.
  const cases: [attacker: UnitType, target: UnitType | 'WALL', amount: number, landed: number][] = [
    ['TANK', 'TANK', 18, 18],
    ['ROBOT_DOG', 'TANK', 18, 5],
    ['ROBOT_DOG', 'INFANTRY', 18, 36],
    ['ROBOT_DOG', 'BASTION', 18, 5],
    ['SNIPER', 'INFANTRY', 20, 20],
    ['SNIPER', 'BASTION', 20, 2],
    ['SNIPER', 'WALL', 20, 2],
    ['ROCKET_LAUNCHER', 'HELICOPTER', 55, 99],
    ['ROCKET_LAUNCHER', 'TANK', 55, 83],
    ['ROCKET_LAUNCHER', 'INFANTRY', 55, 17],
    ['ROCKET_LAUNCHER', 'WALL', 55, 55],
    ['BATTLESHIP', 'HELICOPTER', 20, 30],
  ];
  for (const [attacker, type, amount, landed] of cases) {
    // Buildings are placed by tile, units by pixel, hence 5 against `X`.
    const target = type === 'WALL' ? makeBuilding(type, 5, 5, 'enemy') : makeUnit(type, X, X, 'enemy');
    const before = target.hp;
    doDamage(target, amount, makeUnit(attacker, X, X, 'player'));
    assert.equal(before - target.hp, landed, `${attacker} on ${type}`);
  }
});

test('armour research reduces damage, and only a torpedo hurts a dived submarine', () => {
  sides.techResearch.enemy.vehicleArmor = 4;
  const tank = makeUnit('TANK', X, X, 'enemy');
  doDamage(tank, 100);
  // Armour level 4 belongs to the side that is hit and takes 35 of the 100 points off.
  assert.equal(tank.maxHp - tank.hp, 65);

  const boat = makeUnit('SUBMARINE', X, X, 'enemy');
  boat.subSurfaced = false;
  doDamage(boat, 10);
  assert.equal(boat.hp, boat.maxHp);
  // The last argument marks the hit as a torpedo's. The two nulls show that this works without an
  // attacker.
  doDamage(boat, 10, null, null, true);
  assert.equal(boat.hp, boat.maxHp - 10);
});

test('a kill counts once and earns ranks; killing a friend counts only as a loss', () => {
  const tank = makeUnit('TANK', X, X, 'player');
  sides.techResearch.enemy.fieldSalvage = 2;
  // Each victim is hit twice, and the second hit on the dead unit must add nothing. Ranks come
  // with the third, fifth and eighth kill.
  const ranks = Array.from({ length: 9 }, () => {
    const victim = makeUnit('HELICOPTER', X, X, 'enemy');
    doDamage(victim, 1e6, tank);
    doDamage(victim, 1e6, tank);
    return tank.vetLevel;
  });
  assert.deepEqual(ranks, [0, 0, 1, 1, 2, 2, 2, 3, 3]);
  assert.equal(tank.attack, Math.round(UDEF.TANK.attack * 1.45));
  assert.equal(sides.gameStats.player.unitsKilled, 9);
  assert.equal(sides.gameStats.player.killedAircraft, 9);
  assert.equal(sides.gameStats.enemy.unitsLost, 9);
  // The salvage goes to the side that lost the aircraft. It is rounded per victim before it is
  // added up, so the test rounds before multiplying by 9.
  assert.equal(getOil('enemy'), 9 * Math.round(UDEF.HELICOPTER.cost * 0.2));

  doDamage(makeUnit('TANK', X, X, 'player'), 1e6, tank);
  assert.equal(tank.kills, 9);
  assert.equal(sides.gameStats.player.unitsKilled, 9);
  assert.equal(sides.gameStats.player.unitsLost, 1);
});

test('a quarter of the soldiers survive a transport shot down on land, none over the sea', () => {
  const onLand = shootDownFullTransport();
  // A quarter of six is 1.5, so either neighbour is accepted.
  assert.ok(onLand === 1 || onLand === 2, `${onLand} survivors`);
  ground.tileMap!.fill(T_WATER);
  assert.equal(shootDownFullTransport(), 0);
});

test('a gun turret answers a hit with a burst if it is loaded and has power', () => {
  const foe = makeUnit('HEAVY_TANK', X, X, 'enemy');
  const turret = makeBuilding('GUN_TURRET', 21, 20, 'player');
  turret.upgradeLevel = 3;
  turret.powered = false;
  doDamage(turret, 1, foe);
  assert.equal(foe.hp, foe.maxHp);

  turret.powered = true;
  doDamage(turret, 1, foe);
  doDamage(turret, 1, foe);
  // No time passes between the two hits, so the turret can't reload and the 90 points are a single
  // burst. The earlier hit without power must not have used up the load.
  assert.equal(foe.maxHp - foe.hp, 90);
});

test('a robot dog that blows itself up hurts friend and foe, but no aircraft', () => {
  const dog = makeUnit('ROBOT_DOG', X, X, 'player');
  const at = (type: UnitType, px: number, side: 'player' | 'enemy' = 'enemy') =>
    sturdy(makeUnit(type, X + px, X, side));
  // Expected damage by distance from the dog. A friend at the centre takes 400, half of an enemy's
  // 800. The reach ends between 100 and 101 px.
  const hit: [Unit, number][] = [
    [at('INFANTRY', 0), 800],
    [at('INFANTRY', 50), 560],
    [at('INFANTRY', 0, 'player'), 400],
    [at('TANK', 100), 160],
    [at('TANK', 101), 0],
    [at('HELICOPTER', 0), 0],
  ];
  // No frame runs in this test, so it has to build the grid itself, after all units are in place.
  buildCombatGrid(field.entities.filter(isUnit), field.entities.filter(isBuilding));
  triggerSelfDestruct(dog);
  // The second call must do nothing, or the damage and the loss count would double.
  triggerSelfDestruct(dog);
  for (const [unit, damage] of hit) assert.equal(unit.maxHp - unit.hp, damage, `${unit.type} at ${unit.x - X} px`);
  assert.equal(sides.gameStats.player.unitsLost, 1);
});

/** Returns how many of the six soldiers aboard survive. */
function shootDownFullTransport(): number {
  const transport = makeUnit('THUNDERHAWK', X, X, 'enemy');
  const troop = Array.from({ length: 6 }, () => makeUnit('INFANTRY', X, X, 'enemy'));
  // Passengers are linked from both sides: their state says they are aboard, and the transport's
  // cargo lists their ids.
  for (const soldier of troop) soldier.state = 'garrisoned';
  transport.cargo = troop.map((soldier) => soldier.id);
  doDamage(transport, 1e6);
  assert.equal(transport.cargo.length, 0);
  // Soldiers who die in the crash leave the garrisoned state as well, so `dead` alone tells who
  // survived.
  assert.ok(troop.every((soldier) => soldier.state === 'idle'));
  return troop.filter((soldier) => !soldier.dead).length;
}

/**
 * Gives a unit enough hit points to outlive the blast, so that the full damage can be read as
 * `maxHp - hp`.
 */
function sturdy(unit: Unit): Unit {
  unit.maxHp = 10000;
  unit.hp = 10000;
  return unit;
}

function isUnit(e: Entity): e is Unit {
  return !e.isBuilding;
}

function isBuilding(e: Entity): e is Building {
  return e.isBuilding;
}
