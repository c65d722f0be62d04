/*
 * Times map generation in each mode of `MAP_MODES` and reports the slowest mode's median.
 * `generateMap` is passed only a seed, so the seats, size and mode are put into shared state
 * first.
 */
import { generateMap } from '../../src/match/map/generator/generate';
import { setMapMode } from '../../src/match/map/map-mode';
import { MAP_MODES, type MapModeKey, TILE } from '../../src/match/world/match-setup';
import { openingSlots, rebuildSlotMap } from '../../src/match/world/seats';
import { scaleSlotBases } from '../../src/match/world/start-positions';
import { ground, match } from '../../src/match/world/state';
import { type Figures, round } from './figures';

const SIZE = 320;
const SEEDS = [3, 7919, 12345, 99991, 271828, 1000003, 31415926];

/** How long it takes to generate a large map in the slowest mode: the median over a few seeds. */
export async function benchMaps(): Promise<Figures> {
  match.gameSlots = openingSlots();
  rebuildSlotMap();
  match.spawnAssignments = { 0: 0, 2: 3 };
  ground.MAP_W = ground.MAP_H = SIZE;
  // The world's size is the map's size times `TILE`, so both must change together.
  ground.WORLD_W = ground.WORLD_H = SIZE * TILE;
  scaleSlotBases();
  const times = (Object.keys(MAP_MODES) as MapModeKey[]).map(medianMs);
  return { slowestLargeMapMs: round(Math.max(...times)) };
}

function medianMs(mode: MapModeKey): number {
  setMapMode(mode);
  const times = SEEDS.map((seed) => {
    const start = performance.now();
    generateMap(seed);
    return performance.now() - start;
  });
  // With seven seeds, 7 >> 1 = 3 picks the fourth smallest time, so one slow run can't set the
  // result.
  return times.sort((a, b) => a - b)[SEEDS.length >> 1];
}
