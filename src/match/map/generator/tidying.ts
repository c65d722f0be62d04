import { T_GRASS, T_WATER, type TileKind } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { findBodies, LAND, WATER } from '../bodies';
import { imageTile, type MapPlan } from './plan';

/** Lakes and pieces of land with fewer tiles than this are removed. */
const SMALLEST_LAKE = 24;
const SMALLEST_LAND = 14;

/** The size of the dry ground around a start, and the distance of the start from its left and top edge, in tiles. */
const HOME_WIDTH = 22;
const HOME_HEIGHT = 20;
const HOME_LEFT = 10;
const HOME_TOP = 9;

/** Smooths the shores, fills puddles and gives every base dry ground. */
export function tidy(plan: MapPlan): void {
  const { tiles, size } = plan;
  smoothShores(tiles, size);
  smoothShores(tiles, size);
  dropSmallBodies(tiles, size);
  for (const home of plan.homes) clearHomeGround(tiles, size, home);
  partCorners(tiles, size);
  if (!plan.symmetry) return;
  copyKeptHalf(plan);
  dropSmallBodies(tiles, size);
}

/** A tile nearly surrounded by the other kind becomes that kind. */
function smoothShores(tiles: Uint8Array, size: number): void {
  const before = tiles.slice();
  for (let y = 1; y < size - 1; y++) {
    for (let x = 1; x < size - 1; x++) {
      const i = y * size + x;
      // So far, there are only grass (0) and water (1) tiles, so the sum is the number of water tiles.
      const waterRound =
        before[i - size - 1] +
        before[i - size] +
        before[i - size + 1] +
        before[i - 1] +
        before[i + 1] +
        before[i + size - 1] +
        before[i + size] +
        before[i + size + 1];
      if (before[i] === T_WATER && waterRound <= 2) tiles[i] = T_GRASS;
      else if (before[i] === T_GRASS && waterRound >= 6) tiles[i] = T_WATER;
    }
  }
}

function dropSmallBodies(tiles: Uint8Array, size: number): void {
  fillSmall(tiles, size, WATER, SMALLEST_LAKE, T_GRASS);
  fillSmall(tiles, size, LAND, SMALLEST_LAND, T_WATER);
}

function fillSmall(tiles: Uint8Array, size: number, kinds: number, smallest: number, filling: TileKind): void {
  const { labels, sizes } = findBodies(tiles, size, kinds);
  for (let i = 0; i < tiles.length; i++) {
    if (labels[i] !== 0 && sizes[labels[i]] < smallest) tiles[i] = filling;
  }
}

/** Turns the tiles around a start that are of the given `kinds` into grass; true if there were any. */
export function clearHomeGround(tiles: Uint8Array, size: number, start: Point, kinds = WATER): boolean {
  const left = Math.max(0, Math.min(size - HOME_WIDTH, start.x - HOME_LEFT));
  const top = Math.max(0, Math.min(size - HOME_HEIGHT, start.y - HOME_TOP));
  let found = false;
  for (let y = top; y < top + HOME_HEIGHT; y++) {
    for (let x = left; x < left + HOME_WIDTH; x++) {
      if (!((kinds >> tiles[y * size + x]) & 1)) continue;
      tiles[y * size + x] = T_GRASS;
      found = true;
    }
  }
  return found;
}

/**
 * Where two water tiles touch only at a corner, fills in the upper one. Ships can't pass such a corner, although it
 * looks open.
 */
function partCorners(tiles: Uint8Array, size: number): void {
  for (let pass = 0, changed = true; pass < 4 && changed; pass++) {
    changed = false;
    for (let y = 0; y < size - 1; y++) {
      for (let x = 0; x < size - 1; x++) {
        const i = y * size + x;
        const left = tiles[i] === T_WATER;
        if (left === (tiles[i + 1] === T_WATER)) continue;
        if (left !== (tiles[i + size + 1] === T_WATER) || left === (tiles[i + size] === T_WATER)) continue;
        tiles[left ? i : i + 1] = T_GRASS;
        changed = true;
      }
    }
  }
}

/** Copies the left or upper half of a mirrored map onto the other half. */
function copyKeptHalf(plan: MapPlan): void {
  const { tiles, size, symmetry } = plan;
  const columns = symmetry === 'leftright' ? size >> 1 : size;
  const rows = symmetry === 'leftright' ? size : size >> 1;
  for (let y = 0; y < rows; y++) {
    for (let x = 0; x < columns; x++) tiles[imageTile(plan, y * size + x)] = tiles[y * size + x];
  }
}
