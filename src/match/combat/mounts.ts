import type { Building, HeavyUnit, Unit } from '../world/entity';
import { pointAlong } from '../world/geometry';
import type { Point } from '../world/records/geometry';
import type { UnitTable } from '../world/units';

/*
 * Where the weapons of heavy units are. Shots, muzzle flashes and drawn barrels all use these figures, on the host and
 * on guests. Lengths are px, before they are multiplied by the unit's scale, if it has one. On a hull, x points ahead
 * and y to starboard.
 */

/** The turret of a unit that has two: 1 fore, 2 aft. */
export type TurretNumber = 1 | 2;

/** How far an artillery truck's muzzle is ahead of its centre. The whole vehicle turns to aim. */
const ARTILLERY_MUZZLE = 31;

/** How far a tank's turret ring is ahead of its centre, and the barrel's length from there. */
const TANK_MUZZLE: UnitTable<{ tankGun: 'light' | 'heavy' }, { ring: number; len: number }> = {
  TANK: { ring: 0, len: 20 },
  HEAVY_TANK: { ring: 2, len: 27 },
};

/** How far a SCUD's launch ring is behind its centre. */
const SCUD_PIVOT = 13;

/** The length of an Artillery Tower's barrel. */
const TOWER_BARREL = 26;

/**
 * On a Spider's turret: the length of the two missile tubes, their distance from the turret's axis, and the gun's
 * length.
 */
const SPIDER = { tube: 37, across: 7, gun: 53 };

const MEGA_SCALE = 1.3;
/**
 * `ring` is how far the turret's ring is ahead of the tank's centre, `reach` the distance from the ring to the muzzles,
 * `gap` the distance from the turret's axis to each barrel.
 */
const MEGA_TURRETS = {
  1: { ring: 11, reach: 22, gap: 3.06 },
  2: { ring: -8.5, reach: 17.5, gap: 2.55 },
} as const;
/** Within this angle of straight ahead, the front turret is in the way of the rear turret's guns. */
export const MEGA_REAR_DEAD = (50 * Math.PI) / 180;

export const DREAD_SCALE = 1.15;
/**
 * `gaps` are the barrels' distances from the turret's axis, in the order in which they fire; `r` is the radius of the
 * ring drawn under the turret.
 */
export const DREAD_TURRETS = {
  1: { ring: 36, r: 12, reach: 34, gaps: [-5.4, -1.8, 1.8, 5.4] },
  2: { ring: -40, r: 12, reach: 34, gaps: [-5.4, -1.8, 1.8, 5.4] },
} as const;
/** The superstructure stands between the turrets: neither can fire within this angle of the direction toward it. */
const DREAD_DEAD = (40 * Math.PI) / 180;

/** The missile cells stand in rows along the hull, `cols` cells to a row. The first cell is at (`x0`, `y0`). */
const DREAD_CELLS = {
  tactical: { x0: -14, dx: -6.5, y0: -3.25, dy: 6.5, cols: 2 },
  sam: { x0: 6, dx: -4, y0: 15, dy: 2.2, cols: 3 },
} as const;
/** The close-in guns, port and starboard. */
export const DREAD_CIWS = [
  { x: -33, y: -16 },
  { x: -33, y: 16 },
] as const;

/** Rounding errors may put a bearing this far inside the dead arc. */
const ROUNDING = 1e-9;

const TURN = 2 * Math.PI;

// ---------------------------------------------------------------- single barrels

/** An artillery truck's muzzle. */
export function artilleryMuzzle(e: Unit): Point {
  return ahead(e, ARTILLERY_MUZZLE);
}

/** A tank's muzzle; any other type's centre. */
export function tankMuzzle(e: Unit): Point {
  const gun = TANK_MUZZLE[e.type];
  if (!gun) return { x: e.x, y: e.y };
  const ring = ahead(e, gun.ring);
  return tube(ring, e.turretAngle, gun.len, 0);
}

/** The muzzle of an Artillery Tower that has aimed. */
export function towerMuzzle(tower: Building): Point {
  return pointAlong(tower, tower.lastAttackAngle!, TOWER_BARREL);
}

export function spiderMuzzle(e: Unit): Point {
  return tube(e, e.turretAngle, SPIDER.gun, 0);
}

/** The mouths of a Spider's two missile tubes. */
export function spiderTubes(e: Unit): [Point, Point] {
  return [tube(e, e.turretAngle, SPIDER.tube, SPIDER.across), tube(e, e.turretAngle, SPIDER.tube, -SPIDER.across)];
}

/** Where a SCUD's missile leaves from. */
export function scudLaunchPoint(e: Unit): Point {
  return ahead(e, -SCUD_PIVOT);
}

function ahead(e: Unit, px: number): Point {
  return { x: e.x + Math.cos(e.facingAngle) * px, y: e.y + Math.sin(e.facingAngle) * px };
}

/**
 * The muzzle of a barrel that ends `reach` px from its turret's ring, `across` px to the right of the turret's axis.
 */
function tube(ring: Point, angle: number, reach: number, across: number): Point {
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  return { x: ring.x + cos * reach - sin * across, y: ring.y + sin * reach + cos * across };
}

/** Where a turret points on a unit that has two. */
export function turretAim(e: HeavyUnit, which: TurretNumber): number {
  return which === 1 ? e.turretAngle : e.armament.turretAngle2;
}

// ---------------------------------------------------------------- Mega Tank

/** The centre of a Mega Tank's turret ring. */
export function megaRing(e: Unit, which: TurretNumber): Point {
  return ahead(e, MEGA_TURRETS[which].ring * MEGA_SCALE);
}

/** The two muzzles of a Mega Tank's turret aimed at `ang`. */
export function megaMuzzles(e: Unit, which: TurretNumber, ang: number): [Point, Point] {
  const ring = megaRing(e, which);
  const reach = MEGA_TURRETS[which].reach * MEGA_SCALE;
  const gap = MEGA_TURRETS[which].gap * MEGA_SCALE;
  return [tube(ring, ang, reach, gap), tube(ring, ang, reach, -gap)];
}

/** True when the front turret keeps the rear one from aiming at `ang`. */
export function megaRearBlocked(ang: number, hull: number): boolean {
  return isInDeadArc(ang, hull, MEGA_REAR_DEAD);
}

/** The rear turret's next angle on its way from `cur` to `want`. */
export function megaRearSlew(cur: number, want: number, hull: number, maxStep: number): number {
  return slewAroundDeadArc(cur, want, hull, MEGA_REAR_DEAD, maxStep);
}

// ---------------------------------------------------------------- Dreadnought

/** The centre of a Dreadnought's turret ring. */
export function dreadRing(e: Unit, which: TurretNumber): Point {
  return ahead(e, DREAD_TURRETS[which].ring * DREAD_SCALE);
}

/** The four muzzles of a Dreadnought's turret aimed at `ang`, in the order in which they fire. */
export function dreadMuzzles(e: Unit, which: TurretNumber, ang: number): Point[] {
  const ring = dreadRing(e, which);
  const { reach, gaps } = DREAD_TURRETS[which];
  return gaps.map((gap) => tube(ring, ang, reach * DREAD_SCALE, gap * DREAD_SCALE));
}

/** True when the superstructure keeps a turret from aiming at `ang`. */
export function dreadBlocked(which: TurretNumber, ang: number, hull: number): boolean {
  return isInDeadArc(ang, blindSide(which, hull), DREAD_DEAD);
}

/** A Dreadnought turret's next angle on its way from `cur` to `want`, between −π and π. */
export function dreadSlew(which: TurretNumber, cur: number, want: number, hull: number, maxStep: number): number {
  const angle = slewAroundDeadArc(cur, want, blindSide(which, hull), DREAD_DEAD, maxStep) % TURN;
  if (angle > Math.PI) return angle - TURN;
  return angle <= -Math.PI ? angle + TURN : angle;
}

/** The fore turret can't fire astern, the aft turret can't fire ahead. */
function blindSide(which: TurretNumber, hull: number): number {
  return which === 1 ? hull + Math.PI : hull;
}

/** Where missile `i` of a Dreadnought's magazine leaves from. */
export function dreadCellWorld(e: Unit, kind: keyof typeof DREAD_CELLS, i: number): Point {
  const { x0, dx, y0, dy, cols } = DREAD_CELLS[kind];
  return onDeck(e, x0 + (i % cols) * dx, y0 + Math.floor(i / cols) * dy);
}

/** Where a Dreadnought's close-in gun stands: 0 port, 1 starboard. */
export function dreadCiwsWorld(e: Unit, k: 0 | 1): Point {
  return onDeck(e, DREAD_CIWS[k].x, DREAD_CIWS[k].y);
}

function onDeck(e: Unit, x: number, y: number): Point {
  return tube(e, e.facingAngle, x * DREAD_SCALE, y * DREAD_SCALE);
}

// ---------------------------------------------------------------- turrets with a blind side

/** The angle from `reference` to `ang`, from 0 to below a full turn. */
function off(ang: number, reference: number): number {
  return (((ang - reference) % TURN) + TURN) % TURN;
}

function isInDeadArc(ang: number, centre: number, dead: number): boolean {
  const u = off(ang, centre);
  return u < dead - ROUNDING || u > TURN - dead + ROUNDING;
}

/**
 * Angles are measured from the middle of the dead arc, so that the turret never turns through it. An angle inside the
 * arc is moved to the nearer edge, even when the turning hull has put the turret there.
 */
function slewAroundDeadArc(cur: number, want: number, centre: number, dead: number, maxStep: number): number {
  const from = heldToStops(off(cur, centre), dead);
  const to = heldToStops(off(want, centre), dead);
  return centre + from + Math.max(-maxStep, Math.min(maxStep, to - from));
}

function heldToStops(u: number, dead: number): number {
  return Math.max(dead, Math.min(TURN - dead, u));
}

// ---------------------------------------------------------------- Zeus

/** The scale at which the hull and its silos are drawn. */
export const ZEUS_HULL_SCALE = 0.75;

/** Where silo `i` of a Zeus Submarine is. The silos stand in two rows of three, numbered from the bow. */
export function zeusSilo(e: Unit, i: number): Point {
  const ahead = 5 - 19 * (i % 3);
  const across = i < 3 ? -8 : 8;
  return tube(e, e.facingAngle, ahead * ZEUS_HULL_SCALE, across * ZEUS_HULL_SCALE);
}
