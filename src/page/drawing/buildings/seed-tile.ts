import type { Building } from '../../../match/world/entity';
import type { Tile } from '../../../match/world/records/geometry';

/** The tiles that can seed a cached picture, chosen so that the animations are clearly out of step. */
export const LOD_SEED_TILES: readonly Tile[] = [
  { tx: 1, ty: 0 },
  { tx: 2, ty: 1 },
  { tx: 4, ty: 1 },
  { tx: 1, ty: 4 },
];

/** The tile used instead of a building's own while its picture is taken; null at any other time. */
export const seedTile = { baked: null as Tile | null };

/**
 * The tile that seeds a building's art, so that neighbours look different. A cached picture serves many buildings, so
 * it is seeded with one of a few fixed tiles.
 */
export function lodTileOf(e: Building): Tile {
  return seedTile.baked ?? e;
}
