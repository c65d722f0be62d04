import { spawnEffect } from '../effects/pool';
import type { HeavyUnit, Unit } from '../world/entity';
import { bearing, distSq } from '../world/geometry';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { random } from '../world/random';
import type { Point } from '../world/records/geometry';
import { frame } from '../world/state';
import type { UnitDef } from '../world/units';
import { canAttack, vetDamage } from './attack-rules';
import { launchMissile } from './weapons/missiles';

/** Seconds until a mount that couldn't fire tries again, plus at most this at random if it had no target. */
export const LOOK_AGAIN = 0.1;
const LOOK_JITTER = 0.05;

export function lookAgain(): number {
  return LOOK_AGAIN + LOOK_JITTER * random();
}

/** How a unit's anti-air missiles are launched; `mouth` is where the next one leaves from. */
export interface Battery {
  mouth: (e: HeavyUnit) => Point;
  /** The missile starts this many px above the mouth. */
  lift: number;
  /** Seconds between two launches. */
  pause: number;
}

/** Speeds in px/s, blast radius in px. */
const MISSILE = { speed: 120, maxSpeed: 380, aoe: 20 };

/** Launches one anti-air missile when one is loaded and an aircraft is in reach. */
export function antiAirTick(e: HeavyUnit, def: Readonly<UnitDef>, battery: Readonly<Battery>): void {
  if (e.armament.samCooldown > 0 || e.armament.samAmmo <= 0) return;
  const reach = (def.samRange ?? 0) * TILE;
  const target = nearestAircraft(e, reach);
  if (!target) {
    e.armament.samCooldown = lookAgain();
    return;
  }
  const { x, y } = battery.mouth(e);
  spawnEffect('muzzle', x, y, target.x, target.y);
  launchMissile(e, { x, y: y - battery.lift }, target, bearing({ x, y }, target), MISSILE.speed, {
    damage: vetDamage(e, def.samDamage),
    aoe: MISSILE.aoe,
    speed: MISSILE.speed,
    maxSpeed: MISSILE.maxSpeed,
    fighterMissile: true,
    samMissile: true,
    targetId: target.id,
    attackerId: e.id,
    originX: e.x,
    originY: e.y,
    maxRange: reach,
    seeker: 'radar',
  });
  e.armament.samAmmo--;
  e.armament.samCooldown = battery.pause;
  hooks.playSAMLaunch?.(x, y);
}

function nearestAircraft(e: Unit, reach: number): Unit | null {
  const aircraft = frame.frameAirUnits;
  let nearest: Unit | null = null;
  let nearestSq = Number.POSITIVE_INFINITY;
  for (let i = 0; i < aircraft.length; i++) {
    const dSq = distSq(e, aircraft[i]);
    if (dSq > reach * reach || dSq >= nearestSq || !canAttack(e, aircraft[i], dSq)) continue;
    nearest = aircraft[i];
    nearestSq = dSq;
  }
  return nearest;
}
