import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { view } from '../../../match/world/state';
import { place } from '../pictures/blit';
import { unitDensity } from '../pictures/density';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { snap } from '../pictures/pixel-grid';
import { surface } from '../surface';
import type { Original, Surface2D, UnitLook } from '../types';

/*
 * Most parts of a ship never change, and a whole fleet takes thousands of strokes. So these parts are kept as pictures,
 * and moving parts are drawn on top.
 */

/** Paints a part of a ship in its own space, with the bow or the muzzles toward +x. */
export type ShipPainter = (ctx: Surface2D, look: UnitLook) => void;

/** Above this zoom pictures need twice the density, or they would look soft once turned. */
const CLOSE_ZOOM = 1.6;

/** Half the length and half the width of the pictures, in multiples of `ring`. */
const HALF_LENGTH = 1.6;
const HALF_BEAM = 0.8;

/**
 * Pictures by painter, then by colour and density. There are so few that they are kept for as long as the game runs.
 */
const pictures = new Map<ShipPainter, Map<string, Original>>();
whenPicturesAreLost(() => pictures.clear());

/** Moves into the ship's own space; the caller saves the surface before and restores it after. */
export function enterShip(ctx: Surface2D, e: Unit, s: Point): void {
  ctx.translate(s.x, s.y);
  ctx.rotate(e.facingAngle);
}

/**
 * Draws a part of a ship that never changes, from its picture where possible. Pictures are placed on whole pixels, so
 * `s` is rounded as well; otherwise things that are drawn on the deck later would shift against it. For a turret,
 * `ahead` is its distance in px from the ship's middle toward the bow, `turn` its angle from the bow, and `ring` its
 * own size.
 */
export function drawStill(
  e: Unit,
  s: Point,
  look: UnitLook,
  paint: ShipPainter,
  ahead = 0,
  turn = 0,
  ring = e.def.ring,
): void {
  if (!e.dead && !surface.isBaking) {
    s.x = snap(s.x);
    s.y = snap(s.y);
    const x = s.x + ahead * Math.cos(e.facingAngle);
    const y = s.y + ahead * Math.sin(e.facingAngle);
    place(stillPicture(look, paint, ring), x, y, e.facingAngle + turn);
    return;
  }
  const { ctx } = surface;
  ctx.save();
  enterShip(ctx, e, s);
  ctx.translate(ahead, 0);
  ctx.rotate(turn);
  paint(ctx, look);
  ctx.restore();
}

function stillPicture(look: UnitLook, paint: ShipPainter, ring: number): Original {
  let known = pictures.get(paint);
  if (!known) pictures.set(paint, (known = new Map()));
  const density = view.camZoom > CLOSE_ZOOM ? 2 * unitDensity() : unitDensity();
  const key = `${look.col}|${density}`;
  let picture = known.get(key);
  if (!picture) known.set(key, (picture = takePicture(look, paint, ring, density)));
  return picture;
}

function takePicture(look: UnitLook, paint: ShipPainter, ring: number, density: number): Original {
  const halfLength = Math.ceil(HALF_LENGTH * ring * density);
  const halfBeam = Math.ceil(HALF_BEAM * ring * density);
  const { ctx } = makePicture(2 * halfLength, 2 * halfBeam, { willReadFrequently: true });
  ctx.setTransform(density, 0, 0, density, halfLength, halfBeam);
  paint(ctx, look);
  const { left, top, right, bottom } = findPainted(ctx);
  const cut = makePicture(right - left, bottom - top);
  cut.ctx.drawImage(ctx.canvas, -left, -top);
  return {
    cv: cut.picture,
    pivotX: halfLength - left,
    pivotY: halfBeam - top,
    dpr: density,
    version: 1,
    copies: new Map(),
  };
}

/**
 * The box around all painted pixels, since empty pixels take as long to turn as painted ones. One row of empty pixels
 * is left on each side, which keeps the edges smooth.
 */
function findPainted(ctx: Surface2D) {
  const { width, height } = ctx.canvas;
  const pixels = new Uint32Array(ctx.getImageData(0, 0, width, height).data.buffer);
  const box = { left: width, top: height, right: 0, bottom: 0 };
  for (let i = 0; i < pixels.length; i++) {
    if (pixels[i] === 0) continue;
    const x = i % width;
    const y = Math.floor(i / width);
    box.left = Math.min(box.left, x - 1);
    box.top = Math.min(box.top, y - 1);
    box.right = Math.max(box.right, x + 2);
    box.bottom = Math.max(box.bottom, y + 2);
  }
  return box;
}
