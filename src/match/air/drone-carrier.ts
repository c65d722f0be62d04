import { canAttack } from '../combat/attack-rules';
import { dropRoute } from '../movement/route';
import { issueMove } from '../orders/moves';
import { type DroneCarrier, getLivingUnit, makeUnit, type Unit } from '../world/entity';
import { distBetween, distSq } from '../world/geometry';
import { combatQuery } from '../world/grids';
import { TILE } from '../world/match-setup';
import { random } from '../world/random';
import { clock } from '../world/state';
import type { UnitDef } from '../world/units';

/** Seconds to build a drone. */
export const DRONE_SECONDS = 5;
/**
 * Drones go out while an enemy is within this many times the carrier's vision, and for this many seconds after the
 * carrier was hit.
 */
const ALARM_REACH = 1.2;
const ALARM_SECONDS = 3;
/** A drone comes out this far from the carrier, and goes back in within this distance, px. */
const OUT_AT = 30;
const IN_AT = 2 * TILE;
/**
 * A drone flying home gets a new path if its path ends farther than this from the carrier. The new path ends up to this
 * far off the carrier on each axis. Both in px.
 */
const HOME_SLACK = 1.5 * TILE;
const HOME_SCATTER = 15;
/**
 * A drone farther than this from its carrier is called back, to a point up to this far off the carrier on each axis,
 * px.
 */
const LEASH = 8 * TILE;
const LEASH_SCATTER = 30;
/**
 * The chance per 1/60 s that an idle drone flies to a new place, and the least and the greatest distance of that place
 * from the carrier, px.
 */
const ROAM_CHANCE = 0.02;
const ROAM_FROM = 2 * TILE;
const ROAM_TO = 5 * TILE;

/** Builds drones, sends them out at enemies and takes them in again. */
export function runDroneCarrier(carrier: DroneCarrier, def: Readonly<UnitDef>, dt: number): void {
  const drones = carrier.drones.droneIds;
  if (!drones) return;
  forgetLost(drones);
  buildDrone(carrier, drones, def, dt);
  const isAlarmed = wasHitLately(carrier) || seesEnemy(carrier, drones);
  let stored = 0;
  for (let i = 0; i < drones.length; i++) {
    const drone = getLivingUnit(drones[i]);
    if (drone && runDrone(drone, carrier, isAlarmed, dt)) stored++;
  }
  carrier.drones.dronesStored = stored;
}

/** Changes the list in place: this runs in every frame. */
function forgetLost(drones: number[]): void {
  let kept = 0;
  for (let i = 0; i < drones.length; i++) if (getLivingUnit(drones[i])) drones[kept++] = drones[i];
  drones.length = kept;
}

function buildDrone(carrier: DroneCarrier, drones: number[], def: Readonly<UnitDef>, dt: number): void {
  if (drones.length >= (def.maxDrones ?? 0)) {
    carrier.drones.droneSpawnTimer = 0;
    return;
  }
  carrier.drones.droneSpawnTimer += dt;
  if (carrier.drones.droneSpawnTimer < DRONE_SECONDS) return;
  carrier.drones.droneSpawnTimer = 0;
  const drone = makeUnit(def.droneType ?? 'MINI_DRONE', carrier.x, carrier.y, carrier.side);
  drone.carrierId = carrier.id;
  store(drone, carrier);
  drones.push(drone.id);
}

function wasHitLately(carrier: Unit): boolean {
  return clock.gameTime - carrier.lastHitGT < ALARM_SECONDS;
}

/** Only an enemy that the drones could fight counts. */
function seesEnemy(carrier: Unit, drones: readonly number[]): boolean {
  const drone = drones.length > 0 ? getLivingUnit(drones[0]) : null;
  if (!drone) return false;
  const reach = carrier.vision * ALARM_REACH;
  const near = combatQuery(carrier.x, carrier.y, reach);
  for (let i = 0; i < near.length; i++) {
    const enemy = near[i];
    const dSq = distSq(enemy, carrier);
    if (dSq <= reach * reach && canAttack(drone, enemy, dSq)) return true;
  }
  return false;
}

/** Runs one drone for a frame; true when it was inside the carrier, or is now. */
function runDrone(drone: Unit, carrier: Unit, isAlarmed: boolean, dt: number): boolean {
  if (drone.storedInCarrier) {
    if (isAlarmed) launch(drone, carrier);
    else moveTo(drone, carrier.x, carrier.y);
    return true;
  }
  const isFree = (drone.state === 'idle' || drone.state === 'moving') && drone.targetId === null;
  if (!isFree) return false;
  const distance = distBetween(drone, carrier);
  if (isAlarmed) {
    stayNear(drone, carrier, distance, dt);
    return false;
  }
  if (distance <= IN_AT) {
    store(drone, carrier);
    return true;
  }
  if (droneHeadingOff(drone, carrier, HOME_SLACK)) callBack(drone, carrier, HOME_SCATTER);
  return false;
}

function launch(drone: Unit, carrier: Unit): void {
  const angle = random() * 2 * Math.PI;
  drone.storedInCarrier = false;
  drone.state = 'idle';
  moveTo(drone, carrier.x + Math.cos(angle) * OUT_AT, carrier.y + Math.sin(angle) * OUT_AT);
}

function store(drone: Unit, carrier: Unit): void {
  drone.storedInCarrier = true;
  drone.state = 'garrisoned';
  drone.targetId = null;
  dropRoute(drone);
  moveTo(drone, carrier.x, carrier.y);
}

function moveTo(drone: Unit, x: number, y: number): void {
  drone.x = x;
  drone.y = y;
}

function stayNear(drone: Unit, carrier: Unit, distance: number, dt: number): void {
  if (distance > LEASH) {
    if (droneHeadingOff(drone, carrier, LEASH)) callBack(drone, carrier, LEASH_SCATTER);
  } else if (drone.state === 'idle' && random() < 1 - (1 - ROAM_CHANCE) ** (dt * 60)) {
    const angle = random() * 2 * Math.PI;
    const far = ROAM_FROM + random() * (ROAM_TO - ROAM_FROM);
    issueMove(drone, carrier.x + Math.cos(angle) * far, carrier.y + Math.sin(angle) * far);
  }
}

function callBack(drone: Unit, carrier: Unit, scatter: number): void {
  issueMove(drone, carrier.x + (random() * 2 - 1) * scatter, carrier.y + (random() * 2 - 1) * scatter);
}

/** True unless the drone is flying to a place within `r` px of its carrier. */
function droneHeadingOff(drone: Unit, carrier: Unit, r: number): boolean {
  if (drone.state !== 'moving' || drone.pathIdx >= drone.path.length) return true;
  const end = drone.path[drone.path.length - 1];
  return distSq(end, carrier) > r * r;
}
