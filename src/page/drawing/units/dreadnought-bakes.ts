import { DREAD_SCALE } from '../../../match/combat/mounts';
import type { HeavyUnit } from '../../../match/world/entity';
import { debug } from '../../../match/world/state';
import { UDEF } from '../../../match/world/units';
import { whenPicturesAreLost } from '../lost-pictures';
import { makePicture } from '../shared';
import { surface } from '../surface';
import type { Picture, Surface2D } from '../types';
import { drawDreadDeck, drawDreadHull, SAM_CELLS, type Shades } from './dreadnought-decks';

/*
 * A dreadnought takes some five hundred strokes, and most of them never change. Its hull and its deck are kept as
 * pictures, for every colour and zoom.
 */

/** The hull, the deck over its aft mount, and where each lies, in the hull's own units. */
interface HullBake {
  lo: Picture;
  lox: number;
  loy: number;
  low: number;
  loh: number;
  up: Picture;
  upx: number;
  upy: number;
  upw: number;
  uph: number;
}

const MOST_BAKES = 12;

/** In the order of their last use; null where the pictures couldn't be made. */
const DG_HULL_BAKES = new Map<string, HullBake | null>();
whenPicturesAreLost(() => DG_HULL_BAKES.clear());

let lastKey = '';

/** The pictures that show this hull as it is; null when it has to be drawn in full. */
export function dgHullBake(e: HeavyUnit, shades: Shades): HullBake | null {
  if (e.dead || debug.lodBuilding || !isAtRest(e)) return null;
  const { a, b } = surface.ctx.getTransform();
  // In steps, or a pinch would have pictures made for every frame of it.
  const scale = Math.max(1, Math.round(20 * Math.hypot(a, b))) / 20;
  const key = `${shades.col}|${shades.lcol}|${shades.acol}|${scale}`;
  let bake = DG_HULL_BAKES.get(key);
  if (bake !== undefined && key === lastKey) return bake;
  if (bake === undefined) bake = takeBake(e, shades, scale * DREAD_SCALE);
  else DG_HULL_BAKES.delete(key);
  DG_HULL_BAKES.set(key, bake);
  lastKey = key;
  if (DG_HULL_BAKES.size > MOST_BAKES) DG_HULL_BAKES.delete(DG_HULL_BAKES.keys().next().value!);
  return bake;
}

/** Its batteries are full and its close-in guns silent. */
function isAtRest(e: HeavyUnit): boolean {
  const { tactical, samAmmo = 0, interceptors } = UDEF.DREADNOUGHT;
  if (e.armament.dtAmmo < tactical!.max || e.armament.samAmmo < Math.min(samAmmo, SAM_CELLS)) return false;
  if ((e.ammo ?? interceptors!.max) < interceptors!.max) return false;
  return !e.armament.cwFire || (e.armament.cwFire[0] <= 0 && e.armament.cwFire[1] <= 0);
}

/** `density` is in pixels for each of the hull's units. */
function takeBake(e: HeavyUnit, shades: Shades, density: number): HullBake | null {
  try {
    const hull = takeLayer(-80, -25, 164, 50, density, (ctx) => drawDreadHull(ctx, shades));
    const deck = takeLayer(-39, -22, 62, 44, density, (ctx) => drawDreadDeck(ctx, e, shades));
    return {
      ...{ lo: hull.picture, lox: -80, loy: -25, low: hull.w, loh: hull.h },
      ...{ up: deck.picture, upx: -39, upy: -22, upw: deck.w, uph: deck.h },
    };
  } catch {
    // Without pictures the hull is drawn in full, where a lasting fault shows.
    return null;
  }
}

function takeLayer(x: number, y: number, w: number, h: number, density: number, draw: (ctx: Surface2D) => void) {
  const { picture, ctx } = makePicture(w * density, h * density);
  ctx.setTransform(density, 0, 0, density, -x * density, -y * density);
  draw(ctx);
  // Whole pixels may reach a little farther than was asked for.
  return { picture, w: picture.width / density, h: picture.height / density };
}
