import { generateMap } from '../../src/match/map/generator/generate';
import { setMapMode } from '../../src/match/map/map-mode';
import { type MapModeKey, SLOT_BASES, TILE } from '../../src/match/world/match-setup';
import { rebuildOilCache } from '../../src/match/world/oil-spots';
import type { Point } from '../../src/match/world/records/geometry';
import { getActiveSlots, rebuildSlotMap } from '../../src/match/world/seats';
import { inlandBase, scaleSlotBases } from '../../src/match/world/start-positions';
import { ground, match } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

/** Seats a human for each start position, in the order of the slots, and closes all other seats. */
export function seatPlayers(mode: MapModeKey, size: number, positions: readonly number[], teams: number[] = []): void {
  emptyWorld();
  match.loadedMapData = null;
  match.oilRich = false;
  match.gameSlots.forEach((slot, i) => {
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
    return island ?? inlandBase(SLOT_BASES[match.spawnAssignments[match.gameSlots.indexOf(slot)]], match.moreOcean);
  });
}
