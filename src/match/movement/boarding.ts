import { BOARDING_REACH, cargoTypeOf, carriesOther, freePlaces, isWaiting, waitFor } from '../orders/boarding';
import { forgetBoarding } from '../orders/moves';
import { BDEF } from '../world/buildings';
import { type Building, getById, getLivingBuilding, getLivingUnit, type Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { followBody } from '../world/grids';
import { TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import type { CargoType } from '../world/records/unit-order';
import { fog } from '../world/state';
import { cancelQueuedPath } from './path/queue';
import { dropRoute } from './route';

/** A soldier can enter a bunker from this far, in px between their centres. */
const BUNKER_REACH = 3 * TILE;

/** At the end of its way, a unit enters the host that it was sent to. A transport loads the units that it came for. */
export function boardFromHere(unit: Unit): void {
  if (unit.order.garrisonTarget !== null) enterHost(unit);
  if (unit.order.loadTargets !== null) takeAboard(unit);
}

/** Puts a unit into the host that it was sent to. A host that is full, gone or too far off is forgotten. */
function enterHost(unit: Unit): void {
  const hostId = unit.order.garrisonTarget;
  unit.order.garrisonTarget = null;
  const bunker = getLivingBuilding(hostId);
  const transport = getLivingUnit(hostId);
  const kind = cargoTypeOf(unit);
  if (bunker) enterBunker(unit, bunker);
  else if (transport && kind) board(unit, transport, kind);
  if (unit.state === 'garrisoned' || !transport?.order.loadTargets?.includes(unit.id)) return;
  // A passenger that arrives first waits for the transport, instead of attacking the first foe it sees. It keeps its
  // queued legs.
  const { waypoints } = unit.order;
  waitFor(transport, unit);
  unit.order.waypoints = waypoints;
}

/** Whether the transport that a unit waits for is still coming. */
export function isComingFor(unit: Unit): boolean {
  const transport = getLivingUnit(unit.order.waitsFor);
  return transport?.state === 'moving' && transport.order.loadTargets?.includes(unit.id) === true;
}

/** Whether a unit on its way into a bunker or transport could get in from where it is. */
export function isBesideHost({ state, order, x, y }: Unit): boolean {
  const host = state === 'moving' ? getById(order.garrisonTarget) : null;
  if (!host || host.dead || host.state === 'moving') return false;
  return distSq(host, { x, y }) < (host.isBuilding ? BUNKER_REACH : BOARDING_REACH) ** 2;
}

function enterBunker(unit: Unit, bunker: Building): void {
  if (!bunker.garrisoned || bunker.garrisoned.length >= (BDEF[bunker.type].garrisonCap ?? 0)) return;
  if (distSq(unit, bunker) >= BUNKER_REACH * BUNKER_REACH) return;
  bunker.garrisoned.push(unit.id);
  getInside(unit, bunker);
}

/** Loads the units that the transport came for, as many as fit, except those far off or with other orders. */
function takeAboard(transport: Unit): void {
  const {
    order: { loadTargets: waiting, loadType: kind },
  } = transport;
  transport.order.loadTargets = null;
  transport.order.loadType = null;
  if (!waiting || !kind) return;
  for (const id of waiting) {
    const passenger = getLivingUnit(id);
    if (passenger && (isWaiting(passenger) || passenger.order.garrisonTarget === transport.id))
      board(passenger, transport, kind);
  }
}

function board(passenger: Unit, transport: Unit, kind: CargoType): void {
  if (carriesOther(transport, kind) || freePlaces(transport, kind) === 0 || !canBoard(passenger, transport)) return;
  transport.cargo?.push(passenger.id);
  transport.cargoType = kind;
  packUp(passenger);
  getInside(passenger, transport);
}

function canBoard(passenger: Unit, transport: Unit): boolean {
  if (passenger.state === 'garrisoned' || passenger.side !== transport.side) return false;
  return distSq(passenger, transport) <= BOARDING_REACH * BOARDING_REACH;
}

/** Packs up a deployed unit: it can't stay deployed inside a transport. */
function packUp(unit: Unit): void {
  if (!unit.deployed && !unit.deployPhase) return;
  unit.deployed = false;
  unit.deployPhase = null;
  unit.deployProgress = 0;
  unit.deployTimer = 0;
  unit.salvoLeft = 0;
  if (unit.def.mobileRadar) fog.radarCacheDirty = true;
}

export function getInside(unit: Unit, host: Point): void {
  // A pending path search would make the unit walk inside its host.
  cancelQueuedPath(unit);
  dropRoute(unit);
  // Otherwise, the unit would return to its host or its post as soon as it gets out.
  forgetBoarding(unit);
  unit.order.holdPos = null;
  unit.targetId = null;
  unit.state = 'garrisoned';
  unit.x = host.x;
  unit.y = host.y;
  followBody(unit);
}

/** Keeps the passengers where their transport is, so that they die or get out there with it. */
export function carryCargo(transport: Unit): void {
  const cargo = transport.cargo!;
  for (let i = cargo.length - 1; i >= 0; i--) {
    const passenger = getLivingUnit(cargo[i]);
    if (passenger) {
      passenger.x = transport.x;
      passenger.y = transport.y;
    } else {
      cargo.splice(i, 1);
    }
  }
}
