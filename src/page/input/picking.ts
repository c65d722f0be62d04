import { isCarrier } from '../../match/air/bases';
import { carrierHullHit, carrierHullInRect } from '../../match/air/carrier-hull';
import { canPlaceBuilding, placementPrescan } from '../../match/economy/placement';
import { isEntityKnown } from '../../match/vision/known';
import { type Entity, getById, isStray, type Unit } from '../../match/world/entity';
import { combatQuery } from '../../match/world/grids';
import { carrierInHangar } from '../../match/world/hangar';
import { perMatch } from '../../match/world/per-match';
import type { Point, Tile } from '../../match/world/records/geometry';
import { clock, match, view } from '../../match/world/state';
import { UDEF, type UnitDef } from '../../match/world/units';

/** Finds what is under the mouse on the map, without revealing anything that the fog hides. */

/** Every unit can be clicked this near to its centre, px. A unit with a larger pick radius is called big here. */
const CLICK_RADIUS = 18;
/** For box selections, a unit that isn't big counts as a square that reaches this far from its centre, px. */
const BOX_HALF = 16;
/** How far entities may have moved since the grid was filled, px. */
const GRID_SLACK = 6;
/** The widest things on the map reach this far from their centre: an Airfield, and a carrier's bow. */
const WIDEST_HALF = 128;
/** A line of walls is checked in runs of this many tiles. Each run shares one list of the buildings near it. */
const WALL_RUN = 8;

// ---------------------------------------------------------------- one entity

/** The world point under a point of the playfield. */
export function screenToWorld(sx: number, sy: number): Point {
  return { x: sx / view.camZoom + view.camX, y: sy / view.camZoom + view.camY };
}

/** The last result of `getEntityAt`, since several callers ask for the same point within a frame. */
const hover = perMatch(() => ({
  frame: -1,
  x: Number.NaN,
  y: Number.NaN,
  entity: null as Entity | null,
}));

/**
 * The entity under a world point. Units whose centre is near come first, then big units, ships' hulls and buildings.
 */
export function getEntityAt(wx: number, wy: number): Entity | null {
  const x = Math.floor(wx);
  const y = Math.floor(wy);
  const isSameSpot = hover.x === x && hover.y === y;
  const isSameFrame = hover.frame === clock.perfFrameCount && !clock.gamePaused;
  if (isSameSpot && isSameFrame && !hover.entity?.dead) return hover.entity;
  hover.frame = clock.perfFrameCount;
  hover.x = x;
  hover.y = y;
  hover.entity = unitAt(wx, wy) ?? bigUnitAt(wx, wy) ?? hullOrBuildingAt(wx, wy);
  return hover.entity;
}

/** A unit whose centre is near. The search goes backwards, since the last units in the grid are drawn on top. */
function unitAt(wx: number, wy: number): Entity | null {
  const near = combatQuery(wx, wy, CLICK_RADIUS + GRID_SLACK);
  for (let i = near.length - 1; i >= 0; i--) {
    const unit = near[i];
    if (unit.isBuilding || !isWithin(unit, wx, wy, CLICK_RADIUS) || !isPickable(unit)) continue;
    if (unit.carrierId === null) return unit;
    // A click on a drone picks the carrier that sent it.
    const carrier = getById(unit.carrierId);
    if (carrier && !carrier.dead && isEntityKnown(carrier)) return carrier;
  }
  return null;
}

/** The big unit under the point. Of several, the one whose centre is nearest in proportion to its radius. */
function bigUnitAt(wx: number, wy: number): Entity | null {
  const near = combatQuery(wx, wy, unitPickReach() + GRID_SLACK);
  let best: Entity | null = null;
  let bestShare = 1;
  for (let i = near.length - 1; i >= 0; i--) {
    const unit = near[i];
    if (unit.isBuilding || unit.carrierId !== null || unit.state === 'docked' || unit.def.carrier) continue;
    const radius = unitPickRadius(unit);
    if (radius <= CLICK_RADIUS) continue;
    const share = Math.hypot(wx - unit.x, wy - unit.y) / radius;
    if (share >= bestShare || !isPickable(unit)) continue;
    best = unit;
    bestShare = share;
  }
  return best;
}

function hullOrBuildingAt(wx: number, wy: number): Entity | null {
  const near = combatQuery(wx, wy, WIDEST_HALF);
  for (let i = near.length - 1; i >= 0; i--) {
    const ship = near[i];
    if (isShip(ship) && carrierHullHit(ship, wx, wy) && isPickable(ship)) return ship;
  }
  for (let i = near.length - 1; i >= 0; i--) {
    const building = near[i];
    if (!building.isBuilding || Math.abs(wx - building.x) > building.w / 2) continue;
    if (Math.abs(wy - building.y) <= building.h / 2 && isPickable(building)) return building;
  }
  return null;
}

/** Most ships are much longer than their pick radius, so they are also found by their hull. */
function isShip(entity: Entity): boolean {
  return !entity.isBuilding && entity.def.body === 'hull';
}

function isWithin(entity: Entity, wx: number, wy: number, radius: number): boolean {
  const dx = wx - entity.x;
  const dy = wy - entity.y;
  return dx * dx + dy * dy < radius * radius;
}

/** Whether the mouse can pick the entity: it is out on the map, and the player sees or remembers it. */
export function isPickable(entity: Entity): boolean {
  if (entity.dead || entity.noSelect || entity.state === 'garrisoned') return false;
  if (isStray(entity)) return false;
  return !carrierInHangar(entity) && isEntityKnown(entity);
}

// ---------------------------------------------------------------- a box

/** The pickable entities of every side that touch the rectangle between two world points. */
export function getEntitiesInRect(wx1: number, wy1: number, wx2: number, wy2: number): Entity[] {
  const minX = Math.min(wx1, wx2);
  const maxX = Math.max(wx1, wx2);
  const minY = Math.min(wy1, wy2);
  const maxY = Math.max(wy1, wy2);
  const reach = Math.hypot(maxX - minX, maxY - minY) / 2 + WIDEST_HALF;
  const found: Entity[] = [];
  for (const entity of combatQuery((minX + maxX) / 2, (minY + maxY) / 2, reach)) {
    if (touchesRect(entity, minX, minY, maxX, maxY) && isPickable(entity)) found.push(entity);
  }
  return found;
}

function touchesRect(entity: Entity, minX: number, minY: number, maxX: number, maxY: number): boolean {
  if (isShip(entity) && carrierHullInRect(entity, minX, minY, maxX, maxY)) return true;
  if (isCarrier(entity)) return false;
  const halfW = entity.isBuilding ? entity.w / 2 : halfOfUnit(entity);
  const halfH = entity.isBuilding ? entity.h / 2 : halfW;
  const { x, y } = entity;
  return x + halfW >= minX && x - halfW <= maxX && y + halfH >= minY && y - halfH <= maxY;
}

function halfOfUnit(unit: Unit): number {
  const radius = unitPickRadius(unit);
  return radius > CLICK_RADIUS ? radius : BOX_HALF;
}

// ---------------------------------------------------------------- a line of walls

/** One tile of a line of walls. */
export interface WallTile extends Tile {
  /** A wall can be built there. */
  valid: boolean;
}

/**
 * The wall tiles from one tile toward another, in a straight row or column; `valid` tells where a wall can stand. A
 * preview ignores enemy buildings that the player doesn't know of.
 */
export function getWallDragLine(
  startTx: number,
  startTy: number,
  endTx: number,
  endTy: number,
  forPreview = false,
): WallTile[] {
  const dx = endTx - startTx;
  const dy = endTy - startTy;
  const alongRow = Math.abs(dx) >= Math.abs(dy);
  const stepX = alongRow ? (dx >= 0 ? 1 : -1) : 0;
  const stepY = alongRow ? 0 : Math.sign(dy);
  const tiles: WallTile[] = [];
  for (let i = 0; i <= Math.max(Math.abs(dx), Math.abs(dy)); i++) {
    tiles.push({ tx: startTx + i * stepX, ty: startTy + i * stepY, valid: false });
  }
  judgeWalls(tiles, forPreview);
  return tiles;
}

/** Sets `valid` on each tile. To save time, each run of tiles is checked only against the buildings near it. */
function judgeWalls(tiles: readonly WallTile[], forPreview: boolean): void {
  const nearLine = buildingsNear(tiles, null);
  for (let from = 0; from < tiles.length; from += WALL_RUN) {
    const run = tiles.slice(from, from + WALL_RUN);
    const nearRun = buildingsNear(run, nearLine);
    for (const tile of run) {
      tile.valid = canPlaceBuilding('WALL', tile.tx, tile.ty, match.localSide, forPreview, nearRun);
    }
  }
}

function buildingsNear(
  run: readonly WallTile[],
  from: ReturnType<typeof placementPrescan>,
): ReturnType<typeof placementPrescan> {
  const a = run[0];
  const b = run[run.length - 1];
  const minTx = Math.min(a.tx, b.tx);
  const minTy = Math.min(a.ty, b.ty);
  return placementPrescan('WALL', minTx, minTy, Math.max(a.tx, b.tx), Math.max(a.ty, b.ty), from);
}

// ---------------------------------------------------------------- how near is near enough

/** The smallest pick radius, px, so that small soldiers can be clicked. */
const MIN_PICK_RADIUS = 18;
/** The pick radius as a share of the selection ring's radius: the ring is drawn wider than the unit. */
const PICK_SHARE_OF_RING = 0.7;

/** How near a click must be to pick the unit, world px. */
function unitPickRadius(e: Unit): number {
  return pickRadius(e.def);
}

let unitPickMaxR = 0;

/** The largest pick radius of any unit type. */
function unitPickReach(): number {
  if (unitPickMaxR === 0) unitPickMaxR = Math.max(...Object.values(UDEF).map(pickRadius));
  return unitPickMaxR;
}

function pickRadius({ ring }: Readonly<UnitDef>): number {
  return Math.max(MIN_PICK_RADIUS, ring * PICK_SHARE_OF_RING);
}
