import { spread } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { stealthBlocks } from '../vision/stealth';
import { BDEF } from '../world/buildings';
import { type Entity, getById, isSubmarine, type Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { combatQuery } from '../world/grids';
import { missileFxEvent } from '../world/guest-notes';
import { TILE } from '../world/match-setup';
import { cosmeticRandom, random } from '../world/random';
import type { Missile } from '../world/records/strikes';
import { areAllies } from '../world/teams';
import { subTorpedoWaterAt } from '../world/tiles';
import { arrive } from './arrival';
import { flareDecoy } from './decoys';
import { flyAhead, isFlying, moveAhead, speedUp, steerAtAim } from './guidance';
import { missileImpact } from './impacts';
import { samFizzleFx } from './seeker';
import { torpedoSinkFx } from './torpedo';
import { layPuffs, laySmoke, type Puffs, tickTrail } from './trails';

/** An anti-air missile or a hunting torpedo explodes this near to its target, in px. */
const ARRIVAL = 14;

// ---------------------------------------------------------------- missiles at aircraft

/** Seconds that a missile without a `maxLife` flies. */
const LIFE = 3;

const HOMING_PUFFS: Puffs = { across: 3, down: 3, life: 0.7, moreLife: 0.4, drift: 4, fall: -3, moreFall: -5 };

/** The missile chases an aircraft. When its target is gone, it looks for another one. */
export function flyAntiAir(m: Missile, dt: number, onScreen: boolean): boolean {
  if (m.samMissile && m.coldLaunch) {
    if (m.age < IGNITION_AGE) {
      driftOut(m, dt, onScreen);
      return false;
    }
    ignite(m);
  }
  const speed = speedUp(m, 120, 300, m.maxSpeed || 380, dt);
  if (m.samMissile && !m.wandering) keepWithinReach(m);
  if (m.wandering) return wander(m, dt, onScreen);

  const plane = flyingTarget(m) ?? nextTarget(m);
  if (plane) {
    if (flareDecoy(m, plane)) return false;
    aimAtPlane(m, plane);
    steerAtAim(m, 6, dt);
  }
  moveAhead(m, speed, dt);
  if (tickTrail(m, 0.04, dt, onScreen)) layPuffs(1, m.x, m.y, HOMING_PUFFS);
  if (m.age < (m.maxLife || LIFE)) return arrive(m, ARRIVAL, dt);
  if (m.samMissile) fizzle(m);
  else missileImpact(m);
  return true;
}

/** Ends the missile without an explosion, since it may be above its own side's units. */
function fizzle(m: Missile): void {
  samFizzleFx(m.x, m.y);
  missileFxEvent('puff', m.x, m.y);
}

function aimAtPlane(m: Missile, plane: Unit): void {
  m.targetId = plane.id;
  m.tx = plane.x;
  m.ty = plane.y;
}

function flyingTarget(m: Missile): Unit | null {
  const target = m.targetId ? getById(m.targetId) : null;
  return isFlying(target) ? target : null;
}

// A tower's missile is thrown out of its tube and ignites in the air.

const IGNITION_AGE = 0.2;
const IGNITION_SPEED = 80;
const COLD_PUFFS: Puffs = { across: 5, down: 5, life: 0.9, moreLife: 0.5, drift: 9, fall: -4, moreFall: -8 };

function driftOut(m: Missile, dt: number, onScreen: boolean): void {
  m.speed = Math.max(30, (m.speed ?? 0) - 20 * dt);
  moveAhead(m, m.speed, dt);
  if (tickTrail(m, 0.025, dt, onScreen)) layPuffs(1, m.x, m.y, COLD_PUFFS);
}

function ignite(m: Missile): void {
  m.ignited = true;
  m.coldLaunch = false;
  m.speed = IGNITION_SPEED;
  spawnEffect('muzzle', m.x, m.y);
  for (let i = 0; i < 4; i++) {
    const puff = laySmoke(m.x + spread(3), m.y + spread(3), 0.5 + 0.3 * cosmeticRandom());
    const push = 20 + 15 * cosmeticRandom();
    puff.dx = -Math.cos(m.angle) * push + spread(5);
    puff.dy = -Math.sin(m.angle) * push + spread(5);
  }
}

// ---------------------------------------------------------------- another target

/**
 * Both are multiples of the launcher's range: how far from the launcher a target is still followed, and how far from
 * itself the missile looks for another one.
 */
const FOLLOW_SHARE = 1.15;
const SEARCH_SHARE = 0.8;

function keepWithinReach(m: Missile): void {
  const target = flyingTarget(m);
  const follow = (m.maxRange ?? 0) * FOLLOW_SHARE;
  if (target && isWithin(target, m.originX ?? m.x, m.originY ?? m.y, follow)) return;
  const next = nearestPlane(m, (m.maxRange ?? 0) * SEARCH_SHARE, Number.POSITIVE_INFINITY, follow);
  if (next) {
    aimAtPlane(m, next);
    return;
  }
  m.wandering = true;
  m.wanderAge = 0;
  m.targetId = null;
  m.angle += random() * 2 - 1;
}

/** A missile without `samMissile` looks for a new target up to this many px away, once in this many seconds. */
const SEARCH_PX = 250;
const SEARCH_EVERY = 0.15;

function nextTarget(m: Missile): Unit | null {
  m.targetId = null;
  if (m.age < (m.retargetAt ?? 0)) return null;
  m.retargetAt = m.age + SEARCH_EVERY;
  return nearestPlane(m, SEARCH_PX, SEARCH_PX * SEARCH_PX, Number.POSITIVE_INFINITY);
}

/**
 * The nearest enemy aircraft within `follow` px of the launcher. Its squared distance from the missile must be below
 * `limitSq`.
 */
function nearestPlane(m: Missile, searchPx: number, limitSq: number, follow: number): Unit | null {
  let nearest: Unit | null = null;
  let nearestSq = limitSq;
  const around = combatQuery(m.x, m.y, searchPx);
  for (let i = 0; i < around.length; i++) {
    const plane = around[i];
    if (!isFlying(plane) || plane.moveType !== 'air' || areAllies(m.side, plane.side)) continue;
    const dSq = distSq(plane, m);
    if (dSq >= nearestSq || stealthBlocks(plane, dSq)) continue;
    if (!isWithin(plane, m.originX ?? m.x, m.originY ?? m.y, follow)) continue;
    nearest = plane;
    nearestSq = dSq;
  }
  return nearest;
}

function isWithin(e: Entity, x: number, y: number, px: number): boolean {
  return (e.x - x) ** 2 + (e.y - y) ** 2 <= px * px;
}

// ---------------------------------------------------------------- nobody left to chase

/** A missile that finds no more targets burns out after this many seconds. */
const WANDER_TIME = 3;
const WANDER_PUFFS: Puffs = { across: 5, down: 5, life: 0.4, moreLife: 0.3, drift: 7.5, fall: -3, moreFall: -5 };

function wander(m: Missile, dt: number, onScreen: boolean): boolean {
  const age = (m.wanderAge ?? 0) + dt;
  m.wanderAge = age;
  // `flyAntiAir` has already made the missile faster in this step. Wandering takes a part of that speed away again.
  m.speed = Math.max(40, (m.speed ?? 0) - 80 * dt);
  m.angle += (random() * 2 - 1) * (1 + 2 * age) * dt;
  if (random() < 0.03) m.angle += (random() * 2 - 1) * 0.75;
  moveAhead(m, m.speed, dt);
  if (tickTrail(m, age > 2 ? 0.03 : 0.05, dt, onScreen)) layPuffs(1, m.x, m.y, WANDER_PUFFS);
  if (age < WANDER_TIME) return false;
  fizzle(m);
  return true;
}

// ---------------------------------------------------------------- torpedoes

const TORPEDO_SEARCH_PX = 10 * TILE;
const TORPEDO_SEARCH_EVERY = 0.5;

/** Makes a submarine a better target than any ship, however near the ship is. */
const SUBMARINE_BONUS = 500;

const WAKE_PUFFS: Puffs = { across: 1.5, down: 1.5, life: 0.4, moreLife: 0.2, drift: 1.5, fall: -1.5, moreFall: 3 };

/** A torpedo hunts until it hits, its time is up, or it leaves the water. */
export function flyHuntingTorpedo(m: Missile, dt: number, onScreen: boolean): boolean {
  m.torpedoLife = (m.torpedoLife ?? 0) - dt;
  if (m.torpedoLife <= 0 || !subTorpedoWaterAt(m.x, m.y)) {
    torpedoSinkFx(m.x, m.y);
    missileFxEvent('bubl', m.x, m.y);
    return true;
  }
  if (!m.torpTargetId || m.age % TORPEDO_SEARCH_EVERY < dt) m.torpTargetId = bestPrey(m)?.id ?? m.torpTargetId;
  const found = m.torpTargetId ? getById(m.torpTargetId) : null;
  const prey = found && !found.dead ? found : null;
  if (prey) {
    m.tx = prey.x;
    m.ty = prey.y;
    steerAtAim(m, 3, dt);
  }
  flyAhead(m, 0, 80, m.maxSpeed || 120, dt);
  // A wake out of view is left out altogether.
  if (tickTrail(m, 0.08, dt, true) && onScreen) {
    layPuffs(1, m.x - 6 * Math.cos(m.angle), m.y - 6 * Math.sin(m.angle), WAKE_PUFFS);
  }
  if (!prey || distSq(prey, m) >= ARRIVAL * ARRIVAL) return false;
  m.x = prey.x;
  m.y = prey.y;
  missileImpact(m);
  return true;
}

/** The best target for a torpedo from where it is: submarines first, then the nearest. */
export function bestPrey(m: Pick<Missile, 'x' | 'y' | 'side'>): Entity | null {
  let best: Entity | null = null;
  let bestScore = Number.NEGATIVE_INFINITY;
  const around = combatQuery(m.x, m.y, TORPEDO_SEARCH_PX);
  for (let i = 0; i < around.length; i++) {
    const prey = around[i];
    if (prey.dead || !isAfloat(prey) || areAllies(m.side, prey.side) || !subTorpedoWaterAt(prey.x, prey.y)) continue;
    const score = (isSubmarine(prey) ? SUBMARINE_BONUS : 0) - distSq(prey, m) / 1000;
    if (score <= bestScore) continue;
    best = prey;
    bestScore = score;
  }
  return best;
}

function isAfloat(prey: Entity): boolean {
  if (prey.isBuilding) return !!BDEF[prey.type].onSeaOil;
  return prey.moveType === 'sea' || prey.moveType === 'amphibious';
}

// ---------------------------------------------------------------- how far they get

// An anti-air missile leaves slowly and gains speed up to its limit, in px and seconds.
const SAM_START_SPEED = 40;
const SAM_ACCEL = 300;
const SAM_TOP_SPEED = 380;
const SAM_RUN_UP_S = (SAM_TOP_SPEED - SAM_START_SPEED) / SAM_ACCEL;
const SAM_RUN_UP_PX = (SAM_RUN_UP_S * (SAM_START_SPEED + SAM_TOP_SPEED)) / 2;

/**
 * Seconds of flight that an anti-air missile gets for a range in px: 30 % more than the straight way takes, but at
 * least 3.
 */
export function samMissileLife(range: number): number {
  const seconds =
    range <= SAM_RUN_UP_PX
      ? (Math.sqrt(SAM_START_SPEED ** 2 + 2 * SAM_ACCEL * range) - SAM_START_SPEED) / SAM_ACCEL
      : SAM_RUN_UP_S + (range - SAM_RUN_UP_PX) / SAM_TOP_SPEED;
  return Math.max(3, seconds * 1.3);
}
