import { isFinished } from '../../../../world/building-states';
import { BDEF } from '../../../../world/buildings';
import type { Building } from '../../../../world/entity';
import { hooks } from '../../../../world/hooks';
import { TILE } from '../../../../world/match-setup';
import { getOil } from '../../../../world/oil';
import { random } from '../../../../world/random';
import type { Point } from '../../../../world/records/geometry';
import { canAfford, getAllBuildings, spend } from '../../../own';
import type { Turn } from '../../../turn';
import { isStarved } from '../../build-check/power';
import { aiQueuedAt, aiQueuePlacement } from '../../placement-queue';
import { findBuildSpot } from '../../site-search';
import { AI_GUARD_WINDOW_S, aiGuardAllowed } from '../../turrets/raids';

type GuardType = 'GUN_TURRET' | 'AA_TURRET';

/**
 * A side buys turrets to guard its derricks when it has more oil than this, by phase. With `perimeterDefense`, a
 * turret's price is enough.
 */
const GUARD_BANK = { 1: 200, 2: 220, 3: 260 } as const;
/** The most guards ordered in one build check, without and with `perimeterDefense`. */
const GUARDS = 2;
const PERIMETER_GUARDS = 4;
/** A turret nearer than this to a derrick counts as its guard, in pixels. */
const GUARDED_WITHIN = 5 * TILE;
/** In phase 1, only derricks this near to home get guards, in pixels. */
const EARLY_REACH = 15 * TILE;
/** The search for a turret's place starts at a random point in a square this wide around the derrick, in tiles. */
const SCATTER = 4;

/** Puts a gun and an anti-air turret beside derricks that lack them. */
export function guardDerricks(t: Turn): void {
  const { side, phase, pDef } = t;
  if (getOil(side) <= (pDef.perimeterDefense ? BDEF.GUN_TURRET.cost : GUARD_BANK[phase])) return;
  if (t.saving.savingForTech || t.economy.garShort > 0 || isStarved(t)) return;
  const guns = standing(t, 'GUN_TURRET');
  const antiAir = standing(t, 'AA_TURRET');
  let budget = pDef.perimeterDefense ? PERIMETER_GUARDS : GUARDS;
  for (const derrick of getAllBuildings(t, 'OIL_DERRICK').filter(isFinished)) {
    if (budget === 0) return;
    if (phase === 1 && Math.hypot(derrick.x - t.bx, derrick.y - t.by) > EARLY_REACH) continue;
    const missing = isGuarded(derrick, guns) ? (isGuarded(derrick, antiAir) ? null : 'AA_TURRET') : 'GUN_TURRET';
    if (missing && placeGuard(t, derrick, missing)) budget--;
  }
}

/** Where the side's turrets of a type stand or will stand. */
function standing(t: Turn, type: GuardType): Point[] {
  return [...getAllBuildings(t, type).filter(({ dead }) => !dead), ...aiQueuedAt(t, [type])];
}

function isGuarded({ x, y }: Building, guards: readonly Point[]): boolean {
  return guards.some((guard) => (guard.x - x) ** 2 + (guard.y - y) ** 2 < GUARDED_WITHIN ** 2);
}

/** A derrick that keeps losing its guards gets no more for a while. */
function placeGuard(t: Turn, derrick: Building, type: GuardType): boolean {
  const { side, now, economy } = t;
  const { cost, w, h: height } = BDEF[type];
  const key = `${derrick.tx},${derrick.ty}`;
  const placed = economy.guardLog.get(key);
  if (!aiGuardAllowed(placed, now) || !canAfford(t, cost)) return false;
  const around = (tile: number) => tile + Math.floor((random() - 0.5) * SCATTER);
  const spot = findBuildSpot(t, w, height, around(derrick.tx), around(derrick.ty), { outpost: true });
  if (!spot) return false;
  spend(t, cost);
  const { tx, ty } = spot;
  const r = Math.round(Math.hypot((tx + 0.5) * TILE - t.bx, (ty + 0.5) * TILE - t.by) / TILE);
  aiQueuePlacement(t, type, tx, ty, (guard) => {
    guard.derrickGuard = true;
    const bank = Math.floor(getOil(side));
    hooks.aiLog?.(side, `BUILD ${type} at (${tx},${ty}) cost=${cost} oil=${bank} [derrick r=${r}]`);
  });
  economy.guardLog.set(key, [...(placed ?? []).filter((at) => now - at <= AI_GUARD_WINDOW_S), now]);
  return true;
}
