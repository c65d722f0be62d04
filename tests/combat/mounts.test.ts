/*
 * Checks the geometry of gun mounts: where a shot leaves a unit, and how far the turrets of a Mega
 * Tank and a Dreadnought can turn. The functions under test take angles in radians and return
 * points or new angles, so no frame is stepped. The tables for turning are written in degrees and
 * converted on the way in and out.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import {
  artilleryMuzzle,
  dreadBlocked,
  dreadCellWorld,
  dreadMuzzles,
  dreadSlew,
  megaMuzzles,
  megaRearBlocked,
  megaRearSlew,
  scudLaunchPoint,
  tankMuzzle,
} from '../../src/match/combat/mounts';
import { bastionMuzzles, soldierMuzzle } from '../../src/match/combat/rifles';
import { makeUnit, type Unit } from '../../src/match/world/entity';
import { T_GRASS } from '../../src/match/world/match-setup';
import type { Point } from '../../src/match/world/records/geometry';
import type { UnitType } from '../../src/match/world/units';
import { openField } from './field';

beforeEach(() => openField(() => T_GRASS));

/**
 * The y axis points down, so north is a negative angle.
 */
const NORTH = -Math.PI / 2;
const degrees = (angle: number) => (angle * 180) / Math.PI;
const radians = (angle: number) => (angle * Math.PI) / 180;

test('a shot leaves from where the barrel is drawn', () => {
  // The unit stands at the origin, so x and y are the muzzle's offset from its centre. The tank
  // rows set hull and turret at right angles, to show that the muzzle follows the turret. A Ranger
  // facing 1 or π - 1 has the same y and opposite x: the drawing is mirrored, not rotated.
  const cases: [type: UnitType, facing: number, turret: number, muzzle: (e: Unit) => Point, x: number, y: number][] = [
    ['HEAVY_TANK', 0, NORTH, tankMuzzle, 2, -27],
    ['TANK', NORTH, 0, tankMuzzle, 20, 0],
    ['ARTILLERY', NORTH, 0, artilleryMuzzle, 0, -31],
    ['SCUD', 0, 0, scudLaunchPoint, -13, 0],
    ['MEGA_TANK', 0, 0, (e) => megaMuzzles(e, 1, 0)[0], 42.9, 3.978],
    ['MEGA_TANK', 0, 0, (e) => megaMuzzles(e, 2, Math.PI)[0], -33.8, -3.315],
    ['DREADNOUGHT', 0, 0, (e) => dreadMuzzles(e, 1, 0)[0], 80.5, -6.21],
    ['DREADNOUGHT', NORTH, 0, (e) => dreadCellWorld(e, 'sam', 5), 19.78, 2.3],
    ['RANGER', Math.PI, 0, soldierMuzzle, -8.6, -2.05],
    ['RANGER', 1, 0, soldierMuzzle, 9.235, 3.436],
    ['RANGER', Math.PI - 1, 0, soldierMuzzle, -9.235, 3.436],
    ['BASTION', 0, 0, (e) => bastionMuzzles(e)[0], 24, -26.65],
  ];
  for (const [type, facingAngle, turretAngle, muzzle, x, y] of cases) {
    const unit = Object.assign(makeUnit(type, 0, 0, 'player'), { facingAngle, turretAngle });
    const at = muzzle(unit);
    assert.ok(Math.hypot(at.x - x, at.y - y) < 0.01, `${type}: ${at.x}, ${at.y}`);
  }
});

test('a turret never turns through its dead arc, and stops at the edge of the arc', () => {
  // One turning step with the hull at angle 0. Rounding to whole degrees hides errors from the
  // conversion.
  const slew = (which: 1 | 2, from: number, to: number, step: number) =>
    Math.round(degrees(dreadSlew(which, radians(from), radians(to), 0, radians(step))));
  const cases: [which: 1 | 2, from: number, to: number, step: number, next: number][] = [
    // The aft turret turns past the stern to get from one side of the bow to the other.
    [2, 60, -60, 10, 70],
    [2, 180, 0, 360, 40],
    [2, 180, -5, 360, -40],
    // The turning hull has put the turret into its dead arc.
    [2, 30, 90, 0, 40],
    // The fore turret turns past the bow.
    [1, 100, -100, 10, 90],
    [1, 100, 175, 360, 140],
  ];
  for (const [which, from, to, step, next] of cases) {
    assert.equal(slew(which, from, to, step), next, `turret ${which} from ${from} to ${to}`);
  }
  // The short way from 60 to -60 leads over the bow, so the turret turns away from it: 0.1 radians
  // are 5.7 degrees, which gives 66.
  assert.equal(Math.round(degrees(megaRearSlew(radians(60), radians(-60), 0, 0.1))), 66);

  // A turret at the edge of its dead arc may fire, whichever way the hull points.
  for (let hull = -6; hull < 6; hull += 0.1) {
    // A step of 9 radians is more than a full turn, so each slew ends at its limit in one call.
    // The hull angles go beyond a half turn both ways, which also tests the wrapping of angles.
    assert.equal(megaRearBlocked(megaRearSlew(hull + 3, hull, hull, 9), hull), false);
    assert.equal(dreadBlocked(1, dreadSlew(1, hull, hull + 3, hull, 9), hull), false);
    // 0.69 radians are 39.5 degrees, just inside the aft turret's limit of 40.
    assert.equal(dreadBlocked(2, hull + 0.69, hull), true);
  }
});
