import { seaBodyAt } from '../../movement/path/terrain-bodies';
import { issueMove } from '../../orders/moves';
import { type Building, type Entity, getLivingBuilding, type Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { T_WATER, TILE } from '../../world/match-setup';
import type { Point, Tile } from '../../world/records/geometry';
import { ground } from '../../world/state';
import { getTile } from '../../world/tiles';
import { TRANSPORT_TYPES } from '../../world/type-sets';
import { aiCappedWeight, type CapCount } from '../economy/cap-counts';
import { notesOn } from '../notes';
import { getAllBuildings } from '../own';
import { aside, isWithin } from '../places';
import type { Turn } from '../turn';
import { aiIsFleetEscort } from './unit-roles';

/*
 * A ship with an interceptor battery is more useful behind the fleet than in it, since its interceptors find their
 * targets by themselves. A calm side keeps its whole fleet near its own shore.
 */

/** How far from its station a ship may be before it is sent back there, in pixels. */
const AI_ESCORT_HOLD = 5 * TILE;
/** A fighting ship isn't sent back while it is within this many pixels of its station. */
const FIGHT_HOLD = 2 * AI_ESCORT_HOLD;

/** Keeps the escorts with their fleet. Runs every 4 s. */
export function stationEscorts(t: Turn): void {
  const { economy } = t;
  const ships = t.units.filter(({ dead, moveType }) => !dead && moveType === 'sea');
  if (ships.length === 0) return;
  const fleet = ships.filter((ship) => !aiIsFleetEscort(ship));
  const picket =
    t.pDef.calm && economy.threatBearing !== null ? holdPicket(t, ships, fleet, economy.threatBearing) : null;
  if (fleet.length === ships.length) return;
  const station = picket ?? aiEscortStation(fleet, getAllBuildings(t, 'NAVAL_DOCK'), t.bx, t.by);
  if (!station) return;
  const water = waterOf(station);
  const hold = picket ? picketRoom(ships.length) : AI_ESCORT_HOLD;
  for (const ship of ships) {
    if (!aiIsFleetEscort(ship) || notesOn(ship).aiRetreating || keepsStation(ship, station, hold)) continue;
    // A dock stands on land, and any escort may approach it. Other stations must lie on the escort's own water.
    if (water !== 0 && water !== waterOf(ship)) continue;
    issueMove(ship, station.x, station.y, true);
    // Otherwise the escort would turn back to the enemy that it has just left.
    ship.order.pressesOn = true;
  }
}

function keepsStation(ship: Unit, station: Readonly<Point>, hold: number): boolean {
  if (isWithin(ship, station, hold)) return true;
  if (ship.state === 'attacking') return isWithin(ship, station, FIGHT_HOLD);
  // A new order would only restart the ship's path search.
  return ship.state === 'moving' && isBoundFor(ship, station);
}

function isBoundFor({ order: { pathGoalX: tx, pathGoalY: ty } }: Unit, station: Readonly<Point>): boolean {
  if (tx === null || ty === null) return false;
  return isWithin({ x: (tx + 0.5) * TILE, y: (ty + 0.5) * TILE }, station, AI_ESCORT_HOLD);
}

// ---------------------------------------------------------------- the station

/** The rear of the fleet: the ship nearest home, preferably one that escorts a landing; without ships, a dock. */
export function aiEscortStation(
  fleet: readonly Unit[],
  docks: readonly Building[],
  homeX: number,
  homeY: number,
): Point | null {
  const underWay = fleet.filter((ship) => notesOn(ship).escorting !== null);
  const rear = nearest(underWay, homeX, homeY) ?? nearest(fleet, homeX, homeY) ?? nearest(docks, homeX, homeY);
  return rear && { x: rear.x, y: rear.y };
}

function nearest(candidates: readonly Entity[], x: number, y: number): Entity | null {
  let best: Entity | null = null;
  let bestDSq = Number.POSITIVE_INFINITY;
  for (const candidate of candidates) {
    const dSq = (candidate.x - x) ** 2 + (candidate.y - y) ** 2;
    if (candidate.dead || (candidate.isBuilding && candidate.constructing) || dSq >= bestDSq) continue;
    best = candidate;
    bestDSq = dSq;
  }
  return best;
}

// ---------------------------------------------------------------- a calm side's picket

/** The picket is the place where a calm side's fleet waits. A move by less than this, in pixels, isn't logged. */
const SAME_PICKET = 4 * TILE;
const AI_CALM_PICKET_HOLD = 5 * TILE;
/** For n ships, the circle in which the fleet waits has a radius of this many pixels times the square root of n. */
const ROOM_PER_SHIP = 1.4 * TILE;
/** Ships spread over this share of the circle's radius on each axis. */
const SPREAD = 0.6;

/** Sends the idle ships of the home fleet to the picket, and returns where the picket is. */
function holdPicket(t: Turn, ships: readonly Unit[], fleet: readonly Unit[], bearing: number): Point | null {
  const { side, military } = t;
  const home = getLivingBuilding(t.cmdCenter);
  // The picket must lie on the ships' own water. Otherwise they would get stuck at the shore.
  const waters = new Set(ships.map(waterOf));
  const isOurWater = (tx: number, ty: number) => getTile(tx, ty) === T_WATER && waters.has(seaBodyAt(tx, ty));
  const tile =
    home &&
    aiCalmPicket(Math.floor(home.x / TILE), Math.floor(home.y / TILE), bearing, isOurWater, ground.MAP_W, ground.MAP_H);
  const picket = tile && { x: (tile.tx + 0.5) * TILE, y: (tile.ty + 0.5) * TILE };
  if (picket && !(military.calmPicket && isWithin(picket, military.calmPicket, SAME_PICKET))) {
    hooks.aiLog?.(side, `HOME FLEET picket at (${tile.tx},${tile.ty})`);
  }
  military.calmPicket = picket;
  if (!picket) return null;
  const water = waterOf(picket);
  const hold = picketRoom(ships.length);
  const spread = SPREAD * hold;
  for (const ship of fleet) {
    if (!isFreeForPicket(ship) || isWithin(ship, picket, hold) || waterOf(ship) !== water) continue;
    issueMove(ship, picket.x + aside(spread), picket.y + aside(spread), true);
  }
  return picket;
}

/** How far from the picket a ship may stay. With less room, the outer ships would push inward for ever. */
function picketRoom(ships: number): number {
  return Math.max(AI_CALM_PICKET_HOLD, ROOM_PER_SHIP * Math.sqrt(ships));
}

function waterOf({ x, y }: Readonly<Point>): number {
  return seaBodyAt(Math.floor(x / TILE), Math.floor(y / TILE));
}

function isFreeForPicket(ship: Unit): boolean {
  if (ship.state !== 'idle' || notesOn(ship).aiRetreating || notesOn(ship).escorting !== null) return false;
  return !TRANSPORT_TYPES.has(ship.type) && !ship.def.carrier;
}

/**
 * How far from the Command Center the picket lies at least and at most, and how much open water it needs on all sides;
 * in tiles.
 */
const AI_CALM_PICKET_MIN = 9;
const AI_CALM_PICKET_MAX = 22;
const AI_CALM_PICKET_CLEAR = 2;
/** How far off the bearing of the threat the picket may lie, in degrees; tried in this order. */
const PICKET_TURNS = [0, -25, 25, -50, 50] as const;

/** The first tile of open water from (cx, cy) along `bearing`, or else along `bearing` turned by `PICKET_TURNS`. */
export function aiCalmPicket(
  cx: number,
  cy: number,
  bearing: number,
  isWater: (tx: number, ty: number) => boolean,
  mapW: number,
  mapH: number,
): Tile | null {
  for (const turn of PICKET_TURNS) {
    const angle = bearing + (turn * Math.PI) / 180;
    for (let r = AI_CALM_PICKET_MIN; r <= AI_CALM_PICKET_MAX; r++) {
      const tx = Math.round(cx + Math.cos(angle) * r);
      const ty = Math.round(cy + Math.sin(angle) * r);
      if (isOpenWater(tx, ty)) return { tx, ty };
    }
  }
  return null;

  function isOpenWater(tx: number, ty: number): boolean {
    const clear = AI_CALM_PICKET_CLEAR;
    if (tx - clear < 1 || ty - clear < 1 || tx + clear > mapW - 2 || ty + clear > mapH - 2) return false;
    for (let y = ty - clear; y <= ty + clear; y++) {
      for (let x = tx - clear; x <= tx + clear; x++) if (!isWater(x, y)) return false;
    }
    return true;
  }
}

// ---------------------------------------------------------------- how many

/** With this many other ships, a navy may have one escort, and with this many it may have two. */
const AI_AEGIS_FLEET_ONE = 2;
const AI_AEGIS_FLEET_TWO = 6;
/** The weight of an escort when a dock chooses a ship, normally and after a missile threat. */
const AI_AEGIS_WEIGHT = 8;
const AI_AEGIS_THREAT_WEIGHT = 30;

function aiAegisCap(fleet: number): number {
  if (fleet >= AI_AEGIS_FLEET_TWO) return 2;
  return fleet >= AI_AEGIS_FLEET_ONE ? 1 : 0;
}

/** The weight of an escort when a dock chooses a ship, for a navy with `fleet` other ships. */
export function aiAegisWeight(fleet: number, have: number | CapCount, threat: boolean): number {
  const owned = typeof have === 'number' ? have : have.have();
  return aiCappedWeight(owned, aiAegisCap(fleet), threat, AI_AEGIS_WEIGHT, AI_AEGIS_THREAT_WEIGHT);
}
