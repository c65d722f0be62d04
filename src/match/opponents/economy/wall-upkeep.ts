import { BDEF } from '../../world/buildings';
import { getLivingBuilding } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { T_GRASS } from '../../world/match-setup';
import { peaceBlocked } from '../../world/peace';
import { ground } from '../../world/state';
import { canAfford, spend } from '../own';
import type { Turn } from '../turn';
import { aiQueuedCount, aiQueuePlacement } from './placement-queue';
import { aiOnForeignBase } from './site-search';
import { AI_WALL_GUARDS } from './walls/core';
import { aiWallExitsOpen, aiWallField, aiWallHeld, aiWallSources, floodFromOutside, isClosedTile } from './walls/exits';
import { aiWallClearStale, aiWallMaybeGrow } from './walls/growth';
import { neighbours, type TileTest } from './walls/outline';
import { AI_WALL_GROW_EVERY, aiWallPlan } from './walls/plan';

/** Walls bought in one step. More would delay everything that is ordered after them. */
const AI_WALL_PER_CHECK = 2;
/** A side plans walls only once it has this many turrets. */
const MIN_GUARDS = 2;

/** Builds and maintains the wall ring, a few tiles at a time; returns how many walls were queued. */
export function aiWallStep(t: Turn, defLeftOver: boolean): number {
  const { pDef, walls, saving } = t;
  if (!pDef.wallRing) return 0;
  const commandCenter = getLivingBuilding(t.cmdCenter);
  if (!commandCenter) {
    aiWallDrop(t);
    return 0;
  }
  if (!walls.wallRing && aiWallReady(t)) {
    if (walls.wallPlanWait > 0) walls.wallPlanWait--;
    else aiWallPlan(t, commandCenter);
  }
  if (!walls.wallRing) return 0;
  aiWallMaybeGrow(t, commandCenter);
  aiWallClearStale(t);
  if (!defLeftOver || saving.savingForTech) return 0;
  return queueWalls(t, pickWalls(t));
}

/** Whether the base has its first factory and guards, which matter more than walls. */
function aiWallReady(t: Turn): boolean {
  const { phase, buildings } = t;
  if (phase < 2) return false;
  let hasFactory = false;
  let guards = 0;
  for (const { dead, type, constructing } of buildings) {
    if (dead) continue;
    if (AI_WALL_GUARDS.includes(type)) guards++;
    if (!constructing && (type === 'BARRACKS' || type === 'VEHICLE_FACTORY')) hasFactory = true;
  }
  for (const type of AI_WALL_GUARDS) guards += aiQueuedCount(t, type);
  return hasFactory && guards >= MIN_GUARDS;
}

// ---------------------------------------------------------------- the next walls

/** Where the next walls go. A plan without a way out is dropped if none of its walls stands yet. */
function pickWalls(t: Turn): number[] {
  const { side } = t;
  const { wallRing: ring, wallGaps: gaps, wallGapCentres: centres, wallInside: inside, wallRegion: region } = t.walls;
  if (!ring || !gaps || !centres || !inside || !region) return [];
  const { MAP_W, MAP_H } = ground;
  const missing = ring.filter((tile) => aiWallTileOk(t, tile % MAP_W, Math.floor(tile / MAP_W)));
  if (missing.length === 0) return [];
  const sources = aiWallSources(side, region);
  const isField = aiWallField(region, inside);
  const free = floodFromOutside(MAP_W, MAP_H, region, isField, isClosedTile);
  const staysFree = (walls: readonly number[], doors: readonly number[], others: readonly number[]) => {
    const isBlocked = (tile: number) => walls.includes(tile) || isClosedTile(tile);
    const mustReach = others.concat(freeGroundBeside(walls, free));
    return aiWallExitsOpen(MAP_W, MAP_H, region, isField, isBlocked, doors, mustReach);
  };
  const keepsExits = (walls: readonly number[]) => staysFree(walls, sources, centres);
  // A wall that would shut in the ground beside it is left out, and the next tile is tried.
  const canPlace = (tile: number) => staysFree([tile], [], []);

  const picked = aiWallPickTiles(missing, gaps, canPlace, keepsExits, AI_WALL_PER_CHECK);
  if (picked.length === 0 && !keepsExits([]) && !aiWallAnyBuilt(t)) {
    hooks.aiLog?.(side, `WALLS: the ring of ${t.walls.wallLineCount} tiles has no way out any more, let go`);
    aiWallDrop(t);
    t.walls.wallPlanWait = AI_WALL_GROW_EVERY;
  }
  return picked;
}

/**
 * The tiles beside new walls from which units can still get away now. Where two lines of walls run close together or a
 * stretch has no gap, the new walls could shut these tiles in.
 */
function freeGroundBeside(walls: readonly number[], free: Uint8Array): number[] {
  const { MAP_W, MAP_H } = ground;
  return walls.flatMap((wall) => neighbours(wall, MAP_W, MAP_H)).filter((tile) => free[tile] && !walls.includes(tile));
}

/** The first tiles of the ring that can be walled while all units still get out. */
function aiWallPickTiles(
  ring: readonly number[],
  gapTiles: ReadonlySet<number>,
  canPlace: TileTest,
  keepsExits: (walls: readonly number[]) => boolean,
  perCheck: number,
): number[] {
  const batch: number[] = [];
  for (const tile of ring) {
    if (batch.length === perCheck) break;
    if (!gapTiles.has(tile) && canPlace(tile)) batch.push(tile);
  }
  if (batch.length === 0 || keepsExits(batch)) return batch;
  const accepted: number[] = [];
  for (const tile of batch) if (keepsExits([...accepted, tile])) accepted.push(tile);
  return accepted;
}

/** Whether a wall may go up on a tile now. */
function aiWallTileOk(t: Turn, tx: number, ty: number): boolean {
  const { side, walls } = t;
  const { MAP_W, MAP_H, tileMap } = ground;
  if (tx < 0 || ty < 0 || tx >= MAP_W || ty >= MAP_H) return false;
  const tile = ty * MAP_W + tx;
  return (
    tileMap?.[tile] === T_GRASS &&
    !isTaken(tile) &&
    !walls.wallGaps?.has(tile) &&
    !peaceBlocked(side, tx, ty) &&
    !aiOnForeignBase(t, tx, ty)
  );
}

function isTaken(tile: number): boolean {
  return !!ground.buildingGrid?.[tile] || aiWallHeld(tile);
}

/** Buys the picked walls, as long as the next turret stays affordable; returns how many. */
function queueWalls(t: Turn, picked: readonly number[]): number {
  const { side, walls } = t;
  let queued = 0;
  for (const tile of picked) {
    if (!canAfford(t, BDEF.WALL.cost + BDEF.GUN_TURRET.cost)) break;
    spend(t, BDEF.WALL.cost);
    aiQueuePlacement(t, 'WALL', tile % ground.MAP_W, Math.floor(tile / ground.MAP_W));
    queued++;
  }
  if (queued > 0 && hooks.aiLog) {
    const { wallRing: ring, wallGapCentres: centres } = walls;
    const left = ring?.filter((tile) => !isTaken(tile)).length;
    hooks.aiLog(side, `WALLS: queued ${queued}, ${left} left of ${ring?.length}, gaps ${centres?.length}`);
  }
  return queued;
}

// ---------------------------------------------------------------- letting go

/** Whether a wall of the plan stands or is queued. */
function aiWallAnyBuilt(t: Turn): boolean {
  const { walls, buildings } = t;
  if (aiQueuedCount(t, 'WALL') > 0) return true;
  const ring = new Set(walls.wallRing);
  for (const { dead, type, tx, ty } of buildings) {
    if (!dead && type === 'WALL' && ring.has(ty * ground.MAP_W + tx)) return true;
  }
  return false;
}

/** Forgets the plan and frees its ground. Walls that are already built remain. */
function aiWallDrop({ walls }: Turn): void {
  walls.wallRing = null;
  walls.wallGaps = null;
  walls.wallGapCentres = null;
  walls.wallReserved = null;
  walls.wallInside = null;
  walls.wallRegion = null;
  walls.wallCoreCap = null;
  walls.wallLineCount = 0;
  walls.wallPlanWait = 0;
  walls.wallKeepOpen = null;
  walls.wallGrowTick = 0;
  walls.wallGrowMaxed = false;
  walls.wallStale = [];
}
