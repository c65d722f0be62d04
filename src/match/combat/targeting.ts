import { isPlanted } from '../movement/deploying';
import { cancelQueuedPath } from '../movement/path/queue';
import { dropRoute, routeEnded } from '../movement/route';
import { hasWayToHit, hasWeaponFor } from '../orders/attacks';
import { isWaiting, transportDelivering } from '../orders/boarding';
import { breakOffFor, takeUpAgain } from '../orders/interruptions';
import { isPickSeen } from '../vision/automatic-sight';
import { type Entity, getById, isAirTarget, isSubmarine, type Unit } from '../world/entity';
import { NEVER } from '../world/entity-fields';
import { distSq } from '../world/geometry';
import { blastAddBuildings, combatQueryHostile, reachDSq } from '../world/grids';
import { TILE } from '../world/match-setup';
import { peaceActive } from '../world/peace';
import { random } from '../world/random';
import { isAISlot } from '../world/seats';
import { clock } from '../world/state';
import type { UnitDef, UnitTable } from '../world/units';
import { canAttack, getAttackRange, gunsSkipAir, isBehindBank, isFriend } from './attack-rules';
import { isSoft } from './damage';

/*
 * How a unit finds a target and how long it keeps it. Three timers make it look around: for a fight to start, for
 * something to do when it idles under a computer's command, and for whatever is in reach of its weapon. Chance adds a
 * little to each timer, or all units of a base would look around in the same frame.
 */

/** Seconds between searches, plus at most this at random. */
const AGGRO_EVERY = 0.18;
const AGGRO_JITTER = 0.08;
const IDLE_EVERY = 0.2;
const IDLE_JITTER = 0.1;
const IN_REACH_EVERY = 0.15;
const IN_REACH_JITTER = 0.05;

/** Seconds for which a target that a unit can't get to is left alone. */
export const GIVE_UP_S = 5;

/** How far an ordered chase goes on beyond the unit's sight, in px. */
const LEASH = 8 * TILE;

const NOBODY: Entity[] = [];

/** What may be hostile around a unit. A unit without a weapon gets an empty list. */
function foesAround(unit: Unit, def: Readonly<UnitDef>, radius: number): Entity[] {
  return def.attackType === 'none' ? NOBODY : combatQueryHostile(unit.x, unit.y, radius, unit.tk);
}

/** The unit may fire its main gun at the target. */
function isFairGame(unit: Unit, target: Entity, dSq: number): boolean {
  return !isFriend(unit, target) && canAttack(unit, target, dSq) && !gunsSkipAir(unit, target);
}

/** Whether land and water let the unit get at the target. Otherwise it would chase ships that it can't reach. */
export function canGetAt(unit: Unit, target: Entity): boolean {
  return isAirTarget(target) || hasWayToHit(unit, target);
}

/** The unit has lately given up that target. */
export function isGivenUp(unit: Unit, target: Entity): boolean {
  return target.id === unit.giveUpId && clock.gameTime < unit.giveUpUntil;
}

/** The unit doesn't fire by itself: a player's launcher that isn't deployed, or a Zeus told to fire only on order. */
function holdsFire(unit: Unit, def: Readonly<UnitDef>): boolean {
  if (def.deployable && !unit.deployed) return !isAISlot(unit.side);
  return def.zeusSub === true && unit.submarine?.weaponsHold === true;
}

/** The square of the distance within which the unit's weapon can't hit, in px². */
export function minRangeSq(def: Readonly<UnitDef>): number {
  const px = (def.minRange ?? 0) * TILE;
  return px * px;
}

// ---------------------------------------------------------------- starting a fight

/** Ends an attack that has lost its target, and lets a unit that is free to fight look for one. */
export function seekFight(unit: Unit, def: Readonly<UnitDef>, dt: number): void {
  const hasLost = hasLostTarget(unit);
  if (hasLost) unit.order.playerOrder = false;
  if (unit.deployPhase === null) {
    // `manualOnly` units never look for another fight. For others a new fight would clear the orders queued behind this
    // one.
    if (hasLost && (def.manualOnly || unit.order.waypoints)) takeUpAgain(unit);
    else if (!def.manualOnly) lookForFight(unit, def, dt);
  }
  if (unit.state !== 'idle') return;
  unit.order.pressesOn = false;
  if (!(unit.def.deployable && isPlanted(unit) && unit.targetId !== null)) unit.order.playerOrder = false;
}

function hasLostTarget(unit: Unit): boolean {
  return unit.state === 'attacking' && unit.targetId === null;
}

function lookForFight(unit: Unit, def: Readonly<UnitDef>, dt: number): void {
  unit.aggroTimer -= dt;
  if (unit.aggroTimer > 0) return;
  unit.aggroTimer = AGGRO_EVERY + random() * AGGRO_JITTER;
  if (unit.order.playerOrder || unit.order.pressesOn || unit.returningToBase || transportDelivering(unit)) return;

  const foe = holdsFire(unit, def) ? null : findFight(unit, def);
  const { interrupted } = unit;
  if (unit.state === 'idle' && interrupted && (!foe || foe.id === interrupted.orderedTargetId)) {
    // The way to what its player chose was blocked, and may be free by now.
    takeUpAgain(unit);
  } else if (!foe) {
    if (hasLostTarget(unit)) takeUpAgain(unit);
  } else if (unit.order.holdPos || unit.state === 'attackground' || unit.state === 'patrol') {
    unit.targetId = foe.id;
  } else {
    startFight(unit, foe);
  }
}

/** The nearest foe in sight, or the one that the unit's weapon is made for. */
function findFight(unit: Unit, def: Readonly<UnitDef>): Entity | null {
  const holds = unit.order.holdPos !== null;
  const radius = holds ? getAttackRange(unit) : unit.vision;
  const radiusSq = radius * radius;
  const tooCloseSq = minRangeSq(def);
  const taste = TASTES[unit.type];
  const foes = foesAround(unit, def, radius);
  if (holds && foes !== NOBODY) blastAddBuildings(foes, unit.x, unit.y, radius);
  let best: Entity | null = null;
  let bestScore = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < foes.length; i++) {
    const foe = foes[i];
    const dSq = distSq(unit, foe);
    // A unit that holds its position can't close in, but fires at a building as soon as its wall is in reach.
    if (dSq > radiusSq && !(holds && foe.isBuilding && reachDSq(unit, foe) <= radiusSq)) continue;
    if (dSq < tooCloseSq) continue;
    const score = taste ? taste(foe) - dSq / 1000 : -dSq;
    if (score <= bestScore || isGivenUp(unit, foe) || !isFairGame(unit, foe, dSq)) continue;
    if (!isPickSeen(unit, foe, dSq) || !canGetAt(unit, foe) || (holds && isBehindBank(unit, foe))) continue;
    best = foe;
    bestScore = score;
  }
  return best;
}

/** Points that a type gives to each kind of target; `findFight` takes off a thousandth of the squared distance. */
const TASTES: UnitTable<
  { sniperRifle: true } | { infantryRocket: true; body: 'person' } | { torpedoDrop: true },
  (foe: Entity) => number
> = {
  SNIPER: (foe) => {
    if (isSoft(foe)) return 500;
    return foe.isBuilding ? -200 : -100;
  },
  ROCKET_LAUNCHER: (foe) => {
    if (isAirTarget(foe)) return 500;
    if (foe.isBuilding) return 100;
    return isSoft(foe) ? -200 : 300;
  },
  HARPOON: (foe) => (isSubmarine(foe) ? 500 : 100),
};

/** Starts an attack that nobody ordered: the unit goes no farther than it sees, and comes back to what it was doing. */
function startFight(unit: Unit, foe: Entity): void {
  const isUnderWay = !routeEnded(unit) || unit.pathPending;
  if (unit.targetId === foe.id && isUnderWay) return;
  // Without a way to the foe the unit leaves it alone for a while.
  if (breakOffFor(unit, foe)) return;
  unit.giveUpId = foe.id;
  unit.giveUpUntil = clock.gameTime + GIVE_UP_S;
}

// ---------------------------------------------------------------- idle units of the computer

/**
 * A computer's idle unit attacks the nearest foe it sees; buildings count as nearer. One that waits for a transport
 * stays.
 */
export function lookAroundIdle(unit: Unit, def: Readonly<UnitDef>, dt: number): void {
  if (unit.state !== 'idle' || unit.targetId !== null || unit.order.playerOrder || !isAISlot(unit.side)) return;
  if (def.moab || def.carpetBomb || transportDelivering(unit) || isWaiting(unit)) return;
  unit.idleScanTimer -= dt;
  if (unit.idleScanTimer > 0) return;
  unit.idleScanTimer = IDLE_EVERY + random() * IDLE_JITTER;
  const foe = holdsFire(unit, def) ? null : findPrey(unit, def);
  if (foe) startFight(unit, foe);
}

function findPrey(unit: Unit, def: Readonly<UnitDef>): Entity | null {
  const radiusSq = unit.vision * unit.vision;
  const tooCloseSq = minRangeSq(def);
  const foes = foesAround(unit, def, unit.vision);
  let best: Entity | null = null;
  let bestScore = radiusSq;
  for (let i = 0; i < foes.length; i++) {
    const foe = foes[i];
    const dSq = distSq(unit, foe);
    const score = foe.isBuilding ? dSq / 2 : dSq;
    if (dSq > radiusSq || dSq < tooCloseSq || score >= bestScore) continue;
    if (isGivenUp(unit, foe) || !isFairGame(unit, foe, dSq) || !canGetAt(unit, foe)) continue;
    best = foe;
    bestScore = score;
  }
  return best;
}

// ---------------------------------------------------------------- the target of this frame

/** What a loaded unit aims at now: its target as long as that is worth keeping, else whatever is in reach. */
export function aimOf(unit: Unit, def: Readonly<UnitDef>, dt: number): Entity | null {
  let target = keepTarget(unit);
  if (target && hasToWait(unit, target)) target = null;
  // Both types have anti-air missiles, which fire by themselves.
  if (target && (def.megaTank || def.battleshipCannons) && isAirTarget(target)) target = null;
  if (!target && unit.prismCharging) target = chargedTarget(unit);
  return target ?? lookInReach(unit, def, dt);
}

function keepTarget(unit: Unit): Entity | null {
  if (unit.targetId === null) return null;
  const target = getById(unit.targetId);
  if (target && !target.dead && isWorthKeeping(unit, target)) {
    if (isOrderedChase(unit)) noteSighting(unit, target);
    return target;
  }
  dropTarget(unit);
  return null;
}

function isWorthKeeping(unit: Unit, target: Entity): boolean {
  // Peace time and `hasToWait` forbid the attack only for now: the unit keeps its target.
  if (!canAttack(unit, target) && !peaceActive() && !hasToWait(unit, target)) return false;
  if (isOrderedChase(unit)) return !isPastLeash(unit, target, distSq(unit, target));
  const farthest = Math.max(unit.vision, getAttackRange(unit));
  return reachSqTo(unit, target) <= farthest * farthest;
}

/**
 * Whether a unit can't fire at its target yet: while one of the two dives or comes up, and while a boat loads the next
 * torpedo for a ship that it was ordered to sink.
 */
function hasToWait(unit: Unit, target: Entity): boolean {
  if (unit.subDivePhase !== null || target.subDivePhase !== null) return true;
  if (unit.submarine?.torpLoaded !== 0 || unit.subSurfaced) return false;
  return isOrderedChase(unit) && hasWeaponFor(unit, target);
}

function isOrderedChase(unit: Unit): boolean {
  if (unit.order.orderedTargetId !== unit.targetId || unit.state !== 'attacking') return false;
  return unit.deployPhase === null && !unit.deployed;
}

/** An ordered chase ends when the target has run far from where it was last seen and is far from the unit as well. */
function isPastLeash(unit: Unit, target: Entity, dSq: number): boolean {
  if (unit.order.orderTX === null || unit.order.orderTY === null) return false;
  if (dSq <= unit.vision * unit.vision) return false;
  const leashSq = (unit.vision + LEASH) ** 2;
  return dSq > leashSq && (target.x - unit.order.orderTX) ** 2 + (target.y - unit.order.orderTY) ** 2 > leashSq;
}

function noteSighting(unit: Unit, target: Entity): void {
  if (unit.order.orderTX === null || unit.order.orderTY === null) return;
  if (distSq(unit, target) > unit.vision * unit.vision) return;
  unit.order.orderTX = target.x;
  unit.order.orderTY = target.y;
}

function dropTarget(unit: Unit): void {
  unit.targetId = null;
  if (unit.state === 'attackground') {
    // The way to the lost target would lead the unit away from the point it fires at.
    cancelQueuedPath(unit);
    dropRoute(unit);
  }
  if (unit.prismCharging) loseCharge(unit);
  unit.targetScanTimer = 0;
}

/** Makes a Prism Tank charge from 0 again. */
export function loseCharge(unit: Unit): void {
  unit.prismCharging = false;
  unit.prismCharge = 0;
  unit.prismChargeAt = NEVER;
}

/** A Prism Tank stays on the target that it began to charge for, also between two searches. */
function chargedTarget(unit: Unit): Entity | null {
  const target = getById(unit.prismTarget);
  if (!target || !canAttack(unit, target, distSq(unit, target))) return null;
  return reachSqTo(unit, target) <= getAttackRange(unit) ** 2 ? target : null;
}

/** The squared distance that counts for a weapon's reach: a building is hit at its wall, not in its middle. */
export function reachSqTo(unit: Unit, target: Entity): number {
  return target.isBuilding ? reachDSq(unit, target) : distSq(unit, target);
}

/** Finds the nearest target in reach, to fire at without a change of orders. */
function lookInReach(unit: Unit, def: Readonly<UnitDef>, dt: number): Entity | null {
  if (holdsFire(unit, def) || (def.manualOnly && !isFreeSalvo(unit, def))) return null;
  unit.targetScanTimer -= dt;
  if (unit.targetScanTimer > 0) return null;
  unit.targetScanTimer = IN_REACH_EVERY + random() * IN_REACH_JITTER;

  const reach = getAttackRange(unit);
  const reachSq = reach * reach;
  const tooCloseSq = minRangeSq(def);
  const foes = foesAround(unit, def, reach);
  if (unit.order.playerOrder && foes !== NOBODY) blastAddBuildings(foes, unit.x, unit.y, reach);
  let best: Entity | null = null;
  let bestSq = Number.POSITIVE_INFINITY;
  for (let i = 0; i < foes.length; i++) {
    const foe = foes[i];
    const dSq = distSq(unit, foe);
    if (dSq >= bestSq || dSq < tooCloseSq || reachSqTo(unit, foe) > reachSq) continue;
    if (!isFairGame(unit, foe, dSq) || !isPickSeen(unit, foe, dSq) || isBehindBank(unit, foe)) continue;
    best = foe;
    bestSq = dSq;
  }
  return best;
}

/** A deployed rocket launcher fires like any other unit, unless it has been given a place to fire at. */
function isFreeSalvo(unit: Unit, def: Readonly<UnitDef>): boolean {
  return def.rocketSalvo === true && unit.deployed && unit.order.attackGroundX === null;
}
