import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';

/** Takes an entity or a unit type. */
export function isAwacs(u: Entity | string | null | undefined): boolean {
  return pending('isAwacs', false);
}

/** The radius of its orbit, px. */
export function awacsOrbitR(u: Entity): number {
  return pending('awacsOrbitR', 0);
}

/** Its radar's reach in whole tiles. */
export function awacsRadarTiles(u: Entity): number {
  return pending('awacsRadarTiles', 0);
}

/** A move's point becomes the station; true when it was taken as one. */
export function awacsOrder(u: Unit, wx: number, wy: number): boolean {
  return pending('awacsOrder', false);
}

/** A patrol order becomes a move to a station; true when it took the order. */
export function awacsPatrolOrder(u: Unit, wx: number, wy: number): boolean {
  return pending('awacsPatrolOrder', false);
}

/** Ends the station; true when there was one. */
export function awacsClear(u: Unit): boolean {
  return pending('awacsClear', false);
}

/** The word for what it is doing. */
export function awacsState(u: Entity): string {
  return pending('awacsState', '');
}

/** Keeps the early-warning aircraft on their stations. */
export function awacsPass(dt: number): void {
  pending('awacsPass');
}
