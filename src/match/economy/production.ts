import { airBaseDef, carrierDock, carrierFreeSlot } from '../air/bases';
import { landBodyAt, landBodyUnder, seaBodyUnder } from '../movement/path/terrain-bodies';
import { issueMove } from '../orders/moves';
import { BDEF } from '../world/buildings';
import type { Aircraft } from '../world/entity';
import { type Building, makeUnit, type Unit } from '../world/entity';
import { frameSideAddUnit } from '../world/grids';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { peaceBlockedAt } from '../world/peace';
import { random } from '../world/random';
import type { Point, Tile } from '../world/records/geometry';
import { getSlot } from '../world/seats';
import { clock, field, frame, match } from '../world/state';
import { statsTrained } from '../world/statistics';
import { isInWorld, isWalkable, nearestFreeTile, tileOf, worldToTile } from '../world/tiles';
import { GOOD_NEWS, WARNING } from '../world/tones';
import { EXPERIMENTAL_TYPES } from '../world/type-sets';
import { UDEF, type UnitType } from '../world/units';
import { watchers } from '../world/watchers';
import { clearWaterNear, dockSeaSpawn } from './doors';

/** How far from the door a new unit may appear, in tiles. */
const EXIT_SEARCH = 6;

/** A unit that can't come out tries again after this many seconds of training. */
const RETRY_SECONDS = 1;

/** How long a door or a bay's gates stay open for a unit. */
const OPEN_SECONDS = { door: 1.5, bay: 2 };

/**
 * Trains the first unit in a building's queue for `dt` seconds, and lets it out when it is finished. If the first unit
 * is a jet that waits for a parking place, the first rotorcraft in the queue is trained instead.
 */
export function trainUnits(e: Building, dt: number): void {
  const queue = e.trainQueue;
  if (!queue.length || e.constructing || e.upgrading || (e.def.needsPower && !e.powered)) return;
  if (!UDEF[queue[0]]) {
    queue.shift();
    return;
  }
  const isJetWaiting = headJetWaits(e);
  if (isJetWaiting) tellThatBaseIsFull(e);
  else e.airFullNote = false;
  const place = isJetWaiting ? Math.max(0, firstRotorcraft(queue)) : 0;
  const type = place > 0 ? trainPastJet(e, place, dt) : trainHead(e, dt);
  if (type && !deliver(e, type)) putBack(e, type, place);
}

function headJetWaits(e: Building): boolean {
  const head = e.trainQueue[0];
  return !!UDEF[head].fixedWing && !!airBaseDef(e) && carrierFreeSlot(e, frame.frameAirUnits) < 0;
}

/** Tells the player once for each wait. */
function tellThatBaseIsFull(e: Building): void {
  if (!e.airFullNote && isLocal(e)) {
    const waiting = UDEF[e.trainQueue[0]].name;
    hooks.showNotification?.(`${BDEF[e.type].name} full: ${waiting} waits for a free spot`, WARNING);
  }
  e.airFullNote = true;
}

function firstRotorcraft(queue: readonly UnitType[]): number {
  for (let i = 0; i < queue.length; i++) if (UDEF[queue[i]] && !UDEF[queue[i]].fixedWing) return i;
  return -1;
}

/**
 * Trains the unit at `place`, behind a waiting jet. Once it is done, takes it out of the queue and returns its type.
 */
function trainPastJet(e: Building, place: number, dt: number): UnitType | null {
  const type = e.trainQueue[place];
  e.trainSideT += dt;
  if (e.trainSideT < UDEF[type].trainTime) return null;
  e.trainSideT = 0;
  e.trainQueue.splice(place, 1);
  return type;
}

function trainHead(e: Building, dt: number): UnitType | null {
  const type = e.trainQueue[0];
  if (e.trainSideT > 0) endSideTraining(e);
  e.trainTimer += dt;
  if (e.trainTimer < UDEF[type].trainTime) return null;
  e.trainTimer = 0;
  e.trainQueue.shift();
  return type;
}

/**
 * Called when the first unit in the queue is trained again. The rotorcraft that was trained meanwhile keeps its
 * progress, whether it is now first or not.
 */
function endSideTraining(e: Building): void {
  const rotorcraft = firstRotorcraft(e.trainQueue);
  if (rotorcraft === 0) e.trainTimer = Math.max(e.trainTimer, e.trainSideT);
  if (rotorcraft <= 0) e.trainSideT = 0;
}

/** Puts the unit back in its old place in the queue, with `RETRY_SECONDS` of training left. */
function putBack(e: Building, type: UnitType, place: number): void {
  e.trainQueue.splice(place, 0, type);
  const clockLeft = UDEF[type].trainTime - RETRY_SECONDS;
  if (place > 0) e.trainSideT = clockLeft;
  else e.trainTimer = clockLeft;
}

// ---------------------------------------------------------------- the finished unit

/**
 * Brings the finished unit into the match. Returns false when there is no room for the unit, which then isn't counted
 * as trained.
 */
function deliver(e: Building, type: UnitType): boolean {
  const isParked = !!UDEF[type].fixedWing && !!airBaseDef(e);
  const unit = isParked ? parkJet(e, type) : bringOut(e, type);
  if (!unit) return false;
  statsTrained(e.side, type);
  frameSideAddUnit(unit);
  watchers.unitFielded?.(unit);
  if (!isParked) followRally(e, unit);
  if (isLocal(e)) announceUnit(type);
  return true;
}

export function announceUnit(type: UnitType): void {
  hooks.showNotification?.(`${UDEF[type].name} ready!`, GOOD_NEWS);
  hooks.playUI?.('unitready');
  clock.uiDirty = true;
}

/**
 * Finds a free place without the frame's list of aircraft, since that list lacks a jet that was parked a moment ago.
 */
function parkJet(e: Building, type: UnitType): Aircraft | null {
  const spot = carrierFreeSlot(e);
  if (spot < 0) return null;
  const jet = makeUnit(type, e.x, e.y, e.side) as Aircraft;
  jet.homeBaseId = e.id;
  carrierDock(jet, e, spot);
  return jet;
}

function bringOut(e: Building, type: UnitType): Unit | null {
  openDoor(e);
  const spot = exitSpot(e, type);
  return spot && makeUnit(type, spot.x, spot.y, e.side);
}

/** The door opens even when there is no room for the unit. */
function openDoor(e: Building): void {
  const { exit } = e.def;
  if (!exit) return;
  e.doorOpenTimer = OPEN_SECONDS[exit];
  if (exit === 'bay') e.doorOpen = 0;
}

function exitSpot(e: Building, type: UnitType): Point | null {
  const { moveType } = UDEF[type];
  const below = groundNear(e, doorstep(e, type), moveType);
  if (moveType !== 'sea') return below;
  const berth = dockSeaSpawn(e, below?.x ?? null, below?.y ?? null) ?? below;
  return berth && clearWaterNear(berth, type);
}

function doorstep(e: Building, type: UnitType): Point {
  const bottom = e.y + e.h / 2;
  // Machines this large come out side by side. The id that the machine is about to get decides its place.
  if (EXPERIMENTAL_TYPES.has(type)) return { x: e.x + ((field.nextEntityId % 5) - 2) * 14, y: bottom + 10 };
  return { x: e.x + (random() - 0.5) * 40, y: bottom + 20 };
}

/**
 * Where a unit comes out. Places with a way out are preferred, since in a crowded base the door may lead into a closed
 * yard. Other landmasses, and water away from the dock, are only used if nothing else is free.
 */
function groundNear(e: Building, point: Point, moveType: Unit['moveType']): Point | null {
  const { tx, ty } = worldToTile(point.x, point.y);
  const fits: (typeof hasWayOut)[] = [
    (x, y) => isAtHome(e, x, y, moveType) && hasWayOut(x, y, moveType),
    // A small island may have fewer tiles than `YARD_TILES`. So any free tile on the building's own landmass comes
    // next.
    (x, y) => moveType === 'land' && isAtHome(e, x, y, moveType) && isWalkable(x, y, moveType),
    hasWayOut,
    isWalkable,
  ];
  for (const isFit of fits) {
    if (isFit(tx, ty, moveType)) return point;
    const tile = nearestFreeTile(tx, ty, EXIT_SEARCH, moveType, isFit);
    if (tile) return { x: (tile.tx + 0.5) * TILE, y: (tile.ty + 0.5) * TILE };
  }
  return null;
}

/** Whether the tile is on the building's own landmass, or in the water next to the dock. */
function isAtHome(e: Building, tx: number, ty: number, moveType: Unit['moveType']): boolean {
  if (moveType === 'land') return landBodyAt(tx, ty) === landBodyUnder(e);
  if (moveType !== 'sea') return true;
  return tx >= e.tx - 1 && tx <= e.tx + e.def.w && ty >= e.ty - 1 && ty <= e.ty + e.def.h;
}

/** A unit that can reach fewer tiles than this is shut in. */
const YARD_TILES = 40;

function hasWayOut(tx: number, ty: number, moveType: Unit['moveType']): boolean {
  const reached: Tile[] = [];
  const seen = new Set<string>();
  visit(tx, ty);
  for (const tile of reached) {
    if (reached.length >= YARD_TILES) return true;
    visit(tile.tx + 1, tile.ty);
    visit(tile.tx - 1, tile.ty);
    visit(tile.tx, tile.ty + 1);
    visit(tile.tx, tile.ty - 1);
  }
  return false;

  function visit(x: number, y: number): void {
    const key = `${x},${y}`;
    if (seen.has(key) || !isWalkable(x, y, moveType)) return;
    seen.add(key);
    reached.push({ tx: x, ty: y });
  }
}

/** The most places that a factory's new units visit one after the other. */
export const RALLY_MAX_LEGS = 8;

/** Sends the building's future units along these places; an empty list clears the rally. */
export function setRally(building: Building, legs: readonly Readonly<Point>[]): void {
  const path = legs.slice(0, RALLY_MAX_LEGS).map(({ x, y }) => ({ x, y }));
  building.rallyPath = path.length > 0 ? path : null;
  building.rallyPoint = path[0] ?? null;
}

/** Which of a factory's types can go to a place, judged by land, water and peace zones. */
export function rallyingTypes(factory: Building, at: Readonly<Point>): UnitType[] {
  const berth = dockSeaSpawn(factory, null, null);
  const isOpen = !peaceBlockedAt(factory.side, at.x, at.y);
  const canGo = {
    air: true,
    amphibious: isOpen,
    land: isOpen && landBodyUnder(at) === landBodyUnder(factory),
    sea: isOpen && berth !== null && seaBodyUnder(at) === seaBodyUnder(berth),
  };
  return (BDEF[factory.type].canTrain ?? []).filter((type) => canGo[UDEF[type].moveType]);
}

/**
 * While a computer holds a player's seat, new units go to rally places this near to their building, in px, but not to
 * the player's places at the front: they would arrive there one by one.
 */
const HELD_RALLY = 20 * TILE;

/**
 * Sends the unit along the rally places on which it can stand. If there are none, it goes as close as possible to the
 * last place.
 */
function followRally(e: Building, unit: Unit): void {
  const places = e.rallyPath?.length ? e.rallyPath : e.rallyPoint ? [e.rallyPoint] : [];
  const isHeld = getSlot(e.side)?.aiTakeover;
  const chain = isHeld ? places.filter(({ x, y }) => Math.hypot(x - e.x, y - e.y) <= HELD_RALLY) : places;
  const legs = chain.filter(({ x, y }) => isInWorld(x, y) && isWalkable(tileOf(x), tileOf(y), unit.moveType));
  const [first, ...others] = legs.length > 0 ? legs : chain.slice(-1);
  if (!first) return;
  issueMove(unit, first.x, first.y);
  // Set after `issueMove`, which clears all waypoints.
  if (others.length) unit.order.waypoints = others.map(({ x, y }) => ({ type: 'move', x, y }));
}

function isLocal(e: Building): boolean {
  return e.side === match.localSide;
}
