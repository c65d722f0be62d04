import { heliNextSide, heliWeaponPoint } from '../../air/air-to-air';
import { nearby } from '../../effects/chance';
import { spawnEffect } from '../../effects/pool';
import { type Entity, isAircraft, type Unit } from '../../world/entity';
import { bearing, distBetween, pointAlong } from '../../world/geometry';
import { recordShot } from '../../world/guest-notes';
import { hooks } from '../../world/hooks';
import type { Point } from '../../world/records/geometry';
import { doDamage, isSoft } from '../damage';
import { type Struck, spawnRifleShot } from '../rifles';
import { aimAt } from './aim';

/* Bullets and bites: they hurt their target at once, without a projectile. */

export function fireGun(unit: Unit, target: Entity, damage: number): void {
  const { x, y } = gunPoint(unit, target, aimAt(unit, target));
  if (!spawnRifleShot(unit, target)) {
    spawnEffect('muzzle', x, y, target.x, target.y);
    spawnEffect('bullet', x, y, target.x, target.y);
  }
  doDamage(target, damage, unit);
  hooks.playShot?.(x, y, unit.type, { tx: target.x, ty: target.y });
}

/** A Helicopter and a Thunderhawk are large enough to show where their gun is. Other units fire from their middle. */
function gunPoint(unit: Unit, target: Entity, angle: number): Point {
  if (!isAircraft(unit)) return unit;
  if (unit.type === 'HELICOPTER') return heliWeaponPoint(unit, heliNextSide(unit), angle, distBetween(unit, target));
  if (unit.type === 'THUNDERHAWK') return heliWeaponPoint(unit, 0, angle, distBetween(unit, target));
  return unit;
}

export function fireSniper(unit: Unit, target: Entity, damage: number): void {
  aimAt(unit, target);
  unit.recoil = 1;
  showSniperShot(unit, target);
  doDamage(target, damage, unit);
  hooks.playSniperShot?.(unit.x, unit.y);
  recordShot(unit, 'SNIPER', { tx: target.x, ty: target.y });
}

/** The end of a sniper's barrel, in px ahead of him. */
const SNIPER_MUZZLE = 18;

export function showSniperShot(from: Readonly<Point>, target: Struck): void {
  const muzzle = pointAlong(from, bearing(from, target), SNIPER_MUZZLE);
  spawnEffect('muzzle', muzzle.x, muzzle.y, target.x, target.y);
  spawnEffect('sniperTracer', from.x, from.y, target.x, target.y);
  if (isSoft(target)) spawnEffect('sniperImpact', nearby(target.x, 2), nearby(target.y, 2));
}

export function bite(unit: Unit, target: Entity, damage: number): void {
  aimAt(unit, target);
  spawnEffect('spark', nearby(target.x, 3), nearby(target.y, 3));
  doDamage(target, damage, unit);
}
