import type { Entity } from '../world/entity';
import { hooks } from '../world/hooks';
import { type SideKey, TILE } from '../world/match-setup';
import { getSlot } from '../world/seats';
import { fog, match } from '../world/state';
import { watchers } from '../world/watchers';
import { isEntityVisible } from './queries';

/**
 * True when the side may see the entity now: the sight test of every long-range automatic weapon. Computer opponents
 * are asked first: when the player only watches a match, his fog is lifted, but not theirs.
 */
export function tlAutoSees(side: SideKey, t: Entity): boolean {
  const known = watchers.mayAimAt?.(side, t);
  if (known !== undefined) return known;
  if (side === match.localSide) return fog.noFog || isEntityVisible(t);
  if (match.isMultiplayer && getSlot(side)?.type === 'human') return hooks.seatSees?.(side, t) ?? true;
  return true;
}

/**
 * Whether a weapon that looks for targets by itself may take this one: beyond the shooter's own sight, its side has to
 * see the target. Ordered targets aren't checked.
 */
export function isPickSeen(shooter: Entity, target: Entity, dSq: number): boolean {
  const sightPx = shooter.isBuilding ? shooter.vision * TILE : shooter.vision;
  return dSq <= sightPx * sightPx || tlAutoSees(shooter.side, target);
}
