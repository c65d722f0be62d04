import { issueMove } from '../orders/moves';
import type { Aircraft, Entity, Unit } from '../world/entity';
import { isAircraft } from '../world/entity';
import { getOil } from '../world/oil';
import { researchRangeMult } from '../world/research';
import { frame } from '../world/state';
import { airPointNear } from '../world/tiles';
import { UDEF, type UnitType } from '../world/units';
import { airBaseDef, airFuelFull, airStatus, carrierHomeFor, isServiceable } from './bases';
import { airPeaceBlocked } from './fuel';
import { carrierCancelLaunch, carrierQueueLaunch } from './launch-queue';

/*
 * An early-warning aircraft circles the station that it was last sent to, and goes back there by itself after every
 * stop at its base, until its player calls it off.
 */

/** Default radius of the circle, px. */
const AWACS_ORBIT_R = 160;

/** Takes an entity or a unit type. */
export function isAwacs(u: Entity | string | null | undefined): boolean {
  const type = typeof u === 'string' ? u : u?.type;
  return UDEF[type as UnitType]?.awacs === true;
}

/** The radius of an early-warning aircraft's orbit, px. */
export function awacsOrbitR(u: Entity): number {
  return (!u.isBuilding && u.def.orbitR) || AWACS_ORBIT_R;
}

/** The reach of an early-warning aircraft's radar, in whole tiles. */
export function awacsRadarTiles(u: Entity): number {
  const tiles = u.isBuilding ? 0 : (u.def.radarRange ?? 0);
  return Math.round(tiles * researchRangeMult(u.side, 'radarRange'));
}

// ---------------------------------------------------------------- the station

/**
 * Makes (wx, wy), the point of a move order, the station of an early-warning aircraft; false when that isn't possible.
 */
export function awacsOrder(u: Unit, wx: number, wy: number): boolean {
  if (!isAwacs(u) || !isAircraft(u) || u.flight.awacsAuto || !Number.isFinite(wx) || !Number.isFinite(wy)) return false;
  const point = airPointNear(wx, wy);
  if (airPeaceBlocked(u, point.x, point.y)) return false;
  // The automatic flight back to the station orders this same point, and must keep `awacsResume`.
  if (u.flight.awacsStation?.x === point.x && u.flight.awacsStation.y === point.y) return true;
  u.flight.awacsStation = point;
  u.flight.awacsResume = false;
  return true;
}

/** Turns an early-warning aircraft's patrol order into a move to a station; false for other units. */
export function awacsPatrolOrder(u: Unit, wx: number, wy: number, keeps?: 'legs'): boolean {
  if (!isAwacs(u)) return false;
  issueMove(u, wx, wy, false, keeps);
  return true;
}

/** Ends the station; true when there was one. */
export function awacsClear(u: Unit): boolean {
  if (!isAwacs(u) || !isAircraft(u)) return false;
  const hadStation = u.flight.awacsStation !== null;
  u.flight.awacsStation = null;
  u.flight.awacsResume = false;
  carrierCancelLaunch(u);
  return hadStation;
}

/** Keeps the early-warning aircraft on their stations. */
export function awacsPass(): void {
  const air = frame.frameAirUnits;
  for (let i = 0; i < air.length; i++) {
    const plane = air[i];
    const station = plane.flight.awacsStation;
    if (!station || plane.dead || !isAwacs(plane)) continue;
    if (plane.state === 'docked') {
      goBack(plane, station.x, station.y);
    } else if (!plane.returningToBase && plane.state === 'idle') {
      plane.flight.awacsResume = false;
      const centre = plane.flight.airLoiter;
      if (centre?.x !== station.x || centre.y !== station.y) plane.flight.airLoiter = { x: station.x, y: station.y };
    }
  }
}

function goBack(plane: Aircraft, x: number, y: number): void {
  if (plane.flight.deckPhase !== 'parked' || plane.flight.pendingOrder || !awacsLaunchGate(plane)) return;
  if (carrierHomeFor(plane)?.deck?.launchQueue?.includes(plane.id)) return;
  plane.flight.awacsResume = true;
  carrierQueueLaunch(plane, { kind: 'move', x, y, playerOrder: true });
}

/** Whether a parked aircraft may go back to its station; null when its base can't make it ready. */
function awacsLaunchGate(e: Aircraft): boolean | null {
  const base = carrierHomeFor(e);
  if (!base || !isServiceable(base)) return null;
  if (!airFuelFull(e) || e.flaresUsed > 0) return false;
  if (e.hp >= e.maxHp) return true;
  // A side that can't pay for repairs launches the aircraft damaged, unless the damage would make it return at once.
  const { repairOil, returnHp } = airBaseDef(base)!;
  return getOil(e.side) < repairOil && e.hp >= e.maxHp * returnHp;
}

// ---------------------------------------------------------------- what it is doing

function awacsOnStation(u: Aircraft): boolean {
  return u.flight.awacsStation !== null && u.state === 'idle' && !u.returningToBase;
}

/** The word for what the aircraft is doing. */
export function awacsState(u: Aircraft): string {
  if (u.isBuilding || u.dead) return 'Destroyed';
  return u.state === 'docked' ? parkedState(u) : airborneState(u);
}

function parkedState(u: Aircraft): string {
  if (u.flight.deckPhase === 'landing') return 'Landing';
  if (u.flight.deckPhase === 'launching' || (u.flight.deckSlot ?? 0) < 0) return 'Launching';
  if (!u.flight.awacsStation) return airStatus(u);
  const isReady = awacsLaunchGate(u);
  if (isReady === null) return 'Parked (base offline)';
  return isReady ? 'Ready to resume' : 'Refuelling';
}

function airborneState(u: Aircraft): string {
  if (u.homeBaseId === null && u.flight.airNoBaseT !== undefined) return 'Ditching';
  if (u.returningToBase) return 'Returning to Base';
  if (!u.flight.awacsStation) return u.state === 'idle' ? 'Holding' : 'Flying';
  if (awacsOnStation(u)) return 'Patrolling';
  return u.flight.awacsResume ? 'Returning to Patrol' : 'To Station';
}
