import { spawnEffect } from '../effects/pool';
import { isInView } from '../world/camera';
import { takeOut } from '../world/lists';
import type { Missile } from '../world/records/strikes';
import { field } from '../world/state';
import { flyAntiAir, flyHuntingTorpedo } from './anti-air-flight';
import { flareLureStep } from './decoys';
import { missileImpact } from './impacts';
import { cullInterceptSpec, isInterceptableMissile, updateInterceptorBatteries } from './interceptor-batteries';
import { flyInterceptor } from './interceptor-flight';
import { releaseInterceptClaim } from './interceptor-networks';
import { updateMissileShields } from './missile-shields';
import { flyRisingLaunch } from './rising-launch';
import { flyBarrage, flyHimars, flyRocket, flySpider, flyStraight } from './rockets';
import { flySilo } from './silo-flight';
import { updateSubTorpedo } from './torpedo';

/** Flies everything in `field.missiles` for `dt` seconds. */
export function updateMissiles(dt: number): void {
  if (field.missiles.length > MISSILE_CAP) thinOut();
  updateMissileShields(dt);
  updateInterceptorBatteries(dt);
  flyAll(dt);
}

/** One step of a missile; true once it has exploded or burnt out and has to be removed. */
type Flight = (m: Missile, dt: number, onScreen: boolean) => boolean;

/**
 * How missiles with these marks fly. If a missile has several marks, the first in this list counts. If it has none, it
 * flies straight.
 */
const FLIGHTS: readonly (readonly [mark: keyof Missile, fly: Flight])[] = [
  ['flareDecoyed', flareLureStep],
  ['siloMissile', flySilo],
  ['interceptor', flyInterceptor],
  ['navalMissile', flyRisingLaunch],
  ['risingLaunch', flyRisingLaunch],
  ['subTorpedo', updateSubTorpedo],
  ['torpedoMissile', flyHuntingTorpedo],
  ['destroyerMissile', flyBarrage],
  ['infantryRocket', flyRocket],
  ['fighterMissile', flyAntiAir],
  ['spiderBlack', flySpider],
  ['himarsRocket', flyHimars],
];

/** Missiles launched during the pass are added to the end of the list, and fly in the same pass. */
function flyAll(dt: number): void {
  for (let i = 0; i < field.missiles.length; ) {
    const m = field.missiles[i];
    m.age += dt;
    if (flightOf(m)(m, dt, isInView(m.x, m.y, VIEW_MARGIN))) takeOut(field.missiles, m, i);
    else i++;
  }
}

function flightOf(m: Missile): Flight {
  for (let i = 0; i < FLIGHTS.length; i++) if (m[FLIGHTS[i][0]]) return FLIGHTS[i][1];
  return flyStraight;
}

/** Missiles up to this many px outside the view still count as seen. */
const VIEW_MARGIN = 200;

// ---------------------------------------------------------------- too many of them

/** Above this many missiles, the oldest are removed until this many are left. */
const MISSILE_CAP = 300;
const KEPT_MISSILES = 250;

function thinOut(): void {
  for (let surplus = field.missiles.length - KEPT_MISSILES; surplus > 0; surplus--) {
    const m = oldestExpendable();
    if (!m) return;
    takeOut(field.missiles, m);
    endEarly(m);
  }
}

/**
 * The oldest missile that may be removed. Expensive missiles stay, and so do threats that an interceptor is chasing.
 * Other threats are removed last.
 */
function oldestExpendable(): Missile | null {
  const threats = cullInterceptSpec();
  let oldest: Missile | null = null;
  let oldestThreat: Missile | null = null;
  for (const m of field.missiles) {
    if (m.siloMissile || m.tacticalMissile || m.scudMissile) continue;
    if (!isInterceptableMissile(m, threats)) {
      if (!oldest || m.age > oldest.age) oldest = m;
    } else if (!m.interceptClaims?.length && (!oldestThreat || m.age > oldestThreat.age)) {
      oldestThreat = m;
    }
  }
  return oldest ?? oldestThreat;
}

/** Ends a missile early: it explodes at its aim, or just burns out if it chases something. */
function endEarly(m: Missile): void {
  if (isChaser(m)) {
    releaseInterceptClaim(m);
    spawnEffect('smoke', m.x, m.y);
    return;
  }
  m.x = m.tx;
  m.y = m.ty;
  missileImpact(m);
}

function isChaser(m: Missile): boolean {
  return !!(
    m.interceptor ||
    m.samMissile ||
    m.wandering ||
    m.flareDecoyed ||
    !(m.damage > 0) ||
    m.fighterMissile ||
    (m.infantryRocket && m.homeAirId) ||
    m.torpedoMissile ||
    (m.spiderBlack && m.targetId)
  );
}
