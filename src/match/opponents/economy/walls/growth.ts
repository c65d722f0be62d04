import { type Building, getLivingBuilding, vanish } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { type SeatKey, TILE } from '../../../world/match-setup';
import { frame, ground } from '../../../world/state';
import { markBuildingGrid } from '../../../world/tiles';
import type { Turn } from '../../turn';
import { aiWallCore } from './core';
import { aiWallHeld } from './exits';
import { aiWallOnOutline, neighbours } from './outline';
import {
  AI_WALL_GROW_EVERY,
  AI_WALL_MAX_TILES,
  adoptPlan,
  aiWallPlanFor,
  hasOutside,
  hasWaysOut,
  type WallPlan,
} from './plan';

/** With this many core buildings outside the ring, a larger ring is planned. */
const AI_WALL_GROW_MIN = 2;
/** The most walls in a ring with `wallFollow`, which grows with its base. */
const AI_WALL_FOLLOW_MAX_TILES = 360;
/** The most old walls that are removed in one step. */
const AI_WALL_CLEAR_PER_CHECK = 6;

/** Every few calls, moves the ring outward if the base has outgrown it. Returns whether the ring grew. */
export function aiWallMaybeGrow(t: Turn, cc: Building): boolean {
  const { side, pDef, walls, economy } = t;
  const { wallInside: inside, wallCoreCap: frozenCap } = walls;
  if (!inside || frozenCap === null || walls.wallGrowMaxed || ++walls.wallGrowTick < AI_WALL_GROW_EVERY) return false;
  walls.wallGrowTick = 0;

  const cx = cc.x / TILE;
  const cy = cc.y / TILE;
  const cap = pDef.wallFollow ? Math.max(frozenCap, aiWallCore(side, cx, cy, null, null).cap) : frozenCap;
  const outside = countOutside(t, cx, cy, cap, inside);
  if (outside < AI_WALL_GROW_MIN) return false;

  const limit = pDef.wallFollow ? AI_WALL_FOLLOW_MAX_TILES : AI_WALL_MAX_TILES;
  const plan = aiWallPlanFor(side, cc, economy.threatBearing ?? 0, inside, cap, limit, economy.tcLot);
  if (!plan) return false;
  const flaw = lastingFlaw(plan, limit);
  if (flaw) {
    walls.wallGrowMaxed = true;
    const { lineCount } = plan;
    hooks.aiLog?.(side, `WALLS: ring would grow to ${lineCount} tiles ${flaw}, keeping ${walls.wallLineCount}`);
    return false;
  }
  if (!hasWaysOut(plan, side)) return false;

  logGrowth(t, plan, outside);
  growTo(t, plan);
  if (pDef.wallFollow) walls.wallStale = wallsWithin(side, plan.inside);
  return true;
}

function countOutside({ side, economy }: Turn, cx: number, cy: number, cap: number, inside: Uint8Array): number {
  let outside = 0;
  for (const { tx, ty, w, h } of aiWallCore(side, cx, cy, cap, economy.tcLot).footprints) {
    if (!inside[Math.floor(ty + h / 2) * ground.MAP_W + Math.floor(tx + w / 2)]) outside++;
  }
  return outside;
}

/** Why a planned ring can't be used; null if it can. Rings only grow, so later plans would have the same flaw. */
function lastingFlaw(plan: WallPlan, limit: number): string | null {
  if (plan.lineCount > limit) return `(max ${limit})`;
  return hasOutside(plan) ? null : 'but leave no open ground round it';
}

/** Adopts a larger ring. The old walls may still shut off a part of the base, so their gaps stay free. */
function growTo(t: Turn, plan: WallPlan): void {
  const { walls } = t;
  const { MAP_W: W, MAP_H: H, buildingGrid } = ground;
  const lanes = new Set(walls.wallKeepOpen);
  for (const gap of walls.wallGaps ?? []) {
    lanes.add(gap);
    for (const tile of neighbours(gap, W, H)) lanes.add(tile);
  }
  const keepOpen = new Set<number>();
  for (const tile of lanes) {
    if (buildingGrid?.[tile] || aiWallHeld(tile) || aiWallOnOutline(tile, plan.inside, W, H)) continue;
    keepOpen.add(tile);
    plan.reserved.add(tile);
  }
  adoptPlan(t, plan);
  walls.wallKeepOpen = keepOpen;
}

function logGrowth({ side, walls }: Turn, plan: WallPlan, outside: number): void {
  if (!hooks.aiLog) return;
  const area = (inside: Uint8Array | null) => inside?.reduce((sum, isInside) => sum + isInside, 0) ?? 0;
  hooks.aiLog(
    side,
    `WALLS: ring grew: encloses ${area(plan.inside)} tiles (was ${area(walls.wallInside)}), wall line ` +
      `${plan.lineCount} (was ${walls.wallLineCount}), ${outside} core buildings were outside`,
  );
}

// ---------------------------------------------------------------- the old line

function wallsWithin(side: SeatKey, inside: Uint8Array): number[] {
  const { MAP_W: W, MAP_H: H } = ground;
  const stale: number[] = [];
  for (const { id, dead, type, tx, ty } of frame.frameSideBuildings[side] ?? []) {
    const tile = ty * W + tx;
    if (!dead && type === 'WALL' && inside[tile] && !aiWallOnOutline(tile, inside, W, H)) stale.push(id);
  }
  return stale;
}

/** Removes a few old walls inside a grown ring and returns how many. They give no refund and don't count as lost. */
export function aiWallClearStale({ side, walls }: Turn): number {
  let cleared = 0;
  while (walls.wallStale.length > 0 && cleared < AI_WALL_CLEAR_PER_CHECK) {
    const wall = getLivingBuilding(walls.wallStale.pop());
    if (wall?.type !== 'WALL' || wall.side !== side) continue;
    vanish(wall);
    markBuildingGrid(wall, false);
    cleared++;
  }
  if (cleared > 0) {
    hooks.aiLog?.(side, `WALLS: cleared ${cleared} old inner walls, ${walls.wallStale.length} left`);
  }
  return cleared;
}
