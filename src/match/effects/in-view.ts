import { isInView } from '../world/camera';
import type { Point } from '../world/records/geometry';

/*
 * Effects that can't be seen aren't spawned. But an effect may be large, or fly into the view from outside. So these
 * tests add a margin around the view, in world px.
 */

const UNIT_REACH = 100;
const PUFF_DRIFT = 185;
const FRAGMENT_FLIGHT = 260;

/** The picture of a unit or its body may reach into the view. */
export function isUnitInView({ x, y }: Readonly<Point>): boolean {
  return isInView(x, y, UNIT_REACH);
}

/** A puff that starts here can be seen. */
export function fxSpawnInView(x: number, y: number): boolean {
  return isInView(x, y, PUFF_DRIFT);
}

/** A death here is so far outside the view that nobody would see its optional effects. */
export function deathOffscreen(x: number, y: number): boolean {
  return !isInView(x, y, FRAGMENT_FLIGHT);
}
