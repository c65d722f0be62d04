/*
 * Puts the shared match state back to a known beginning, so that tests don't inherit anything from
 * each other. The state of the last match is dropped first, then seats, oil, statistics, research,
 * match options and map are filled in anew.
 */
import { forgetLastMatch } from '../../src/match/world/per-match';
import type { EffectKind } from '../../src/match/world/records/effects';
import { initTechResearch } from '../../src/match/world/research';
import { openingSlots, type Slot } from '../../src/match/world/seats';
import { field, ground, match, perSeat, sides } from '../../src/match/world/state';
import { newGameStats } from '../../src/match/world/statistics';

/** An empty meadow of 160 × 160 tiles, with the seats of a newly opened game. `seats` changes some of them. */
export function emptyWorld(seats: { [side: string]: Partial<Slot> } = {}): void {
  forgetLastMatch();
  // Overrides are found by the side's key and replace single fields; a seat without an override
  // keeps its opening values.
  match.gameSlots = openingSlots().map((slot) => ({ ...slot, ...seats[slot.side] }));
  sides.slotOil = perSeat(() => 0);
  sides.gameStats = newGameStats();
  initTechResearch();
  Object.assign(match, {
    localSide: 'player',
    mapMode: 'classic',
    moreOcean: false,
    islandMaps: false,
    randomSpawns: false,
    peaceTime: 0,
    mpSharedControl: false,
    spawnAssignments: {},
  });
  // Both sizes must agree: 160 tiles of 32 make 5120.
  Object.assign(ground, { MAP_W: 160, MAP_H: 160, WORLD_W: 5120, WORLD_H: 5120 });
  ground.tileMap = new Uint8Array(160 * 160);
  ground.buildingGrid = new Uint8Array(160 * 160);
}

export function countEffects(kind: EffectKind): number {
  return field.effects.filter(({ type }) => type === kind).length;
}
