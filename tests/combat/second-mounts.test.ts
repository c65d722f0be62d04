/*
 * Checks units that carry more than one weapon: a Mega Tank with a rear turret and missiles, and a
 * Spider Artillery with missiles and a gun. The tests step just the combat through `fight`, so
 * shells and missiles stay in the field's lists once fired. Those lists therefore hold all shots
 * of a test and can be counted at its end.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { type HeavyUnit, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { T_GRASS } from '../../src/match/world/match-setup';
import { field } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { fight, openField } from './field';

beforeEach(() => {
  openField(() => T_GRASS);
  field.shells = [];
});

/** A Mega Tank that faces east. Its rear turret points west. */
function megaTank(): HeavyUnit {
  const tank = makeUnit('MEGA_TANK', 1000, 1000, 'player') as HeavyUnit;
  return give(tank, { facingAngle: 0, turretAngle: 0, turretAngle2: Math.PI });
}

/** An enemy that does nothing and survives every hit. */
function dummy(type: UnitType, x: number, y = 1000): Unit {
  const unit = makeUnit(type, x, y, 'enemy');
  // The long `attackTimer` keeps the enemy from firing back.
  Object.assign(unit, { attackTimer: 1e6, hp: 1e6, maxHp: 1e6 });
  return unit;
}

const shelled = () => new Set(field.shells.map(({ targetId }) => targetId));

test("a Mega Tank's rear turret fires only at enemies behind the tank", () => {
  const tank = megaTank();
  const ahead = dummy('TANK', 1100);
  fight(1);
  // With its one enemy ahead, the rear turret has neither a target nor a recoil from a shot.
  assert.deepEqual([tank.armament.targetId2, tank.recoil2], [null, 0]);
  const astern = dummy('TANK', 850);
  // Ties the main guns to the enemy ahead, so that the shells at the one astern must come from the
  // rear turret.
  tank.targetId = ahead.id;
  fight(2);
  assert.equal(tank.armament.targetId2, astern.id);
  assert.deepEqual(shelled(), new Set([ahead.id, astern.id]));
});

test('a Mega Tank uses only its missiles against aircraft', () => {
  const tank = megaTank();
  const plane = dummy('HELICOPTER', 900);
  // The docked helicopter is nearer, 80 px against 100, and must still be passed over.
  dummy('HELICOPTER', 920).state = 'docked';
  fight(2);
  assert.equal(field.shells.length, 0);
  assert.deepEqual(
    field.missiles.map(({ targetId, samMissile }) => [targetId, samMissile]),
    [[plane.id, true]],
  );
  assert.deepEqual([tank.armament.samAmmo, tank.armament.samCooldown], [3, 3]);
});

test('a Spider Artillery shells a tank while its missiles are locked on an aircraft', () => {
  const spider = makeUnit('SPIDER_ARTILLERY', 1000, 1000, 'player');
  // The main target is the aircraft, so the gun has to find the tank by itself.
  spider.targetId = dummy('HELICOPTER', 1200).id;
  const tank = dummy('TANK', 1500);
  fight(0.3);
  assert.equal(field.shells.length, 0);
  fight(0.2);
  // The first shell leaves between 0.3 and 0.5 seconds, aimed at the tank's x and not at the
  // aircraft's.
  assert.deepEqual([field.shells.length, field.shells[0].tx], [1, tank.x]);
  fight(10);
  // Shells don't land here, so this counts all that were fired in 10.5 seconds.
  assert.ok(field.shells.length >= 5 && field.shells.length <= 7, `${field.shells.length} shells`);
});

test('a Spider Artillery ordered to fire at a point on the ground drops its shells around it', () => {
  const spider = makeUnit('SPIDER_ARTILLERY', 1000, 1000, 'player');
  give(spider, { state: 'attackground', attackGroundX: 1400, attackGroundY: 1000 });
  fight(8);
  assert.ok(field.shells.length >= 3);
  for (const { tx, ty } of field.shells) {
    const off = Math.hypot(tx - 1400, ty - 1000);
    // The scatter has a lower bound too: no shell is aimed closer than 15 px to the ordered point.
    assert.ok(off >= 15 && off <= 35, `${off} px off`);
  }
});
