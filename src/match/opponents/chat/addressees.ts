import { type SideKey, SLOT_COLORS } from '../../world/match-setup';
import { coPilotSlot, getActiveSlots, getSlot, type Slot } from '../../world/seats';
import { match } from '../../world/state';
import { areAllies } from '../../world/teams';
import { aiSideOut, isBeaten } from '../defeat';
import type { Turn } from '../turn';

/* To whom an opponent speaks, and by what name. */

/** For this many seconds after a loss, `aiChatHurter` names the side that caused it. */
const AI_CHAT_HURTER_RECENT_S = 60;

/** The most letters of a player's name that fit into a line. */
const NAME_LETTERS = 20;

/** The rival that a remark addresses when its event names no side: a player if there is one, else another opponent. */
export function aiChatRival(t: Turn): SideKey | null {
  return aiChatTopFoe(t) ?? aiChatFocus(t) ?? rivalsOf(t.side)[0]?.side ?? null;
}

/** The first player among the opponent's enemies. */
export function aiChatTopFoe({ side }: Turn): SideKey | null {
  return rivalsOf(side).find(({ type }) => type === 'human')?.side ?? null;
}

/** The side at which the opponent's plan is aimed. */
export function aiChatFocus({ directive }: Turn): SideKey | null {
  return directive?.focusSide ?? null;
}

/** The side that has hurt the opponent lately, or else the one that has hurt it most. */
export function aiChatHurter({ now, strategy }: Turn): SideKey | null {
  if (now - strategy.lastLossAt <= AI_CHAT_HURTER_RECENT_S) return strategy.lastLossBy;
  let hurter: SideKey | null = null;
  let most = 0;
  for (const [side, value] of strategy.valueLostTo) {
    if (value <= most) continue;
    hurter = side;
    most = value;
  }
  return hurter;
}

/** The player to whom the opponent concedes: the one that `aiChatHurter` names, or else the first among its enemies. */
export function aiChatHumanFoe(t: Turn): SideKey | null {
  const hurter = aiChatHurter(t);
  return rivalsOf(t.side).find(({ type, side }) => type === 'human' && side === hurter)?.side ?? aiChatTopFoe(t);
}

/** Whether the opponent has nothing more to say: it is beaten, or plays under a player's name. */
export function aiChatOut(t: Turn): boolean {
  return t.mpTakeover || isBeaten(t);
}

/** What a side is called: by the player's name in multiplayer, otherwise by its colour. */
export function aiChatNameOf(side: SideKey | null | undefined): string | undefined {
  const slot = getSlot(side);
  if (!slot) return undefined;
  return match.isMultiplayer && slot.type === 'human' && slot.name ? crewOf(slot) : SLOT_COLORS[slot.colorIdx]?.name;
}

function crewOf(slot: Slot): string {
  const coPilot = coPilotSlot();
  const crew = coPilot?.coOf === slot.side ? [slot, coPilot] : [slot];
  return crew.map(({ name, side }) => (name || side).slice(0, NAME_LETTERS)).join(' + ');
}

/** The enemies that are still in the match. */
function rivalsOf(side: SideKey): Slot[] {
  return getActiveSlots().filter((slot) => !areAllies(slot.side, side) && !aiSideOut(slot.side));
}
