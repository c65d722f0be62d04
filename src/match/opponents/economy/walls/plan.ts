import type { Building } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { type SeatKey, T_GRASS, T_OIL, TILE } from '../../../world/match-setup';
import { findNearestOil } from '../../../world/oil-spots';
import type { Point } from '../../../world/records/geometry';
import { frame, ground } from '../../../world/state';
import type { Turn } from '../../turn';
import type { Economy } from '../memory';
import { aiWallCore } from './core';
import {
  aiWallExitsOpen,
  aiWallField,
  aiWallHasOutside,
  aiWallSources,
  BELOW_DOOR,
  isClosedTile,
  isOpenTile,
} from './exits';
import { aiWallLeadsOut, aiWallPlanGaps } from './gaps';
import type { WallRegion } from './memory';
import {
  aiWallDilate,
  aiWallFrontFirst,
  aiWallOutline,
  aiWallRegion,
  aiWallReserved,
  forEachMarked,
  neighbours,
} from './outline';

/** A ring around the core of a base. */
export interface WallPlan {
  /** The tiles that get a wall, those at the front first; at most `maxTiles`. */
  ring: number[];
  /** How many tiles would get a wall without `maxTiles`. */
  lineCount: number;
  cap: number;
  gaps: Set<number>;
  centres: number[];
  /** The side builds nothing else on these tiles or beside them. */
  reserved: Set<number>;
  /** Marks the tiles of the ring and all tiles inside it. */
  inside: Uint8Array;
  /** The part of the map that is searched for a way out. */
  region: WallRegion;
}

/** How far outside the buildings the line runs, in tiles. */
const AI_WALL_MARGIN = 3;
export const AI_WALL_MAX_TILES = 240;
/** A gap leads nowhere if the land that it opens onto has fewer tiles than this. */
const AI_WALL_OPEN_MIN = 150;
const AI_WALL_REGION_PAD = 4;
/** Calls of `aiWallStep` between two attempts to grow the ring, and from a rejected first plan to the next one. */
export const AI_WALL_GROW_EVERY = 8;
/** The line is moved outward around oil at most this many times. */
const OIL_PASSES = 4;
/** A point this far off, in tiles, lies in the same direction from everywhere in the base. */
const FAR_OFF = 1000;

/** Plans a side's first ring and adopts it, unless it would leave no way out. */
export function aiWallPlan(t: Turn, cc: Building): void {
  const { side, economy, walls } = t;
  const plan = aiWallPlanFor(side, cc, economy.threatBearing ?? 0, null, null, AI_WALL_MAX_TILES, economy.tcLot);
  if (!plan) return;
  if (hasOutside(plan) && hasWaysOut(plan, side)) {
    adoptPlan(t, plan);
    return;
  }
  walls.wallPlanWait = AI_WALL_GROW_EVERY;
  hooks.aiLog?.(side, `WALLS: a ring of ${plan.lineCount} tiles would leave no way out, not adopted`);
}

export function adoptPlan({ walls }: Turn, plan: WallPlan): void {
  walls.wallRing = plan.ring;
  walls.wallGaps = plan.gaps;
  walls.wallGapCentres = plan.centres;
  walls.wallReserved = plan.reserved;
  walls.wallInside = plan.inside;
  walls.wallRegion = plan.region;
  walls.wallCoreCap = plan.cap;
  walls.wallLineCount = plan.lineCount;
}

export function hasOutside({ region, inside }: WallPlan): boolean {
  return aiWallHasOutside(ground.MAP_W, ground.MAP_H, region, inside, isClosedTile);
}

/** Whether all units could get out of the ring, with the ground as it is now. */
export function hasWaysOut({ region, inside, centres }: WallPlan, side: SeatKey): boolean {
  const isField = aiWallField(region, inside);
  const sources = aiWallSources(side, region);
  return aiWallExitsOpen(ground.MAP_W, ground.MAP_H, region, isField, isClosedTile, sources, centres);
}

/**
 * Plans a ring around the side's core buildings; null when it would have no opening. Tiles marked in `prevInside` stay
 * enclosed, so that a ring only moves outward.
 */
export function aiWallPlanFor(
  side: SeatKey,
  cc: Building,
  threat: number,
  prevInside: Uint8Array | null,
  cap: number | null,
  maxTiles: number,
  lot: Economy['tcLot'],
): WallPlan | null {
  const { MAP_W: W, MAP_H: H, tileMap } = ground;
  const cx = cc.x / TILE;
  const cy = cc.y / TILE;
  const core = aiWallCore(side, cx, cy, cap, lot);
  const inside = aiWallDilate(core.footprints, W, H, AI_WALL_MARGIN);
  if (prevInside) {
    forEachMarked(prevInside, (tile) => {
      inside[tile] = 1;
    });
  }
  const outline = stepAroundOil(inside);

  const targets = [
    { x: cx + FAR_OFF * Math.cos(threat), y: cy + FAR_OFF * Math.sin(threat) },
    factoryDoor(side),
    oilToReach(side, cx, cy, inside),
  ];
  const known = new Uint8Array(W * H);
  const leadsOut = (tile: number) => aiWallLeadsOut(tile, inside, W, H, isOpenTile, AI_WALL_OPEN_MIN, known);
  const { centres, gapTiles } = aiWallPlanGaps(outline, inside, W, H, cx, cy, targets, isOpenTile, leadsOut);
  if (centres.length === 0) return null;

  const line = outline.filter((tile) => tileMap?.[tile] === T_GRASS && !gapTiles.has(tile));
  return {
    ring: aiWallFrontFirst(line, W, cx, cy, threat).slice(0, maxTiles),
    lineCount: line.length,
    cap: core.cap,
    gaps: gapTiles,
    centres,
    reserved: aiWallReserved(outline, gapTiles, W, H),
    inside,
    region: aiWallRegion(outline, W, H, AI_WALL_REGION_PAD),
  };
}

/** Walls can't stand on oil, so the ring is widened around deposits on its line. Returns the new line. */
function stepAroundOil(inside: Uint8Array): number[] {
  const { MAP_W: W, MAP_H: H, tileMap } = ground;
  let outline = aiWallOutline(inside, W, H);
  for (let pass = 0; pass < OIL_PASSES; pass++) {
    const deposits = outline.filter((tile) => tileMap?.[tile] === T_OIL);
    if (deposits.length === 0) break;
    for (const deposit of deposits) for (const tile of neighbours(deposit, W, H)) inside[tile] = 1;
    outline = aiWallOutline(inside, W, H);
  }
  return outline;
}

/** The door of the side's vehicle factory or, if it has none, of its barracks; in tiles. */
function factoryDoor(side: SeatKey): Point | null {
  const own = frame.frameSideBuildings[side] ?? [];
  const factory =
    own.find(({ dead, type }) => !dead && type === 'VEHICLE_FACTORY') ??
    own.find(({ dead, type }) => !dead && type === 'BARRACKS');
  return factory ? { x: factory.x / TILE, y: (factory.y + factory.h / 2 + BELOW_DOOR) / TILE } : null;
}

/** The side's nearest derrick outside the ring or, if it has none there, the nearest deposit. */
function oilToReach(side: SeatKey, cx: number, cy: number, inside: Uint8Array): Point | null {
  let nearest: Building | null = null;
  let leastSq = Number.POSITIVE_INFINITY;
  for (const building of frame.frameSideBuildings[side] ?? []) {
    const { dead, type, tx, ty } = building;
    if (dead || type !== 'OIL_DERRICK' || inside[ty * ground.MAP_W + tx]) continue;
    const dSq = (tx - cx) ** 2 + (ty - cy) ** 2;
    if (dSq >= leastSq) continue;
    nearest = building;
    leastSq = dSq;
  }
  const oil = nearest ?? findNearestOil(cx, cy, 1)[0];
  return oil ? { x: oil.tx + 0.5, y: oil.ty + 0.5 } : null;
}
