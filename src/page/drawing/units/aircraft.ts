import { AIR_SIGNATURE_PARTS } from '../../../match/destruction/aircraft-parts';
import { AIR_GROUND_SHADOW } from '../../../match/destruction/falls';
import type { Aircraft, Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { b1Draw, b2Draw } from '../rigs/bombers';
import { f6Draw } from '../rigs/f6';
import { rpDraw } from '../rigs/rapier';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';

// ---------------------------------------------------------------- jets

export function drawUnit_FIGHTER(e: Aircraft, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const mask = shedParts(e);
  if (!look.crashShadowOff) drawShadow(ctx, e, s, FIGHTER_SHADOW, mask);
  if (look.moving) drawPlumes(ctx, e, s, FIGHTER_PLUMES);
  f6Draw(ctx, s, e, look.sc, mask);
}

/** The air-superiority jet. */
export function drawUnit_RAPIER(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  if (!look.crashShadowOff) drawShadow(ctx, e, s, RAPIER_SHADOW, 0);
  if (look.moving && !e.dead) drawPlumes(ctx, e, s, RAPIER_PLUMES);
  rpDraw(ctx, s, e, look.sc, shedParts(e));
}

/** The heavy bomber. */
export function drawUnit_BOMBER(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const mask = shedParts(e);
  if (!look.crashShadowOff) drawShadow(ctx, e, s, BOMBER_SHADOW, mask);
  b1Draw(ctx, s, e, look.sc, mask);
}

/** The flying wing. */
export function drawUnit_B2(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const mask = shedParts(e);
  if (!look.crashShadowOff) drawShadow(ctx, e, s, B2_SHADOW, mask);
  b2Draw(ctx, s, e, look.sc, mask);
}

/**
 * The parts that a falling aircraft has lost: one bit for each entry of its type in `AIR_SIGNATURE_PARTS`. Parts are
 * lost in the order of that list, and the aircraft's `id` decides with which entry it begins. The pieces that fall off
 * follow the same order.
 */
export function shedParts({ type, id, death }: Unit): number {
  if (!death) return 0;
  const count = AIR_SIGNATURE_PARTS[type]?.length ?? 0;
  let mask = 0;
  for (let i = 0; i < death.crashShedIdx && i < count; i++) mask |= 1 << ((i + id) % count);
  return mask;
}

// ---------------------------------------------------------------- shadows on the ground

/** Outlines as x0, y0, x1, y1 … of the right half, nose up, in world pixels from the unit's position. */
interface ShadowShape {
  opacity: number;
  /** From nose to tail; the left half mirrors it and closes the outline. */
  hull: readonly number[];
  /**
   * Drawn on both sides. When the part with the bit `left` is lost, the limb on the left isn't drawn; the same goes for
   * `right`. With 0 the limb is always drawn.
   */
  limbs: readonly { outline: readonly number[]; left: number; right: number }[];
}

const FIGHTER_SHADOW: ShadowShape = {
  opacity: 0.2,
  hull: [0, -20, 1.6, -16, 2.6, -11, 5.2, -6.5, 5.6, -1, 5, 8, 5.4, 13, 4.6, 16],
  limbs: [
    { outline: [3.5, -5, 6, -3.5, 16.5, 6.5, 16.5, 9.5, 9.5, 11.5, 3.5, 9.5], left: 1, right: 8 },
    { outline: [3, 9.5, 11, 15.5, 11, 18, 5.5, 17.5, 3, 15], left: 16, right: 2 },
  ],
};

const RAPIER_SHADOW: ShadowShape = {
  opacity: 0.2,
  hull: [
    ...[0, -25.85, 1.93, -18.15, 2.75, -13.2, 4.95, -8.8, 6.46, -4.4, 18.7, 6.05, 18.7, 11.83, 5.78, 15.4],
    ...[5.36, 16.5, 12.38, 22.55, 12.38, 25.58, 5.36, 27.2, 4.26, 25.58, 0, 25.58],
  ],
  limbs: [],
};

const BOMBER_SHADOW: ShadowShape = {
  opacity: 0.25,
  hull: [
    ...[0, -31.52, 1.11, -29.97, 1.76, -27.36, 2.02, -24.37],
    ...[2.02, 15.28, 1.63, 23.08, 0.91, 28.93, 0.45, 31.53],
  ],
  limbs: [
    { outline: [1.56, -11.37, 24.7, 5.29, 24.7, 13.34, 1.56, 2.93], left: 0, right: 0 },
    { outline: [24.7, 5.29, 36.66, 13.9, 36.66, 18.72, 24.7, 13.34], left: 1, right: 8 },
    { outline: [10.74, -10.37, 13.96, -10.37, 13.96, -1.27, 10.74, -1.27], left: 0, right: 0 },
    { outline: [19.84, -3.81, 23.06, -3.81, 23.06, 5.29, 19.84, 5.29], left: 16, right: 2 },
    { outline: [1.3, 20.99, 10.4, 26.46, 10.4, 30.62, 1.3, 29.32], left: 4, right: 32 },
  ],
};

const B2_SHADOW: ShadowShape = {
  opacity: 0.25,
  hull: [0, -15.75, 25.5, 0.81, 25.5, 4.65, 15, 10.2, 8.25, 5.55, 0, 15.75],
  limbs: [{ outline: [25.5, 0.81, 39.3, 9.77, 39.3, 12.15, 25.5, 4.65], left: 1, right: 8 }],
};

function drawShadow(ctx: Surface2D, e: Unit, s: Point, { opacity, hull, limbs }: ShadowShape, mask: number): void {
  ctx.save();
  toShadow(ctx, e, s);
  ctx.fillStyle = `rgba(0,0,0,${opacity})`;
  // All pieces are in one path, so that the shadow isn't darker where they overlap.
  ctx.beginPath();
  ctx.moveTo(hull[0], hull[1]);
  for (let i = 2; i < hull.length; i += 2) ctx.lineTo(hull[i], hull[i + 1]);
  traceMirrored(ctx, hull);
  for (const { outline, left, right } of limbs) {
    if (!(mask & right)) {
      ctx.moveTo(outline[0], outline[1]);
      for (let i = 2; i < outline.length; i += 2) ctx.lineTo(outline[i], outline[i + 1]);
      ctx.closePath();
    }
    if (!(mask & left)) {
      ctx.moveTo(-outline.at(-2)!, outline.at(-1)!);
      traceMirrored(ctx, outline);
    }
  }
  ctx.fill();
  ctx.restore();
}

/**
 * Adds the mirrored outline from its end to its start. Both halves then turn the same way, and no holes appear where
 * shapes overlap.
 */
function traceMirrored(ctx: Surface2D, outline: readonly number[]): void {
  for (let i = outline.length - 2; i >= 0; i -= 2) ctx.lineTo(-outline[i], outline[i + 1]);
  ctx.closePath();
}

/** How far the aircraft being drawn has risen from its parking place, from 0 to 1; null for an aircraft in flight. */
export const liftOff = { height: null as number | null };

/** Moves the origin to an aircraft's shadow, nose up. At take-off the shadow slides out from under the aircraft. */
export function toShadow(ctx: Surface2D, e: Unit, s: Point): void {
  const { dx, dy } = AIR_GROUND_SHADOW[e.type]!;
  const height = liftOff.height || 1;
  ctx.translate(s.x + dx * height, s.y + dy * height);
  ctx.rotate(e.facingAngle + Math.PI / 2);
}

// ---------------------------------------------------------------- engines

/**
 * The flames behind two engines, which lie `x` to either side of the middle: centre and radii of a flame and of its
 * core, in world pixels.
 */
interface Plumes {
  x: number;
  flame: readonly [y: number, rx: number, ry: number];
  core: readonly [y: number, rx: number, ry: number];
}

const FIGHTER_PLUMES: Plumes = { x: 2.6, flame: [20, 1.9, 3.6], core: [18.5, 1.05, 2] };
const RAPIER_PLUMES: Plumes = { x: 2.3, flame: [29.5, 2, 4.2], core: [27.6, 1.1, 2.3] };

/** Called before the airframe is drawn, so that the flames show only behind the tail. */
function drawPlumes(ctx: Surface2D, e: Unit, s: Point, { x, flame, core }: Plumes): void {
  ctx.save();
  ctx.translate(s.x, s.y);
  ctx.rotate(e.facingAngle + Math.PI / 2);
  fillPair(ctx, 'rgba(255,140,0,0.55)', x, ...flame);
  fillPair(ctx, 'rgba(255,225,110,0.65)', x, ...core);
  ctx.restore();
}

function fillPair(ctx: Surface2D, paint: string, x: number, y: number, rx: number, ry: number): void {
  ctx.fillStyle = paint;
  ctx.beginPath();
  for (let side = -1; side <= 1; side += 2) {
    ctx.moveTo(side * x + rx, y);
    ctx.ellipse(side * x, y, rx, ry, 0, 0, 2 * Math.PI);
  }
  ctx.fill();
}
