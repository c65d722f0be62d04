import type { Tile } from '../../../world/records/geometry';
import type { WallRegion } from './memory';

/*
 * The shape of a ring. Tiles are given by their index on a map of W by H tiles, and `inside` marks those that the ring
 * encloses. No unit slips between two walls that touch at their corners, so only the four sides of a tile count.
 */

export type TileTest = (tile: number) => boolean;

/** A rectangle on the ground, in tiles. */
export type Footprint = Tile & { w: number; h: number };

/** How far a gap's lane reaches to each side of the gap, in tiles. */
const AI_WALL_LANE = 2;

const SIDES = 4;
const SIDE_X = [1, -1, 0, 0] as const;
const SIDE_Y = [0, 0, 1, -1] as const;

/** The tile that is `steps` away on one of the four sides; -1 beyond the map. */
function beside(i: number, side: number, steps: number, W: number, H: number): number {
  const x = (i % W) + SIDE_X[side] * steps;
  const y = Math.floor(i / W) + SIDE_Y[side] * steps;
  return x < 0 || y < 0 || x >= W || y >= H ? -1 : y * W + x;
}

/** The tiles that touch a tile's four sides. */
export function neighbours(i: number, W: number, H: number): number[] {
  const tiles: number[] = [];
  for (let side = 0; side < SIDES; side++) {
    const next = beside(i, side, 1, W, H);
    if (next >= 0) tiles.push(next);
  }
  return tiles;
}

/** Marks every footprint and `margin` tiles around it. */
export function aiWallDilate(core: readonly Footprint[], W: number, H: number, margin: number): Uint8Array {
  const inside = new Uint8Array(W * H);
  for (const { tx, ty, w, h } of core) {
    const left = Math.max(0, tx - margin);
    const right = Math.min(W, tx + w + margin);
    const bottom = Math.min(H, ty + h + margin);
    for (let y = Math.max(0, ty - margin); y < bottom; y++) inside.fill(1, y * W + left, y * W + right);
  }
  return inside;
}

/** The outermost enclosed tiles. Along the edge of the map no wall is needed. */
export function aiWallOutline(inside: Uint8Array, W: number, H: number): number[] {
  const outline: number[] = [];
  forEachMarked(inside, (tile) => {
    if (aiWallOnOutline(tile, inside, W, H)) outline.push(tile);
  });
  return outline;
}

/** Visits the marked tiles; `indexOf` skips all others quickly. */
export function forEachMarked(tiles: Uint8Array, visit: (tile: number) => void): void {
  for (let i = tiles.indexOf(1); i >= 0; i = tiles.indexOf(1, i + 1)) visit(i);
}

export function aiWallOnOutline(i: number, inside: Uint8Array, W: number, H: number): boolean {
  if (!inside[i]) return false;
  const x = i % W;
  return (
    (x > 0 && !inside[i - 1]) ||
    (x < W - 1 && !inside[i + 1]) ||
    (i >= W && !inside[i - W]) ||
    (i < W * (H - 1) && !inside[i + W])
  );
}

/** The angle between a tile's bearing from (cx, cy) and the threat's bearing, from 0 to π. */
export function aiWallBearingOff(i: number, W: number, cx: number, cy: number, threat: number): number {
  const turn = Math.abs(bearingOf(i, W, cx, cy) - threat) % (2 * Math.PI);
  return Math.min(turn, 2 * Math.PI - turn);
}

export function bearingOf(i: number, W: number, cx: number, cy: number): number {
  return Math.atan2(Math.floor(i / W) + 0.5 - cy, (i % W) + 0.5 - cx);
}

/** Puts the tiles that face the threat first, then those on both flanks, and the rear last. */
export function aiWallFrontFirst(ring: readonly number[], W: number, cx: number, cy: number, threat: number): number[] {
  return ring
    .map((tile) => ({ tile, off: aiWallBearingOff(tile, W, cx, cy, threat) }))
    .sort((a, b) => a.off - b.off || a.tile - b.tile)
    .map(({ tile }) => tile);
}

/** Where nothing else may stand: on the line, and in the lanes that lead through its gaps. */
export function aiWallReserved(
  ring: readonly number[],
  gapTiles: ReadonlySet<number>,
  W: number,
  H: number,
): Set<number> {
  const reserved = new Set(ring);
  for (const gap of gapTiles) {
    for (let side = 0; side < SIDES; side++) {
      for (let step = 1; step <= AI_WALL_LANE; step++) {
        const tile = beside(gap, side, step, W, H);
        if (tile >= 0) reserved.add(tile);
      }
    }
  }
  return reserved;
}

/** The box around a ring, larger by `pad` on every side. */
export function aiWallRegion(ring: readonly number[], W: number, H: number, pad: number): WallRegion {
  const region = { x0: W - 1, y0: H - 1, x1: 0, y1: 0 };
  for (const tile of ring) {
    const x = tile % W;
    const y = Math.floor(tile / W);
    region.x0 = Math.min(region.x0, Math.max(0, x - pad));
    region.y0 = Math.min(region.y0, Math.max(0, y - pad));
    region.x1 = Math.max(region.x1, Math.min(W - 1, x + pad));
    region.y1 = Math.max(region.y1, Math.min(H - 1, y + pad));
  }
  return region;
}
