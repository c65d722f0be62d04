import { thunderhawkUnload } from '../../../movement/unloading';
import { issueAttack } from '../../../orders/attacks';
import { issueMove } from '../../../orders/moves';
import type { Entity, Unit } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { TILE } from '../../../world/match-setup';
import { field } from '../../../world/state';
import { areAllies } from '../../../world/teams';
import { TRANSPORT_TYPES } from '../../../world/type-sets';
import { aiCanTarget } from '../../knowledge/sight';
import { notesOn } from '../../notes';
import { aside } from '../../places';
import type { Turn } from '../../turn';
import { placeText } from '../log-texts';

/** A transport within this many pixels of its unload point has arrived. */
const ARRIVAL_PX: { readonly [type in Unit['type']]?: number } = { ACV: 6 * TILE, THUNDERHAWK: 5 * TILE };
/** A transport with this share of its health or less takes no new load, and unloads early when on an attack. */
export const AI_TRANSPORT_LOAD_MIN_HP = 0.45;
/** With this share of its health or less, every transport lets its troops out, even if it isn't on an attack. */
const WRECK_HP = 0.3;
/**
 * After a landing, idle units within `LANDED_PX` of it attack a target within `TARGET_PX` of it. At home, transports
 * spread by up to `HOME_SCATTER`. All in pixels.
 */
const TARGET_PX = 20 * TILE;
const LANDED_PX = 5 * TILE;
const HOME_SCATTER = 100;

export function aiTransportsOf(units: readonly Unit[]): Unit[] {
  const transports: Unit[] = [];
  for (let i = 0; i < units.length; i++) if (TRANSPORT_TYPES.has(units[i].type)) transports.push(units[i]);
  return transports;
}

/** Sends a transport home, past all enemies on its way; `viaQueue` works as in `issueMove`. */
export function sendHome({ bx, by }: Turn, transport: Unit, viaQueue = false): void {
  issueMove(transport, bx + aside(HOME_SCATTER), by + aside(HOME_SCATTER), viaQueue);
  transport.order.pressesOn = true;
}

/** Unloads the waiting transports while none may leave for an attack. */
export function dropAtHome(t: Turn, transports: readonly Unit[]): void {
  for (const transport of transports) {
    if (transport.dead || notesOn(transport).acvAssault || !transport.cargo?.length) continue;
    notesOn(transport).thReady = false;
    const dropped = thunderhawkUnload(transport);
    if (dropped === 0) continue;
    hooks.aiLog?.(t.side, `TRANSPORT STAND DOWN: ${transport.type} dropped ${dropped} units at home`);
  }
}

/** Unloads the attacking transports that have arrived, can't get there or are badly damaged. */
export function landAll(t: Turn, transports: readonly Unit[], isOpen: boolean): void {
  for (const transport of transports) {
    if (!notesOn(transport).acvAssault || transport.dead || notesOn(transport).aiRetreating) continue;
    if (transport.cargo?.length) {
      if (!emergencyDrop(t, transport) && hasArrived(transport)) land(t, transport);
    } else if (!isOpen) {
      notesOn(transport).acvAssault = false;
      sendHome(t, transport, true);
    }
  }
}

/** Lets the troops of a badly damaged transport out early; returns whether any got out. */
function emergencyDrop(t: Turn, transport: Unit): boolean {
  const health = transport.hp / transport.maxHp;
  if (health > AI_TRANSPORT_LOAD_MIN_HP) return false;
  const dropped = thunderhawkUnload(transport);
  if (dropped === 0) return false;
  const share = `${Math.round(health * 100)}% hp`;
  hooks.aiLog?.(
    t.side,
    `TRANSPORT EMERGENCY UNLOAD: ${transport.type} at ${share} dropped ${dropped} units at ${placeText(transport)}`,
  );
  finish(t, transport);
  return true;
}

/** A transport that finds no way becomes idle, and then unloads where it is. */
function hasArrived(transport: Unit): boolean {
  const { x, y } = transport;
  const { acvUnloadX, acvUnloadY } = notesOn(transport);
  return transport.state === 'idle' || Math.hypot(acvUnloadX - x, acvUnloadY - y) < ARRIVAL_PX[transport.type]!;
}

function land(t: Turn, transport: Unit): void {
  const troops = transport.cargo?.length;
  hooks.aiLog?.(t.side, `${transport.type} UNLOAD: dropping ${troops} units at ${placeText(transport)}`);
  thunderhawkUnload(transport);
  finish(t, transport);
}

function finish(t: Turn, transport: Unit): void {
  orderUnloadedAttack(t, transport);
  notesOn(transport).acvAssault = false;
  sendHome(t, transport);
}

/** Lets the troops out of every transport that is about to be lost. */
export function unloadWrecks(t: Turn, transports: readonly Unit[]): void {
  for (const transport of transports) {
    if (transport.dead || !transport.cargo?.length || transport.hp > transport.maxHp * WRECK_HP) continue;
    if (thunderhawkUnload(transport) > 0) orderUnloadedAttack(t, transport);
    // Over water the transport keeps its troops, and goes on if it is already on its way home.
    else if (notesOn(transport).aiRetreating) continue;
    notesOn(transport).acvAssault = false;
    sendHome(t, transport);
    notesOn(transport).aiRetreating = true;
    notesOn(transport).aiRetreatSince = t.now;
  }
}

/**
 * Orders the idle units around a landing to attack the nearest enemy building, or the nearest enemy unit if there is
 * none.
 */
function orderUnloadedAttack(t: Turn, transport: Unit): void {
  const { side } = t;
  let target: Entity | null = null;
  let bestDistance = Number.POSITIVE_INFINITY;
  for (const entity of field.entities) {
    if (entity.dead || areAllies(side, entity.side)) continue;
    const distance = Math.hypot(entity.x - transport.x, entity.y - transport.y);
    if (distance >= TARGET_PX || !aiCanTarget(t, entity)) continue;
    // Whatever the distance, a building comes first.
    const weighed = entity.isBuilding ? distance : distance + TARGET_PX;
    if (weighed >= bestDistance) continue;
    target = entity;
    bestDistance = weighed;
  }
  if (!target) return;
  for (const unit of field.entities) {
    if (unit.isBuilding || unit.side !== side || unit.dead || unit.state !== 'idle') continue;
    if (Math.hypot(unit.x - transport.x, unit.y - transport.y) < LANDED_PX) issueAttack(unit, target.id);
  }
}
