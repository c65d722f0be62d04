import { type SeatKey, type SideKey, SLOT_SIDES } from './match-setup';
import { perMatch } from './per-match';
import type { PersonalityKey } from './personalities';
import { match } from './state';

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
  /** In a match between computers: the player at this machine may command this side, too. */
  sharedControl: boolean;
  /** A computer opponent holds this human seat. */
  aiTakeover: boolean;
  /** The relay's lobby id of the guest seated here. */
  mpPid: number | null;
  /** The wire version that the guest has confirmed: null before its answer, false if it has another version. */
  mpWire: number | false | null;
  /** The version of the game and the wire version that the guest has named. */
  mpVer: string | number | undefined;
  mpNet: unknown;
  /**
   * For shared control: the lobby id of the co-pilot in this seat, the team that the seat had before, and the team that
   * the host's seat was given so that both are allies.
   */
  coPid: number | undefined;
  coPrevTeam: number | undefined;
  coSetTeam: number | undefined;
}

/**
 * The seats when the game is opened: the player against one computer opponent. They are in the order of the lobby's
 * slot table.
 */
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
/** The list that `slotBySide` was made from. If `match.gameSlots` is another list, `slotBySide` is made anew. */
let mappedSlots: readonly Slot[] | null = null;

/** Rebuilds the lookup for `getSlot`. Call this after seats in the list were exchanged. */
export function rebuildSlotMap(): void {
  slotBySide.clear();
  for (const slot of match.gameSlots) slotBySide.set(slot.side, slot);
  mappedSlots = match.gameSlots;
}

export function getSlot(side: SideKey | null | undefined): Slot | null {
  if (mappedSlots !== match.gameSlots || slotBySide.size !== match.gameSlots.length) rebuildSlotMap();
  return slotBySide.get(side as string) ?? null;
}

export function getLocalSlot(): Slot | null {
  return getSlot(match.localSide);
}

/** The seats that play, in the order of the slot table. */
export function getActiveSlots(): Slot[] {
  return match.gameSlots.filter(isActive);
}

export function getHumanSlots(): Slot[] {
  return match.gameSlots.filter((slot) => slot.type === 'human');
}

export function getAISlots(): Slot[] {
  return match.gameSlots.filter((slot) => slot.type === 'ai');
}

/** Players' seats that a computer plays because the player at this machine has asked for it. */
export const onRequest = perMatch(() => ({ sides: new Set<SeatKey>() }));

/** Whether a computer plays the side, even if the seat is a player's. */
export function isAISlot(side: SideKey | null | undefined): boolean {
  const slot = getSlot(side);
  if (slot?.type !== 'human') return slot?.type === 'ai';
  return slot.aiTakeover || onRequest.sides.has(slot.side);
}

export function isActive(slot: Slot): boolean {
  return slot.type !== 'closed' && slot.type !== 'open' && !(match.mpSharedControl && slot.coOf);
}

// ---------------------------------------------------------------- shared control and names

/** The co-pilot, who commands another player's side together with that player. */
export function coPilotSlot(): Slot | null {
  if (!match.mpSharedControl) return null;
  return match.gameSlots.find((slot) => slot.type === 'human' && slot.coOf) ?? null;
}

/** The seat of the player at this machine. A co-pilot commands the partner's side, but has a seat of their own. */
export function ownSeat(): SideKey {
  return match.mpNetSide ?? match.localSide;
}

/** The side that a seat commands. */
export function controlSideOf<Seat extends SideKey>(side: Seat): Seat | SeatKey {
  const coPilot = coPilotSlot();
  return coPilot?.coOf && coPilot.side === side ? coPilot.coOf : side;
}

/** A player's co-pilot, or a co-pilot's player. */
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

/** True for a side that has a seat; false for `neutral` and for anything else that a file or a peer names. */
export function isSeatKey(side: unknown): side is SeatKey {
  return SLOT_SIDES.includes(side as SeatKey);
}
