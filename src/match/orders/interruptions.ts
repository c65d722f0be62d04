import { isGivenUp } from '../combat/targeting';
import { cancelQueuedPath } from '../movement/path/queue';
import { dropRoute } from '../movement/route';
import { type Entity, getById, type Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { TILE } from '../world/match-setup';
import { UnitOrder } from '../world/records/unit-order';
import { clock } from '../world/state';
import { hasWeaponFor, issueAttack } from './attacks';
import { issueMove } from './moves';

/* A unit that starts a fight on its own interrupts its order, and continues with the order afterwards. */

/** If the way to a target that the player chose is blocked, a unit keeps trying for this many seconds. */
const PATIENCE_S = 90;
/** If the unit is blocked again more than this many px from where it was first blocked, the time starts anew. */
const SAME_PLACE = 5 * TILE;

/**
 * Makes a unit fight an enemy that it wasn't told to attack. Returns false if it can't; the unit then continues as
 * before.
 */
export function breakOffFor(unit: Unit, foe: Entity): boolean {
  const before = whatItDoes(unit, foe);
  issueAttack(unit, foe.id, true);
  unit.interrupted = before;
  unit.order.orderedTargetId = null;
  unit.order.playerOrder = false;
  if (unit.state === 'attacking') {
    // The foe may be what blocked the way, so `PATIENCE_S` starts anew.
    if (before) before.blocked = null;
    return true;
  }
  if (before && (before.pathGoalX !== null || before.orderedTargetId !== null)) takeUpAgain(unit);
  return false;
}

/**
 * Saves a player's attack order while the way to the target is blocked. The unit leaves the target alone for a while,
 * fights other enemies that it meets, and then tries again.
 */
export function putOff(unit: Unit): void {
  const { state, order, targetId } = unit;
  const { playerOrder, orderedTargetId, orderTX, orderTY, waypoints } = order;
  if (state !== 'attacking' || !playerOrder || targetId !== orderedTargetId) return;
  let { blocked } = order;
  if (!blocked || distSq(blocked, unit) > SAME_PLACE ** 2) blocked = { x: unit.x, y: unit.y, since: clock.gameTime };
  if (clock.gameTime > blocked.since + PATIENCE_S) return;
  const before = { playerOrder, orderedTargetId, orderTX, orderTY, blocked, waypoints };
  unit.interrupted = Object.assign(new UnitOrder(), before);
  order.waypoints = null;
}

/**
 * The order to which the unit returns after a fight with `foe`. In a second fight, that is still the order from before
 * the first one.
 */
function whatItDoes(unit: Unit, foe: Entity): UnitOrder | null {
  const { state, order, interrupted, targetId } = unit;
  if (state === 'idle') return interrupted;
  if (state === 'moving' && order.pathGoalX !== null && interrupted === null) {
    const { pathGoalX, pathGoalY, playerOrder, waypoints } = order;
    return Object.assign(new UnitOrder(), { pathGoalX, pathGoalY, playerOrder, waypoints });
  }
  if (state !== 'moving' && state !== 'attacking') return null;
  const isOrdered = state === 'attacking' && targetId !== null && targetId === order.orderedTargetId;
  if (!isOrdered || targetId === foe.id || interrupted) return interrupted;
  const { orderedTargetId, orderTX, orderTY } = order;
  return Object.assign(new UnitOrder(), { orderedTargetId, orderTX, orderTY });
}

/** After a fight, the unit continues the attack or the move that it interrupted. If there is none, it becomes idle. */
export function takeUpAgain(unit: Unit): void {
  const { interrupted } = unit;
  unit.interrupted = null;
  if (!interrupted) {
    rest(unit);
    return;
  }
  const { pathGoalX, pathGoalY, playerOrder, waypoints } = interrupted;
  const target = getById(interrupted.orderedTargetId);
  // The attack also goes on if a submarine must load its tubes first, or if the target is just diving.
  const isWanted = target !== null && !target.dead && hasWeaponFor(unit, target);
  if (isWanted && playerOrder && isGivenUp(unit, target)) {
    unit.interrupted = interrupted;
    rest(unit);
    return;
  }
  if (isWanted && !isGivenUp(unit, target)) {
    if (!attackAgain(unit, target, interrupted)) rest(unit);
  } else if (pathGoalX !== null && pathGoalY !== null) {
    issueMove(unit, (pathGoalX + 0.5) * TILE, (pathGoalY + 0.5) * TILE, true);
    if (playerOrder && unit.state === 'moving') unit.order.playerOrder = true;
  } else {
    rest(unit);
  }
  if (waypoints) unit.order.waypoints = waypoints;
}

/**
 * Attacks the earlier target again. Also restores where the target was last seen: if it has fled far from there, the
 * unit may give up.
 */
function attackAgain(unit: Unit, target: Entity, { orderTX, orderTY, playerOrder, blocked }: UnitOrder): boolean {
  issueAttack(unit, target.id, true);
  if (unit.targetId === target.id && orderTX !== null) {
    unit.order.orderTX = orderTX;
    unit.order.orderTY = orderTY;
  }
  unit.order.playerOrder = playerOrder;
  unit.order.blocked = blocked;
  return unit.state === 'attacking';
}

/** Makes the unit idle, and drops its path, which leads to where the target used to be. */
function rest(unit: Unit): void {
  cancelQueuedPath(unit);
  dropRoute(unit);
  unit.state = 'idle';
}
