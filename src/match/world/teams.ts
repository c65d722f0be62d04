import type { SideKey } from './match-setup';
import { perMatch } from './per-match';
import { getSlot, type Slot } from './seats';
import { match } from './state';

/**
 * The number that stands for an entity's alliance: 0 for neutral, positive for a team, negative for a side without a
 * team. Two entities are allied when their numbers are equal or when either number is 0.
 */
export type AllianceKey = number;

/** Whether two sides are allied. Everyone is allied with `neutral`. */
export function areAllies(a: SideKey | null | undefined, b: SideKey | null | undefined): boolean {
  if (a === b) return a != null;
  if (a === 'neutral' || b === 'neutral') return true;
  const team = getSlot(a)?.team ?? 0;
  return team > 0 && team === getSlot(b)?.team;
}

/** Whether a side is this machine's own or an ally's: for the screen only, never for what decides an outcome. */
export function isPlayerSide(side: SideKey | null | undefined): boolean {
  return areAllies(side, match.localSide);
}

/** Whether a side is this machine's enemy: for the screen only, never for what decides an outcome. */
export function isEnemySide(side: SideKey | null | undefined): boolean {
  const slot = getSlot(side);
  return slot !== null && slot.type !== 'closed' && !areAllies(side, match.localSide);
}

/** The text key of a seat's faction. */
export function teamKeyOf(slot: Slot | null | undefined): string {
  if (!slot) return 't1';
  return slot.team > 0 ? `t${slot.team}` : `s${slot.side}`;
}

/**
 * A key always means the same team or side. So the keys stored on entities stay comparable when a side changes its team
 * during a match.
 */
const keys = perMatch(() => ({ ofTeam: new Map<number, AllianceKey>(), ofLoner: new Map<SideKey, AllianceKey>() }));

export function seatTeamKey(side: SideKey): AllianceKey;
export function seatTeamKey(side: SideKey | null | undefined): AllianceKey | undefined;
export function seatTeamKey(side: SideKey | null | undefined): AllianceKey | undefined {
  if (typeof side !== 'string') return undefined;
  if (side === 'neutral') return 0;
  const team = getSlot(side)?.team ?? 0;
  return team > 0 ? keyIn(keys.ofTeam, team, 1) : keyIn(keys.ofLoner, side, -1);
}

/**
 * Whether an entity fights for this alliance; neutral entities fight for all. Each frame stores every entity's key in
 * its `tk`, so a new entity has no `tk` until the next frame.
 */
export function fightsFor(alliance: AllianceKey, { tk, side }: Stamped): boolean {
  const key = tk ?? seatTeamKey(side);
  return key === alliance || key === 0 || alliance === 0;
}

interface Stamped {
  tk?: AllianceKey;
  side: SideKey;
}

function keyIn<K>(known: Map<K, AllianceKey>, faction: K, sign: 1 | -1): AllianceKey {
  let key = known.get(faction);
  if (key === undefined) {
    key = sign * (known.size + 1);
    known.set(faction, key);
  }
  return key;
}

/**
 * The slot colour for the pieces of a side's destroyed machines: the colour of the side's seat. Without a seat, it is
 * blue for friends and red for enemies.
 */
export function slotColourOf(side: SideKey): number {
  return getSlot(side)?.colorIdx ?? (isPlayerSide(side) ? 0 : 2);
}
