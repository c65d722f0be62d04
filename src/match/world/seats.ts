import { type SeatKey, type SideKey, SLOT_BASES, SLOT_BASES_NORMAL, SLOT_SIDES } from './match-setup';
import type { PersonalityKey } from './personalities';
import { random } from './random';
import type { Point } from './records/geometry';
import { ground, match, sides } from './state';
import { inlandBase } from './tiles';

export type SlotType = 'human' | 'ai' | 'open' | 'closed';

/** A seat of the match: who plays a side, and how it appears. */
export interface Slot {
  side: SeatKey;
  /** A seat that a computer holds for a dropped player stays `human`. */
  type: SlotType;
  /** 1 to 8; 0 is no team. */
  team: number;
  /** Row of `SLOT_COLORS`. */
  colorIdx: number;
  name: string;
  personality: PersonalityKey;
  /** The side that a shared-control co-pilot helps. */
  coOf: SeatKey | null;
  /** The local player steers the computer opponent in its own seat. */
  sharedControl: boolean;
  /** A computer opponent holds this human seat. */
  aiTakeover: boolean;
  /** The relay's lobby id of the guest seated here. */
  mpPid: number | null;
  /** The guest's version check: null before it, false when it failed. */
  mpWire: number | false | null;
  mpVer: string | number | undefined;
  mpNet: unknown;
  /** The lobby id that was given the co-pilot's role, its team before that, and the team that the host's seat got. */
  coPid: number | undefined;
  coPrevTeam: number | undefined;
  coSetTeam: number | undefined;
}

/** The seats as the game opens: the player against one computer opponent. Their order is the slot table's. */
export function openingSlots(): Slot[] {
  const table: [SeatKey, SlotType, string][] = [
    ['player', 'human', 'Player'],
    ['player2', 'closed', ''],
    ['enemy', 'ai', 'AI 1'],
    ['enemy2', 'closed', ''],
    ['player3', 'closed', ''],
    ['player4', 'closed', ''],
    ['enemy3', 'closed', ''],
    ['enemy4', 'closed', ''],
  ];
  return table.map(([side, type, name], colorIdx) => ({
    side,
    type,
    team: 0,
    colorIdx,
    name,
    personality: 'normal',
    coOf: null,
    sharedControl: false,
    aiTakeover: false,
    mpPid: null,
    mpWire: null,
    mpVer: undefined,
    mpNet: undefined,
    coPid: undefined,
    coPrevTeam: undefined,
    coSetTeam: undefined,
  }));
}

// ---------------------------------------------------------------- who sits where

const slotBySide = new Map<string, Slot>();
/** The list that the lookup was made from; another one makes it anew. */
let mappedSlots: readonly Slot[] | null = null;

/** Makes the lookup behind `getSlot` anew, after seats of the list were exchanged. */
export function rebuildSlotMap(): void {
  slotBySide.clear();
  for (const slot of sides.gameSlots) slotBySide.set(slot.side, slot);
  mappedSlots = sides.gameSlots;
}

export function getSlot(side: SideKey | null | undefined): Slot | null {
  if (mappedSlots !== sides.gameSlots || slotBySide.size !== sides.gameSlots.length) rebuildSlotMap();
  return slotBySide.get(side as string) ?? null;
}

export function getLocalSlot(): Slot | null {
  return getSlot(match.localSide);
}

/** The seats that play, in the order of the slot table. */
export function getActiveSlots(): Slot[] {
  return sides.gameSlots.filter(isActive);
}

export function getHumanSlots(): Slot[] {
  return sides.gameSlots.filter((slot) => slot.type === 'human');
}

export function getAISlots(): Slot[] {
  return sides.gameSlots.filter((slot) => slot.type === 'ai');
}

/** True where a computer decides, also in the seat of a player who dropped out. */
export function isAISlot(side: SideKey | null | undefined): boolean {
  const slot = getSlot(side);
  return slot !== null && (slot.type === 'ai' || (slot.type === 'human' && slot.aiTakeover));
}

function isActive(slot: Slot): boolean {
  return slot.type !== 'closed' && slot.type !== 'open' && !(match.mpSharedControl && slot.coOf);
}

// ---------------------------------------------------------------- shared control and names

/** The player who steers another's side along with them. */
export function coPilotSlot(): Slot | null {
  if (!match.mpSharedControl) return null;
  return sides.gameSlots.find((slot) => slot.type === 'human' && slot.coOf) ?? null;
}

/** The side that a seat commands. */
export function controlSideOf(side: SideKey): SideKey {
  const coPilot = coPilotSlot();
  return coPilot?.coOf && coPilot.side === side ? coPilot.coOf : side;
}

/** The other one of a player and its co-pilot. */
export function partnerSideOf(side: SideKey): SeatKey | null {
  const coPilot = coPilotSlot();
  if (coPilot?.side === side) return coPilot.coOf;
  return coPilot?.coOf === side ? coPilot.side : null;
}

export function sideDisplayName(side: SideKey): string {
  const name = getSlot(side)?.name || side;
  const coPilot = coPilotSlot();
  return coPilot?.coOf === side ? `${name} + ${coPilot.name || coPilot.side}` : name;
}

// ---------------------------------------------------------------- start positions

/** Fits the start positions to the map's size. */
export function scaleSlotBases(): void {
  SLOT_BASES_NORMAL.forEach((base, i) => {
    SLOT_BASES[i].x = Math.round((base.x * ground.MAP_W) / 160);
    SLOT_BASES[i].y = Math.round((base.y * ground.MAP_W) / 160);
  });
}

/** Where the seat at that place of the slot table starts, in tiles; null while it has no position. */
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

/** Gives every seat that plays a start position and takes it from the others. */
export function resolveSpawnAssignments(): void {
  const picks = match.spawnAssignments;
  const waiting: number[] = [];
  sides.gameSlots.forEach((slot, i) => {
    if (!isActive(slot)) delete picks[i];
    else if (picks[i] === undefined) waiting.push(i);
  });
  if (match.islandMaps) {
    // Every island belongs to a colour.
    for (const i of waiting) picks[i] = sides.gameSlots[i].colorIdx;
    return;
  }
  const taken = Object.values(picks);
  const free = SLOT_BASES.map((_, i) => i).filter((i) => !taken.includes(i));
  if (match.randomSpawns && match.isHost) {
    shuffle(free);
    shuffle(waiting);
  }
  for (const i of waiting) {
    const position = taken.length ? farthestFrom(taken, free) : (free.find(isCorner) ?? free[0]);
    if (position === undefined) return;
    picks[i] = position;
    taken.push(position);
    free.splice(free.indexOf(position), 1);
  }
}

/** The free position whose nearest neighbour is farthest away; the first of equals. */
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
  return a ? (a.x - b.x) ** 2 + (a.y - b.y) ** 2 : Infinity;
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

/** Tells a seat's side from `neutral` and from whatever a file or a peer names. */
export function isSeatKey(side: unknown): side is SeatKey {
  return SLOT_SIDES.includes(side as SeatKey);
}
