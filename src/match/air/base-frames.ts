import type { Aircraft, Entity } from '../world/entity';
import type { Point } from '../world/records/geometry';
import { AIRBASE_GEO } from './field-layout';

/*
 * Places on a base are stored in the base's own coordinates, so that parked aircraft go along with a moving ship. A
 * carrier's x runs to the bow and its y to starboard; an airfield never turns, so its x runs east and its y south.
 */

/** Where things are on a carrier's deck. The ship's art uses the same places. */
export const CARRIER_DECK = {
  /**
   * Parking places ahead of the ship's tower, behind it, and across the landing strip; neighbours are a jet's length
   * apart.
   */
  spots: [
    { x: 37, y: 12 },
    { x: 62.5, y: 12 },
    { x: -21, y: 13 },
    { x: -46.5, y: 13 },
    { x: -72, y: 13 },
    { x: -21, y: -13 },
    { x: -46.5, y: -13 },
    { x: -72, y: -13 },
  ],
  /** The catapult's ends. */
  cat0: { x: 20, y: -12 },
  cat1: { x: 86, y: -12 },
  /** Where aircraft line up astern, touch down and come to a stop. */
  approach: { x: -190, y: 0 },
  touchdown: { x: -80, y: 0 },
  rollout: { x: -34, y: 0 },
} as const;

const CENTRE: Readonly<Point> = { x: 0, y: 0 };
/** Aircraft parked on an airfield face north. */
const NOSE_NORTH = -Math.PI / 2;

export function carrierLocalToWorld(c: Readonly<Entity>, lx: number, ly: number): Point {
  const cos = Math.cos(c.facingAngle);
  const sin = Math.sin(c.facingAngle);
  return { x: c.x + lx * cos - ly * sin, y: c.y + lx * sin + ly * cos };
}

export function carrierWorldToLocal(c: Readonly<Entity>, x: number, y: number): Point {
  const cos = Math.cos(c.facingAngle);
  const sin = Math.sin(c.facingAngle);
  const dx = x - c.x;
  const dy = y - c.y;
  return { x: dx * cos + dy * sin, y: dy * cos - dx * sin };
}

export function airBaseLocalToWorld(b: Readonly<Entity>, lx: number, ly: number): Point {
  return b.isBuilding ? { x: b.x + lx, y: b.y + ly } : carrierLocalToWorld(b, lx, ly);
}

/** Puts an aircraft at a point given in its base's own coordinates. This runs every frame, so it allocates no point. */
export function standAt(a: Aircraft, b: Readonly<Entity>, lx: number, ly: number): void {
  const cos = b.isBuilding ? 1 : Math.cos(b.facingAngle);
  const sin = b.isBuilding ? 0 : Math.sin(b.facingAngle);
  a.x = b.x + lx * cos - ly * sin;
  a.y = b.y + lx * sin + ly * cos;
}

/** The position of a parking place, or the base's middle for a slot without a drawn place. */
export function airBaseSpotLocal(b: Readonly<Entity>, slot: number): Readonly<Point> {
  return b.isBuilding ? (AIRBASE_GEO.spots[slot] ?? CENTRE) : carrierSpotLocal(slot);
}

export function carrierSpotLocal(slot: number): Readonly<Point> {
  return CARRIER_DECK.spots[slot] ?? CENTRE;
}

export function airBaseSpotHeading(b: Readonly<Entity>, slot: number): number {
  return b.isBuilding ? (AIRBASE_GEO.spots[slot]?.a ?? NOSE_NORTH) : b.facingAngle;
}
