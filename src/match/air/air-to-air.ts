import { spawnEffect } from '../effects/pool';
import { makeMissile } from '../strikes/missile';
import type { Aircraft, Entity, Unit } from '../world/entity';
import { bearing, distSq } from '../world/geometry';
import { TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import type { Missile } from '../world/records/strikes';
import { clock, field } from '../world/state';
import { UDEF, type UnitDef, type UnitType } from '../world/units';

/*
 * The weapons of jets and rotorcraft. The Rapier carries two kinds of missile: `ammo` counts both kinds together,
 * `a2aS` only the heat-seekers.
 */

/** A jet's missile starts this much faster than the jet, and never slower than `MIN_ROUND_SPEED`, px/s. */
const JET_ROUND_PUSH = 60;
const MIN_ROUND_SPEED = 120;
const ROUND = { maxSpeed: 380, aoe: 20 };
/** An attack with heat-seekers breaks off at this share of their range. */
const CLOSE_BREAK = 0.3;

/** The launch speed of a jet's missile, px/s; `k` multiplies `JET_ROUND_PUSH`. */
export function jetRoundSpeed(ud: UnitDef, k: number): number {
  return Math.max(MIN_ROUND_SPEED, Math.round(ud.speed + JET_ROUND_PUSH * k));
}

// ---------------------------------------------------------------- the Rapier

/** Long-range missiles left aboard. */
export function rapierLongLeft(e: Aircraft): number {
  return Math.max(0, (e.ammo ?? 0) - e.flight.a2aS);
}

/** The missile for a target at squared distance `dSq` (px²): short-range, long-range or none. */
export function rapierPickWeapon(e: Aircraft, ud: UnitDef, dSq: number): 'S' | 'L' | null {
  return pickFrom(e.ammo ?? 0, e.flight.a2aS, ud, dSq);
}

function pickFrom(ammo: number, heatSeekers: number, { a2a }: UnitDef, dSq: number): 'S' | 'L' | null {
  if (!a2a || ammo <= 0) return null;
  if (heatSeekers > 0 && dSq <= (a2a.short.range * TILE) ** 2) return 'S';
  return ammo > heatSeekers && dSq <= (a2a.long.range * TILE) ** 2 ? 'L' : null;
}

/** Launches a missile at `target`; the caller has already subtracted it from `ammo`. */
export function rapierFire(e: Aircraft, ud: UnitDef, target: Entity, unitAttack: number): void {
  const { a2a } = ud;
  if (!a2a) return;
  const dSq = distSq(target, e);
  const kind = pickFrom((e.ammo ?? 0) + 1, e.flight.a2aS, ud, dSq) ?? (e.flight.a2aS > 0 ? 'S' : 'L');
  rapierOpenBay(e, kind);
  if (kind === 'L') {
    launch(e, target, jetRoundSpeed(ud, 1), ROUND.maxSpeed, { damage: unitAttack, a2aLong: true, seeker: 'radar' });
    return;
  }
  e.flight.a2aS = Math.max(0, e.flight.a2aS - 1);
  const { short, long } = a2a;
  launch(e, target, jetRoundSpeed(ud, short.speedMult), Math.round(ROUND.maxSpeed * short.speedMult), {
    damage: Math.round((unitAttack * short.damage) / long.damage),
    a2aShort: true,
    seeker: 'ir',
    flareChance: short.flareChance,
  });
}

/** Opens the weapons bay for a missile of that kind; the bays on the two sides take turns. */
export function rapierOpenBay(e: Aircraft, kind: 'S' | 'L'): void {
  e.flight.rapBay = { kind, t0: clock.gameTime, sg: e.flight.rapBay?.sg === 1 ? -1 : 1 };
}

type Warhead = Pick<Missile, 'damage'> & Partial<Missile>;

function launch(e: Aircraft, target: Entity, speed: number, topSpeed: number, warhead: Warhead): void {
  const angle = bearing(e, target);
  field.missiles.push(
    makeMissile({
      x: e.x,
      y: e.y,
      tx: target.x,
      ty: target.y,
      vx: Math.cos(angle) * speed,
      vy: Math.sin(angle) * speed,
      angle,
      speed,
      maxSpeed: Math.max(topSpeed, speed),
      aoe: ROUND.aoe,
      side: e.side,
      smokeTimer: 0,
      age: 0,
      fighterMissile: true,
      airLaunched: true,
      targetId: target.id,
      attackerId: e.id,
      ...warhead,
    }),
  );
  spawnEffect('muzzle', e.x, e.y, target.x, target.y);
}

/**
 * Whether the Rapier attacks `t` from long range. It needs a long-range missile for this, and `t` must not have
 * stealth: a stealthy target can't be seen from so far away.
 */
export function rapierStandsOff(e: Aircraft, t: Entity | null): boolean {
  return rapierLongLeft(e) > 0 && !(t && !t.isBuilding && t.def.stealth);
}

/** The distance to `t` at which an attack breaks off, px. */
export function rapierBreakDist(e: Aircraft, ud: UnitDef, t: Entity | null): number {
  if (!ud.a2a) return 0;
  return TILE * (rapierStandsOff(e, t) ? ud.a2a.standoff : ud.a2a.short.range * CLOSE_BREAK);
}

/** Called for each missile put back aboard: the heat-seekers are replaced first. */
export function rapierRestockRound(a: Aircraft, ud: UnitDef): void {
  if (ud.a2a && a.flight.a2aS < ud.a2a.short.n) a.flight.a2aS++;
}

// ---------------------------------------------------------------- the F-6's rails

/**
 * The missile rails in firing order, px: `x` is the distance from the jet's axis, on side `sg`; `yNose` is how far the
 * missile's nose is behind the jet's middle (negative: ahead of it).
 */
export const F6_RAILS = [
  { sg: -1, x: 11.2, yNose: -2.4 },
  { sg: 1, x: 11.2, yNose: -2.4 },
  { sg: -1, x: 7.6, yNose: -5.8 },
  { sg: 1, x: 7.6, yNose: -5.8 },
] as const;

/** Length of a missile, px. Its flight starts from its middle. */
export const F6_ROUND_LEN = 7.2;

/** The rail that fired last when `ammo` missiles are left aboard. */
function f6RailAt(ammo: number): number {
  const rails = F6_RAILS.length;
  const fired = (UDEF.FIGHTER.maxAmmo ?? 0) - ammo;
  return (((fired - 1) % rails) + rails) % rails;
}

/** Notes which rail fires, and returns the missile's starting point. The next call reuses that point. */
export function f6RailFire(e: Aircraft): Point {
  const last = e.flight.f6Rail;
  const i = f6RailAt(e.ammo ?? 0);
  e.flight.f6Rail = { i, t0: clock.gameTime, pi: last ? last.i : -1, pt0: last ? last.t0 : 0 };
  const { sg, x, yNose } = F6_RAILS[i];
  return pointOff(e, e.facingAngle, -(yNose + F6_ROUND_LEN / 2), sg * x);
}

// ---------------------------------------------------------------- rotorcraft

/** Where the weapons hang, px: `x` out to each side and `fwd` ahead of the craft's middle. */
const HELI_GUNS: { readonly [type in UnitType]?: Readonly<{ x: number; fwd: number }> } = {
  HELICOPTER: { x: 9.6, fwd: 7.6 },
  GUNSHIP: { x: 12.2, fwd: 3.4 },
  HARPOON: { x: 7.6, fwd: 1 },
};

/** The gun under the Thunderhawk's nose: its pivot and the length of its barrel, px. */
const HELI_TH_GUN = { fwd: 23.3, len: 9 };
/** If the target is nearer than the muzzle, the flash appears at this share of the way to it. */
const SHORT_OF_TARGET = 0.8;

/** The side of a rotorcraft's next shot: -1 port, 1 starboard. */
export function heliNextSide(e: Aircraft): 1 | -1 {
  return e.flight.hlShot++ % 2 === 0 ? -1 : 1;
}

/**
 * The world point of a rotorcraft's weapon on side `sg`; 0 is the gun under the nose. `dist` is the distance to its
 * target, px. The next call reuses the returned point.
 */
export function heliWeaponPoint(e: Unit, sg: 1 | -1 | 0, ang = e.facingAngle, dist = Number.POSITIVE_INFINITY): Point {
  if (e.type === 'THUNDERHAWK') {
    return pointOff(e, ang, Math.min(HELI_TH_GUN.fwd + HELI_TH_GUN.len, dist * SHORT_OF_TARGET), 0);
  }
  const gun = HELI_GUNS[e.type];
  return gun ? pointOff(e, ang, gun.fwd, sg * gun.x) : pointOff(e, ang, 0, 0);
}

const off = { x: 0, y: 0 };

/** The point `ahead` px in front of the craft and `starboard` px to its right. */
function pointOff(e: Unit, heading: number, ahead: number, starboard: number): Point {
  const east = Math.cos(heading);
  const south = Math.sin(heading);
  off.x = e.x + east * ahead - south * starboard;
  off.y = e.y + south * ahead + east * starboard;
  return off;
}
