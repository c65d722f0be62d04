import { WAKE_GEO } from '../effects/marks';
import { seaBodyAt, seaBodySize } from '../movement/path/terrain-bodies';
import { SILO_DOOR_OPEN } from '../strikes/silo';
import { BDEF } from '../world/buildings';
import type { Building } from '../world/entity';
import { distBetween } from '../world/geometry';
import { T_BRIDGE, TILE } from '../world/match-setup';
import { ease } from '../world/numbers';
import type { Point } from '../world/records/geometry';
import { frame, ground } from '../world/state';
import { getTile, isWalkable, tileOf } from '../world/tiles';
import type { UnitType } from '../world/units';

/**
 * How much of a Barracks door opens per second, where 1 is the whole door; and the share of the gap that is left after
 * each 1/60 s of closing.
 */
const DOOR_OPENING = 7.2;
const DOOR_CLOSING = 0.94;
/** A closing door counts as shut when its gap is smaller than this share of the whole door. */
const DOOR_SHUT = 0.01;

/**
 * The doors of a factory's bay: how much of them opens or closes per second, where 1 is the whole door; and the values
 * of `doorOpenTimer` at which they stop opening and start closing.
 */
const BAY_RATE = 2.5;
const BAY_OPENS_UNTIL = 1.4;
const BAY_CLOSES_FROM = 0.6;

/** Moves a building's door by `dt` seconds. For the lid of a silo, see `siloDoorTick`. */
export function buildingDoorTick(e: Building, dt: number): void {
  if (e.def.exit === 'door') moveDoor(e, dt);
  else if (e.def.exit === 'bay') moveBayDoors(e, dt);
}

/** Keeps a Barracks door open while soldiers come out, then closes it gently. */
function moveDoor(e: Building, dt: number): void {
  if (e.doorOpenTimer > 0) {
    e.doorOpenTimer = Math.max(0, e.doorOpenTimer - dt);
    e.doorOpen = Math.min(1, e.doorOpen + DOOR_OPENING * dt);
  } else if (e.doorOpen > DOOR_SHUT) {
    e.doorOpen *= DOOR_CLOSING ** (60 * dt);
    if (e.doorOpen < DOOR_SHUT) e.doorOpen = 0;
  }
}

/** Runs one cycle for each vehicle: the doors open, wait until the vehicle is through, and close. */
function moveBayDoors(e: Building, dt: number): void {
  if (e.doorOpenTimer <= 0) return;
  e.doorOpenTimer -= dt;
  if (e.doorOpenTimer > BAY_OPENS_UNTIL) {
    e.doorOpen = Math.min(1, e.doorOpen + BAY_RATE * dt);
  } else if (e.doorOpenTimer < BAY_CLOSES_FROM) {
    e.doorOpen = Math.max(0, e.doorOpen - BAY_RATE * dt);
  }
  if (e.doorOpenTimer > 0) return;
  e.doorOpenTimer = 0;
  e.doorOpen = 0;
}

/**
 * The berth next to dock `b`, near which a new ship starts. It is on the largest body of water that the dock touches,
 * so that no ship ends up in a pond. (px, py) is the point that the caller found below the dock's door. If this point
 * is on an equally large body, the result is null.
 */
export function dockSeaSpawn(b: Building, px: number | null, py: number | null): Point | null {
  const { w, h } = BDEF[b.type];
  const doorY = b.y + b.h / 2;
  let best: Point | null = null;
  let bestSize = 0;
  let bestDSq = 0;
  for (let ty = b.ty - 1; ty <= b.ty + h; ty++) {
    const isEdgeRow = ty === b.ty - 1 || ty === b.ty + h;
    for (let tx = b.tx - 1; tx <= b.tx + w; tx += isEdgeRow ? 1 : w + 1) {
      if (!isWalkable(tx, ty, 'sea')) continue;
      const x = (tx + 0.5) * TILE;
      const y = (ty + 0.5) * TILE;
      const size = seaBodySize(seaBodyAt(tx, ty));
      const dSq = (x - b.x) ** 2 + (y - doorY) ** 2;
      if (best && (size < bestSize || (size === bestSize && dSq >= bestDSq))) continue;
      best = { x, y };
      bestSize = size;
      bestDSq = dSq;
    }
  }
  if (px === null || py === null) return best;
  const found = seaBodySize(seaBodyAt(Math.floor(px / TILE), Math.floor(py / TILE)));
  return found >= bestSize ? null : best;
}

/** A new ship starts at most this many tiles from its berth, measured along the way that it would sail. */
const LAUNCH_REACH = 12;

/**
 * The place nearest to the berth where a new ship touches no shore, bridge or other ship, whichever way it turns.
 * Without this, large ships would cover their dock and each other. If other ships are everywhere, the result is the
 * place clear of the shore that leaves the most room to them, and if the shore is everywhere, the berth.
 */
export function clearWaterNear(berth: Point, type: UnitType): Point {
  const halfLength = WAKE_GEO[type]?.bow ?? 0;
  // The search only moves across water, so that no ship appears on the other side of a strip of land.
  const reached = [{ tx: tileOf(berth.x), ty: tileOf(berth.y), sailed: 0 }];
  const seen = new Set<number>();
  let best = berth;
  let most = Number.NEGATIVE_INFINITY;
  for (const { tx, ty, sailed } of reached) {
    if (isOpenWater(tx, ty, halfLength)) {
      const place = { x: (tx + 0.5) * TILE, y: (ty + 0.5) * TILE };
      const room = roomToShips(place) - halfLength;
      if (room >= 0) return place;
      if (room > most) [best, most] = [place, room];
    }
    if (sailed === LAUNCH_REACH) continue;
    for (const [dx, dy] of [
      [1, 0],
      [-1, 0],
      [0, 1],
      [0, -1],
    ]) {
      const tile = (ty + dy) * ground.MAP_W + tx + dx;
      if (seen.has(tile) || !isWalkable(tx + dx, ty + dy, 'sea')) continue;
      seen.add(tile);
      reached.push({ tx: tx + dx, ty: ty + dy, sailed: sailed + 1 });
    }
  }
  return best;
}

/** Whether a circle around the middle of a tile touches no land, no building and no bridge, which would hide a ship. */
function isOpenWater(tx: number, ty: number, radius: number): boolean {
  const reach = Math.ceil(radius / TILE - 0.5);
  for (let dy = -reach; dy <= reach; dy++) {
    for (let dx = -reach; dx <= reach; dx++) {
      const gap = TILE * Math.hypot(Math.max(0, Math.abs(dx) - 0.5), Math.max(0, Math.abs(dy) - 0.5));
      if (gap >= radius) continue;
      if (!isWalkable(tx + dx, ty + dy, 'sea') || getTile(tx + dx, ty + dy) === T_BRIDGE) return false;
    }
  }
  return true;
}

/** The distance from a place to the nearest ship, px, whichever way that ship turns. */
function roomToShips(place: Point): number {
  return Math.min(...frame.frameSeaUnits.map((ship) => distBetween(ship, place) - (WAKE_GEO[ship.type]?.bow ?? 0)));
}

// ---------------------------------------------------------------- a silo's lid

/** Seconds for which a silo's lid stays open, and seconds that it takes to close. */
const SILO_DOOR_HOLD = 1.4;
const SILO_DOOR_CLOSE = 0.9;

/** How far a silo's lid is open, 0 to 1, `t` seconds after it began to move. */
export function siloDoorOpen(t: number | null | undefined): number {
  if (t == null || t < 0) return 0;
  if (t < SILO_DOOR_OPEN) return ease(t / SILO_DOOR_OPEN);
  const closing = t - SILO_DOOR_OPEN - SILO_DOOR_HOLD;
  if (closing <= 0) return 1;
  return closing < SILO_DOOR_CLOSE ? 1 - ease(closing / SILO_DOOR_CLOSE) : 0;
}

export function siloDoorTick(silo: Building, dt: number): void {
  if (silo.siloDoorT == null) return;
  silo.siloDoorT += dt;
  silo.doorOpen = siloDoorOpen(silo.siloDoorT);
  if (silo.siloDoorT >= SILO_DOOR_OPEN + SILO_DOOR_HOLD + SILO_DOOR_CLOSE) {
    silo.siloDoorT = undefined;
    silo.doorOpen = 0;
  }
}
