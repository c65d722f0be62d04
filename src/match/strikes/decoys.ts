import { spread } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import type { Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { missileFxEvent } from '../world/guest-notes';
import { cosmeticRandom, random } from '../world/random';
import type { Effect } from '../world/records/effects';
import type { Missile } from '../world/records/strikes';
import { clock, sides } from '../world/state';
import { flyAhead, steerAtAim } from './guidance';
import { missileSeeker, samFizzleFx } from './seeker';
import { layEffect, layPuffs, type Puffs, tickTrail } from './trails';

/**
 * Seconds between two flares; how near a missile has to be for a plane to drop one, in px; how many seconds a fooled
 * missile flies on at most.
 */
const FLARE_GAP = 0.5;
const FLARE_TRIGGER_R = 160;
const FLARE_LURE_MAX = 1.2;
export const FLARE_DECOY_CHANCE = 0.5;
const CHAFF_GAP = 0.5;
const CHAFF_DECOY_CHANCE = 0.5;

/** True when the aircraft's flares or chaff fool the missile this frame. */
export function flareDecoy(m: Missile, plane: Unit): boolean {
  const { flares, chaff } = plane.def;
  if (plane.dead || plane.state === 'docked' || !flares) return false;
  // Against radar, aircraft with chaff never use flares, even when no chaff is left.
  if (chaff && missileSeeker(m) === 'radar') return tryDecoy(m, plane, CHAFF, CHAFF_DECOY_CHANCE);
  return tryDecoy(m, plane, FLARES, m.flareChance || FLARE_DECOY_CHANCE);
}

/** One kind of decoy: the fields that keep its count, and how it works. */
interface Decoy {
  /** The name in the events for guests. */
  event: 'flare' | 'chaff';
  used: 'flaresUsed' | 'chaffUsed';
  lastAt: 'flareT' | 'chaffT';
  seenAt: 'flareSeenT' | 'chaffSeenT';
  /** Seconds from one decoy to the next. Until then the last one still works. */
  gap: number;
  /** How far behind the plane a fooled missile is aimed, in px. */
  lurePx: number;
  left: (plane: Unit) => number;
  show: (x: number, y: number, angle: number) => void;
}

const FLARES: Readonly<Decoy> = {
  event: 'flare',
  used: 'flaresUsed',
  lastAt: 'flareT',
  seenAt: 'flareSeenT',
  gap: FLARE_GAP,
  lurePx: 110,
  left: flaresLeft,
  show: flareReleaseFx,
};

const CHAFF: Readonly<Decoy> = {
  event: 'chaff',
  used: 'chaffUsed',
  lastAt: 'chaffT',
  seenAt: 'chaffSeenT',
  gap: CHAFF_GAP,
  lurePx: 90,
  left: chaffLeft,
  show: chaffReleaseFx,
};

/** A missile that comes near makes the plane drop a decoy. Each decoy has one chance to fool each missile. */
function tryDecoy(m: Missile, plane: Unit, decoy: Readonly<Decoy>, chance: number): boolean {
  if (distSq(m, plane) > FLARE_TRIGGER_R * FLARE_TRIGGER_R) return false;
  if (clock.gameTime - plane[decoy.lastAt] >= decoy.gap) {
    if (decoy.left(plane) === 0) return false;
    putOut(plane, decoy);
  }
  if (m[decoy.seenAt] === plane[decoy.lastAt]) return false;
  m[decoy.seenAt] = plane[decoy.lastAt];
  if (random() >= chance) return false;
  m.tx = plane.x - decoy.lurePx * Math.cos(plane.facingAngle);
  m.ty = plane.y - decoy.lurePx * Math.sin(plane.facingAngle);
  m.targetId = null;
  m.flareDecoyed = true;
  m.lureT = m.age;
  return true;
}

function putOut(plane: Unit, decoy: Readonly<Decoy>): void {
  const { x, y, facingAngle } = plane;
  plane[decoy.used]++;
  plane[decoy.lastAt] = clock.gameTime;
  decoy.show(x, y, facingAngle);
  missileFxEvent(decoy.event, x, y, { a: Math.round(facingAngle * 100) / 100 });
}

// ---------------------------------------------------------------- what is left

/** Flares left on an aircraft. */
export function flaresLeft(e: Unit): number {
  const { flares = 0, flaresBuiltIn } = e.def;
  const isArmed = flaresBuiltIn || (e.side !== 'neutral' && sides.techResearch[e.side].aircraftFlares > 0);
  return isArmed ? Math.max(0, flares - e.flaresUsed) : 0;
}

/** Chaff bundles left on an aircraft. */
export function chaffLeft(e: Unit): number {
  return Math.max(0, (e.def.chaff ?? 0) - e.chaffUsed);
}

// ---------------------------------------------------------------- a fooled missile

const LURED_PUFFS: Puffs = { across: 3, down: 3, life: 0.7, moreLife: 0.4, drift: 4, fall: -3, moreFall: -5 };

/** One frame of a fooled missile; true when it has burnt out. */
export function flareLureStep(m: Missile, dt: number, onScreen: boolean): boolean {
  const near = (m.speed || 300) * dt + 12;
  if ((m.tx - m.x) ** 2 + (m.ty - m.y) ** 2 <= near * near || m.age - (m.lureT ?? 0) >= FLARE_LURE_MAX) {
    samFizzleFx(m.x, m.y);
    missileFxEvent('puff', m.x, m.y);
    return true;
  }
  steerAtAim(m, 8, dt);
  flyAhead(m, 300, 300, m.maxSpeed || 380, dt);
  if (tickTrail(m, 0.04, dt, onScreen)) layPuffs(1, m.x, m.y, LURED_PUFFS);
  return false;
}

// ---------------------------------------------------------------- what is seen

/** Three burning pellets, one after the other, thrown back from the tail. */
export function flareReleaseFx(x: number, y: number, ang: number): void {
  const tailX = x - 10 * Math.cos(ang);
  const tailY = y - 10 * Math.sin(ang);
  for (let k = 0; k < 3; k++) {
    const heading = ang + Math.PI + (k - 1) * 0.55 + spread(0.125);
    const [speed, life] = [150 + 40 * cosmeticRandom(), 1.8 + 0.5 * cosmeticRandom()];
    throwOut('flare', tailX, tailY, heading, speed, life).age = -0.07 * k;
  }
  spawnEffect('spark', tailX, tailY);
}

/** A cloud of metal strips that stays behind. */
export function chaffReleaseFx(x: number, y: number, ang: number): void {
  const cloud = throwOut('chaff', x - 14 * Math.cos(ang), y - 14 * Math.sin(ang), ang + Math.PI, 60, 1.6);
  cloud.seed = 1000 * cosmeticRandom();
}

/** Throws out a decoy. The page works out the decoy's path from `vx` and `vy`. */
function throwOut(type: 'flare' | 'chaff', x: number, y: number, heading: number, speed: number, life: number): Effect {
  const effect = layEffect(type, x, y, life);
  effect.vx = Math.cos(heading) * speed;
  effect.vy = Math.sin(heading) * speed;
  return effect;
}
