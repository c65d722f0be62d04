import type { Building } from '../../../world/entity';
import { getLivingBuilding } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { type SeatKey, TILE } from '../../../world/match-setup';
import type { Personality } from '../../../world/personalities';
import type { AIState } from '../../../world/records/opponents';
import { frame, ground } from '../../../world/state';
import { markBuildingGrid } from '../../../world/tiles';
import { _aiWallCore } from './core';
import { _aiWallHeld } from './exits';
import { aiWallOnOutline, neighbours } from './outline';
import {
  _aiWallPlanFor,
  AI_WALL_GROW_EVERY,
  AI_WALL_MAX_TILES,
  adoptPlan,
  hasOutside,
  hasWaysOut,
  type WallPlan,
} from './plan';

/** So many core buildings outside are worth a new ring. */
const AI_WALL_GROW_MIN = 2;
/** The longest line of a ring that follows its base. */
const AI_WALL_FOLLOW_MAX_TILES = 360;
/** Old walls that go in one step. */
const AI_WALL_CLEAR_PER_CHECK = 6;

/** Every few steps, moves the ring outward when the base has outgrown it; true when it did. */
export function _aiWallMaybeGrow(st: AIState, side: SeatKey, cc: Building, pDef: Readonly<Personality>): boolean {
  const { _wallInside: inside, _wallCoreCap: frozenCap } = st;
  if (!inside || frozenCap === null || st._wallGrowMaxed || ++st._wallGrowTick < AI_WALL_GROW_EVERY) return false;
  st._wallGrowTick = 0;

  const cx = cc.x / TILE;
  const cy = cc.y / TILE;
  const cap = pDef.wallFollow ? Math.max(frozenCap, _aiWallCore(side, cx, cy, null, null).cap) : frozenCap;
  const outside = countOutside(st, side, cx, cy, cap, inside);
  if (outside < AI_WALL_GROW_MIN) return false;

  const limit = pDef.wallFollow ? AI_WALL_FOLLOW_MAX_TILES : AI_WALL_MAX_TILES;
  const plan = _aiWallPlanFor(side, cc, st.threatBearing ?? 0, inside, cap, limit, st._tcLot);
  if (!plan) return false;
  const flaw = lastingFlaw(plan, limit);
  if (flaw) {
    st._wallGrowMaxed = true;
    const { lineCount } = plan;
    hooks.aiLog?.(side, `WALLS: ring would grow to ${lineCount} tiles ${flaw}, keeping ${st._wallLineCount}`);
    return false;
  }
  if (!hasWaysOut(plan, side)) return false;

  logGrowth(side, st, plan, outside);
  growTo(st, plan);
  if (pDef.wallFollow) st._wallStale = wallsWithin(side, plan.inside);
  return true;
}

function countOutside(st: AIState, side: SeatKey, cx: number, cy: number, cap: number, inside: Uint8Array): number {
  let outside = 0;
  for (const { tx, ty, w, h } of _aiWallCore(side, cx, cy, cap, st._tcLot).footprints) {
    if (!inside[Math.floor(ty + h / 2) * ground.MAP_W + Math.floor(tx + w / 2)]) outside++;
  }
  return outside;
}

/** What is wrong with a larger ring for good, since rings never shrink. */
function lastingFlaw(plan: WallPlan, limit: number): string | null {
  if (plan.lineCount > limit) return `(max ${limit})`;
  return hasOutside(plan) ? null : 'but leave no open ground round it';
}

/** The old walls may still shut off a part of the base, so their gaps stay free. */
function growTo(st: AIState, plan: WallPlan): void {
  const { MAP_W: W, MAP_H: H, buildingGrid } = ground;
  const lanes = new Set(st._wallKeepOpen);
  for (const gap of st._wallGaps ?? []) {
    lanes.add(gap);
    for (const tile of neighbours(gap, W, H)) lanes.add(tile);
  }
  const keepOpen = new Set<number>();
  for (const tile of lanes) {
    if (buildingGrid?.[tile] || _aiWallHeld(tile) || aiWallOnOutline(tile, plan.inside, W, H)) continue;
    keepOpen.add(tile);
    plan.reserved.add(tile);
  }
  adoptPlan(st, plan);
  st._wallKeepOpen = keepOpen;
}

function logGrowth(side: SeatKey, st: AIState, plan: WallPlan, outside: number): void {
  if (!hooks.aiLog) return;
  const area = (inside: Uint8Array | null) => inside?.reduce((sum, isInside) => sum + isInside, 0) ?? 0;
  hooks.aiLog(
    side,
    `WALLS: ring grew: encloses ${area(plan.inside)} tiles (was ${area(st._wallInside)}), wall line ` +
      `${plan.lineCount} (was ${st._wallLineCount}), ${outside} core buildings were outside`,
  );
}

// ---------------------------------------------------------------- the old line

function wallsWithin(side: SeatKey, inside: Uint8Array): number[] {
  const { MAP_W: W, MAP_H: H } = ground;
  const stale: number[] = [];
  for (const { id, dead, type, tx, ty } of frame._frameSideBuildings[side] ?? []) {
    const tile = ty * W + tx;
    if (!dead && type === 'WALL' && inside[tile] && !aiWallOnOutline(tile, inside, W, H)) stale.push(id);
  }
  return stale;
}

/** Takes down a few of the walls that a grown ring left inside; answers how many. Nothing is lost or paid back. */
export function _aiWallClearStale(st: AIState, side: SeatKey): number {
  let cleared = 0;
  while (st._wallStale.length > 0 && cleared < AI_WALL_CLEAR_PER_CHECK) {
    const wall = getLivingBuilding(st._wallStale.pop());
    if (wall?.type !== 'WALL' || wall.side !== side) continue;
    wall.dead = true;
    wall.hp = 0;
    markBuildingGrid(wall, false);
    cleared++;
  }
  if (cleared > 0) {
    hooks.aiLog?.(side, `WALLS: cleared ${cleared} old inner walls, ${st._wallStale.length} left`);
  }
  return cleared;
}
