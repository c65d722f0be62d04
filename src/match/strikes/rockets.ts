import { spread } from '../effects/chance';
import { getById } from '../world/entity';
import { cosmeticRandom } from '../world/random';
import type { Missile } from '../world/records/strikes';
import { arrive } from './arrival';
import { flareDecoy } from './decoys';
import { flyAhead, isFlying, steerAtAim } from './guidance';
import { missileImpact } from './impacts';
import { layPuffs, laySmoke, type Puffs, tickTrail } from './trails';

/** The missiles of this file explode this near to their aim, in px. */
const ARRIVAL = 14;

export const ROCKET_PUFFS: Puffs = { across: 3, down: 3, life: 0.7, moreLife: 0.4, drift: 4, fall: -3, moreFall: -5 };

// ---------------------------------------------------------------- a Destroyer's barrage

const BARRAGE_PUFFS: Puffs = { across: 2, down: 2, life: 0.5, moreLife: 0.3, drift: 2.5, fall: -2, moreFall: -3 };

export function flyBarrage(m: Missile, dt: number, onScreen: boolean): boolean {
  steerAtAim(m, 4, dt);
  flyAhead(m, 100, 350, m.maxSpeed || 350, dt);
  if (tickTrail(m, 0.05, dt, onScreen)) layPuffs(1, m.x, m.y, BARRAGE_PUFFS);
  return arrive(m, ARRIVAL, dt);
}

// ---------------------------------------------------------------- soldiers' and gunships' rockets

/** A rocket fired at an aircraft follows it. When the aircraft is gone, the rocket flies on to its last position. */
export function flyRocket(m: Missile, dt: number, onScreen: boolean): boolean {
  if (m.homeAirId) {
    const plane = getById(m.homeAirId);
    if (isFlying(plane)) {
      m.tx = plane.x;
      m.ty = plane.y;
      steerAtAim(m, 4, dt);
    } else {
      m.homeAirId = 0;
    }
  }
  flyAhead(m, 80, 400, m.maxSpeed || 320, dt);
  if (tickTrail(m, 0.04, dt, onScreen)) layPuffs(1, m.x, m.y, ROCKET_PUFFS);
  return arrive(m, ARRIVAL, dt);
}

// ---------------------------------------------------------------- the Spider's missiles

/** A missile that only circles its target explodes after this many seconds. */
const SPIDER_LIFE = 4;

export function flySpider(m: Missile, dt: number, onScreen: boolean): boolean {
  const target = m.targetId ? getById(m.targetId) : null;
  if (target && !target.dead && target.state !== 'docked') {
    if (!target.isBuilding && flareDecoy(m, target)) return false;
    m.tx = target.x;
    m.ty = target.y;
    steerAtAim(m, 5, dt);
  }
  flyAhead(m, 250, 400, m.maxSpeed || 600, dt);
  if (tickTrail(m, 0.04, dt, onScreen)) layPuffs(1, m.x, m.y, ROCKET_PUFFS);
  if (m.age < SPIDER_LIFE) return arrive(m, ARRIVAL, dt);
  missileImpact(m);
  return true;
}

// ---------------------------------------------------------------- HIMARS

const HIMARS_PUFFS: Puffs = { across: 2.5, down: 2.5, life: 1.1, moreLife: 0.8, drift: 4, fall: -4, moreFall: 8 };

/** A HIMARS rocket's first and highest speed (px/s), its acceleration (px/s²), and the seconds between two puffs. */
export const HIMARS_ROCKET_SPEED_MIN = 70;
export const HIMARS_ROCKET_SPEED_MAX = 420;
const HIMARS_ROCKET_ACCEL = 520;
const HIMARS_TRAIL_INTERVAL = 0.03;

/** The rocket flies straight: the scatter is already in its aim. */
export function flyHimars(m: Missile, dt: number, onScreen: boolean): boolean {
  flyAhead(m, HIMARS_ROCKET_SPEED_MIN, HIMARS_ROCKET_ACCEL, m.maxSpeed || HIMARS_ROCKET_SPEED_MAX, dt);
  if (tickTrail(m, HIMARS_TRAIL_INTERVAL, dt, onScreen)) {
    const backX = -Math.cos(m.angle);
    const backY = -Math.sin(m.angle);
    layPuffs(2, m.x + 3 * backX, m.y + 3 * backY, HIMARS_PUFFS, 9 * backX, 9 * backY);
  }
  return arrive(m, ARRIVAL, dt);
}

// ---------------------------------------------------------------- all others

/** SCUDs and submarines' missiles keep the velocity of their launch. */
export function flyStraight(m: Missile, dt: number, onScreen: boolean): boolean {
  m.x += m.vx * dt;
  m.y += m.vy * dt;
  if (tickTrail(m, 0.055, dt, onScreen)) {
    const puff = laySmoke(m.x, m.y, 0.9 + 0.4 * cosmeticRandom());
    puff.dx = spread(3);
    puff.dy = -7 + spread(3);
    puff.seed = 0;
  }
  return arrive(m, ARRIVAL, dt);
}
