import { WRECK_GEO } from '../../../match/destruction/wreck-geometry';
import { TRACK_SPACING } from '../../../match/movement/ground-marks';
import type { Unit } from '../../../match/world/entity';
import { NOWHERE } from '../../../match/world/entity-fields';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitType } from '../../../match/world/units';
import { box } from '../brush';
import { surface } from '../surface';
import type { Surface2D, TurretArtOptions, TurretPainter, UnitLook } from '../types';

/* What the vehicles share. In a vehicle's own space the nose points toward -y, and light falls on the left side. */

export const LIT = 'rgba(255,255,255,0.13)';
export const SHADED = 'rgba(0,0,0,0.22)';
export const DUST = 'rgba(100,80,50,0.3)';

/** Moves into the vehicle's own space; the caller saves the surface before and restores it after. */
export function enterHull(ctx: Surface2D, e: Unit, x: number, y: number): void {
  ctx.translate(x, y);
  ctx.rotate(e.facingAngle + Math.PI / 2);
}

/** Draws a turret on its ring, turned by `turn`. Draws nothing while a picture of the hull alone is baked. */
export function mountTurret(
  ctx: Surface2D,
  painter: TurretPainter,
  look: UnitLook,
  ringX: number,
  ringY: number,
  turn: number,
  options?: TurretArtOptions,
): void {
  if (surface.noTurret) return;
  ctx.save();
  ctx.translate(ringX, ringY);
  ctx.rotate(turn);
  painter(ctx, look.col, look.lcol, look.acol, look.sc, options);
  ctx.restore();
}

/** How far the turret is turned on its hull. */
export function aimOnHull(e: Unit): number {
  return (e.turretAngle ?? e.facingAngle) - e.facingAngle;
}

/** Lights the left part of a box and shades the right part. `share` is the width of each part. */
export function lightFlanks(ctx: Surface2D, x: number, y: number, w: number, h: number, share = 0.3): void {
  box(ctx, LIT, x, y, share * w, h);
  box(ctx, SHADED, x + (1 - share) * w, y, share * w, h);
}

/** Moves the vehicle back along its heading by `kick` px and enters its space. */
export function enterKickedHull(ctx: Surface2D, e: Unit, s: Point, kick: number): void {
  enterHull(ctx, e, s.x - Math.cos(e.facingAngle) * kick, s.y - Math.sin(e.facingAngle) * kick);
}

/** The left edges of a vehicle's two tracks, or rows of tyres, and their width. */
export interface Runs {
  xl: number;
  xr: number;
  w: number;
}

/** The places of the tracks, the same in a vehicle's art, its wreck and its prints on the ground. */
export function runsOf(type: UnitType): Readonly<Runs> {
  const { tw, to } = WRECK_GEO[type]!;
  return { xl: -to - tw / 2, xr: to - tw / 2, w: tw };
}

/** The distance from one lug of a track to the next, px. */
export const LUG_STEP = 4;

/**
 * Draws the lugs of both tracks, each `h` long. Lugs at a track's end are drawn shorter, because a clip for each track
 * would take longer than drawing all lugs.
 */
export function tankLugs(c: Surface2D, xl: number, xr: number, w: number, tl: number, phase: number, h: number): void {
  const off = ((phase % LUG_STEP) + LUG_STEP) % LUG_STEP;
  for (let y = -tl - LUG_STEP + off; y < tl; y += LUG_STEP) {
    const top = Math.max(y, -tl);
    const height = Math.min(y + h, tl) - top;
    if (height <= 0) continue;
    c.fillRect(xl, top, w, height);
    c.fillRect(xr, top, w, height);
  }
}

/**
 * How far the lugs have moved since the tank's last track mark, in px. From one mark to the next they move on by one
 * lug, which is half the distance that the tank drives. If they moved faster, they would blur into a grey band at full
 * speed.
 */
export function treadPhase({ x, y, lastTrackX, lastTrackY }: Unit): number {
  if (lastTrackX === NOWHERE) return 0;
  return (Math.hypot(x - lastTrackX, y - lastTrackY) * LUG_STEP) / TRACK_SPACING;
}

/** How many pictures show the lugs' movement over one `LUG_STEP`: one for every half pixel. */
export const TREAD_STEPS = 8;

/** The index of the picture that matches the tank's tracks now. */
export function treadStep(e: Unit): number {
  return Math.round((treadPhase(e) * TREAD_STEPS) / LUG_STEP) % TREAD_STEPS;
}

/** How far the tank in the picture with the index `step` has driven since its last track mark, in px. */
export function drivenAt(step: number): number {
  return (step * TRACK_SPACING) / TREAD_STEPS;
}
