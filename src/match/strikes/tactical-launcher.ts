import { aiSideCanSee } from '../opponents/knowledge/sight';
import { isEntityVisible } from '../vision/queries';
import type { Building, Entity, Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import type { SideKey } from '../world/match-setup';
import { pending } from '../world/pending';
import type { Missile } from '../world/records/strikes';
import { getSlot } from '../world/seats';
import { fog, match } from '../world/state';
import type { UnitDef } from '../world/units';

/** Reach in px. */
export function tacticalRangePx(launcher: Building): number {
  return pending('tacticalRangePx', 0);
}

/** Damage of the warhead of a launcher or a Dreadnought. */
export function tacticalDamageOf(launcher: Entity): number {
  return pending('tacticalDamageOf', 0);
}

/** Pays for one round each; answers how many were bought. */
export function buyTacticalMissile(launcherIds: number | readonly number[], side: SideKey): number {
  return pending('buyTacticalMissile', 0);
}

/** Fires the launcher's queued strikes as it becomes ready. */
export function updateTacticalStrikeQueue(launcher: Building): void {
  pending('updateTacticalStrikeQueue');
}

/** Lets a launcher with Auto Target find its own targets. */
export function updateTacticalAutoTarget(launcher: Building): void {
  pending('updateTacticalAutoTarget');
}

/** Drops the launcher's queued strikes; true when there were any. */
export function clearTacticalStrikes(launcher: Building): boolean {
  return pending('clearTacticalStrikes', false);
}

/**
 * True when the side may see the entity now: the sight test of every long-range automatic weapon. A computer opponent
 * is asked first: a match that is only watched lifts the local fog, not theirs.
 */
export function _tlAutoSees(side: SideKey, t: Entity): boolean {
  const known = aiSideCanSee(side, t);
  if (known !== undefined) return known;
  if (side === match.localSide) return fog.noFog || isEntityVisible(t);
  if (match.isMultiplayer && getSlot(side)?.type === 'human') return hooks.seatSees?.(side, t.x, t.y) ?? true;
  return true;
}

/** Launches a Dreadnought's tactical missile. */
export function dreadLaunchTactical(
  e: Unit,
  udef: Readonly<UnitDef>,
  wx: number,
  wy: number,
  targetId?: number | null,
): Missile | null {
  return pending('dreadLaunchTactical', null);
}
