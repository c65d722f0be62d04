import type { Surface2D } from '../types';
import { type BlastShape, bhash, blastPrims } from './blast-art';
import { askForPicture, drawKept, keepPicture, keptDensity, keptPicture, SCALES } from './kept-pictures';
import { stamp } from './soft-discs';
import { drawSoftRing, type SoftRing } from './soft-rings';

/* The bright part of an explosion, which adds light to what it covers. */

/**
 * How many different fireballs there are, and how many moments of each are kept as pictures. A fireball grows fastest
 * at first, so the exponent `SLOWING` puts the first moments closer together.
 */
const FIREBALLS = 8;
const MOMENTS = 28;
const SLOWING = 1.4;

/** Half a picture's side, and how far its middle lies above the explosion's, both in radii of the largest lump. */
const REACH = 2.15;
const LIFT = 0.15;
/** Half the side of the largest kept picture, in screen pixels. Larger ones take much memory, and few are in view. */
const MOST_REACH = 100;

/** The flash, its light on the ground, the pressure ring and the fireball. The caller sets a mode that adds light. */
export function drawFire(
  ctx: Surface2D,
  x: number,
  y: number,
  age: number,
  seed: number,
  shape: Readonly<BlastShape>,
): void {
  drawGlow(ctx, x, y, age, shape);
  const lasts = LATEST_LUMP + shape.lf1;
  if (age >= lasts) return;
  const fireball = Math.floor((seed / (2 * Math.PI)) * FIREBALLS);
  const moment = Math.round(MOMENTS * (age / lasts) ** (1 / SLOWING));
  const scale = Math.round(keptDensity() * SCALES);
  const id = (scale * FIREBALLS + fireball) * (MOMENTS + 1) + moment;
  const half = Math.ceil((REACH * shape.br1 * scale) / SCALES);
  let picture = keptPicture(shape, id);
  if (!picture && half <= MOST_REACH && askForPicture(shape, id, 2 * half, 2 * half)) {
    picture = keepFire(shape, id, half, fireball, moment, scale / SCALES);
  }
  if (!picture) {
    drawFireLive(ctx, x, y, age, fireball, shape);
    return;
  }
  ctx.globalAlpha = 1;
  drawKept(ctx, picture, x, y - LIFT * shape.br1);
}

function keepFire(
  shape: Readonly<BlastShape>,
  id: number,
  half: number,
  fireball: number,
  moment: number,
  scale: number,
): ImageBitmap | undefined {
  const age = (moment / MOMENTS) ** SLOWING * (LATEST_LUMP + shape.lf1);
  return keepPicture(shape, id, 2 * half, 2 * half, (ctx) => {
    ctx.globalCompositeOperation = 'lighter';
    ctx.translate(half, half);
    ctx.scale(scale, scale);
    drawFireLive(ctx, 0, LIFT * shape.br1, age, fireball, shape);
  });
}

function drawFireLive(
  ctx: Surface2D,
  x: number,
  y: number,
  age: number,
  fireball: number,
  shape: Readonly<BlastShape>,
): void {
  drawShockRing(ctx, x, y, age, shape);
  drawFlash(ctx, x, y, age, shape);
  drawLumps(ctx, x, y, age, fireball, shape);
}

/** A flash lasts 0.06 s at a radius of 13 px; its light on the ground 4.5 times as long. */
const FLASH_SECONDS_PER_PX = 0.06 / 13;
const GLOW_LASTS = 4.5;
/** Fainter light on the ground isn't drawn: it can't be seen, and it covers more pixels than all the rest. */
const FAINT_GLOW = 0.04;

/** The light thrown on the ground. */
function drawGlow(ctx: Surface2D, x: number, y: number, age: number, { fr, glow }: Readonly<BlastShape>): void {
  const f = age / (GLOW_LASTS * FLASH_SECONDS_PER_PX * fr);
  if (f >= 1) return;
  const r = glow * (0.5 + 0.7 * f);
  const alpha = (1 - f) ** 2 * 0.75;
  if (alpha > FAINT_GLOW) stamp(ctx, blastPrims().glow, x, y, r, r, alpha);
}

function drawFlash(ctx: Surface2D, x: number, y: number, age: number, { fr }: Readonly<BlastShape>): void {
  const f = age / (FLASH_SECONDS_PER_PX * fr);
  if (f >= 1) return;
  const r = fr * (1 + 0.8 * f);
  stamp(ctx, blastPrims().hot, x, y, r, r, (1 - f) ** 2);
}

const RING_SECONDS = 0.3;
const WAVE: SoftRing = { rgb: '255,236,200' };

function drawShockRing(ctx: Surface2D, x: number, y: number, age: number, { ring }: Readonly<BlastShape>): void {
  const f = age / RING_SECONDS;
  if (f >= 1) return;
  const r = ring * f ** 0.55;
  drawSoftRing(ctx, WAVE, Math.max(0.7, 3.2 * (1 - f)), (1 - f) ** 2 * 0.25, x, y, r, 0.82 * r);
}

/** Seconds until the last lump appears. */
const LATEST_LUMP = 0.13;

/**
 * Lumps around the first one, which sits in the middle. Each turns from white-hot to orange and then to soot. The
 * opacities are low enough that four overlapping lumps don't become one white disc.
 */
function drawLumps(
  ctx: Surface2D,
  x: number,
  y: number,
  age: number,
  seed: number,
  { blobs, br0, br1, lf0, lf1 }: Readonly<BlastShape>,
): void {
  const prims = blastPrims();
  for (let i = 0; i < blobs; i++) {
    const t = i === 0 ? age : age - 0.015 - (LATEST_LUMP - 0.015) * bhash(seed, i);
    const f = t / (lf0 + (lf1 - lf0) * bhash(seed, i + 10));
    if (t <= 0 || f >= 1) continue;
    const angle = (Math.PI * 2 * i) / blobs + bhash(seed, i + 20) - 0.5;
    const off = i === 0 ? 0 : (0.45 + 0.6 * bhash(seed, i + 30)) * br1;
    const size = (br0 + (br1 - br0) * bhash(seed, i + 11)) * (i === 0 ? 0.85 : 1);
    const r = size * (0.3 + 0.7 * f ** 0.45);
    const lx = x + off * Math.cos(angle);
    const ly = y + 0.8 * off * Math.sin(angle) - t * (2 + 12 * bhash(seed, i + 12));
    const squashed = r * (0.62 + 0.38 * bhash(seed, i + 14));
    const isWide = bhash(seed, i + 13) < 0.5;
    const rx = isWide ? r : squashed;
    const ry = isWide ? squashed : r;
    const hot = 1 - 4.2 * f;
    const warm = 1 - 2.4 * Math.abs(f - 0.3);
    const cool = (f - 0.35) / 0.65;
    if (hot > 0) stamp(ctx, prims.hot, lx, ly, rx, ry, hot * 0.6);
    if (warm > 0) stamp(ctx, prims.warm, lx, ly, rx, ry, warm * 0.72);
    if (cool > 0) {
      ctx.globalCompositeOperation = 'source-over';
      stamp(ctx, prims.cool, lx, ly, rx, ry, cool * (1 - f) * 0.62);
      ctx.globalCompositeOperation = 'lighter';
    }
  }
}
