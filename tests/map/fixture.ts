import { generateMap } from '../../src/match/map/generator/generate';
import type { MapModeKey } from '../../src/match/world/match-setup';
import { SLOT_BASES, TILE } from '../../src/match/world/match-setup';
import type { Point } from '../../src/match/world/records/geometry';
import { setMapMode } from '../../src/match/world/rules';
import { getActiveSlots, rebuildSlotMap, scaleSlotBases } from '../../src/match/world/seats';
import { ground, match, sides } from '../../src/match/world/state';
import { inlandBase, rebuildOilCache } from '../../src/match/world/tiles';
import { emptyWorld } from '../world/fixture';

/** A set-up with one seat a start position; a seat's colour is its place among them. */
export function seatPlayers(mode: MapModeKey, size: number, positions: readonly number[], teams: number[] = []): void {
  emptyWorld();
  match.loadedMapData = null;
  match.oilRich = false;
  sides.gameSlots.forEach((slot, i) => {
    slot.type = i < positions.length ? 'human' : 'closed';
    slot.team = teams[i] ?? 0;
    if (i < positions.length) match.spawnAssignments[i] = positions[i];
  });
  rebuildSlotMap();
  ground.MAP_W = ground.MAP_H = size;
  ground.WORLD_W = ground.WORLD_H = size * TILE;
  scaleSlotBases();
  setMapMode(mode);
}

/** Generates the map and returns its tiles. */
export function mapOf(seed: number): Uint8Array {
  generateMap(seed);
  rebuildOilCache();
  return ground.tileMap as Uint8Array;
}

/** The top-left tile of every active seat's Command Center. */
export function starts(): Point[] {
  return getActiveSlots().map((slot) => {
    const island = ground.islandSlotPos[slot.side];
    return island ?? inlandBase(SLOT_BASES[match.spawnAssignments[sides.gameSlots.indexOf(slot)]], match.moreOcean);
  });
}
