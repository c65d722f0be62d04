import type { Building } from '../../../match/world/entity';
import type { Tile } from '../../../match/world/records/geometry';

/** The tile that stands in for a building's own while a picture of it is taken; null at any other time. */
export const seedTile = { baked: null as Tile | null };

/**
 * The tile from which a building's art takes what makes it differ from its neighbours. A cached picture serves many
 * buildings, so it is taken from one of a few fixed tiles.
 */
export function _lodTileOf(e: Building): Tile {
  return seedTile.baked ?? e;
}
