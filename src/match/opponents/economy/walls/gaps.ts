import type { Point } from '../../../world/records/geometry';
import { aiWallBearingOff, aiWallOnOutline, bearingOf, neighbours, type TileTest } from './outline';

/** Where a ring stays open. */
interface GapPlan {
  /** The middle of each gap. */
  centres: number[];
  gapTiles: Set<number>;
}

/** The width of a gap, in tiles. */
const AI_WALL_GAP_W = 5;
/** The least angle between two gaps, seen from the middle of the base. */
const MIN_ANGLE = Math.PI / 2;
/** What `known` tells about a tile: the land around it is too small for a gap to lead there, or large enough. */
const POCKET = 1;
const BIG = 2;
/** Two angles this close are equal. */
const SAME_ANGLE = 1e-9;

/** Plans one gap toward each target, as near to it as the ring allows. A null target gets none. */
export function aiWallPlanGaps(
  ring: readonly number[],
  inside: Uint8Array,
  W: number,
  H: number,
  cx: number,
  cy: number,
  targets: readonly (Point | null)[],
  walkable: TileTest,
  leadsOut: TileTest,
): GapPlan {
  const openings = ring.filter((tile) => aiWallOpensBothWays(tile, inside, W, H, walkable));
  const centres: number[] = [];
  for (const target of targets) {
    if (!target) continue;
    const distanceSq = (tile: number) =>
      ((tile % W) + 0.5 - target.x) ** 2 + (Math.floor(tile / W) + 0.5 - target.y) ** 2;
    const nearestFirst = openings
      .filter((tile) => centres.every((other) => isApart(tile, other, W, cx, cy)))
      .sort((a, b) => distanceSq(a) - distanceSq(b) || a - b);
    // A gap onto a small pocket is still better than none.
    const centre = nearestFirst.find(leadsOut) ?? nearestFirst[0];
    if (centre !== undefined) centres.push(centre);
  }
  const reach = (AI_WALL_GAP_W - 1) / 2;
  const isInGap = (tile: number) => centres.some((centre) => isNear(tile, centre, reach, W));
  return { centres, gapTiles: new Set(ring.filter(isInGap)) };
}

function isApart(tile: number, other: number, W: number, cx: number, cy: number): boolean {
  return aiWallBearingOff(tile, W, cx, cy, bearingOf(other, W, cx, cy)) >= MIN_ANGLE - SAME_ANGLE;
}

function isNear(a: number, b: number, reach: number, W: number): boolean {
  return Math.abs((a % W) - (b % W)) <= reach && Math.abs(Math.floor(a / W) - Math.floor(b / W)) <= reach;
}

/** Whether units can step from a tile of the ring directly into the base and directly out of it. */
function aiWallOpensBothWays(i: number, inside: Uint8Array, W: number, H: number, walkable: TileTest): boolean {
  if (!walkable(i)) return false;
  const ways = neighbours(i, W, H).filter(walkable);
  return (
    ways.some((tile) => !inside[tile]) && ways.some((tile) => inside[tile] && !aiWallOnOutline(tile, inside, W, H))
  );
}

/**
 * Whether the land outside a tile of the ring has at least `min` tiles. `known` keeps the results during one plan,
 * since most tiles open onto the same field.
 */
export function aiWallLeadsOut(
  i: number,
  inside: Uint8Array,
  W: number,
  H: number,
  walkable: TileTest,
  min: number,
  known: Uint8Array,
): boolean {
  const isOutside = (tile: number) => !inside[tile] && walkable(tile);
  // At a corner, one side may be the open field and the other a pocket.
  return neighbours(i, W, H).some((start) => isOutside(start) && isBig(start, isOutside, W, H, min, known));
}

function isBig(start: number, isOutside: TileTest, W: number, H: number, min: number, known: Uint8Array): boolean {
  if (known[start]) return known[start] === BIG;
  const land = [start];
  known[start] = POCKET;
  let meetsBig = false;
  for (let at = 0; at < land.length && land.length < min && !meetsBig; at++) {
    for (const next of neighbours(land[at], W, H)) {
      if (known[next] === BIG) meetsBig = true;
      if (known[next] || !isOutside(next)) continue;
      known[next] = POCKET;
      land.push(next);
    }
  }
  if (!meetsBig && land.length < min) return false;
  for (const tile of land) known[tile] = BIG;
  return true;
}
