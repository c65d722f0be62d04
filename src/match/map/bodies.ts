import { T_BRIDGE, T_GRASS, T_OIL, T_WATER } from '../world/match-setup';

/** Sets of tile kinds, one bit each. */
export const WATER = 1 << T_WATER;
export const LAND = (1 << T_GRASS) | (1 << T_OIL) | (1 << T_BRIDGE);
/** Where ships can sail: on water, and also under bridges. */
export const SEA = (1 << T_WATER) | (1 << T_BRIDGE);

/** Connected areas of a map. */
export interface Bodies {
  /** Per tile the number of its body, 0 where there is none. */
  labels: Int32Array;
  /** Number of tiles of each body; entry 0 is unused. */
  sizes: number[];
}

/**
 * Finds the connected areas of the given tile kinds, and numbers them in the order in which a scan meets them. Tiles
 * that touch only at a corner aren't connected: nothing can pass there.
 */
export function findBodies(tiles: Uint8Array, size: number, kinds: number): Bodies {
  const labels = new Int32Array(tiles.length);
  const sizes = [0];
  const open = new Int32Array(tiles.length);
  for (let seed = 0; seed < tiles.length; seed++) {
    if (labels[seed] !== 0 || !((kinds >> tiles[seed]) & 1)) continue;
    const label = sizes.length;
    let filed = 0;
    labels[seed] = label;
    open[filed++] = seed;
    for (let taken = 0; taken < filed; taken++) {
      const tile = open[taken];
      const x = tile % size;
      if (x > 0 && labels[tile - 1] === 0 && (kinds >> tiles[tile - 1]) & 1) {
        labels[tile - 1] = label;
        open[filed++] = tile - 1;
      }
      if (x < size - 1 && labels[tile + 1] === 0 && (kinds >> tiles[tile + 1]) & 1) {
        labels[tile + 1] = label;
        open[filed++] = tile + 1;
      }
      if (tile >= size && labels[tile - size] === 0 && (kinds >> tiles[tile - size]) & 1) {
        labels[tile - size] = label;
        open[filed++] = tile - size;
      }
      const below = tile + size;
      if (below < tiles.length && labels[below] === 0 && (kinds >> tiles[below]) & 1) {
        labels[below] = label;
        open[filed++] = below;
      }
    }
    sizes.push(filed);
  }
  return { labels, sizes };
}
