import { standing } from '../combat/victory';
import type { SideKey } from '../world/match-setup';
import { getSlot } from '../world/seats';
import { frame, match, sides } from '../world/state';
import { teamKeyOf } from '../world/teams';
import type { Turn } from './turn';

/** Whether the match is over for the side. A missing player's seat is held as long as the player could play on. */
export function isBeaten({ side, units, buildings, mpTakeover }: Turn): boolean {
  if (units.length === 0 && buildings.length === 0) return true;
  if (mpTakeover) return isInRuins(side);
  return (
    (aiCcDefeatRule() && !buildings.some(({ type, dead }) => type === 'COMMAND_CENTER' && !dead)) || aiSideOut(side)
  );
}

/** Whether a side that loses its Command Center has lost the match. A sandbox can't be lost. */
export function aiCcDefeatRule(): boolean {
  return match.victoryCondition === 'command' && !match.sandboxMode;
}

/** Whether a side is out of the match; in a sandbox, none ever is. */
export function aiSideOut(side: SideKey): boolean {
  return side !== 'neutral' && !match.sandboxMode && (sides.gameStats[side]?.eliminatedAt ?? 0) > 0;
}

/** Whether a side is beaten for good. A player who is out remains an enemy while a teammate still stands. */
export function isInRuins(side: SideKey): boolean {
  if (!aiSideOut(side)) return false;
  const slot = getSlot(side);
  return slot?.type !== 'human' || !standing.activeTeams.has(teamKeyOf(slot));
}

/**
 * Whether a side still takes part in the match: it is not in ruins, and had a unit or a building when the frame began.
 */
export function isInMatch(side: SideKey): boolean {
  if (side === 'neutral' || isInRuins(side)) return false;
  return frame.frameSideBuildings[side].length + frame.frameSideUnits[side].length > 0;
}
