import type { SideKey } from './match-setup';
import { getSlot, type Slot } from './seats';
import { match } from './state';

/**
 * The number by which an entity carries its alliance: 0 for neutral, positive for a team, negative for a side of
 * its own. Two are allied when they are equal or when either is 0.
 */
export type AllianceKey = number;

/** Who fights together. Everyone is at peace with neutral. */
export function areAllies(a: SideKey | null | undefined, b: SideKey | null | undefined): boolean {
  if (a === b) return a != null;
  if (a === 'neutral' || b === 'neutral') return true;
  const team = getSlot(a)?.team ?? 0;
  return team > 0 && team === getSlot(b)?.team;
}

/** Ours or an ally's, seen from this machine: for the screen only, never for what decides an outcome. */
export function isPlayerSide(side: SideKey | null | undefined): boolean {
  return areAllies(side, match.localSide);
}

/** Against us, seen from this machine: for the screen only, never for what decides an outcome. */
export function isEnemySide(side: SideKey | null | undefined): boolean {
  const slot = getSlot(side);
  return slot !== null && slot.type !== 'closed' && !areAllies(side, match.localSide);
}

/** The text key of a seat's faction. */
export function teamKeyOf(slot: Slot | null | undefined): string {
  if (!slot) return 't1';
  return slot.team > 0 ? `t${slot.team}` : `s${slot.side}`;
}

// Keys are never given anew, so that two stamps stay comparable when a team changes in mid-match.
const keyOfTeam = new Map<number, AllianceKey>();
const keyOfLoner = new Map<SideKey, AllianceKey>();

export function seatTeamKey(side: SideKey): AllianceKey;
export function seatTeamKey(side: SideKey | null | undefined): AllianceKey | undefined;
export function seatTeamKey(side: SideKey | null | undefined): AllianceKey | undefined {
  if (typeof side !== 'string') return undefined;
  if (side === 'neutral') return 0;
  const team = getSlot(side)?.team ?? 0;
  return team > 0 ? keyIn(keyOfTeam, team, 1) : keyIn(keyOfLoner, side, -1);
}

function keyIn<K>(keys: Map<K, AllianceKey>, faction: K, sign: 1 | -1): AllianceKey {
  let key = keys.get(faction);
  if (key === undefined) {
    key = sign * (keys.size + 1);
    keys.set(faction, key);
  }
  return key;
}
