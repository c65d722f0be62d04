import { F6_RAILS, F6_ROUND_LEN } from '../../../match/air/air-to-air';
import type { Aircraft } from '../../../match/world/entity';
import { box, shape } from '../brush';
import type { Surface2D } from '../types';
import { type Box, blitPicture, takePicture } from './banks';
import type { BakedPicture } from './shelf';

/*
 * The missiles on the multi-role jet's four rails. After a shot, the missile's rail is empty for a moment, then the
 * next missile slides onto it. So the rails show whether the jet has missiles, but not how many.
 */

/** A rail is full again `RELOAD_S` seconds after its shot. For the first `EMPTY_SHARE` of that time it is empty. */
const RELOAD_S = 0.8;
const EMPTY_SHARE = 0.7;

/** World pixels that a missile slides forward onto its rail. */
const SLIDE = 3.5;

/** Height of the rails relative to the jet's middle, in world pixels; negative is below. */
const RAIL_UP = -1.4;

/** How full each rail is, 0 to 1. The result of `railFills`, overwritten by every call. */
const fills = [1, 1, 1, 1];

export function railFills({ ammo, flight: { f6Rail: shots } }: Aircraft, now: number): readonly number[] {
  fills.fill(ammo === undefined || ammo > 0 ? 1 : 0);
  if (shots && fills[0] === 1) {
    reload(shots.pi, now - shots.pt0);
    reload(shots.i, now - shots.t0);
  }
  return fills;
}

function reload(rail: number, sinceShot: number): void {
  if (rail < 0 || sinceShot < 0 || sinceShot >= RELOAD_S) return;
  fills[rail] = Math.max(0, (sinceShot / RELOAD_S - EMPTY_SHARE) / (1 - EMPTY_SHARE));
}

// ---------------------------------------------------------------- drawing

/**
 * Draws the missiles. Call this before drawing the airframe, which covers most of them. A lost wing has no missiles.
 * While no part is lost and all rails are full, the four missiles are drawn as one picture.
 */
export function drawRails(
  ctx: Surface2D,
  x: number,
  y: number,
  heading: number,
  bank: number,
  fills: readonly number[],
  mask: number,
): void {
  const picture = mask === 0 && fills.every(isFull) ? fullPicture(bank) : null;
  if (picture) blitPicture(ctx, picture, x, y, heading);
  else drawMissiles(ctx, x, y, heading, bank, fills, mask);
}

function isFull(fill: number): boolean {
  return fill === 1;
}

const fullRails = new Map<number, BakedPicture | null>();
const FULL = [1, 1, 1, 1];
const FULL_BOX: Box = [-12.7, -6, 12.7, 5];
const NOSE_UP = -Math.PI / 2;
const DENSITY = 4;

function fullPicture(bank: number): BakedPicture | null {
  let picture = fullRails.get(bank);
  if (picture === undefined) {
    picture = takePicture((bench) => drawFull(bench, bank), DENSITY, NOSE_UP);
    fullRails.set(bank, picture);
  }
  return picture;
}

function drawFull(ctx: Surface2D, bank: number): Box {
  drawMissiles(ctx, 0, 0, NOSE_UP, bank, FULL, 0);
  return FULL_BOX;
}

function drawMissiles(
  ctx: Surface2D,
  x: number,
  y: number,
  heading: number,
  bank: number,
  fills: readonly number[],
  mask: number,
): void {
  const opacity = ctx.globalAlpha;
  const narrowing = Math.cos(bank);
  const hang = RAIL_UP * Math.sin(bank);
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(heading - NOSE_UP);
  F6_RAILS.forEach((rail, i) => {
    const fill = fills[i];
    if (fill <= 0 || mask & (rail.sg < 0 ? LEFT_WING : RIGHT_WING)) return;
    ctx.save();
    ctx.globalAlpha = opacity * Math.min(1, 1.5 * fill);
    ctx.translate(rail.sg * rail.x * narrowing + hang, rail.yNose + (1 - fill) * SLIDE);
    ctx.scale(narrowing, 1);
    drawMissile(ctx);
    ctx.restore();
  });
  ctx.restore();
}

/** Bits in the mask of lost parts. */
const LEFT_WING = 1;
const RIGHT_WING = 8;

/** A missile, nose up, its tip at the origin. */
function drawMissile(ctx: Surface2D): void {
  box(ctx, '#70747a', -1.5, F6_ROUND_LEN - 1.1, 3, 1.1);
  box(ctx, '#93979c', -0.85, 1.6, 1.7, F6_ROUND_LEN - 1.6);
  box(ctx, '#6b6b3a', -0.85, 1.6, 1.7, 1.1);
  shape(ctx, '#bfc2c6', -0.85, 1.6, 0, 0, 0.85, 1.6);
}
