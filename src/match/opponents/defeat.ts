import type { SideKey } from '../world/match-setup';
import { frame, match, sides } from '../world/state';
import type { Turn } from './turn';

/** Whether the match is over for the side. */
export function isBeaten({ side, units, buildings }: Turn): boolean {
  if (units.length === 0 && buildings.length === 0) return true;
  return (
    (aiCcDefeatRule() && !buildings.some(({ type, dead }) => type === 'COMMAND_CENTER' && !dead)) || aiSideOut(side)
  );
}

/** Whether a side that loses its Command Center has lost the match. A sandbox can't be lost. */
export function aiCcDefeatRule(): boolean {
  return match.victoryCondition === 'command' && !match.sandboxMode;
}

/** Whether the match has put a side out. Nobody is put out of a sandbox. */
export function aiSideOut(side: SideKey): boolean {
  return side !== 'neutral' && !match.sandboxMode && (sides.gameStats[side]?.eliminatedAt ?? 0) > 0;
}

/** Whether a side is still worth fighting: it isn't out, and had a unit or a building when the frame began. */
export function isInMatch(side: SideKey): boolean {
  if (side === 'neutral' || aiSideOut(side)) return false;
  return frame.frameSideBuildings[side].length + frame.frameSideUnits[side].length > 0;
}
