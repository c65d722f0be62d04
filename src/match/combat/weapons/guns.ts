import { heliNextSide, heliWeaponPoint } from '../../air/air-to-air';
import { spawnEffect } from '../../effects/pool';
import type { Entity, Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { cosmeticRandom } from '../../world/random';
import type { Point } from '../../world/records/geometry';
import { distBetween } from '../attack-rules';
import { doDamage, isSoft } from '../damage';
import { spawnRifleShot } from '../rifles';
import { aimAt, pointAlong } from './aim';
import { recordShot } from './guest-records';

/*
 * Bullets and teeth: what is hit is hurt at once.
 */

export function fireGun(unit: Unit, target: Entity, damage: number): void {
  const { x, y } = gunPoint(unit, target, aimAt(unit, target));
  if (!spawnRifleShot(unit, target)) {
    spawnEffect('muzzle', x, y, target.x, target.y);
    spawnEffect('bullet', x, y, target.x, target.y);
  }
  doDamage(target, damage, unit);
  hooks.playShot?.(x, y, unit.type, { tx: target.x, ty: target.y });
}

/** Rotorcraft are large enough for the gun's own place to show. */
function gunPoint(unit: Unit, target: Entity, angle: number): Point {
  if (unit.type === 'HELICOPTER') return heliWeaponPoint(unit, heliNextSide(unit), angle, distBetween(unit, target));
  if (unit.type === 'THUNDERHAWK') return heliWeaponPoint(unit, 0, angle, distBetween(unit, target));
  return unit;
}

/** The end of a sniper's barrel, in px ahead of him. */
const SNIPER_MUZZLE = 18;

export function fireSniper(unit: Unit, target: Entity, damage: number): void {
  const muzzle = pointAlong(unit, aimAt(unit, target), SNIPER_MUZZLE);
  spawnEffect('muzzle', muzzle.x, muzzle.y, target.x, target.y);
  spawnEffect('sniperTracer', unit.x, unit.y, target.x, target.y);
  unit.sniperRecoil = 1;
  if (isSoft(target)) spawnEffect('sniperImpact', nearby(target.x, 2), nearby(target.y, 2));
  doDamage(target, damage, unit);
  hooks.playSniperShot?.(unit.x, unit.y);
  recordShot(unit, 'SNIPER', { tx: target.x, ty: target.y });
}

export function bite(unit: Unit, target: Entity, damage: number): void {
  aimAt(unit, target);
  spawnEffect('spark', nearby(target.x, 3), nearby(target.y, 3));
  doDamage(target, damage, unit);
}

function nearby(coordinate: number, px: number): number {
  return coordinate + (cosmeticRandom() * 2 - 1) * px;
}
