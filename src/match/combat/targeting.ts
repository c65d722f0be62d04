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
 * How a unit finds a target, and how long it keeps that target. Three timers tell when a unit searches for a target: to
 * start a fight, to attack something while it is idle (only a computer's units), and to fire at anything in reach. Each
 * timer has a small random part, so that the units of a base don't all search in the same frame.
 */

/** Seconds between two searches, for each of the three timers. `…_JITTER` is the most that chance adds. */
const AGGRO_EVERY = 0.18;
const AGGRO_JITTER = 0.08;
const IDLE_EVERY = 0.2;
const IDLE_JITTER = 0.1;
const IN_REACH_EVERY = 0.15;
const IN_REACH_JITTER = 0.05;

/** For this many seconds, a unit ignores a target that it couldn't get to. */
export const GIVE_UP_S = 5;

/** How far an ordered chase goes on beyond the unit's sight, in px. */
const LEASH = 8 * TILE;

const NOBODY: Entity[] = [];

/** Possible enemies around a unit. The list is empty for a unit without a weapon. */
function foesAround(unit: Unit, def: Readonly<UnitDef>, radius: number): Entity[] {
  return def.attackType === 'none' ? NOBODY : combatQueryHostile(unit.x, unit.y, radius, unit.tk);
}

/** The unit may fire its main gun at the target. */
function isFairGame(unit: Unit, target: Entity, dSq: number): boolean {
  return !isFriend(unit, target) && canAttack(unit, target, dSq) && !gunsSkipAir(unit, target);
}

/**
 * Whether the unit can get to a place from which it can hit the target. Without this check, tanks would chase ships
 * that they can't reach.
 */
export function canGetAt(unit: Unit, target: Entity): boolean {
  return isAirTarget(target) || hasWayToHit(unit, target);
}

/** The unit has lately given up that target. */
export function isGivenUp(unit: Unit, target: Entity): boolean {
  return target.id === unit.giveUpId && clock.gameTime < unit.giveUpUntil;
}

/**
 * The unit doesn't fire by itself: a player's launcher that isn't deployed, a Zeus told to fire only on order, or a unit
 * that saves its shots.
 */
function holdsFire(unit: Unit, def: Readonly<UnitDef>): boolean {
  if (savesShots(unit, def)) return true;
  if (def.deployable && !unit.deployed) return !isAISlot(unit.side);
  return def.zeusSub === true && unit.submarine?.weaponsHold === true;
}

/** Whether a bomber or SCUD saves its few shots for the place on the ground that it was told to fire at. */
export function savesShots({ state }: Unit, def: Readonly<UnitDef>): boolean {
  return state === 'attackground' && Boolean(def.scudMissile || (def.bombDrop && def.fixedWing));
}

/** The square of the distance within which the unit's weapon can't hit, in px². */
export function minRangeSq(def: Readonly<UnitDef>): number {
  const px = (def.minRange ?? 0) * TILE;
  return px * px;
}

// ---------------------------------------------------------------- starting a fight

/** Ends an attack whose target is gone, and lets units that are free to fight look for a new target. */
export function seekFight(unit: Unit, def: Readonly<UnitDef>, dt: number): void {
  const hasLost = hasLostTarget(unit);
  if (hasLost) unit.order.playerOrder = false;
  if (unit.deployPhase === null) {
    // When its target is gone, a `manualOnly` unit doesn't look for another one. A unit with queued orders doesn't
    // either, because a new fight would clear them.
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
    // The way to the target that the player chose was blocked, and may be free by now.
    takeUpAgain(unit);
  } else if (!foe) {
    if (hasLostTarget(unit)) takeUpAgain(unit);
  } else if (unit.order.holdPos || unit.state === 'attackground' || unit.state === 'patrol') {
    unit.targetId = foe.id;
  } else {
    startFight(unit, foe);
  }
}

/** The nearest foe in sight. Types that are listed in `TASTES` prefer the foes that suit their weapon. */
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
    // A unit that holds its position can't move closer to a building, so it counts the distance to the building's wall.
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

/** Points that a type gives to each kind of target. `findFight` subtracts a thousandth of the squared distance. */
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

/**
 * Starts an attack that nobody ordered. The unit drops a foe that gets too far away, and then continues what it was
 * doing.
 */
function startFight(unit: Unit, foe: Entity): void {
  const isUnderWay = !routeEnded(unit) || unit.pathPending;
  if (unit.targetId === foe.id && isUnderWay) return;
  // If there is no way to the foe, the unit ignores it for a while.
  if (breakOffFor(unit, foe)) return;
  unit.giveUpId = foe.id;
  unit.giveUpUntil = clock.gameTime + GIVE_UP_S;
}

// ---------------------------------------------------------------- idle units of the computer

/**
 * A computer's idle unit attacks the nearest foe in sight, and buildings count as nearer than they are. Units that wait
 * for a transport don't attack.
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

/**
 * What a unit with a loaded weapon aims at now: its target as long as that is worth keeping, else the nearest foe in
 * reach.
 */
export function aimOf(unit: Unit, def: Readonly<UnitDef>, dt: number): Entity | null {
  let target = keepTarget(unit);
  if (target && hasToWait(unit, target)) target = null;
  // These two types fight aircraft with missiles, which fire by themselves.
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
 * Whether a unit has to wait before it can fire at its target: while either of them dives or surfaces, or while a
 * submarine loads the next torpedo for a target that it was ordered to attack.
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

/**
 * The target that a Prism Tank is charging for, if it is still in reach. Without a target, the tank would lose its
 * charge between two searches.
 */
function chargedTarget(unit: Unit): Entity | null {
  const target = getById(unit.prismTarget);
  if (!target || !canAttack(unit, target, distSq(unit, target))) return null;
  return reachSqTo(unit, target) <= getAttackRange(unit) ** 2 ? target : null;
}

/** The squared distance that counts for a weapon's reach: a building is hit at its wall, not in its middle. */
export function reachSqTo(unit: Unit, target: Entity): number {
  return target.isBuilding ? reachDSq(unit, target) : distSq(unit, target);
}

/** Finds the nearest target in reach. Firing at it doesn't change the unit's orders. */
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

/** A deployed rocket launcher fires at any target in reach, unless it was ordered to fire at a place on the ground. */
function isFreeSalvo(unit: Unit, def: Readonly<UnitDef>): boolean {
  return def.rocketSalvo === true && unit.deployed && unit.order.attackGroundX === null;
}
