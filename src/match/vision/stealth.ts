import type { Entity, Unit } from '../world/entity';
import { combatQuery } from '../world/grids';
import { TILE } from '../world/match-setup';
import { field, frame } from '../world/state';
import { isEnemySide, isPlayerSide } from '../world/teams';
import { UDEF } from '../world/units';

/*
 * A stealth aircraft shows only to whom it comes near, whatever sight and radar reach. This decides what this
 * machine's screen may show; who may fire at it is the fight's own question.
 */

/**
 * Finds the stealth aircraft that the local side detects this frame. Without a list of those who may see them, whoever
 * is near is asked.
 */
export function stealthDetectPass(list: readonly Entity[] | null, stealthUnits?: readonly Unit[]): void {
  const detected = frame.detectedStealthIds;
  detected.clear();
  const candidates: readonly Entity[] = stealthUnits ?? field.entities;
  for (let i = 0; i < candidates.length; i++) {
    const plane = candidates[i]!;
    const radius = stealthRadius(plane);
    if (radius === 0 || !isEnemySide(plane.side)) continue;
    // Its fall is always seen.
    if (plane.dead || isWatched(plane, list ?? combatQuery(plane.x, plane.y, radius), radius)) detected.add(plane.id);
  }
}

/** Px within which it is noticed; 0 for what anybody can see. */
function stealthRadius(e: Entity): number {
  return e.isBuilding ? 0 : (UDEF[e.type].stealth ?? 0) * TILE;
}

/** Animals and civilians tell nobody. */
function isWatched(plane: Entity, around: readonly Entity[], radius: number): boolean {
  for (let i = 0; i < around.length; i++) {
    const watcher = around[i]!;
    if (watcher.dead || watcher.side === 'neutral' || !isPlayerSide(watcher.side)) continue;
    if ((watcher.x - plane.x) ** 2 + (watcher.y - plane.y) ** 2 <= radius * radius) return true;
  }
  return false;
}

/** The local machine may draw the entity as far as stealth goes. */
export function stealthVisible(e: Entity): boolean {
  return stealthRadius(e) === 0 || !isEnemySide(e.side) || frame.detectedStealthIds.has(e.id);
}
