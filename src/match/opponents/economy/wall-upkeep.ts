import { BDEF } from '../../world/buildings';
import { getLivingBuilding } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { type SeatKey, T_GRASS } from '../../world/match-setup';
import type { Personality } from '../../world/personalities';
import type { AIState, Phase } from '../../world/records/opponents';
import { peaceBlocked } from '../../world/rules';
import { frame, ground } from '../../world/state';
import { aiQueuedCount, aiQueuePlacement } from './placement-queue';
import { aiOnForeignBase } from './site-search';
import { AI_WALL_GUARDS } from './walls/core';
import { aiWallExitsOpen, aiWallHeld, aiWallSources, floodFromOutside, isClosedTile } from './walls/exits';
import { aiWallClearStale, aiWallMaybeGrow } from './walls/growth';
import { neighbours, type TileTest } from './walls/outline';
import { AI_WALL_GROW_EVERY, aiWallPlan } from './walls/plan';

/** Walls bought in one step. More would hold up all that waits to be placed behind them. */
const AI_WALL_PER_CHECK = 2;
/** Turrets that come before any wall. */
const MIN_GUARDS = 2;

/** Builds and tends the wall ring, a few tiles at a time; answers how many walls were queued. */
export function aiWallStep(
  st: AIState,
  side: SeatKey,
  pDef: Readonly<Personality>,
  phase: Phase,
  spend: (amount: number) => void,
  canAfford: (cost: number) => boolean,
  defLeftOver: boolean,
): number {
  if (!pDef.wallRing) return 0;
  const commandCenter = getLivingBuilding(st.cmdCenter);
  if (!commandCenter) {
    aiWallDrop(st);
    return 0;
  }
  if (!st.wallRing && aiWallReady(st, side, phase)) {
    if (st.wallPlanWait > 0) st.wallPlanWait--;
    else aiWallPlan(st, side, commandCenter);
  }
  if (!st.wallRing) return 0;
  aiWallMaybeGrow(st, side, commandCenter, pDef);
  aiWallClearStale(st, side);
  if (!defLeftOver || st.savingForTech) return 0;
  return queueWalls(st, side, pickWalls(st, side), spend, canAfford);
}

/** Whether the base has its first factory and guards, which matter more than walls. */
export function aiWallReady(st: AIState, side: SeatKey, phase: Phase): boolean {
  if (phase < 2) return false;
  let hasFactory = false;
  let guards = 0;
  for (const { dead, type, constructing } of frame.frameSideBuildings[side] ?? []) {
    if (dead) continue;
    if (AI_WALL_GUARDS.includes(type)) guards++;
    if (!constructing && (type === 'BARRACKS' || type === 'VEHICLE_FACTORY')) hasFactory = true;
  }
  for (const type of AI_WALL_GUARDS) guards += aiQueuedCount(st, type);
  return hasFactory && guards >= MIN_GUARDS;
}

// ---------------------------------------------------------------- the next walls

/** Where the next walls go. A plan that lost its way out before any of it stood is let go. */
function pickWalls(st: AIState, side: SeatKey): number[] {
  const { wallRing: ring, wallGaps: gaps, wallGapCentres: centres, wallInside: inside, wallRegion: region } = st;
  if (!ring || !gaps || !centres || !inside || !region) return [];
  const { MAP_W, MAP_H } = ground;
  const sources = aiWallSources(side, region);
  const free = floodFromOutside(MAP_W, MAP_H, region, inside, isClosedTile);
  const staysFree = (walls: readonly number[], doors: readonly number[], others: readonly number[]) => {
    const isBlocked = (tile: number) => walls.includes(tile) || isClosedTile(tile);
    const mustReach = others.concat(freeGroundBeside(walls, free));
    return aiWallExitsOpen(MAP_W, MAP_H, region, inside, isBlocked, doors, mustReach);
  };
  const keepsExits = (walls: readonly number[]) => staysFree(walls, sources, centres);
  // A tile that would trap whoever stands beside it stays open for good, and the line goes on behind it.
  const canPlace = (tile: number) =>
    aiWallTileOk(side, st, tile % MAP_W, Math.floor(tile / MAP_W)) && staysFree([tile], [], []);

  const picked = aiWallPickTiles(ring, gaps, canPlace, keepsExits, AI_WALL_PER_CHECK);
  if (picked.length === 0 && !keepsExits([]) && !aiWallAnyBuilt(st, side)) {
    hooks.aiLog?.(side, `WALLS: the ring of ${st.wallLineCount} tiles has no way out any more, let go`);
    aiWallDrop(st);
    st.wallPlanWait = AI_WALL_GROW_EVERY;
  }
  return picked;
}

/**
 * The ground around new walls that can be left now. Where two lines run close together or a stretch has no gap, units
 * would be walled in there.
 */
function freeGroundBeside(walls: readonly number[], free: Uint8Array): number[] {
  const { MAP_W, MAP_H } = ground;
  return walls.flatMap((wall) => neighbours(wall, MAP_W, MAP_H)).filter((tile) => free[tile] && !walls.includes(tile));
}

/** The first tiles of the ring that can be walled, as far as everybody still gets out. */
export function aiWallPickTiles(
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
export function aiWallTileOk(side: SeatKey, st: AIState, tx: number, ty: number): boolean {
  const { MAP_W, MAP_H, tileMap } = ground;
  if (tx < 0 || ty < 0 || tx >= MAP_W || ty >= MAP_H) return false;
  const tile = ty * MAP_W + tx;
  return (
    tileMap?.[tile] === T_GRASS &&
    !isTaken(tile) &&
    !st.wallGaps?.has(tile) &&
    !peaceBlocked(side, tx, ty) &&
    !aiOnForeignBase(side, st, tx, ty)
  );
}

function isTaken(tile: number): boolean {
  return !!ground.buildingGrid?.[tile] || aiWallHeld(tile);
}

/** Buys the picked walls, as long as the next turret stays affordable; answers how many. */
function queueWalls(
  st: AIState,
  side: SeatKey,
  picked: readonly number[],
  spend: (amount: number) => void,
  canAfford: (cost: number) => boolean,
): number {
  let queued = 0;
  for (const tile of picked) {
    if (!canAfford(BDEF.WALL.cost + BDEF.GUN_TURRET.cost)) break;
    spend(BDEF.WALL.cost);
    aiQueuePlacement(st, side, 'WALL', tile % ground.MAP_W, Math.floor(tile / ground.MAP_W));
    queued++;
  }
  if (queued > 0 && hooks.aiLog) {
    const { wallRing: ring, wallGapCentres: centres } = st;
    const left = ring?.filter((tile) => !isTaken(tile)).length;
    hooks.aiLog(side, `WALLS: queued ${queued}, ${left} left of ${ring?.length}, gaps ${centres?.length}`);
  }
  return queued;
}

// ---------------------------------------------------------------- letting go

/** Whether a wall of the plan stands or waits to. */
export function aiWallAnyBuilt(st: AIState, side: SeatKey): boolean {
  if (aiQueuedCount(st, 'WALL') > 0) return true;
  const ring = new Set(st.wallRing);
  for (const { dead, type, tx, ty } of frame.frameSideBuildings[side] ?? []) {
    if (!dead && type === 'WALL' && ring.has(ty * ground.MAP_W + tx)) return true;
  }
  return false;
}

/** Forgets the plan and frees its ground. The walls that stand stay. */
export function aiWallDrop(st: AIState): void {
  st.wallRing = null;
  st.wallGaps = null;
  st.wallGapCentres = null;
  st.wallReserved = null;
  st.wallInside = null;
  st.wallRegion = null;
  st.wallCoreCap = null;
  st.wallLineCount = 0;
  st.wallPlanWait = 0;
  st.wallKeepOpen = null;
  st.wallGrowTick = 0;
  st.wallGrowMaxed = false;
  st.wallStale = [];
}
