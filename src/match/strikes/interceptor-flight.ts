import { doDamage } from '../combat/damage';
import { blastPower, makeDeathContext } from '../destruction/cause';
import { spawnNear, spawnSome } from '../effects/bursts';
import { spawnEffect } from '../effects/pool';
import { type Entity, getById } from '../world/entity';
import { nearestOnWay, turnBetween } from '../world/geometry';
import { missileFxEvent } from '../world/guest-notes';
import { hooks } from '../world/hooks';
import { takeOut } from '../world/lists';
import { peaceShields } from '../world/peace';
import { cosmeticRandom, random } from '../world/random';
import type { InterceptorFlight, Missile } from '../world/records/strikes';
import { field } from '../world/state';
import { flyAhead, isFlying, moveAhead, steerAtAim } from './guidance';
import { releaseInterceptClaim } from './interceptor-networks';
import { SPLITTER, splitterSplit } from './splitter';
import { layPuffs, type Puffs, tickTrail } from './trails';

/**
 * The squared distances at which an interceptor hits a missile and an aircraft, px², and the blast radius that decides
 * how wrecks are thrown, px.
 */
const MISSILE_HIT_R2 = 18 * 18;
const INTERCEPT_AIR_HIT_R2 = 16 * 16;
const INTERCEPT_AIR_BLAST_R = 30;

/** An interceptor with nothing left to chase burns out at this age, in seconds, or at once if it is older. */
const LOST_AFTER = 3;

/**
 * One step of an interceptor; true once it is spent. If it shoots down a missile, both are removed from
 * `field.missiles` here already, before a Splitter's warheads are added.
 */
export function flyInterceptor(m: Missile, dt: number, onScreen: boolean): boolean {
  const threat = m.targetMissileRef && field.missiles.includes(m.targetMissileRef) ? m.targetMissileRef : null;
  const plane = isFlying(m.targetEntityRef) ? m.targetEntityRef : null;
  const target = threat ?? plane;
  const { x, y } = m;
  if (target) {
    m.tx = target.x;
    m.ty = target.y;
  }
  if (m.vlsIntercept) flyVlsInterceptor(m, dt, target !== null, onScreen);
  else flyFromShield(m, dt, target !== null, onScreen);

  if (plane && interceptSweptR2(x - plane.x, y - plane.y, m.x - plane.x, m.y - plane.y) < INTERCEPT_AIR_HIT_R2) {
    releaseInterceptClaim(m);
    resolveInterceptorAirHit(m, plane);
    return true;
  }
  if (threat && hasMet(m, x, y, threat, dt)) {
    shootDown(m, threat);
    return true;
  }
  if (!(target === null && m.age >= LOST_AFTER) && !(m.flight && m.age >= m.flight.maxLife)) return false;
  releaseInterceptClaim(m);
  spawnEffect('smoke', m.x, m.y);
  missileFxEvent('isd', m.x, m.y);
  return true;
}

// ---------------------------------------------------------------- the flight

const SHIELD_PUFFS: Puffs = { across: 2, down: 2, life: 0.5, moreLife: 0.3, drift: 3, fall: -2, moreFall: -4 };

/** A Missile Shield's interceptor turns to its target from the start. */
function flyFromShield(m: Missile, dt: number, isChasing: boolean, onScreen: boolean): void {
  if (isChasing) steerAtAim(m, 10, dt);
  flyAhead(m, 300, 500, m.maxSpeed || 700, dt);
  if (tickTrail(m, 0.04, dt, onScreen)) layPuffs(1, m.x, m.y, SHIELD_PUFFS);
}

/** How a battery's interceptor flies without any research. */
export const INTERCEPTOR_FLIGHT: Readonly<InterceptorFlight> = {
  launchAngle: -Math.PI / 2,
  riseDur: 0.6,
  riseSpeed0: 20,
  riseSpeed1: 70,
  turnDur: 0.35,
  turnSpeed: 130,
  boostAccel: 1500,
  boostMax: 950,
  homeRate: 9,
  maxLife: 8,
};

const RISE_PUFFS: Puffs = { across: 3, down: 3, life: 1.1, moreLife: 0.6, drift: 8, fall: 4, moreFall: 8 };
const BURN_PUFFS: Puffs = { across: 1.5, down: 1.5, life: 0.45, moreLife: 0.3, drift: 3, fall: -2, moreFall: -4 };

/** A battery's interceptor climbs out of its cell, tips over towards its target, then speeds up and chases it. */
function flyVlsInterceptor(m: Missile, dt: number, isChasing: boolean, onScreen: boolean): void {
  const flight = m.flight ?? INTERCEPTOR_FLIGHT;
  const isRising = m.phase === 'rising';
  if (isRising) climb(m, flight);
  else if (m.phase === 'turning') tipOver(m, flight);
  else {
    m.speed = Math.min(flight.boostMax, (m.speed ?? 0) + flight.boostAccel * dt);
    if (isChasing) steerAtAim(m, flight.homeRate, dt);
  }
  moveAhead(m, m.speed ?? 0, dt);
  if (!tickTrail(m, isRising ? 0.03 : 0.045, dt, onScreen)) return;
  layPuffs(1, m.x - 6 * Math.cos(m.angle), m.y - 6 * Math.sin(m.angle), isRising ? RISE_PUFFS : BURN_PUFFS);
}

function climb(m: Missile, { launchAngle, riseDur, riseSpeed0, riseSpeed1 }: Readonly<InterceptorFlight>): void {
  m.speed = riseSpeed0 + (riseSpeed1 - riseSpeed0) * Math.min(1, m.age / riseDur);
  m.angle = m.launchAngle ?? launchAngle;
  if (m.age < riseDur) return;
  m.phase = 'turning';
  m.turnStart = m.age;
  m.turnFrom = m.angle;
}

function tipOver(m: Missile, { riseSpeed1, turnDur, turnSpeed }: Readonly<InterceptorFlight>): void {
  const t = Math.min(1, (m.age - (m.turnStart ?? 0)) / turnDur);
  const eased = t * t * (3 - 2 * t);
  const from = m.turnFrom ?? m.angle;
  m.angle = from + turnBetween(from, Math.atan2(m.ty - m.y, m.tx - m.x)) * eased;
  m.speed = riseSpeed1 + (turnSpeed - riseSpeed1) * eased;
  if (t === 1) m.phase = 'boost';
}

// ---------------------------------------------------------------- the hit

/**
 * True when interceptor and missile came close anywhere within the step: at full speed they may pass each other between
 * two frames.
 */
function hasMet(m: Missile, fromX: number, fromY: number, threat: Missile, dt: number): boolean {
  const wasX = threat.x - threat.vx * dt;
  const wasY = threat.y - threat.vy * dt;
  return interceptSweptR2(fromX - wasX, fromY - wasY, m.x - threat.x, m.y - threat.y) < MISSILE_HIT_R2;
}

/** The squared distance at which the way from one point to another passes the origin. */
function interceptSweptR2(ax: number, ay: number, bx: number, by: number): number {
  const wayX = bx - ax;
  const wayY = by - ay;
  const along = nearestOnWay(wayX, wayY, -ax, -ay);
  return (ax + along * wayX) ** 2 + (ay + along * wayY) ** 2;
}

/** A Splitter that is hit before it opens may still release its warheads. */
function shootDown(m: Missile, threat: Missile): void {
  const x = (m.x + threat.x) / 2;
  const y = (m.y + threat.y) / 2;
  missileFxEvent('intercept', x, y);
  interceptKillFx(x, y);
  const opens = threat.siloSplitter && random() < SPLITTER.hitSplitChance;
  takeOut(field.missiles, m);
  takeOut(field.missiles, threat);
  if (opens) splitterSplit(threat);
}

/** A battery's interceptor strikes an aircraft; true when it destroyed a Shadow Drone outright. */
function resolveInterceptorAirHit(m: Missile, plane: Entity): boolean {
  const isKill = !plane.isBuilding && !!plane.def.shadowDrone && random() < (m.shadowKill ?? 0);
  // Enough to destroy the drone, whatever its armour.
  const damage = Math.max(m.airDamage ?? 0, isKill ? Math.ceil(plane.hp / 0.7) + 1 : 0);
  if (damage > 0 && !peaceShields(m.side, plane)) {
    const power = blastPower(INTERCEPT_AIR_BLAST_R);
    const cause = makeDeathContext('explosion', { x: m.x, y: m.y, power, attackerSide: m.side });
    doDamage(plane, damage, getById(m.sourceId), cause);
  }
  missileFxEvent('interceptAir', m.x, m.y);
  interceptAirHitFx(m.x, m.y);
  return isKill;
}

// ---------------------------------------------------------------- what is seen of it

/** The flash of a hit on an aircraft. */
export function interceptAirHitFx(x: number, y: number): void {
  spawnEffect('explosion', x, y);
  spawnSome(3, 'spark', x, y, 10);
  hooks.playExplosion?.(x, y, false);
}

const KILL_PUFFS: Puffs = { across: 11, down: 11, life: 1.6, moreLife: 1.2, drift: 6, fall: -10, moreFall: -8 };

/** The airburst of a missile that was shot down, and what falls from it. */
export function interceptKillFx(x: number, y: number): void {
  spawnEffect('explosion', x, y);
  spawnSome(2, 'explosion', x, y, 8);
  spawnSome(4, 'spark', x, y, 20);
  for (let i = 0; i < 7; i++) dropDebris(x, y);
  layPuffs(4, x, y, KILL_PUFFS);
  hooks.playExplosion?.(x, y, false);
}

function dropDebris(x: number, y: number): void {
  const piece = spawnNear('debris', x, y, 11);
  if (!piece) return;
  const heading = 2 * Math.PI * cosmeticRandom();
  const speed = 14 + 34 * cosmeticRandom();
  piece.vx = Math.cos(heading) * speed;
  piece.vy = Math.sin(heading) * speed;
  piece.sz = 44 + 26 * cosmeticRandom();
  piece.vz = -8 + 24 * cosmeticRandom();
  piece.size = 1.6 + 2.4 * cosmeticRandom();
  piece.maxLife = 1.9 + 0.8 * cosmeticRandom();
}
