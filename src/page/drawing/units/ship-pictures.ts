import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { debug, view } from '../../../match/world/state';
import { UDEF } from '../../../match/world/units';
import { place } from '../impostors/blit';
import { unitDensity } from '../impostors/cache';
import { snap } from '../impostors/pixel-grid';
import { whenPicturesAreLost } from '../lost-pictures';
import { makePicture } from '../shared';
import { surface } from '../surface';
import type { Original, Surface2D, UnitLook } from '../types';

/*
 * Most of a ship's strokes never change, and a fleet under way takes thousands. So they are kept as pictures, and what
 * moves is drawn on them.
 */

/** Paints a part of a ship in the ship's own space, the bow along +x. */
type ShipPainter = (ctx: Surface2D, look: UnitLook) => void;

/** Above this zoom few ships are in view, and a turned picture would look soft. */
const MOST_ZOOM = 1.6;

/** How far the pictures reach, as shares of the ship's ring. */
const HALF_LENGTH = 1.6;
const HALF_BEAM = 0.8;

/** By painter, colour and density: few enough to be kept for as long as the game runs. */
const pictures = new Map<ShipPainter, Map<string, Original>>();
whenPicturesAreLost(() => pictures.clear());

/** Moves into the ship's own space; the caller saves the surface before and restores it after. */
export function enterShip(ctx: Surface2D, e: Unit, s: Point): void {
  ctx.translate(s.x, s.y);
  ctx.rotate(e.facingAngle);
}

/**
 * Draws a part of a ship that looks the same at any time, from its picture where that will do. Pictures lie on whole
 * pixels, so the ship's point moves onto one: what is drawn on the deck afterwards would slip about on it.
 */
export function drawStill(e: Unit, s: Point, look: UnitLook, paint: ShipPainter): void {
  if (!e.dead && !debug.lodBuilding && view.camZoom <= MOST_ZOOM) {
    s.x = snap(s.x);
    s.y = snap(s.y);
    place(stillPicture(e, look, paint), s.x, s.y, e.facingAngle);
    return;
  }
  const { ctx } = surface;
  ctx.save();
  enterShip(ctx, e, s);
  paint(ctx, look);
  ctx.restore();
}

function stillPicture(e: Unit, look: UnitLook, paint: ShipPainter): Original {
  let known = pictures.get(paint);
  if (!known) pictures.set(paint, (known = new Map()));
  const density = unitDensity();
  const key = `${look.col}|${density}`;
  let picture = known.get(key);
  if (!picture) known.set(key, (picture = takePicture(UDEF[e.type].ring, density, look, paint)));
  return picture;
}

function takePicture(ring: number, density: number, look: UnitLook, paint: ShipPainter): Original {
  const pivotX = Math.ceil(HALF_LENGTH * ring * density);
  const pivotY = Math.ceil(HALF_BEAM * ring * density);
  const { picture, ctx } = makePicture(2 * pivotX, 2 * pivotY);
  ctx.setTransform(density, 0, 0, density, pivotX, pivotY);
  paint(ctx, look);
  return { cv: picture, pivotX, pivotY, dpr: density, version: 1, copies: new Map() };
}
