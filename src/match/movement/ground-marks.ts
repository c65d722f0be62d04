import { fxSpawnInView } from '../effects/in-view';
import {
  airTrailFreeList,
  makeTrack,
  makeTrail,
  makeWake,
  trackFreeList,
  trimTracks,
  trimWakes,
  WAKE_GEO,
  wakeFreeList,
} from '../effects/marks';
import { allocEffect, spawnEffect } from '../effects/pool';
import { fxLaidInView, isEntityVisible } from '../vision/queries';
import { stealthVisible } from '../vision/stealth';
import { isShadowDrone, type Unit } from '../world/entity';
import { NOWHERE } from '../world/entity-fields';
import { hooks } from '../world/hooks';
import { T_BRIDGE } from '../world/match-setup';
import { cosmeticRandom } from '../world/random';
import type { Point } from '../world/records/geometry';
import { GroundMarks } from '../world/records/ground-marks';
import { field } from '../world/state';
import { isEnemySide } from '../world/teams';
import { getTile, isWaterAt, tileOf } from '../world/tiles';
import { AMPHIBIOUS_TYPES } from '../world/type-sets';
import type { UnitDef, UnitTable, UnitType } from '../world/units';

/*
 * Footprints, tracks, dust, exhaust, trails and wakes. A unit's `vx` and `vy` are px per frame, so a speed in px per
 * second is multiplied by `dt` before the two are compared.
 */

/** Least speeds in px a second: to leave any marks, for a Spider to raise dust, and for a vehicle to do so. */
const ROLLING = 6;
const SPIDER_DUST = 12;
const VEHICLE_DUST = 108;
/** Chance of a vehicle's dust cloud per 60 Hz frame, and seconds between the dust clouds of a Spider. */
const DUST_CHANCE = 0.06;
const SPIDER_DUST_EVERY = 0.25;
/** Pixels from one track mark to the next. */
export const TRACK_SPACING = 8;

/** What a unit leaves behind in this frame. */
export function leaveMarks(unit: Unit, def: UnitDef, dt: number): void {
  // People leave neither prints nor smoke.
  if (def.body === 'person' || (unit.vx === 0 && unit.vy === 0)) return;
  if (unit.type === 'BASTION') {
    if (isFasterThan(unit, ROLLING, dt)) hooks.bastionFootfall?.(unit);
  } else if (unit.type === 'SPIDER_ARTILLERY') {
    if (isFasterThan(unit, SPIDER_DUST, dt)) raiseSpiderDust(unit, dt);
  } else if (def.moveType === 'land' && (def.body === 'tracks' || def.body === 'wheels')) {
    if (isFasterThan(unit, ROLLING, dt)) layTracks(unit, dt);
  }
  vehicleExhaustFx(unit, dt);
  if (def.moveType === 'sea' || (def.moveType === 'amphibious' && isWaterAt(unit.x, unit.y))) layWake(unit, dt);
}

/** A unit's exhaust puffs and trail points of this frame. */
export function vehicleExhaustFx(e: Unit, dt: number): void {
  if (EXHAUST_CFG[e.type]) puffExhaust(e, dt);
  else if (TRAILS[e.type]) layTrail(e, TRAILS[e.type]!, dt);
}

/** The world position of a point on the hull (x across, y to the rear). */
export function hullPoint(unit: Unit, x: number, y: number): Point {
  const cos = Math.cos(unit.facingAngle);
  const sin = Math.sin(unit.facingAngle);
  return { x: unit.x - x * sin - y * cos, y: unit.y + x * cos - y * sin };
}

function isFasterThan(unit: Unit, pxPerSecond: number, dt: number): boolean {
  return unit.vx * unit.vx + unit.vy * unit.vy > (pxPerSecond * dt) ** 2;
}

/** A number up to half of `width` to either side of 0. */
function spreadOver(width: number): number {
  return (cosmeticRandom() - 0.5) * width;
}

function isApart(unit: Unit, x: number, y: number, distance: number): boolean {
  return (unit.x - x) ** 2 + (unit.y - y) ** 2 >= distance * distance;
}

// ---------------------------------------------------------------- on the ground

function raiseSpiderDust(unit: Unit, dt: number): void {
  const marks = (unit.marks ??= new GroundMarks());
  marks.spiderDustT += dt;
  if (marks.spiderDustT <= SPIDER_DUST_EVERY) return;
  marks.spiderDustT = 0;
  const angle = unit.facingAngle + Math.PI / 2 + spreadOver(1.5);
  const distance = 25 + 10 * cosmeticRandom();
  spawnEffect('dustcloud', unit.x + Math.cos(angle) * distance, unit.y + Math.sin(angle) * distance);
}

function layTracks(unit: Unit, dt: number): void {
  if (unit.lastTrackX === NOWHERE) {
    unit.lastTrackX = unit.x;
    unit.lastTrackY = unit.y;
  } else if (isApart(unit, unit.lastTrackX, unit.lastTrackY, TRACK_SPACING)) {
    unit.lastTrackX = unit.x;
    unit.lastTrackY = unit.y;
    layTrack(unit, unit.x, unit.y);
  }
  if (isFasterThan(unit, VEHICLE_DUST, dt) && cosmeticRandom() < 1 - (1 - DUST_CHANCE) ** (60 * dt)) {
    spawnEffect('dustcloud', unit.x + spreadOver(10), unit.y + spreadOver(10));
  }
}

/** Lays one print of the unit on the ground. */
export function layTrack(unit: Unit, x: number, y: number): void {
  // A bridge's deck would cover the print, except for any part beyond its edge, which would show on the water.
  if (getTile(tileOf(unit.x), tileOf(unit.y)) === T_BRIDGE) return;
  const mark = trackFreeList.pop() ?? makeTrack();
  mark.x = x;
  mark.y = y;
  mark.angle = unit.facingAngle;
  mark.age = 0;
  mark.utype = unit.type;
  mark.seen = fxLaidInView(x, y);
  field.tracks.push(mark);
  trimTracks();
}

// ---------------------------------------------------------------- exhaust

/** Mouths of the exhaust pipes on the hull (x across, y to the rear) and the seconds between two puffs. */
interface ExhaustConfig {
  pipes: readonly { x: number; y: number }[];
  rate: number;
  /** For hulls drawn from a sprite sheet: the vertical scale of the drawing, and the height of the pipes in px. */
  squash?: number;
  z?: number;
}

// biome-ignore format: one type a line
const EXHAUST_CFG: UnitTable<{ body: 'tracks' | 'wheels' | 'legs' }, Readonly<ExhaustConfig>> = {
  HEAVY_TANK: { pipes: [{ x: 0, y: 16 }], rate: 0.13 },
  TANK: { pipes: [{ x: 7, y: 12 }], rate: 0.15 },
  ARTILLERY: { pipes: [{ x: 6, y: -5 }], rate: 0.18 },
  TESLA_TANK: { pipes: [{ x: -7, y: 12 }, { x: 7, y: 12 }], rate: 0.15 },
  PRISM_TANK: { pipes: [{ x: -6, y: 12 }, { x: 6, y: 12 }], rate: 0.18 },
  APC: { pipes: [{ x: 6, y: 16 }], rate: 0.18, squash: 0.65, z: 8.4 },
  ANTIAIR: { pipes: [{ x: 6, y: 14 }], rate: 0.18 },
  SCOUT: { pipes: [{ x: 4, y: 8 }], rate: 0.23, squash: 0.65, z: 3.4 },
  SCUD: { pipes: [{ x: -9, y: -8 }], rate: 0.2 },
  HIMARS: { pipes: [{ x: 6, y: 16 }, { x: -6, y: 16 }], rate: 0.2 },
  SENTINEL: { pipes: [{ x: 6, y: -9 }, { x: -6, y: -9 }], rate: 0.22 },
  MOBILE_RADAR: { pipes: [{ x: 4, y: 14 }, { x: -4, y: 14 }], rate: 0.22 },
  SPIDER_ARTILLERY: { pipes: [{ x: -8, y: 16 }, { x: 8, y: 16 }], rate: 0.12 },
  MEGA_TANK: { pipes: [{ x: 12, y: 32 }], rate: 0.1 },
  ACV: { pipes: [{ x: -18, y: -9 }, { x: -18, y: 9 }], rate: 0.22 },
};

function puffExhaust(unit: Unit, dt: number): void {
  // Exhaust is the most common effect: unseen puffs would crowd out other effects.
  if (!fxSpawnInView(unit.x, unit.y) || !isFasterThan(unit, ROLLING, dt)) return;
  if (AMPHIBIOUS_TYPES.has(unit.type) && isWaterAt(unit.x, unit.y)) return;
  const { pipes, rate, squash = 1, z = 0 } = EXHAUST_CFG[unit.type]!;
  const marks = (unit.marks ??= new GroundMarks());
  marks.exhaustTimer += dt;
  if (marks.exhaustTimer < rate) return;
  marks.exhaustTimer = 0;
  const isSlanted = z > 0 && hooks.vehicleSheetReady?.(unit.type) === true;
  for (const pipe of pipes) {
    const mouth = hullPoint(unit, pipe.x, pipe.y);
    const y = isSlanted ? unit.y + (mouth.y - unit.y) * squash - z : mouth.y;
    const puff = spawnEffect('exhaust', mouth.x + spreadOver(3), y + spreadOver(3));
    if (!puff) continue;
    puff.dx = spreadOver(20);
    puff.dy = -18 - 16 * cosmeticRandom();
  }
}

/** The burst of vapour over an opening missile hatch. */
export function zeusHatchVentFx(x: number, y: number): void {
  for (let i = 0; i < 9; i++) {
    const angle = cosmeticRandom() * 2 * Math.PI;
    const cos = Math.cos(angle);
    const sin = Math.sin(angle);
    const distance = 7 * cosmeticRandom();
    const puff = allocEffect();
    puff.type = 'smoke';
    puff.x = x + cos * distance;
    puff.y = y + sin * distance;
    puff.dx = cos * (10 + 16 * cosmeticRandom());
    puff.dy = sin * (10 + 16 * cosmeticRandom()) - 6;
    puff.maxLife = 0.9 + 0.8 * cosmeticRandom();
    puff.seed = cosmeticRandom() * 2 * Math.PI;
    field.effects.push(puff);
  }
}

// ---------------------------------------------------------------- trails in the air

/** How a type's engines smoke. Places and lengths are px, speeds px a second, times seconds. */
interface Trail {
  /** Where the smoke leaves the hull: x across, y to the rear. */
  nozzles: readonly (readonly [number, number])[];
  period: number;
  /** An aircraft that moves less than this in a frame leaves no trail. */
  minStep: number;
  spread: number;
  /** How fast a point drifts backwards, and how unevenly. */
  drift: number;
  driftSpread: number;
  life: number;
}

const JET = { period: 0.04, minStep: 0.1, spread: 2, drift: 12, driftSpread: 9, life: 0.85 };

const TRAILS: { readonly [type in UnitType]?: Readonly<Trail> } = {
  FIGHTER: { ...JET, nozzles: [[0, 17]] },
  BOMBER: {
    ...JET,
    nozzles: [
      [-21.45, 5.29],
      [-12.35, -1.27],
      [12.35, -1.27],
      [21.45, 5.29],
    ],
  },
  STEALTH_BOMBER: {
    ...JET,
    nozzles: [
      [-10.8, 20.5],
      [-7.2, 20.5],
      [7.2, 20.5],
      [10.8, 20.5],
    ],
  },
  RAPIER: {
    ...JET,
    nozzles: [
      [-2.3, 26],
      [2.3, 26],
    ],
  },
  AWACS: {
    period: 0.05,
    minStep: 0.1,
    spread: 1.5,
    drift: 6,
    driftSpread: 4,
    life: 1.3,
    nozzles: [
      [-27, 15.5],
      [-14, 7],
      [14, 7],
      [27, 15.5],
    ],
  },
  SHADOW_DRONE: {
    period: 0.04,
    minStep: 0.05,
    spread: 3,
    drift: 6,
    driftSpread: 5,
    life: 2,
    nozzles: [[0, 10]],
  },
};

const TRAIL_CAP = 800;

function layTrail(unit: Unit, trail: Readonly<Trail>, dt: number): void {
  if (unit.state === 'docked' || unit.vx * unit.vx + unit.vy * unit.vy <= trail.minStep * trail.minStep) return;
  if (isHidden(unit)) return;
  const marks = (unit.marks ??= new GroundMarks());
  marks.trailTimer -= dt;
  if (marks.trailTimer > 0) return;
  marks.trailTimer = trail.period;
  if (!isShadowDrone(unit)) dropOldestTrails();
  const cos = Math.cos(unit.facingAngle);
  const sin = Math.sin(unit.facingAngle);
  for (const [x, y] of trail.nozzles) {
    const mouth = hullPoint(unit, x, y);
    const point = airTrailFreeList.pop() ?? makeTrail();
    point.x = mouth.x + spreadOver(trail.spread);
    point.y = mouth.y + spreadOver(trail.spread);
    point.dx = -trail.drift * cos + spreadOver(trail.driftSpread);
    point.dy = -trail.drift * sin + spreadOver(trail.driftSpread);
    point.age = 0;
    point.maxLife = trail.life;
    point.shadowTrail = isShadowDrone(unit);
    field.airTrails.push(point);
  }
}

/** A trail would give away an enemy that can't be seen. */
function isHidden(unit: Unit): boolean {
  return isEnemySide(unit.side) && !(isEntityVisible(unit) && stealthVisible(unit));
}

function dropOldestTrails(): void {
  const excess = field.airTrails.length - TRAIL_CAP;
  if (excess > 0) airTrailFreeList.push(...field.airTrails.splice(0, excess));
}

// ---------------------------------------------------------------- on the water

/** Least speed that leaves a wake, px/s. */
const WAKE_SPEED = 8;
/** A submarine leaves no wake below this `subDiveProgress` (1 is surfaced). */
const WAKE_DEPTH = 0.3;

function layWake(unit: Unit, dt: number): void {
  const geometry = WAKE_GEO[unit.type];
  if (
    !geometry ||
    dt === 0 ||
    (unit.submarine?.subDiveProgress ?? 1) < WAKE_DEPTH ||
    !isFasterThan(unit, WAKE_SPEED, dt)
  )
    return;
  const marks = (unit.marks ??= new GroundMarks());
  if (marks.wakeX === null || marks.wakeY === null) {
    marks.wakeX = unit.x;
    marks.wakeY = unit.y;
  } else if (isApart(unit, marks.wakeX, marks.wakeY, geometry.spawnDist)) {
    marks.wakeX = unit.x;
    marks.wakeY = unit.y;
    layWakeParticle(unit, geometry.stern, Math.hypot(unit.vx, unit.vy) / dt);
  }
}

function layWakeParticle(unit: Unit, stern: number, speed: number): void {
  const particle = wakeFreeList.pop() ?? makeWake();
  particle.x = unit.x - Math.cos(unit.facingAngle) * stern;
  particle.y = unit.y - Math.sin(unit.facingAngle) * stern;
  particle.angle = unit.facingAngle;
  particle.spd = speed;
  particle.age = 0;
  particle.utype = unit.type;
  particle.uid = unit.id;
  particle.seed = cosmeticRandom();
  particle.seen = fxLaidInView(particle.x, particle.y);
  field.wakes.push(particle);
  trimWakes();
}
