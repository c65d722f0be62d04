import type { Entity, Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { combatQuery } from '../world/grids';
import { type SideKey, TILE } from '../world/match-setup';
import { field, frame, match } from '../world/state';
import { areAllies, isEnemySide } from '../world/teams';

/*
 * A stealth aircraft is seen only from close by, however far sight and radar reach. `stealthVisible` decides what this
 * machine may draw. Whether a unit may fire at such an aircraft depends on the unit's own distance to it.
 */

/**
 * Finds the stealth aircraft that the local side detects this frame. `list` holds the entities that may detect them;
 * without it, those near each aircraft are checked.
 */
export function stealthDetectPass(list: readonly Entity[] | null, stealthUnits?: readonly Unit[]): void {
  const detected = frame.detectedStealthIds;
  detected.clear();
  const candidates: readonly Entity[] = stealthUnits ?? field.entities;
  for (let i = 0; i < candidates.length; i++) {
    const plane = candidates[i];
    const radius = stealthRadius(plane);
    if (radius === 0 || !isEnemySide(plane.side)) continue;
    // A destroyed stealth aircraft is always seen falling.
    const near = list ?? combatQuery(plane.x, plane.y, radius);
    if (plane.dead || isNoticed(plane, near, match.localSide, radius)) detected.add(plane.id);
  }
}

/** Px within which a stealth aircraft is noticed; 0 for an entity without stealth. */
export function stealthRadius(e: Entity): number {
  return e.isBuilding ? 0 : (e.def.stealth ?? 0) * TILE;
}

/**
 * Whether an entity of the side `by` or its allies is within `radius` px of the aircraft. Animals and civilians don't
 * count.
 */
export function isNoticed(plane: Entity, near: readonly Entity[], by: SideKey, radius: number): boolean {
  for (let i = 0; i < near.length; i++) {
    const watcher = near[i];
    if (watcher.dead || watcher.side === 'neutral' || !areAllies(watcher.side, by)) continue;
    if (distSq(watcher, plane) <= radius * radius) return true;
  }
  return false;
}

/** Whether this machine may draw the entity as far as stealth is concerned. */
export function stealthVisible(e: Entity): boolean {
  return stealthRadius(e) === 0 || !isEnemySide(e.side) || frame.detectedStealthIds.has(e.id);
}

/** True when the target is a stealth aircraft beyond the distance at which it can be seen. */
export function stealthBlocks(target: Entity, dSq: number): boolean {
  const radius = stealthRadius(target);
  return radius > 0 && dSq > radius * radius;
}
