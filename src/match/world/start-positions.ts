import { distSq } from './geometry';
import { SLOT_BASES, SLOT_BASES_NORMAL } from './match-setup';
import { random } from './random';
import type { Point } from './records/geometry';
import { getActiveSlots, isActive } from './seats';
import { ground, match } from './state';
import { chooseSymmetry, mirroredStart } from './symmetry';
import { teamKeyOf } from './teams';

/** How far an ocean pushes a start position towards the middle, in tiles. */
const INLAND_SHIFT = 25;

/**
 * Where a start position really lies: farther inland if an ocean surrounds the map, and opposite its twin on a mirrored
 * map.
 */
export function inlandBase(base: Point, ocean: boolean): Point {
  if (ocean) return { x: inland(base.x, ground.MAP_W), y: inland(base.y, ground.MAP_H) };
  const position = match.mapMode === 'mirror' ? SLOT_BASES.findIndex((b) => b.x === base.x && b.y === base.y) : -1;
  if (position < 0) return { x: base.x, y: base.y };
  const seats = getActiveSlots().map((slot) => ({
    position: match.spawnAssignments[match.gameSlots.indexOf(slot)] ?? slot.colorIdx,
    faction: teamKeyOf(slot),
  }));
  return mirroredStart(chooseSymmetry(seats), position, SLOT_BASES, ground.MAP_W);
}

function inland(at: number, mapSize: number): number {
  if (at < mapSize / 4) return at + INLAND_SHIFT;
  return at >= (mapSize * 3) / 4 ? at - INLAND_SHIFT : at;
}

/** Fits the start positions to the map's size. */
export function scaleSlotBases(): void {
  SLOT_BASES_NORMAL.forEach((base, i) => {
    SLOT_BASES[i].x = Math.round((base.x * ground.MAP_W) / 160);
    SLOT_BASES[i].y = Math.round((base.y * ground.MAP_W) / 160);
  });
}

/** Where the seat with this index in the slot table starts, in tiles; null while it has no start position. */
export function getSpawnBase(slotIdx: number): (Point & { label: string }) | null {
  const base = SLOT_BASES[match.spawnAssignments[slotIdx]];
  if (!base) return null;
  const { x, y } = inlandBase(base, match.moreOcean);
  return { x, y, label: base.label };
}

export function clearSpawnAssignments(): void {
  match.spawnAssignments = {};
  match.selectedSlotIdx = -1;
}

export function unassignSpawn(slotIdx: number): void {
  delete match.spawnAssignments[slotIdx];
}

/** Gives every playing seat a start position, and clears those of the others. */
export function resolveSpawnAssignments(): void {
  const picks = match.spawnAssignments;
  const waiting: number[] = [];
  match.gameSlots.forEach((slot, i) => {
    if (!isActive(slot)) delete picks[i];
    else if (picks[i] === undefined) waiting.push(i);
  });
  if (match.islandMaps) {
    // On island maps, a seat's colour decides on which island it starts.
    for (const i of waiting) picks[i] = match.gameSlots[i].colorIdx;
    return;
  }
  const taken = Object.values(picks);
  const free = SLOT_BASES.map((_, i) => i).filter((i) => !taken.includes(i));
  // A loaded map has its oil near the start positions for which it was generated.
  const rich = match.loadedMapData?.recipe?.starts.map((start) => start.position) ?? [];
  if (match.randomSpawns && match.isHost) {
    shuffle(free);
    shuffle(waiting);
    shuffle(rich);
  }
  for (const i of waiting) {
    const fitted = rich.find((position) => free.includes(position));
    const position = fitted ?? (taken.length ? farthestFrom(taken, free) : (free.find(isCorner) ?? free[0]));
    if (position === undefined) return;
    picks[i] = position;
    taken.push(position);
    free.splice(free.indexOf(position), 1);
  }
}

/** The free position that is farthest from the nearest taken one; on a tie, the first. */
function farthestFrom(taken: readonly number[], free: readonly number[]): number | undefined {
  let best: number | undefined;
  let bestGap = -1;
  for (const candidate of free) {
    const gap = Math.min(...taken.map((position) => squaredGap(SLOT_BASES[position], SLOT_BASES[candidate])));
    if (gap > bestGap) {
      best = candidate;
      bestGap = gap;
    }
  }
  return best;
}

function squaredGap(a: Point | undefined, b: Point): number {
  return a ? distSq(a, b) : Infinity;
}

function isCorner(position: number): boolean {
  return position < 4;
}

function shuffle(list: number[]): void {
  for (let i = list.length - 1; i > 0; i--) {
    const j = Math.floor(random() * (i + 1));
    [list[i], list[j]] = [list[j], list[i]];
  }
}
