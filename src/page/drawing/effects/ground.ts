import { isOutOfSight } from '../../../match/vision/queries';
import { isInView } from '../../../match/world/camera';
import type { TrailPoint } from '../../../match/world/records/effects';
import { field, view } from '../../../match/world/state';
import { disc, oval } from '../brush';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { drawRemains } from '../remains/pass';
import { surface } from '../surface';
import { isOnBridge } from '../terrain/bridges';
import type { Picture, Surface2D } from '../types';
import { beginKeptPictures, endKeptPictures } from './kept-pictures';
import { drawScorches } from './scorches';
import { stamp } from './soft-discs';

/** How far outside the view blood and trails are still drawn, px. */
const MARGIN = 100;

/** What a fight leaves on the ground, or on the bridges, under everything that stands there. */
export function drawFightMarks(onBridges: boolean): void {
  const { ctx } = surface;
  drawScorches(onBridges);
  ctx.save();
  drawBlood(ctx, onBridges);
  ctx.globalAlpha = 1;
  drawRemains(onBridges);
  ctx.restore();
}

/** A pool grows to 7 px over the first fifth of its life, and fades over the last 30 %. */
function drawBlood(ctx: Surface2D, onBridges: boolean): void {
  for (const ef of field.effects) {
    if (ef.type !== 'bloodpool' && ef.type !== 'bloodsplat') continue;
    const p = ef.age / ef.maxLife;
    if (!(p >= 0 && p < 1) || !isInView(ef.x, ef.y, MARGIN)) continue;
    if (isOnBridge(ef) !== onBridges || isOutOfSight(ef.x, ef.y)) continue;
    const x = ef.x - view.camX;
    const y = ef.y - view.camY;
    const r = (2 + 5 * Math.min(1, 5 * p)) * (ef.type === 'bloodsplat' ? (ef.size ?? 0.5) : 1);
    ctx.globalAlpha = 0.6 * (p < 0.7 ? 1 : 1 - (p - 0.7) / 0.3);
    oval(ctx, 'rgb(100,10,10)', x, y, r, 0.6 * r);
    oval(ctx, 'rgb(60,5,5)', x, y, 0.5 * r, 0.3 * r);
  }
}

/** The exhaust behind aircraft, over the ground and under every unit. */
export function drawAirTrails(): void {
  const { ctx } = surface;
  beginKeptPictures();
  for (const puff of field.airTrails) {
    const x = puff.x + puff.dx * puff.age;
    const y = puff.y + puff.dy * puff.age;
    if (!isInView(x, y, MARGIN) || isOutOfSight(puff.x, puff.y)) continue;
    drawPuff(ctx, puff, x - view.camX, y - view.camY);
  }
  endKeptPictures();
  ctx.globalAlpha = 1;
}

/**
 * A puff gets fainter evenly from its middle outwards, so that a row of puffs looks like one ribbon. Fresh puffs are
 * small and have gaps between them, so they are stretched along the flight. Smoke has `GREYS` shades and fire has
 * `HEATS`; each shade has a picture for each of `LIES` directions.
 */
const GREYS = 8;
const HEATS = 6;
const LIES = 16;
const SIDE = 64;
/** The share of its life for which a puff is hot. */
const FRESH = 0.25;
/**
 * How far a puff reaches, in radii; the least reach of a fresh puff along the flight, in px; and the width of a fresh
 * puff as a share of its length.
 */
const REACH = 1.5;
const FRESH_REACH = 9;
const FRESH_WIDTH = 0.42;

/** For each shade, a picture for each direction, then a round one. */
const puffs: Record<'smoke' | 'droneSmoke' | 'fire', Picture[][]> = { smoke: [], droneSmoke: [], fire: [] };
whenPicturesAreLost(() => {
  for (const shades of Object.values(puffs)) shades.length = 0;
});

const COLOURS: Record<keyof typeof puffs, (shade: number) => string> = {
  smoke: (shade) => grey(shade, 0),
  droneSmoke: (shade) => grey(shade, 15),
  fire: (shade) => `255,${160 + 19 * shade},${12 * shade}`,
};

function grey(shade: number, blue: number): string {
  const v = Math.floor(110 + (90 * shade) / GREYS);
  return `${v - blue},${v - blue},${v}`;
}

/** A puff is hot at first, then it becomes smoke that widens and pales. */
function drawPuff(ctx: Surface2D, { dx, dy, age, maxLife, shadowTrail }: TrailPoint, x: number, y: number): void {
  const p = age / maxLife;
  const q = 1 - p;
  if (q <= 0) return;
  const r = REACH * (2 + 9 * p);
  const smoke = shadowTrail ? 'droneSmoke' : 'smoke';
  const shade = Math.floor(GREYS * p);
  const heat = 1 - p / FRESH;
  if (heat <= 0) {
    stampPuff(ctx, smoke, shade, LIES, x, y, r, q * (shadowTrail ? 0.55 : 0.42));
    return;
  }
  // A puff drifts back along the flight, so `dx` and `dy` give the direction in which to stretch it.
  const lie = Math.round((Math.atan2(dy, dx) / Math.PI + 1) * LIES) % LIES;
  const reach = Math.max(FRESH_REACH, r);
  stampPuff(ctx, smoke, shade, lie, x, y, reach, q * (shadowTrail ? 0.38 : 0.28));
  stampPuff(ctx, 'fire', Math.floor(heat * (HEATS - 1)), lie, x, y, 0.6 * reach, heat * q * 0.85);
}

function stampPuff(
  ctx: Surface2D,
  kind: keyof typeof puffs,
  shade: number,
  lie: number,
  x: number,
  y: number,
  r: number,
  alpha: number,
): void {
  stamp(ctx, puffPicture(kind, shade, lie), x, y, r, r, alpha);
}

function puffPicture(kind: keyof typeof puffs, shade: number, lie: number): Picture {
  const pictures = (puffs[kind][shade] ??= []);
  return (pictures[lie] ??= bakePuff(COLOURS[kind](shade), lie));
}

/** Bakes in advance the puffs that most aircraft leave. */
export function bakePuffs(): void {
  for (let shade = 0; shade < GREYS; shade++) puffPicture('smoke', shade, LIES);
  for (let lie = 0; lie < LIES; lie++) {
    for (let shade = 0; shade < GREYS * FRESH; shade++) puffPicture('smoke', shade, lie);
    for (let heat = 0; heat < HEATS; heat++) puffPicture('fire', heat, lie);
  }
}

function bakePuff(rgb: string, lie: number): Picture {
  const { picture, ctx } = makePicture(SIDE, SIDE);
  ctx.translate(SIDE / 2, SIDE / 2);
  if (lie < LIES) {
    ctx.rotate((lie / LIES) * Math.PI);
    ctx.scale(1, FRESH_WIDTH);
  }
  const paint = ctx.createRadialGradient(0, 0, 0, 0, 0, SIDE / 2);
  paint.addColorStop(0, `rgba(${rgb},1)`);
  paint.addColorStop(0.5, `rgba(${rgb},0.5)`);
  paint.addColorStop(1, `rgba(${rgb},0)`);
  disc(ctx, paint, 0, 0, SIDE / 2);
  return picture;
}
