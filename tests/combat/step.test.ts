/*
 * Checks what buildings, garrisoned soldiers, healers and ships do as the combat step runs, and
 * when it removes the dead. Most tests place a tower on tile 30, 30, put passive enemies around it
 * and run `fight` for a time chosen to allow a known number of shots. Damage is then read with
 * `lost`. The exact figures hold for these short times and would change if a test ran longer.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, getById, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { clock, field } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { fight, lost, openField } from './field';

beforeEach(() => openField(() => T_GRASS));

function tower(type: BuildingType, level: number): Building {
  const made = makeBuilding(type, 30, 30, 'player');
  Object.assign(made, { powered: true, upgradeLevel: level });
  return made;
}

/** An enemy that does nothing, `dx`, `dy` tiles from the tower. */
function foe(type: UnitType, dx: number, dy = 0): Unit {
  // The added half measures from the middle of the tower's tile.
  const unit = makeUnit(type, (30.5 + dx) * TILE, (30.5 + dy) * TILE, 'enemy');
  unit.hp = unit.maxHp = 1e5;
  unit.knockdown = 1e5;
  return unit;
}

test('a turret fires stronger bursts at higher levels, and none without power', () => {
  const cases: [type: BuildingType, level: number, at: UnitType, damage: number][] = [
    ['GUN_TURRET', 1, 'TANK', 30],
    ['GUN_TURRET', 2, 'TANK', 60],
    ['GUN_TURRET', 2, 'HELICOPTER', 0],
    ['AA_TURRET', 3, 'HELICOPTER', 42],
    ['AA_TURRET', 3, 'TANK', 0],
  ];
  for (const [type, level, at, damage] of cases) {
    // A new field for each row, so that towers and targets of earlier rows can't join in.
    openField(() => T_GRASS);
    const turret = tower(type, level);
    const target = foe(at, 4);
    fight(0.5);
    assert.equal(lost(target), damage, `${type} ${level} at ${at}`);
    turret.powered = false;
    // The target is still in place, so the missing power alone keeps the turret silent.
    fight(2);
    assert.equal(lost(target), damage);
  }
});

test('a Tesla Coil strikes the unit that attacks it, and two more at half the damage', () => {
  const coil = tower('TESLA_COIL', 1);
  const near = foe('TANK', 3);
  const attacker = foe('TANK', 4);
  const others = [foe('TANK', 4, 1), foe('TANK', 4, 2), foe('TANK', 5), foe('TANK', 4, 4)];
  // The attacker is farther away than `near`, so choosing the nearest enemy would fail the test.
  attacker.targetId = coil.id;
  fight(0.1);
  assert.equal(lost(attacker), 60);
  const jumps = [near, ...others].map(lost);
  // Sorted because the test doesn't care which two units the lightning jumps to. The last one,
  // four tiles from the attacker, is checked separately as out of reach.
  assert.deepEqual(
    [...jumps].sort((a, b) => b - a),
    [30, 30, 0, 0, 0],
  );
  assert.equal(lost(others[3]), 0);
});

test('a SAM Tower shares out its missiles among the targets, its attacker first', () => {
  const sam = tower('SAM_TOWER', 3);
  sam.ammo = 3;
  const near = foe('HELICOPTER', 6);
  const attacker = foe('HELICOPTER', 12);
  attacker.targetId = sam.id;
  fight(0.2);
  assert.deepEqual(
    field.missiles.map((missile) => missile.targetId),
    [attacker.id, near.id, attacker.id],
  );
  assert.equal(sam.ammo, 0);
});

test('an Artillery Tower aims at a crowd rather than at the nearest enemy', () => {
  const gun = tower('ARTILLERY_TOWER', 1);
  const loner = foe('TANK', -6);
  for (const dy of [-1, 0, 1]) foe('TANK', 8, dy);
  fight(0.1);
  // Angle 0 is east, where the crowd stands, though the single tank in the west is nearer.
  assert.ok(Math.abs(gun.lastAttackAngle!) < 0.2);
  // A unit that attacks the tower counts for more than a small crowd.
  loner.targetId = gun.id;
  fight(6);
  // West is π or -π depending on the side from which it is reached, hence the absolute value.
  assert.ok(Math.abs(gun.lastAttackAngle!) > 3);
});

test('soldiers fire out of their bunker, each at its own rate; a Medic does not fire', () => {
  const bunker = tower('BUNKER', 1);
  const [medic, rifle, mortar] = (['MEDIC', 'INFANTRY', 'MORTAR'] as const).map((type) => {
    const soldier = makeUnit(type, bunker.x, bunker.y, 'player');
    soldier.state = 'garrisoned';
    return soldier;
  });
  // No entity has the id 9999. The combat step must drop it from the list and keep the others in
  // order.
  bunker.garrisoned = [medic.id, rifle.id, mortar.id, 9999];
  // In front of the bunker, and too near for the mortar.
  const target = foe('TANK', 2);
  fight(0.1);
  // One rifle shot falls into the six frames.
  assert.equal(lost(target), rifle.attack);
  assert.ok(rifle.attackTimer > 0);
  assert.equal(medic.attackTimer + mortar.attackTimer, 0);
  assert.deepEqual(bunker.garrisoned, [medic.id, rifle.id, mortar.id]);
});

test('a Medic heals the worst hurt soldier, an Engineer the worst damaged vehicle', () => {
  // The last two columns are the points that a Medic and an Engineer restore. The Bastion is worse
  // hurt than the Ranger, and the helicopter worse than the tank, but neither gets any treatment.
  const patients: [type: UnitType, share: number, side: 'player' | 'enemy', medic: number, engineer: number][] = [
    ['INFANTRY', 0.5, 'player', 0, 0],
    ['RANGER', 0.4, 'player', 8, 0],
    ['BASTION', 0.3, 'player', 0, 0],
    ['TANK', 0.2, 'player', 0, 10],
    ['HELICOPTER', 0.1, 'player', 0, 0],
  ];
  // The number is the column of `patients` that holds the expected result for this healer.
  for (const [healer, column] of [
    ['MEDIC', 3],
    ['ENGINEER', 4],
  ] as const) {
    openField(() => T_GRASS);
    const units = patients.map(([type, share, side], i) => {
      const unit = makeUnit(type, 30 * TILE + i * 10, 30 * TILE, side);
      unit.hp = unit.maxHp * share;
      return unit;
    });
    const before = units.map((unit) => unit.hp);
    makeUnit(healer, 30 * TILE, 31 * TILE, 'player');
    fight(0.5);
    assert.deepEqual(
      units.map((unit, i) => Math.round(unit.hp - before[i])),
      patients.map((row) => row[column]),
      healer,
    );
  }
});

test('the dead are removed after a while, and the living keep their order in the list', () => {
  openField((tx) => (tx < 20 ? T_WATER : T_GRASS));
  const dead = [makeUnit('TANK', 900, 900, 'player'), makeUnit('INFANTRY', 900, 900, 'player'), tower('WALL', 1)];
  const living = [makeUnit('MEDIC', 1500, 1500, 'player'), makeUnit('MEDIC', 1600, 1500, 'player')];
  // The dead stand between the living, so that a removal that skips or swaps entries would show.
  field.entities = [dead[0], living[0], dead[1], living[1], dead[2]];
  for (const entity of dead) entity.dead = true;
  const left = () => dead.map((entity) => getById(entity.id) !== null);
  // The checks fall at 0.9, 1.1, 2.1 and 4.1 seconds. The tank goes after about one second, the
  // wall by 2.1 and the soldier last.
  fight(0.9);
  assert.deepEqual(left(), [true, true, true]);
  fight(0.2);
  assert.deepEqual(left(), [false, true, true]);
  fight(1);
  assert.deepEqual(left(), [false, true, false]);
  fight(2);
  assert.deepEqual(field.entities, living);
});

test('a Battleship loads one missile after the other, and none into full cells', () => {
  openField(() => T_WATER);
  const ship = makeUnit('BATTLESHIP', 900, 900, 'player');
  ship.armament!.bsMissileAmmo = 4;
  fight(11.9);
  assert.equal(ship.armament!.bsMissileAmmo, 4);
  fight(0.2);
  assert.equal(ship.armament!.bsMissileAmmo, 5);
  // Long enough for two more missiles at 12 seconds each, but there is room for just one.
  fight(30);
  assert.equal(ship.armament!.bsMissileAmmo, 6);
  // The side has no base, so this also shows that the sandbox match keeps running.
  assert.ok(!clock.gameOver);
});
