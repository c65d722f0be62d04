import { fraction } from '../../../match/world/numbers';
import { disc, oval } from '../brush';
import type { Surface2D } from '../types';
import type { EffectPainter } from './painter';
import { ring } from './strokes';

/* What things do to water, and blood in the air. */

/** From this size on a splash throws a third ring, a higher column and mist. */
const BIG_SPLASH = 1.6;

/** Something has hit the water: rings run out, a column rises and falls back, drops fly. */
export const drawSplash: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const S = ef.size ?? 1;
  const big = S >= BIG_SPLASH;
  if (p < 0.4) ring(ctx, 'rgb(15,50,90)', 2.2 * S, 0.28 * (1 - p / 0.4), sx, sy, (4 + 10 * p) * S);
  for (let i = 0; i < (big ? 3 : 2); i++) {
    const rp = p - 0.12 * i;
    if (rp <= 0) continue;
    const alpha = 0.5 * (1 - rp) ** 1.4 * (1 - 0.22 * i);
    ring(ctx, 'rgb(190,225,255)', Math.max(0.8, (1.6 - rp) * S), alpha, sx, sy, (3 + 26 * rp) * S);
  }
  ctx.globalAlpha = 0.42 * q * q + 0.05 * q;
  oval(ctx, 'rgb(232,245,255)', sx, sy, (5 + 3 * p) * S, (3.4 + 2 * p) * S);
  if (p < 0.38) drawCrown(ctx, sx, sy, p / 0.38, S);
  drawColumn(ctx, sx, sy, p, S, big ? 34 : 24);
  drawDrops(ctx, ef.seed, sx, sy, ef.age, p, S, big ? 12 : 7);
  if (big && p > 0.15) {
    const m = (p - 0.15) / 0.85;
    ctx.globalAlpha = 0.22 * (1 - m) * Math.min(1, 4 * m);
    oval(ctx, 'rgb(225,238,250)', sx, sy - (8 + 14 * m) * S, (10 + 12 * m) * S, (6 + 7 * m) * S);
  }
};

function drawCrown(ctx: Surface2D, sx: number, sy: number, c: number, S: number): void {
  ctx.globalAlpha = 0.85 * (1 - c);
  ctx.strokeStyle = 'rgb(250,253,255)';
  ctx.lineWidth = Math.max(1, 2.2 * S * (1 - 0.5 * c));
  ctx.beginPath();
  ctx.ellipse(sx, sy - 3 * c * S, (3.5 + 5 * c) * S, (2.2 + 3 * c) * S, 0, 0, Math.PI * 2);
  ctx.stroke();
}

function drawColumn(ctx: Surface2D, sx: number, sy: number, p: number, S: number, peak: number): void {
  const c = Math.min(1, p / 0.58);
  const h = Math.sin(Math.PI * c) * peak * S;
  if (h <= 0.5) return;
  const top = (2.2 + 3 * p) * S;
  const base = (3.2 + 1.5 * c) * S;
  ctx.globalAlpha = 0.78 * (1 - p * p);
  ctx.fillStyle = 'rgb(238,247,255)';
  ctx.beginPath();
  ctx.moveTo(sx - base, sy);
  ctx.quadraticCurveTo(sx - 1.4 * top, sy - 0.55 * h, sx - top, sy - h);
  ctx.quadraticCurveTo(sx, sy - h - 0.9 * top, sx + top, sy - h);
  ctx.quadraticCurveTo(sx + 1.4 * top, sy - 0.55 * h, sx + base, sy);
  ctx.closePath();
  ctx.fill();
  ctx.globalAlpha = 0.5 * (1 - p);
  oval(ctx, '#fff', sx, sy - 0.55 * h, 0.45 * top, 0.32 * h);
}

/** Each drop flies its own arc and is gone when it falls back; the view from above shows a fraction of its height. */
function drawDrops(
  ctx: Surface2D,
  seed: number,
  sx: number,
  sy: number,
  t: number,
  p: number,
  S: number,
  count: number,
): void {
  const gravity = 180 * S;
  for (let i = 0; i < count; i++) {
    const a = seed + (2 * Math.PI * i) / count + 0.4 * Math.sin(3 * seed + i);
    const out = (18 + 22 * fraction(seed * (i + 3))) * S * t;
    const z = (55 + 45 * fraction(seed * (i + 7))) * S * t - (gravity * t * t) / 2;
    if (z < 0) continue;
    ctx.globalAlpha = 0.85 * Math.min(1, z / (6 * S)) * (1 - 0.5 * p);
    const r = (0.9 + 0.9 * fraction(seed * i)) * S * 0.9;
    disc(ctx, 'rgb(240,250,255)', sx + Math.cos(a) * out, sy + 0.5 * Math.sin(a) * out - 0.28 * z, r);
  }
}

/** A patch of foam along a torpedo's run. */
export const drawTorpedoWake: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const r = (ef.size ?? 1.5) * (1 + 1.4 * p);
  ctx.globalAlpha = 0.5 * q;
  oval(ctx, 'rgb(214,236,250)', sx, sy, 1.6 * r, 0.75 * r, ef.angle ?? 0);
  ctx.globalAlpha = 0.85 * q;
  for (let i = 0; i < 2; i++) {
    const a = ef.seed + 2.6 * i;
    disc(ctx, '#fff', sx + 0.9 * r * Math.cos(a), sy + 0.45 * r * Math.sin(a), 0.35 + 0.55 * q);
  }
};

/** A torpedo has gone off under water. */
export const drawTorpedoPlume: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const S = ef.size ?? 1;
  ctx.globalAlpha = 0.45 * q;
  oval(ctx, 'rgb(20,52,72)', sx, sy, (6 + 12 * p) * S, (4 + 8 * p) * S);
  if (p < 0.16) {
    const f = 1 - p / 0.16;
    ctx.globalAlpha = 0.9 * f;
    disc(ctx, 'rgb(255,236,190)', sx, sy, (3 + 4 * f) * S);
  }
  ctx.globalAlpha = 0.8 * q * q;
  ctx.strokeStyle = 'rgb(225,244,255)';
  ctx.lineWidth = 1.6;
  ctx.beginPath();
  ctx.ellipse(sx, sy, (4 + 14 * p) * S, (2.5 + 9 * p) * S, 0, 0, Math.PI * 2);
  ctx.stroke();

  const k = Math.sin(Math.PI * Math.min(1, 1.25 * p)) * 16 * S;
  ctx.globalAlpha = 0.9 * q;
  oval(ctx, 'rgb(240,250,255)', sx, sy - 0.5 * k, 2.6 * S * (0.6 + 0.4 * q), Math.max(0.5, 0.5 * k));
  const d = (2 + 9 * p) * S;
  for (let i = 0; i < 6; i++) {
    const a = ef.seed + 1.047 * i;
    const lift = k * (0.35 + 0.1 * (i % 3));
    const r = (0.6 + 0.9 * q) * S;
    disc(ctx, 'rgb(240,250,255)', sx + d * Math.cos(a), sy + 0.5 * d * Math.sin(a) - lift, r);
  }
};

export const drawBloodMist: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const r = (ef.size ?? 12) * (0.45 + 0.75 * (1 - q * q));
  const y = sy - 6 * p;
  ctx.globalAlpha = 0.38 * q;
  disc(ctx, 'rgb(150,18,18)', sx, y, r);
  ctx.globalAlpha = 0.28 * q;
  disc(ctx, 'rgb(105,8,8)', sx + 0.35 * r * Math.cos(ef.seed), y + 0.25 * r * Math.sin(ef.seed), 0.6 * r);
};

export const drawBlood: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  const r = (ef.size ?? 2) * q;
  ctx.globalAlpha = 0.9 * q;
  disc(ctx, 'rgb(160,20,20)', sx, sy, r);
  disc(ctx, 'rgb(100,5,5)', sx, sy, 0.5 * r);
};
