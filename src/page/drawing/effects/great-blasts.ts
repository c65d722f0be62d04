import { NUKE_LIFE } from '../../../match/strikes/impact-show';
import { TAU } from '../../../match/world/numbers';
import type { Effect } from '../../../match/world/records/effects';
import { surface } from '../surface';
import type { Picture, Surface2D } from '../types';
import { bakeBillows, drawBillow, PALE_SMOKE, SOOTY_SMOKE } from './billows';
import { bakePrim, bhash, type PrimArt } from './blast-art';
import { stamp } from './soft-discs';

/*
 * A nuclear blast is one record: all its shapes are computed from the record's seed and age. As hundreds of single
 * effects, the blast would push all other effects out of the pool.
 */

/** The nuclear blast's proportions: px, seconds and px/s. */
export const NQ = {
  flash: 0.3,
  flashR: 330,
  flashCore: 150,
  /** The light thrown on everything around. */
  glowR: 820,
  glowLife: 1.8,
  /** Lumps of the fireball, the range of their sizes, and how long they burn. */
  blobs: 22,
  br0: 60,
  br1: 210,
  fireLife: 2.6,
  ringR: 1000,
  ringLife: 2.2,
  /** The dust on the ground spreads farther than the shock ring. */
  dustR: 1150,
  dustLife: 4.2,
  embers: 70,
  emberSpd: [220, 900],
  stemPuffs: 26,
  capPuffs: 34,
  capRise: 560,
  capR: 460,
} as const;

/** A nuclear blast centred on a point of the view. */
export function drawNuke(ef: Effect, sx: number, sy: number): void {
  const { ctx } = surface;
  const { age, seed } = ef;
  drawDust(ctx, sx, sy, age);
  drawEmberBed(ctx, sx, sy, age);
  drawStem(ctx, sx, sy, age, seed);
  if (age > CAP_STARTS) drawCap(ctx, sx, sy, age, seed);
  ctx.globalCompositeOperation = 'lighter';
  drawFlash(ctx, sx, sy, age);
  drawFireball(ctx, sx, sy, age, seed);
  drawShockRing(ctx, sx, sy, age);
  drawEmbers(ctx, sx, sy, age, seed);
  ctx.globalCompositeOperation = 'source-over';
  ctx.globalAlpha = 1;
}

function drawDust(ctx: Surface2D, x: number, y: number, age: number): void {
  const p = age / NQ.dustLife;
  if (p >= 1) return;
  const r = NQ.dustR * Math.sqrt(p);
  stamp(ctx, nukePrims().dust, x, y, r, 0.3 * r, (1 - p) ** 2 * 0.6);
}

/** Dark red under the fireball: without it, the fireball's light would look yellow on green ground. */
function drawEmberBed(ctx: Surface2D, x: number, y: number, age: number): void {
  const p = age / NQ.fireLife;
  if (p >= 1) return;
  const r = 1.9 * NQ.br1 * (0.55 + 0.45 * p ** 0.4);
  stamp(ctx, nukePrims().bed, x, y - 60 * age, r, 0.8 * r, Math.min(1, 12 * age) * (1 - p) * 0.95);
}

// ---------------------------------------------------------------- the cloud

/** Stamps one picture as added light, and then returns to the normal mode, in which smoke is drawn. */
function stampLight(ctx: Surface2D, picture: Picture, x: number, y: number, r: number, alpha: number): void {
  ctx.globalCompositeOperation = 'lighter';
  stamp(ctx, picture, x, y, r, r, alpha);
  ctx.globalCompositeOperation = 'source-over';
}

/**
 * The puffs of the column appear one after the other as fire, and cool into smoke at the same time as the cap, so that
 * both look like one cloud. The foot lies in the cap's shade.
 */
function drawStem(ctx: Surface2D, sx: number, sy: number, age: number, seed: number): void {
  const { bed, embers, fire, shade } = nukePrims();
  for (let i = 0; i < NQ.stemPuffs; i++) {
    const starts = 0.2 + 0.07 * i;
    const t = age - starts;
    const p = t / (NUKE_LIFE - starts);
    if (t <= 0 || p >= 1) continue;
    const up = i / NQ.stemPuffs;
    const r = (30 + 22 * bhash(seed, i)) * (0.7 + 0.9 * up) + 26 * p;
    const x = sx + 34 * (bhash(seed, i + 9) - 0.5) + 7 * Math.sin(0.5 * t + i);
    const y = sy - up * NQ.capRise * Math.sqrt(Math.min(1, t / 5.5));
    const heat = Math.max(0, 1 - t / 3) ** 2;
    if (heat > 0.01) {
      stamp(ctx, bed, x, y, r, r, Math.min(1, 3 * t) * heat * 0.5);
      stampLight(ctx, fire, x, y, r, Math.min(1, 3 * t) * heat * heat * 0.6);
    }
    const smoke = Math.min(1, 2 * t) * (1 - p) * (1 - heat) ** 2;
    drawBillow(ctx, PALE_SMOKE, i, x, y, r, smoke * 0.8);
    stamp(ctx, embers, x, y, r, r, Math.min(1, 2 * t) * heat * 0.5);
    stamp(ctx, shade, x, y, r, r, smoke * 0.3 * (1 - up));
  }
}

/** Seconds after which the cap shows, and after which it begins to thin out. */
const CAP_STARTS = 1.1;
const CAP_FADES = 0.6 * NUKE_LIFE;

/** The cap is three rings of puffs: the radius of each as a share of the cap's, and which share of the puffs it has. */
const CAP_RINGS = [
  { ring: 1, from: 0, to: 0.45 },
  { ring: 0.62, from: 0.45, to: 0.85 },
  { ring: 0.12, from: 0.85, to: 1 },
] as const;

/** A flat, wide disc whose rim hangs lower than its middle. Its upper edge is lit, and its underside is dark. */
function drawCap(ctx: Surface2D, sx: number, sy: number, age: number, seed: number): void {
  const { embers, fire, core, lit, shade } = nukePrims();
  const t = age - CAP_STARTS;
  const capY = sy - NQ.capRise * Math.sqrt(Math.min(1, t / 6));
  const grown = Math.min(1, t / 5.5) ** 0.55;
  const shown = Math.min(1, 1.2 * t);
  const left = age > CAP_FADES ? 1 - (age - CAP_FADES) / (NUKE_LIFE - CAP_FADES) : 1;
  const heat = Math.max(0, 1 - t / 3.4) ** 2;
  const smoke = shown * left * (1 - heat) ** 3;
  // Fills the gaps between the rim's puffs.
  const half = NQ.capR * grown;
  stamp(ctx, lit, sx, capY + 20 * grown, 1.15 * half, 0.34 * half, smoke * 0.8);
  for (let i = 0; i < NQ.capPuffs; i++) {
    const { ring, from, to } = ringOf(i / NQ.capPuffs);
    const angle = (TAU * (i / NQ.capPuffs - from)) / (to - from) + 0.3 * bhash(seed, i + 30);
    const off = NQ.capR * ring * grown * (0.85 + 0.3 * bhash(seed, i + 40));
    const x = sx + off * Math.cos(angle);
    const y = capY + 0.22 * off * Math.sin(angle) + 46 * ring * ring * grown;
    const r = (66 + 46 * bhash(seed, i + 60)) * (0.7 + 0.6 * grown);
    if (heat > 0.01) {
      drawBillow(ctx, SOOTY_SMOKE, i, x, y, r, shown * heat * 0.85);
      stampLight(ctx, fire, x, y, r, shown * heat * heat * 0.6);
      stampLight(ctx, core, x, y, 0.6 * r, shown * heat * heat * 0.5);
    }
    const up = -Math.sin(angle);
    drawBillow(ctx, PALE_SMOKE, i, x, y, r, smoke * 0.95);
    stamp(ctx, embers, x, y + 0.25 * r, 0.8 * r, 0.8 * r, shown * heat * 0.45);
    if (up > -0.2) stamp(ctx, lit, x, y - 0.24 * r, 0.92 * r, 0.92 * r, smoke * (0.12 + 0.16 * up));
    if (up < 0.35) stamp(ctx, shade, x, y + 0.34 * r, 0.9 * r, 0.9 * r, smoke * (0.26 - 0.22 * up));
  }
}

function ringOf(share: number): (typeof CAP_RINGS)[number] {
  return share < CAP_RINGS[0].to ? CAP_RINGS[0] : share < CAP_RINGS[1].to ? CAP_RINGS[1] : CAP_RINGS[2];
}

// ---------------------------------------------------------------- the fire

function drawFlash(ctx: Surface2D, x: number, y: number, age: number): void {
  const { glow, flash } = nukePrims();
  const g = age / NQ.glowLife;
  if (g < 1) {
    const r = NQ.glowR * (0.35 + 0.8 * g);
    stamp(ctx, glow, x, y, r, r, (1 - g) ** 2 * 0.85);
  }
  const p = age / NQ.flash;
  if (p >= 1) return;
  const r = NQ.flashR * (0.35 + 1.35 * p);
  stamp(ctx, flash, x, y, r, r, (1 - p) ** 2);
  if (p >= 0.35) return;
  const inner = NQ.flashCore * (0.5 + 2.2 * p);
  stamp(ctx, flash, x, y, inner, inner, 1 - p / 0.35);
}

/**
 * Lumps around the first one, which sits in the middle. Each turns from white-hot to fire and then to smoke, and rises
 * fast.
 */
function drawFireball(ctx: Surface2D, sx: number, sy: number, age: number, seed: number): void {
  const { core, fire, mid } = nukePrims();
  for (let i = 0; i < NQ.blobs; i++) {
    const t = i === 0 ? age : age - 0.3 * bhash(seed, i);
    const p = t / (NQ.fireLife * (0.55 + 0.7 * bhash(seed, i + 70)));
    if (t <= 0 || p >= 1) continue;
    const angle = (TAU * i) / NQ.blobs + 1.2 * (bhash(seed, i + 80) - 0.5);
    const off = i === 0 ? 0 : (0.35 + 0.75 * bhash(seed, i + 90)) * NQ.br1;
    const size = NQ.br0 + (NQ.br1 - NQ.br0) * bhash(seed, i + 100);
    const r = 0.35 * size + 0.75 * size * p ** 0.42;
    const x = sx + off * Math.cos(angle);
    const y = sy + 0.72 * off * Math.sin(angle) - t * (40 + 70 * bhash(seed, i + 110));
    const squashed = r * (0.66 + 0.34 * bhash(seed, i + 120));
    const isWide = bhash(seed, i + 130) < 0.5;
    const rx = isWide ? r : squashed;
    const ry = isWide ? squashed : r;
    const hot = 1 - 3.6 * p;
    const warm = 1 - 2.2 * Math.abs(p - 0.32);
    const cool = (p - 0.4) / 0.6;
    if (hot > 0) stamp(ctx, core, x, y, rx, ry, hot * 0.5);
    if (warm > 0) stamp(ctx, fire, x, y, rx, ry, warm * 0.7);
    if (cool > 0) {
      ctx.globalCompositeOperation = 'source-over';
      stamp(ctx, mid, x, y, rx, ry, cool * (1 - p) * 0.55);
      ctx.globalCompositeOperation = 'lighter';
    }
  }
}

/** A broad, faint band of pressed air, not a sharp ring. */
function drawShockRing(ctx: Surface2D, x: number, y: number, age: number): void {
  const p = age / NQ.ringLife;
  if (p >= 1) return;
  const r = NQ.ringR * p ** 0.48;
  stamp(ctx, nukePrims().ring, x, y, r, 0.8 * r, (1 - p) ** 2 * 0.6);
}

/** Seconds of flight that an ember's streak covers. */
const STREAK_SECONDS = 0.04;

function drawEmbers(ctx: Surface2D, x: number, y: number, age: number, seed: number): void {
  const [slowest, fastest] = NQ.emberSpd;
  const from = Math.max(0, age - STREAK_SECONDS);
  let any = false;
  for (let i = 0; i < NQ.embers; i++) {
    if (age >= 0.9 + 2.2 * bhash(seed, i + 140)) continue;
    const angle = TAU * bhash(seed, i + 150);
    const speed = slowest + (fastest - slowest) * bhash(seed, i + 160);
    const fall = (240 + 200 * bhash(seed, i + 170)) / 2;
    const vx = speed * Math.cos(angle);
    const vy = 0.7 * speed * Math.sin(angle) - 60 - 150 * bhash(seed, i + 180);
    if (!any) ctx.beginPath();
    any = true;
    ctx.moveTo(x + vx * from, y + vy * from + fall * from * from);
    ctx.lineTo(x + vx * age, y + vy * age + fall * age * age);
  }
  if (!any) return;
  ctx.globalAlpha = 0.7;
  ctx.strokeStyle = 'rgb(255,176,84)';
  ctx.lineWidth = 1.6;
  ctx.stroke();
}

// ---------------------------------------------------------------- the baked pictures

type NukePrim = 'flash' | 'core' | 'fire' | 'lit' | 'mid' | 'shade' | 'dust' | 'ring' | 'bed' | 'embers' | 'glow';

/**
 * The cloud is pale, with dark smoke only on its underside. The fire's colours are redder than the fire looks: where
 * lumps overlap on green ground, a true orange would turn lemon yellow.
 */
const PRIM_ART: Readonly<Record<NukePrim, PrimArt>> = {
  flash: {
    side: 256,
    stops: [
      [0, 255, 255, 255, 1],
      [0.18, 255, 252, 226, 0.98],
      [0.45, 255, 214, 112, 0.6],
      [1, 255, 160, 50, 0],
    ],
  },
  core: {
    side: 256,
    stops: [
      [0, 255, 255, 255, 1],
      [0.16, 255, 238, 196, 0.94],
      [0.4, 255, 146, 56, 0.5],
      [1, 255, 84, 20, 0],
    ],
  },
  fire: {
    side: 256,
    stops: [
      [0, 255, 136, 50, 0.95],
      [0.28, 248, 76, 14, 0.78],
      [0.62, 186, 28, 6, 0.42],
      [1, 120, 26, 0, 0],
    ],
  },
  lit: {
    side: 256,
    stops: [
      [0, 248, 247, 244, 0.95],
      [0.42, 232, 230, 226, 0.66],
      [0.78, 214, 212, 208, 0.26],
      [1, 200, 198, 194, 0],
    ],
  },
  mid: {
    side: 256,
    stops: [
      [0, 206, 204, 200, 0.9],
      [0.45, 182, 180, 176, 0.6],
      [0.8, 160, 158, 155, 0.24],
      [1, 146, 144, 141, 0],
    ],
  },
  shade: {
    side: 256,
    stops: [
      [0, 118, 116, 113, 0.88],
      [0.45, 96, 94, 92, 0.56],
      [0.8, 76, 75, 73, 0.22],
      [1, 62, 61, 60, 0],
    ],
  },
  dust: {
    side: 256,
    stops: [
      [0, 206, 190, 158, 0.8],
      [0.5, 170, 154, 126, 0.4],
      [1, 140, 126, 102, 0],
    ],
  },
  bed: {
    side: 256,
    stops: [
      [0, 150, 44, 8, 0.95],
      [0.5, 120, 32, 8, 0.85],
      [0.8, 74, 22, 8, 0.4],
      [1, 50, 18, 8, 0],
    ],
  },
  /** The fire inside the smoke, seen through it. */
  embers: {
    side: 256,
    stops: [
      [0, 255, 168, 62, 0.95],
      [0.4, 250, 116, 26, 0.7],
      [0.75, 214, 62, 12, 0.26],
      [1, 180, 40, 8, 0],
    ],
  },
  ring: {
    side: 256,
    stops: [
      [0, 255, 246, 224, 0],
      [0.74, 255, 246, 224, 0],
      [0.93, 255, 246, 224, 0.5],
      [0.97, 255, 246, 224, 0.36],
      [1, 255, 246, 224, 0],
    ],
  },
  glow: {
    side: 256,
    stops: [
      [0, 255, 220, 150, 0.6],
      [0.3, 255, 160, 70, 0.3],
      [0.65, 190, 80, 26, 0.1],
      [1, 120, 40, 10, 0],
    ],
  },
};

let NUKE_PRIMS: Readonly<Record<NukePrim, Picture>> | null = null;

/** The soft shapes of nuclear blasts, baked at the first call. */
export function nukePrims(): Readonly<Record<NukePrim, Picture>> {
  return (NUKE_PRIMS ??= {
    flash: bakePrim(PRIM_ART.flash),
    core: bakePrim(PRIM_ART.core),
    fire: bakePrim(PRIM_ART.fire),
    lit: bakePrim(PRIM_ART.lit),
    mid: bakePrim(PRIM_ART.mid),
    shade: bakePrim(PRIM_ART.shade),
    dust: bakePrim(PRIM_ART.dust),
    ring: bakePrim(PRIM_ART.ring),
    bed: bakePrim(PRIM_ART.bed),
    embers: bakePrim(PRIM_ART.embers),
    glow: bakePrim(PRIM_ART.glow),
  });
}

/** Bakes the cloud's pictures before its first puffs need them. */
export function bakeCloud(): void {
  bakeBillows(PALE_SMOKE);
  bakeBillows(SOOTY_SMOKE);
}
