import { seaBodyAt } from '../../movement/path/terrain-bodies';
import { issueMove } from '../../orders/moves';
import { isWorking } from '../../world/building-states';
import { BDEF, type BuildingDef } from '../../world/buildings';
import { type Building, getById, type Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { T_WATER, TILE } from '../../world/match-setup';
import type { Personality } from '../../world/personalities';
import { random } from '../../world/random';
import type { Point, Tile } from '../../world/records/geometry';
import { ground } from '../../world/state';
import { getTile } from '../../world/tiles';
import { canAfford, spend } from '../own';
import type { Turn } from '../turn';
import { AI_OPEN_SEA_TILES, AI_ZEUS_MIN_WATER } from './dock-waters';
import { aiQueuePlacement } from './placement-queue';
import { findBuildSpot } from './site-search';

/** A shore is searched up to this distance, in tiles. */
const AI_SHORE_SEARCH_R = 120;

/**
 * An inland base builds power plants toward the shore: the tiles and the seconds from one to the next, and how many it
 * builds at most.
 */
const AI_DOCK_STEP = 10;
const AI_DOCK_STEP_S = 30;
const AI_DOCK_STEPS_MAX = 8;

/** A ship that the side saved for is queued only at a dock where fewer units than this are waiting. */
const ZEUS_DOCK_QUEUE = 3;
/** Ships that a side wants on open sea if its profile doesn't say how many. */
const SEA_NAVY = 8;
/** The most landing craft, live and queued, for most sides and for a turtle, which has little use for them. */
const AI_ACV_CAP = 8;
const AI_TURTLE_ACV_CAP = 2;
/** Units that are sent home are scattered this far around the home point, in pixels. */
const HOME_SCATTER = 100;

// ---------------------------------------------------------------- shores

/** The nearest tile of a body of water that is large enough for a dock. */
export function aiNearestShore(cx: number, cy: number): Tile | null {
  const puddles = new Set<number>();
  return nearestOnRings(cx, cy, 1, (tx, ty) => {
    return getTile(tx, ty) === T_WATER && !puddles.has(ty * ground.MAP_W + tx) && isRealWater(tx, ty, puddles);
  });
}

/** Whether the water around a tile is large enough for a dock. The tiles of smaller waters are added to `puddles`. */
function isRealWater(tx: number, ty: number, puddles: Set<number>): boolean {
  const width = ground.MAP_W;
  const flooded = new Set([ty * width + tx]);
  // The loop also visits the tiles that are added to the set meanwhile.
  for (const index of flooded) {
    if (flooded.size >= AI_ZEUS_MIN_WATER) return true;
    const x = index % width;
    const y = Math.floor(index / width);
    if (getTile(x - 1, y) === T_WATER) flooded.add(index - 1);
    if (getTile(x + 1, y) === T_WATER) flooded.add(index + 1);
    if (getTile(x, y - 1) === T_WATER) flooded.add(index - width);
    if (getTile(x, y + 1) === T_WATER) flooded.add(index + width);
  }
  for (const index of flooded) puddles.add(index);
  return false;
}

/** The nearest fitting tile on the first square ring that has one. */
function nearestOnRings(cx: number, cy: number, from: number, fits: (tx: number, ty: number) => boolean): Tile | null {
  for (let r = from; r <= AI_SHORE_SEARCH_R; r++) {
    let best: Tile | null = null;
    let bestDSq = Number.POSITIVE_INFINITY;
    for (let dy = -r; dy <= r; dy++) {
      // Between the ring's top and bottom row only its two outer columns belong to it.
      const step = Math.abs(dy) === r ? 1 : 2 * r;
      for (let dx = -r; dx <= r; dx += step) {
        const dSq = dx * dx + dy * dy;
        if (dSq >= bestDSq || !fits(cx + dx, cy + dy)) continue;
        best = { tx: cx + dx, ty: cy + dy };
        bestDSq = dSq;
      }
    }
    if (best) return best;
  }
  return null;
}

/**
 * A spot for a dock by the nearest shore, for a side that found none at home. While the shore is too far from its
 * buildings, the side builds power plants toward it, one step at a time.
 */
export function dockByShore(t: Turn, def: Readonly<BuildingDef>): Tile | null {
  const shore = findShore(t);
  if (!shore) return null;
  const spot = findBuildSpot(t, def.w, def.h, shore.tx, shore.ty, { nearWater: true });
  if (!spot) stepTowardShore(t, def, shore);
  return spot;
}

/** The side's shore, searched once a match. */
function findShore(t: Turn): Tile | null {
  const { economy } = t;
  if (economy.shore === undefined) {
    const commandCenter = getById(t.cmdCenter);
    if (!commandCenter?.isBuilding) return null;
    economy.shore = aiNearestShore(commandCenter.tx + 1, commandCenter.ty + 1);
  }
  return economy.shore;
}

function stepTowardShore(t: Turn, dock: Readonly<BuildingDef>, shore: Tile): void {
  const { side, economy, now, buildings } = t;
  const plant = BDEF.POWER_PLANT;
  if (economy.dockSteps >= AI_DOCK_STEPS_MAX || now - economy.dockStepAt < AI_DOCK_STEP_S) return;
  // After the power plant, there must be enough oil left for the dock.
  if (!canAfford(t, dock.cost + plant.cost)) return;
  const target = stepTarget(buildings, shore);
  if (!target) return;
  economy.dockStepAt = now;
  const spot = findBuildSpot(t, plant.w, plant.h, target.tx, target.ty);
  if (!spot) return;
  spend(t, plant.cost);
  economy.dockSteps++;
  aiQueuePlacement(t, 'POWER_PLANT', spot.tx, spot.ty, ({ tx, ty }) => {
    hooks.aiLog?.(side, `DOCK STEP POWER_PLANT at (${tx},${ty}) toward the shore at (${shore.tx},${shore.ty})`);
  });
}

/**
 * The next step toward the shore, from the side's building nearest to it. Null without any building, or when one
 * already stands at the shore.
 */
function stepTarget(own: readonly Building[], shore: Tile): Tile | null {
  let anchor: Building | null = null;
  let distance = Number.POSITIVE_INFINITY;
  for (const b of own) {
    if (b.dead || b.constructing || b.type === 'WALL') continue;
    const d = Math.hypot(shore.tx - b.tx, shore.ty - b.ty);
    if (d >= distance) continue;
    anchor = b;
    distance = d;
  }
  if (!anchor || distance === 0) return null;
  const share = Math.min(AI_DOCK_STEP, distance) / distance;
  return {
    tx: Math.round(anchor.tx + (shore.tx - anchor.tx) * share),
    ty: Math.round(anchor.ty + (shore.ty - anchor.ty) * share),
  };
}

// ---------------------------------------------------------------- the way home

/** Where ships that are sent home go, by body of water and home tile; and the `tileMap` that these places are on. */
const aiSeaHomeMemo = new Map<number, Tile | null>();
let aiSeaHomeMap: Uint8Array | null = null;

/** Orders a unit home through the path queue; false when the order was refused. */
export function aiOrderHome(u: Unit, hx: number, hy: number): boolean {
  const home = aiHomePoint(u, hx, hy);
  const x = home.x + (random() * 2 - 1) * HOME_SCATTER;
  const y = home.y + (random() * 2 - 1) * HOME_SCATTER;
  return issueMove(u, x, y, true);
}

/** Where a unit that is sent home goes: a ship to the tile of its own water that is nearest to the home point. */
export function aiHomePoint(u: Unit, hx: number, hy: number): Point {
  const body = u.moveType === 'sea' ? seaBodyAt(Math.floor(u.x / TILE), Math.floor(u.y / TILE)) : 0;
  const berth = body === 0 ? null : findBerth(body, Math.floor(hx / TILE), Math.floor(hy / TILE));
  return berth ? { x: (berth.tx + 0.5) * TILE, y: (berth.ty + 0.5) * TILE } : { x: hx, y: hy };
}

/** Whole fleets are sent home at once, so each result is kept until the map changes. */
function findBerth(body: number, homeTx: number, homeTy: number): Tile | null {
  if (aiSeaHomeMap !== ground.tileMap) {
    aiSeaHomeMemo.clear();
    aiSeaHomeMap = ground.tileMap;
  }
  const key = body * 1e8 + homeTy * ground.MAP_W + homeTx;
  let berth = aiSeaHomeMemo.get(key);
  if (berth === undefined) {
    berth = nearestOnRings(homeTx, homeTy, 0, (tx, ty) => seaBodyAt(tx, ty) === body);
    aiSeaHomeMemo.set(key, berth);
  }
  return berth;
}

// ---------------------------------------------------------------- fleets

/** How many ships a side keeps on a land map, given the cap so far and the water of its best dock. */
export function aiSeaNavyCap(oldCap: number, water: number, pDef: Readonly<Personality>): number {
  // Ships on a lake reach no enemy.
  if (!(water >= AI_OPEN_SEA_TILES) || pDef.noNaval) return oldCap;
  return Math.max(oldCap, pDef.seaNavy ?? SEA_NAVY);
}

/** A dock that can queue the Zeus or home-fleet ship that the side saved for. */
export function aiZeusDock(docks: readonly Building[]): Building | null {
  return docks.find(canTakeHull) ?? null;
}

function canTakeHull(dock: Building): boolean {
  return isWorking(dock) && (dock.waterBodySize ?? 0) >= AI_ZEUS_MIN_WATER && dock.trainQueue.length < ZEUS_DOCK_QUEUE;
}

/** The weight of landing craft in the choice of ships. */
export function aiAcvWeight(count: number, weight: number, turtle: boolean): number {
  return count >= (turtle ? AI_TURTLE_ACV_CAP : AI_ACV_CAP) ? 0 : weight;
}
