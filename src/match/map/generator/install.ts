import { FOG_HIDDEN } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { getActiveSlots } from '../../world/seats';
import { fog, ground } from '../../world/state';
import type { MapPlan } from './plan';
import { placeCritters, placeFish, placeKelp } from './wildlife';

/** Puts a finished map into `ground`. Every field gets a new object: this is how caches notice a new map. */
export function installMap(plan: MapPlan, seaOil: Set<number>, depths: Uint16Array): void {
  ground.tileMap = plan.tiles;
  ground.tileVariation = varyTiles(plan.size);
  ground.seaOilTiles = seaOil;
  ground.critterSpawns = placeCritters(plan);
  ground.fishSchools = placeFish(plan, depths);
  ground.kelpPatches = placeKelp(plan, depths);
  ground.islandBasePos = [];
  ground.islandSlotPos = {};
  ground.islandP1X = ground.islandP1Y = ground.islandP2X = ground.islandP2Y = 0;
  hideEverything();
}

/** Hides the whole map under the fog. */
export function hideEverything(): void {
  fog.fogMap = new Uint8Array(ground.MAP_W * ground.MAP_H).fill(FOG_HIDDEN);
}

/** Tells the rest of the game which island is whose. */
export function noteIslands(bases: readonly Point[]): void {
  ground.islandBasePos = bases.map(({ x, y }) => ({ x, y }));
  for (const slot of getActiveSlots()) ground.islandSlotPos[slot.side] = { ...bases[slot.colorIdx] };
  const first = ground.islandSlotPos.player;
  const second = ground.islandSlotPos.player2;
  ground.islandP1X = first?.x ?? 0;
  ground.islandP1Y = first?.y ?? 0;
  ground.islandP2X = second?.x ?? 0;
  ground.islandP2Y = second?.y ?? 0;
}

/** One byte per tile, which varies the look of the ground. */
function varyTiles(size: number): Uint8Array {
  const variation = new Uint8Array(size * size);
  for (let row = 0, i = 0; row < size; row++) {
    for (let column = 0; column < size; column++, i++) {
      variation[i] =
        Math.imul(column, 1013904223) ^ Math.imul(row, 1664525) ^ Math.imul(Math.imul(column, row), 22695477);
    }
  }
  return variation;
}
