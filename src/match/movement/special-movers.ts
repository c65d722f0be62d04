import { countDeath } from '../combat/death-accounting';
import { triggerSelfDestruct } from '../combat/self-destruct';
import { tickBlastShove } from '../destruction/blast-shove';
import { spawnDeathEffects } from '../destruction/funnel';
import { moveOn } from '../orders/moves';
import { shadowDroneDetonate } from '../strikes/shadow-launcher';
import type { Building, ShadowDrone, Unit } from '../world/entity';
import { isShadowDrone } from '../world/entity';
import { buildingGridQuery } from '../world/grids';
import { hooks } from '../world/hooks';
import { T_WATER, TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import { isAISlot } from '../world/seats';
import { areAllies } from '../world/teams';
import { getTile } from '../world/tiles';
import { UDEF } from '../world/units';
import { canStandAt } from './collision';
import { vehicleExhaustFx } from './ground-marks';
import { dropRoute, routeEnded } from './route';

/** A Shadow Drone explodes this near to its target point, in px. */
const DRONE_ARRIVAL = 2;
/** Seconds from one buzz of the drone to the next. */
const BUZZ_EVERY = 0.2;
/** A computer's Robot Dog explodes this near to the wall of a hostile building, in px. */
const DOG_REACH = 1.5 * TILE;

/** Handles what comes before any order, such as a knock-down. True when the unit's turn ends here. */
export function leavesTurnEarly(unit: Unit, dt: number): boolean {
  // Knocked-down units needn't be checked for drowning: a blast shoves them only onto open ground.
  if (tickKnockdown(unit, dt) || drownAtSea(unit)) return true;
  if (unit.def.robotDog) return isAISlot(unit.side) && goesOffAtBuilding(unit);
  if (!isShadowDrone(unit)) return false;
  flyShadowDrone(unit, dt);
  return true;
}

/** True while the unit lies on the ground. */
function tickKnockdown(unit: Unit, dt: number): boolean {
  if (unit.knockdown <= 0 && unit.blastVX === 0 && unit.blastVY === 0) return false;
  // A knocked-down civilian goes on with his jog afterwards. All other activities end.
  if (unit.knockdown > 0 && unit.creature && unit.creature.civAct !== 'jog') unit.creature.civAct = null;
  tickBlastShove(unit, dt);
  if (unit.knockdown <= 0) return false;
  unit.vx = 0;
  unit.vy = 0;
  return true;
}

/** Kills a land unit that is in the water, such as a survivor of a transport that was shot down. */
function drownAtSea(unit: Unit): boolean {
  if (unit.moveType !== 'land') return false;
  if (getTile(Math.floor(unit.x / TILE), Math.floor(unit.y / TILE)) !== T_WATER) return false;
  unit.hp = 0;
  unit.dead = true;
  countDeath(unit);
  spawnDeathEffects(unit);
  return true;
}

/** A Shadow Drone flies straight to its target point, over everything, and explodes there. */
function flyShadowDrone(drone: ShadowDrone, dt: number): void {
  drone.shadow.shadowAge += dt;
  if (drone.shadow.shadowAge > drone.shadow.shadowMaxAge || flyToAimPoint(drone, dt)) {
    shadowDroneDetonate(drone);
    return;
  }
  buzz(drone, dt);
  vehicleExhaustFx(drone, dt);
}

export function buzz({ shadow, x, y }: ShadowDrone, dt: number): void {
  shadow.buzzTimer += dt;
  if (shadow.buzzTimer <= BUZZ_EVERY) return;
  shadow.buzzTimer = 0;
  hooks.playShadowDroneBuzz?.(x, y);
}

/**
 * Moves the drone by one step; true when it has reached its target point. Without such a point, it stays where it is.
 */
function flyToAimPoint(drone: ShadowDrone, dt: number): boolean {
  const x = drone.shadow.shadowTargetX;
  const y = drone.shadow.shadowTargetY;
  if (x === null || y === null) return false;
  const dx = x - drone.x;
  const dy = y - drone.y;
  const distance = Math.sqrt(dx * dx + dy * dy);
  const step = UDEF.SHADOW_DRONE.speed * dt;
  // At a high game speed, a step can be longer than the rest of the way: the drone would jump back and forth over the
  // point.
  if (distance <= Math.max(DRONE_ARRIVAL, step)) {
    drone.x = x;
    drone.y = y;
    return true;
  }
  drone.facingAngle = Math.atan2(dy, dx);
  drone.vx = (dx / distance) * step;
  drone.vy = (dy / distance) * step;
  drone.x += drone.vx;
  drone.y += drone.vy;
  dropRoute(drone);
  drone.state = 'moving';
  return false;
}

function goesOffAtBuilding(dog: Unit): boolean {
  const nearby = buildingGridQuery(dog.x, dog.y, DOG_REACH);
  for (let i = 0; i < nearby.length; i++) {
    const building = nearby[i];
    if (building.dead || isFriendly(dog, building)) continue;
    const dx = Math.max(0, Math.abs(dog.x - building.x) - building.w / 2);
    const dy = Math.max(0, Math.abs(dog.y - building.y) - building.h / 2);
    if (dx * dx + dy * dy >= DOG_REACH * DOG_REACH) continue;
    triggerSelfDestruct(dog);
    return dog.dead;
  }
  return false;
}

function isFriendly(unit: Unit, building: Building): boolean {
  if (unit.tk === undefined || building.tk === undefined) return areAllies(unit.side, building.side);
  return building.tk === 0 || building.tk === unit.tk;
}

// ---------------------------------------------------------------- rules for other steps of the turn

/**
 * Continues a unit's move after an animation for which it had to stand still. The unit drives to its present goal,
 * which an order during the animation may have changed.
 */
export function resumeRetractMove(e: Unit): void {
  if (e.state !== 'moving' || !routeEnded(e)) return;
  const { pathGoalX, pathGoalY } = e.order;
  if (pathGoalX === null || pathGoalY === null) return;
  moveOn(e, (pathGoalX + 0.5) * TILE, (pathGoalY + 0.5) * TILE);
}

/**
 * A unit caught under the new building `b` can't always take the shortest way out: it may end in the water, or the unit
 * may stand exactly in the middle. Returns the push to use instead; null when the shortest will do.
 */
export function pushOutExit(
  e: Unit,
  b: Building,
  px: number,
  py: number,
  hw: number,
  hh: number,
  alongX: boolean,
): Point | null {
  if (canStandAt(e, px, py)) return null;
  const dx = px - b.x;
  const dy = py - b.y;
  const pushX = alongX ? Math.sign(dx) * (hw - Math.abs(dx)) : 0;
  const pushY = alongX ? 0 : Math.sign(dy) * (hh - Math.abs(dy));
  if ((pushX !== 0 || pushY !== 0) && canStandAt(e, px + pushX, py + pushY)) return null;
  const exits: readonly Point[] = [
    { x: hw - dx, y: 0 },
    { x: -hw - dx, y: 0 },
    { x: 0, y: hh - dy },
    { x: 0, y: -hh - dy },
  ];
  let shortest: Point | null = null;
  for (const exit of exits) {
    if (shortest && lengthOf(exit) >= lengthOf(shortest)) continue;
    if (canStandAt(e, px + exit.x, py + exit.y)) shortest = exit;
  }
  return shortest;
}

/** The length of a way along one axis. */
function lengthOf(way: Point): number {
  return Math.abs(way.x) + Math.abs(way.y);
}
