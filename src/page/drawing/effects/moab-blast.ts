import { TAU } from '../../../match/world/numbers';
import type { Effect } from '../../../match/world/records/effects';
import { box, disc, oval } from '../brush';
import { whenPicturesAreLost } from '../pictures/lost';
import { surface } from '../surface';
import type { Picture, Surface2D } from '../types';
import { bakePrim, blastPrims, type PrimArt } from './blast-art';
import { drawSoftDisc, type SoftDisc, stamp } from './soft-discs';
import { drawSoftRing, type SoftRing } from './soft-rings';

/** The radius of the great conventional bomb's blast, px. The sizes of all its shapes depend on this. */
export const MOAB_FX_R = 200;

/** The blast of the great conventional bomb, its fires and its smoke. */
export function drawMoabBlast(ef: Effect, x: number, y: number): void {
  const { ctx } = surface;
  const t = ef.age || 0;
  const seed = ef.seed || 0;
  drawBurn(ctx, x, y, t);
  if (t < SKIRT_SECONDS) drawDustSkirt(ctx, x, y, t);
  ctx.globalAlpha = 1;
  if (t > FIRES_FROM && t < FIRES_TO) drawFires(ctx, x, y, t, seed);
  if (t < FIREBALL_SECONDS) drawFireball(ctx, x, y, t, seed);
  drawSmoke(ctx, x, y, t, seed);
  if (t < DEBRIS_SECONDS) drawDebris(ctx, x, y, t, seed);
  if (t < RING_SECONDS) drawShockRing(ctx, x, y, t);
  if (t < FLASH_SECONDS) drawFlash(ctx, x, y, t);
}

/** A number in [0, 1), fixed for each blast, particle and property. `quality` is the property's number. */
function scatter(seed: number, i: number, quality: number): number {
  const v = Math.sin(127.1 * i + 311.7 * quality + seed) * 43758.5453;
  return v - Math.floor(v);
}

/** An easing curve: `v` and the result both run from 0 to 1, but the result rises fastest at first. */
function easeOut(v: number): number {
  return v <= 0 ? 0 : v >= 1 ? 1 : 1 - (1 - v) ** 2;
}

type Stop = readonly [at: number, rgb: string, alpha: number];

/** A disc with a gradient from its middle outwards; `lift` moves the gradient's middle up, px. */
function glowingDisc(ctx: Surface2D, x: number, y: number, r: number, lift: number, ...stops: readonly Stop[]): void {
  const paint = ctx.createRadialGradient(x, y - lift, 0, x, y, r);
  for (const [at, rgb, alpha] of stops) paint.addColorStop(at, `rgba(${rgb},${alpha})`);
  disc(ctx, paint, x, y, r);
}

// ---------------------------------------------------------------- on the ground

/** Seconds after which the burnt ground begins to fade, until only the crater under it is left. */
const BURN_FADES_FROM = 6;

function drawBurn(ctx: Surface2D, x: number, y: number, t: number): void {
  const left = Math.max(0, Math.min(1, (FIRES_TO - t) / (FIRES_TO - BURN_FADES_FROM)));
  const middle: Stop = [0, '18,14,10', Math.min(0.75, 3 * t) * left];
  const rim: Stop = [0.7, '30,24,16', Math.min(0.45, 2 * t) * left];
  glowingDisc(ctx, x, y, 0.62 * MOAB_FX_R, 0, middle, rim, [1, '30,24,16', 0]);
}

const SKIRT_SECONDS = 3.2;

/** A ring of dust with soft edges; the blast has swept the ground inside it clean. */
const DUST: PrimArt = {
  side: 256,
  stops: [
    [0, 168, 144, 106, 0],
    [0.58, 168, 144, 106, 0],
    [0.8, 162, 137, 100, 0.9],
    [0.88, 150, 125, 90, 0.8],
    [1, 140, 116, 84, 0],
  ],
};

let dustRing: Picture | null = null;
whenPicturesAreLost(() => void (dustRing = null));

function drawDustSkirt(ctx: Surface2D, x: number, y: number, t: number): void {
  const r = 1.14 * MOAB_FX_R * (0.55 + 0.75 * easeOut(t / 2.4));
  stamp(ctx, (dustRing ??= bakePrim(DUST)), x, y, r, r, 0.6 * (1 - t / SKIRT_SECONDS));
}

const FIRES = 9;
const FIRES_FROM = 0.5;
const FIRES_TO = 9;

function drawFires(ctx: Surface2D, x: number, y: number, t: number, seed: number): void {
  const shown = Math.min(1, 2 * (t - FIRES_FROM)) * Math.min(1, (FIRES_TO - t) / 2);
  for (let i = 0; i < FIRES; i++) {
    const angle = TAU * scatter(seed, i, 1);
    const off = MOAB_FX_R * (0.12 + 0.45 * scatter(seed, i, 2));
    const lick = 0.6 + 0.4 * Math.sin(17 * t + 3 * i);
    const colour = `rgba(255,${Math.floor(120 + 60 * lick)},30,${0.8 * shown})`;
    oval(ctx, colour, x + Math.cos(angle) * off, y + Math.sin(angle) * off - 2, 3 * lick, 5 * lick);
  }
}

// ---------------------------------------------------------------- in the air

const FIREBALL_SECONDS = 2.2;

function drawFireball(ctx: Surface2D, x: number, y: number, t: number, seed: number): void {
  const r = MOAB_FX_R * (0.22 + 0.4 * easeOut(t / 0.7));
  const a = Math.min(1, FIREBALL_SECONDS - t);
  const hot = Math.max(0, 1 - t / 0.9);
  const middle: Stop = [0, `255,${Math.floor(150 + 90 * hot)},${Math.floor(200 * hot)}`, a];
  const body: Stop = [0.45, `255,${Math.floor(80 + 70 * hot)},30`, 0.9 * a];
  glowingDisc(ctx, x, y, r, 0.1 * r, middle, body, [0.8, '160,50,20', 0.6 * a], [1, '60,30,20', 0]);
  drawLumps(ctx, x, y, r, t, seed, a, hot);
}

const LUMPS = 18;

/** Lumps rise all over the fireball, so that it seems to boil and its edge isn't smooth. */
function drawLumps(
  ctx: Surface2D,
  x: number,
  y: number,
  ball: number,
  t: number,
  seed: number,
  shown: number,
  hot: number,
): void {
  const { hot: core, warm, cool } = blastPrims();
  for (let i = 0; i < LUMPS; i++) {
    const angle = TAU * (i / LUMPS + 0.1 * scatter(seed, i, 9));
    const off = ball * (0.25 + 0.62 * scatter(seed, i, 10));
    const r = ball * (0.3 + 0.26 * scatter(seed, i, 11));
    const px = x + Math.cos(angle) * off;
    const py = y + Math.sin(angle) * off - t * (8 + 22 * scatter(seed, i, 12));
    stamp(ctx, cool, px, py + 0.3 * r, r, r, shown * (1 - hot) * 0.8);
    ctx.globalCompositeOperation = 'lighter';
    stamp(ctx, warm, px, py, r, r, shown * (0.2 + 0.4 * hot));
    stamp(ctx, core, px, py, 0.6 * r, 0.6 * r, shown * hot * 0.4);
    ctx.globalCompositeOperation = 'source-over';
  }
}

/** From nearly black to brown. */
const SOOT: readonly SoftDisc[] = [{ rgb: '50,46,42' }, { rgb: '60,55,50' }, { rgb: '70,63,57' }, { rgb: '80,72,64' }];
const LIT_SOOT: SoftDisc = { rgb: '132,122,111' };
const PUFFS = 16;
const PUFF_SECONDS = 7;

function drawSmoke(ctx: Surface2D, x: number, y: number, t: number, seed: number): void {
  for (let i = 0; i < PUFFS; i++) {
    const age = t - 0.4 - 0.12 * i;
    const p = age / PUFF_SECONDS;
    if (age <= 0 || p >= 1) continue;
    const angle = TAU * scatter(seed, i, 3);
    const off = 0.18 * MOAB_FX_R * scatter(seed, i, 4);
    const px = x + Math.cos(angle) * off + (scatter(seed, i, 5) - 0.5) * 0.2 * MOAB_FX_R * p;
    const py = y + Math.sin(angle) * off - 0.55 * MOAB_FX_R * easeOut(p);
    const r = MOAB_FX_R * (0.1 + 0.2 * easeOut(age / 3));
    const soot = SOOT[Math.floor(scatter(seed, i, 6) * SOOT.length)];
    const shown = Math.min(1, 2 * age) * (1 - p);
    drawSoftDisc(ctx, soot, px, py, r, 0.55 * shown);
    // Light on the upper side of the puff.
    drawSoftDisc(ctx, LIT_SOOT, px - 0.12 * r, py - 0.4 * r, 0.5 * r, 0.5 * shown);
  }
  ctx.globalAlpha = 1;
}

const DEBRIS = 28;
const DEBRIS_SECONDS = 1.4;

function drawDebris(ctx: Surface2D, x: number, y: number, t: number, seed: number): void {
  const colour = `rgba(40,34,28,${1 - t / DEBRIS_SECONDS})`;
  const hop = 20 * Math.sin((Math.PI * t) / DEBRIS_SECONDS);
  for (let i = 0; i < DEBRIS; i++) {
    const angle = TAU * scatter(seed, i, 7);
    const off = MOAB_FX_R * (0.6 + 0.9 * scatter(seed, i, 8)) * t * (1 - t / (2 * DEBRIS_SECONDS));
    box(ctx, colour, x + Math.cos(angle) * off, y + Math.sin(angle) * off - hop, 2, 2);
  }
}

const RING_SECONDS = 0.9;
const PRESSED_AIR: SoftDisc = { rgb: '255,240,210' };
const WAVE: SoftRing = { rgb: '255,248,230' };

function drawShockRing(ctx: Surface2D, x: number, y: number, t: number): void {
  const k = easeOut(t / RING_SECONDS);
  const r = MOAB_FX_R * (0.3 + 1.35 * k);
  drawSoftDisc(ctx, PRESSED_AIR, x, y, r, 0.1 * (1 - k));
  drawSoftRing(ctx, WAVE, Math.max(1, 7 * (1 - k)), 0.85 * (1 - k), x, y, r);
}

const FLASH_SECONDS = 0.18;

function drawFlash(ctx: Surface2D, x: number, y: number, t: number): void {
  const a = 1 - t / FLASH_SECONDS;
  glowingDisc(
    ctx,
    x,
    y,
    1.1 * MOAB_FX_R,
    0,
    [0, '255,255,255', a],
    [0.4, '255,250,220', 0.7 * a],
    [1, '255,240,200', 0],
  );
}
