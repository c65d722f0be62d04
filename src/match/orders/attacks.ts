import { carrierDef, carrierHomeFor } from '../air/bases';
import { issueCarpetRun } from '../air/carpet-bombing';
import { airOrderRefused } from '../air/fuel';
import { carrierDeferOrder } from '../air/launch-queue';
import { attackGroundCapable, canAttack, getAttackRange, needsTorpedo } from '../combat/attack-rules';
import { isPlanted } from '../movement/deploying';
import { cancelQueuedPath } from '../movement/path/queue';
import { crossTerrainTarget, firingTileNear } from '../movement/path/terrain-bodies';
import { dropRoute } from '../movement/route';
import { type Aircraft, type Entity, getById, isAircraft, type Unit } from '../world/entity';
import { bearing, distBetween, distSq } from '../world/geometry';
import { reachDSq } from '../world/grids';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { peaceActive, peaceBlockedAt, peaceStrikeRefusal } from '../world/peace';
import { random } from '../world/random';
import type { Point, Tile } from '../world/records/geometry';
import type { GroupOutcome, Refusal, Saying } from '../world/records/orders';
import { isAISlot } from '../world/seats';
import { match } from '../world/state';
import { REFUSED, REFUSED_MS } from '../world/tones';
import type { UnitDef } from '../world/units';
import { issueMoveFormation } from './formations';
import { forgetBoarding, forgetOrder, forgetParticulars, issueMove, RETURN_RETRY_S } from './moves';
import { hasWayTo } from './ways';

/** Attackers of one target head for slightly different points, up to this many px off on each axis. */
const JITTER = 3;
/**
 * An aircraft with rockets stops at this share of its range from the target. With a range of this many tiles or less,
 * it flies right up to the target.
 */
const STANDOFF = 0.75;
const STANDOFF_MIN_RANGE = 2;

/** The first units of a group, up to this many, get their path at once; the others wait for theirs. */
const SET_OFF_AT_ONCE = 3;

// ---------------------------------------------------------------- at an entity

/** Carries out a player's order to attack an entity: no unit of the group leaves this target for a nearer one. */
export function attackTogether(units: readonly Unit[], targetId: number): void {
  for (const [i, unit] of units.entries()) {
    forgetBoarding(unit);
    const { moveType } = unit;
    issueAttack(unit, targetId, i >= SET_OFF_AT_ONCE && moveType !== 'air');
    // If a unit has found no way, it waits for a path like the others, and tries again for a while.
    if (unit.targetId === null && moveType !== 'air') issueAttack(unit, targetId, true);
    unit.order.playerOrder = true;
  }
}

/** Sends a unit to attack an entity. With `viaQueue`, the search for a path waits in a queue, as in `issueMove`. */
export function issueAttack(unit: Entity, targetId: number, viaQueue = false, keeps?: 'legs'): void {
  if (unit.isBuilding) return;
  const { def } = unit;
  if (def.carrier || def.awacs || unit.state === 'garrisoned' || airOrderRefused(unit)) return;
  if (unit.state === 'docked') {
    launchToAttack(unit, targetId, keeps);
    return;
  }
  const target = getById(targetId);
  // A carpet bomber gets a run, not a target: with a target, an empty bomber wouldn't fly home.
  if (def.carpetBomb && isAircraft(unit) && target && !target.dead && !isFlying(target)) {
    bombAcross(unit, target, keeps);
    return;
  }
  takeTarget(unit, targetId, target, viaQueue, keeps);
  if (!target) return;

  // A player's HIMARS fires only at points on the ground, so it takes no target. Those of computer opponents move
  // closer, deploy and fire by themselves.
  if (def.rocketSalvo && !isAISlot(unit.side)) {
    standDown(unit);
    return;
  }
  if (unit.flight && def.fixedWing && unit.returningToBase) {
    unit.flight.returnRetryTimer = RETURN_RETRY_S;
    unit.returningToBase = false;
  }
  unit.state = 'attacking';
  unit.pathFailCount = 0;
  unit.stuckTries = 0;
  if (unit.def.scudMissile && unit.deployed) {
    dropRoute(unit);
    unit.facingAngle = bearing(unit, target);
  } else if (unit.subDivePhase || isInReach(unit, target)) {
    // No path is needed here. A search for a path to the unit's own tile would fail, and the unit would drop the order.
    dropRoute(unit);
  } else {
    closeIn(unit, def, target, viaQueue, keeps);
  }
}

/** Lets the base launch a parked aircraft, unless the aircraft would have to turn back at once. */
function launchToAttack(aircraft: Unit, targetId: number, keeps?: 'legs'): void {
  const refusal = airDockedFireRefusal(aircraft);
  if (!refusal) carrierDeferOrder(aircraft, { kind: 'attack', id: targetId }, keeps === 'legs');
  else if (aircraft.side === match.localSide) hooks.showNotification?.(refusal, REFUSED, REFUSED_MS);
}

/** Replaces whatever the unit was doing with the attack. */
function takeTarget(unit: Unit, targetId: number, target: Entity | null, viaQueue: boolean, keeps?: 'legs'): void {
  cancelQueuedPath(unit);
  unit.interrupted = null;
  forgetParticulars(unit);
  if (keeps !== 'legs') {
    unit.order.waypoints = null;
    if (!viaQueue && unit.flight) unit.flight.airMission = null;
  }
  unit.targetId = targetId;
  unit.order.orderedTargetId = targetId;
  unit.order.orderTX = target?.x ?? null;
  unit.order.orderTY = target?.y ?? null;
  if (unit.flight) unit.flight.carpetRun = null;
}

function isFlying(target: Entity): boolean {
  return !target.isBuilding && target.def.moveType === 'air';
}

/** Orders a carpet run that leads straight from the bomber over the point. */
function bombAcross(bomber: Aircraft, point: Readonly<Point>, keeps?: 'legs'): void {
  issueCarpetRun(bomber, point.x, point.y, bearing(bomber, point), keeps);
}

function standDown(unit: Unit): void {
  unit.targetId = null;
  unit.state = 'idle';
  dropRoute(unit);
}

/** Moves the unit toward its target. The move order clears the target, so it is set again. */
function closeIn(unit: Unit, def: Readonly<UnitDef>, target: Entity, viaQueue: boolean, keeps?: 'legs'): void {
  findAim(unit, def, target);
  if (issueMove(unit, aim.x, aim.y, viaQueue, keeps)) {
    unit.targetId = target.id;
    unit.order.orderedTargetId = target.id;
    unit.state = 'attacking';
  } else {
    unit.targetId = null;
    unit.state = 'idle';
  }
}

/** Where `findAim` puts its result: the world point to which the attacker moves. */
const aim = { x: 0, y: 0 };

function findAim(unit: Unit, def: Readonly<UnitDef>, target: Entity): void {
  const share = unit.moveType === 'air' ? standoffShare(unit, def, distBetween(unit, target)) : 0;
  if (share > 0) {
    aim.x = target.x + (unit.x - target.x) * share;
    aim.y = target.y + (unit.y - target.y) * share;
    return;
  }
  aim.x = target.x + (random() * 2 - 1) * JITTER;
  aim.y = target.y + (random() * 2 - 1) * JITTER;
  if (shootsAcrossShore(unit, target)) aimForFiringTile(unit, target);
}

/** How far from its target an aircraft with rockets stops, as a share of `distance`; 0 for all other units. */
export function standoffShare(unit: Unit, def: Readonly<UnitDef>, distance: number): number {
  const keepsOff = def.range > STANDOFF_MIN_RANGE && (def.fighterMissile || def.infantryRocket);
  return keepsOff ? (unit.range * STANDOFF) / distance : 0;
}

/**
 * Whether a unit shoots at its target across the shore: because it can't get there, or because it is a ship and the
 * target is a building.
 */
export function shootsAcrossShore(unit: Unit, target: Entity): boolean {
  return (unit.moveType === 'sea' && target.isBuilding) || crossTerrainTarget(unit, target.x, target.y);
}

/** The tile from which a unit can hit a target on the other side of the shore; null when there is none. */
function firingTile(unit: Unit, target: Entity): Tile | null {
  const range = getAttackRange(unit);
  // A Battleship's missiles fire only at visible aircraft, so the ship must be able to see the target from the tile.
  const reach = unit.def.battleshipCannons && isFlying(target) ? Math.min(range, unit.vision) : range;
  return firingTileNear(unit, target.x, target.y, reach, shoreOf(unit), target);
}

function shoreOf({ moveType }: Unit): 'land' | 'sea' {
  return moveType === 'land' ? 'land' : 'sea';
}

/** Chooses the tile from which to shoot across the shore. The unit keeps to it until the target has moved. */
export function chooseFiringTile(unit: Unit, target: Entity): Tile | null {
  unit.fireTileFor = target.id;
  unit.fireTile = firingTile(unit, target);
  unit.fireTileTX = Math.floor(target.x / TILE);
  unit.fireTileTY = Math.floor(target.y / TILE);
  return unit.fireTile;
}

function aimForFiringTile(unit: Unit, target: Entity): void {
  const tile = chooseFiringTile(unit, target);
  if (!tile) return;
  aim.x = (tile.tx + 0.5) * TILE;
  aim.y = (tile.ty + 0.5) * TILE;
}

/**
 * Why a parked aircraft can't take off to fire; empty if it can. For the same reasons, its base would call it back
 * right after takeoff.
 */
export function airDockedFireRefusal(u: Unit): string {
  const { def } = u;
  if (u.state !== 'docked' || !(def.fixedWing || def.moab)) return '';
  if (def.maxAmmo && (u.ammo ?? 0) <= 0) {
    return def.moab ? noBomb(def) : `${def.name} has no ammunition: it rearms first`;
  }
  const home = carrierHomeFor(u);
  const returnHp = home ? (carrierDef(home)?.returnHp ?? 0) : 0;
  return u.hp < u.maxHp * returnHp ? `${def.name} is too damaged to fly: it repairs first` : '';
}

/**
 * Whether a unit has a weapon for an entity, loaded or not. Always true in peace time, and while the entity dives or
 * surfaces. A submarine has other weapons when it is surfaced.
 */
export function hasWeaponFor(
  { type, side, tk, subSurfaced, subDivePhase }: Unit,
  target: Entity,
  isSurfaced: boolean = subSurfaced || subDivePhase === 'surfacing',
): boolean {
  if (peaceActive() || target.subDivePhase !== null) return true;
  return canAttack({ type, side, tk, isBuilding: false, subSurfaced: isSurfaced }, target);
}

/**
 * Whether land, water and peace let a unit hit an entity from a place that the unit can reach. Always true while the
 * unit dives or surfaces.
 */
export function hasWayToHit(unit: Unit, target: Entity): boolean {
  if (unit.subDivePhase) return true;
  if (unit.moveType === 'air') return hasWayTo(unit, target);
  if (needsTorpedo(unit, target)) return !crossTerrainTarget(unit, target.x, target.y);
  if (isInReach(unit, target)) return true;
  // The target, an aircraft, may come nearer by itself.
  if (isFlying(target) && hasWayTo(unit, target)) return true;
  if (peaceBlockedAt(unit.side, target.x, target.y)) return hasWayTo(unit, target);
  return !shootsAcrossShore(unit, target) || firingTile(unit, target) !== null;
}

export function isInReach(unit: Unit, target: Entity): boolean {
  const dSq = target.isBuilding ? reachDSq(unit, target) : distSq(unit, target);
  return dSq <= getAttackRange(unit) ** 2;
}

/**
 * A note for the player if a launcher among the attackers can't fire yet. A launcher doesn't deploy by itself, and
 * doesn't pack up to move closer.
 */
export function launcherNote(attackers: readonly Unit[], target?: Entity | null): Saying | undefined {
  for (const unit of attackers) {
    const { def } = unit;
    if (!def.deployable || !def.attack) continue;
    if (!isSetUp(unit)) return { text: deployFirst(def), color: REFUSED };
    if (target && !isInReach(unit, target)) return { text: outOfRange(def), color: REFUSED };
  }
  return undefined;
}

// ---------------------------------------------------------------- at the ground

/**
 * Orders units to fire at the ground at (x, y). A HIMARS fires from where it stands, parked aircraft take off, and the
 * others move closer.
 */
export function attackGround(units: readonly Unit[], x: number, y: number): GroupOutcome<Unit> {
  const taken: Unit[] = [];
  const movers: Unit[] = [];
  let refusal: Refusal | null = null;
  for (const unit of units) {
    // A carrier has no gun and goes on with what it was doing.
    if (unit.def.carrier) continue;
    const text = groundFireRefusal(unit, x, y);
    if (text) {
      refusal ??= { text, color: REFUSED };
      continue;
    }
    taken.push(unit);
    if (carrierDeferOrder(unit, { kind: 'attackground', x, y })) continue;
    if (unit.def.rocketSalvo) halt(unit);
    else movers.push(unit);
  }
  issueMoveFormation(movers, x, y);
  for (const unit of taken) if (unit.state !== 'docked') aimAtGround(unit, x, y);
  return { taken, refusal };
}

/**
 * Whether land and water let a unit fire at a point on the ground. Always true for units that don't move closer to
 * fire: `groundFireRefusal` checks their range.
 */
export function hasWayToShell(unit: Unit, { x, y }: Readonly<Point>): boolean {
  const { def } = unit;
  const drivesUp = attackGroundCapable(def) && !def.rocketSalvo && !isPlanted(unit) && !isUnderWater(unit);
  if (!drivesUp || !crossTerrainTarget(unit, x, y)) return true;
  return firingTileNear(unit, x, y, getAttackRange(unit), shoreOf(unit)) !== null;
}

/** Why the unit may not fire at the ground at (x, y); empty if it may. */
export function groundFireRefusal(unit: Unit, x: number, y: number): string {
  const { def } = unit;
  // Only the first refusal of a group is shown, and this one concerns all its units.
  const peace = peaceStrikeRefusal(unit.side, x, y);
  if (peace) return peace;
  if (!attackGroundCapable(def)) return `${def.name} cannot fire at the ground`;
  if (isUnderWater(unit)) return `${def.name}: surface before firing at the ground`;
  if (unit.state === 'garrisoned') return `${def.name}: unload it first`;
  if (def.moab && !unit.ammo) return noBomb(def);
  if (airOrderRefused(unit)) return 'Bingo fuel: it must land first';
  if (unit.state === 'docked') return airDockedFireRefusal(unit);
  return def.rocketSalvo ? salvoRefusal(unit, def, x, y) : barrelRefusal(unit, def, x, y);
}

/** A dived boat has only torpedoes, and these need a target. */
function isUnderWater({ def, subSurfaced, subDivePhase }: Unit): boolean {
  return def.subDive === true && !subSurfaced && subDivePhase !== 'surfacing';
}

function noBomb(def: Readonly<UnitDef>): string {
  return `${def.name} has no MOAB: it rearms at its Airfield`;
}

/** A HIMARS doesn't move to fire: it must already be deployed, with the point in range. */
function salvoRefusal(unit: Unit, def: Readonly<UnitDef>, x: number, y: number): string {
  if (unit.deployPhase === 'deploying') return `${def.name}: still deploying`;
  if (!unit.deployed) return deployFirst(def);
  const distance = distBetween(unit, { x, y });
  if (def.minRange && distance < def.minRange * TILE) {
    return `${def.name}: target too close — minimum range ${def.minRange} tiles`;
  }
  return distance > getAttackRange(unit) ? outOfRange(def) : '';
}

function barrelRefusal(unit: Unit, def: Readonly<UnitDef>, x: number, y: number): string {
  const distance = distBetween(unit, { x, y });
  if (isSetUp(unit) && distance > getAttackRange(unit)) return outOfRange(def);
  if (def.minRange && distance < def.minRange * TILE) {
    return `Too close for the ${def.name} (minimum range ${def.minRange} tiles)`;
  }
  return '';
}

/** Whether the unit is deployed, or will be in a moment. */
function isSetUp(unit: Unit): boolean {
  return unit.deployed || unit.deployPhase === 'deploying';
}

function deployFirst(def: Readonly<UnitDef>): string {
  return `${def.name}: deploy before firing`;
}

function outOfRange(def: Readonly<UnitDef>): string {
  return `${def.name}: target out of range — a deployed launcher cannot move`;
}

function halt(unit: Unit): void {
  cancelQueuedPath(unit);
  dropRoute(unit);
  forgetOrder(unit);
}

function aimAtGround(unit: Unit, x: number, y: number): void {
  unit.targetId = null;
  unit.order.attackGroundX = x;
  unit.order.attackGroundY = y;
  unit.state = 'attackground';
}
