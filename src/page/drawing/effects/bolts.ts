import { view } from '../../../match/world/state';
import { disc, seg } from '../brush';
import { getCachedGradient } from '../gradients';
import type { Surface2D } from '../types';
import type { EffectPainter } from './painter';

/** The points of the bolt being drawn, x and y alternating: 17 are used, there is room for 33. */
const boltBuf = new Float32Array(66);
let boltLen = 0;

/** A zigzag from one end of the bolt to the other, orange when an enemy fires it. */
export const drawLightning: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const ex = ef.tx - view.camX;
  const ey = ef.ty - view.camY;
  foldBolt(ef.seed, sx, sy, ex, ey);
  ctx.beginPath();
  for (let i = 0; i < boltLen; i++) ctx.lineTo(boltBuf[2 * i], boltBuf[2 * i + 1]);
  ctx.globalAlpha = 0.45 * q * q;
  ctx.strokeStyle = ef.isEnemy ? 'rgb(255,100,30)' : 'rgb(80,160,255)';
  ctx.lineWidth = 5;
  ctx.stroke();
  ctx.globalAlpha = 0.9 * q;
  ctx.strokeStyle = ef.isEnemy ? '#ffcc88' : '#aaddff';
  ctx.lineWidth = 1.5;
  ctx.stroke();
  if (p >= 0.3) return;
  ctx.globalAlpha = 0.8 * (1 - p / 0.3);
  disc(ctx, ef.isEnemy ? 'rgb(255,180,80)' : 'rgb(180,220,255)', ex, ey, 8 * (1 - p / 0.3));
};

/** Bends the line in four passes. Each puts a new, shifted point between every two neighbouring points. */
function foldBolt(seed: number, sx: number, sy: number, ex: number, ey: number): void {
  boltBuf[0] = sx;
  boltBuf[1] = sy;
  boltBuf[2] = ex;
  boltBuf[3] = ey;
  boltLen = 2;
  let roughness = 0.22 * Math.hypot(ex - sx, ey - sy);
  for (let d = 4; d >= 1; d--) {
    // From the last point back to the first, so that no point is overwritten before it has moved.
    for (let i = boltLen - 1; i > 0; i--) {
      boltBuf[4 * i] = boltBuf[2 * i];
      boltBuf[4 * i + 1] = boltBuf[2 * i + 1];
    }
    boltLen = 2 * boltLen - 1;
    for (let i = 1; i < boltLen; i += 2) {
      const x1 = boltBuf[2 * i - 2];
      const y1 = boltBuf[2 * i - 1];
      const x2 = boltBuf[2 * i + 2];
      const y2 = boltBuf[2 * i + 3];
      const dx = Math.sin(seed * (3.7 * d + 0.01 * x1 + 0.007 * y2));
      const dy = Math.cos(seed * (2.3 * d + 0.013 * y1 + 0.009 * x2));
      boltBuf[2 * i] = (x1 + x2) / 2 + dx * roughness;
      boltBuf[2 * i + 1] = (y1 + y2) / 2 + dy * roughness;
    }
    roughness *= 0.55;
  }
}

/** How far the orbital gun's lens lies ahead of its middle, px; the gun faces its target. */
const LENS_PX = 35;

/** The orbital gun's beam: full strength for half its life, then fading. */
export const drawDeathrayBeam: EffectPainter = (ctx, ef, fromX, fromY, p, q, isSourceCut) => {
  const ex = ef.tx - view.camX;
  const ey = ef.ty - view.camY;
  const toLens = isSourceCut ? 0 : Math.min(1, LENS_PX / Math.hypot(ex - fromX, ey - fromY));
  const sx = fromX + (ex - fromX) * toLens;
  const sy = fromY + (ey - fromY) * toLens;
  const fade = q > 0.5 ? 1 : 2 * q;
  const jx = 3 * q * Math.sin(ef.seed + 30 * ef.age);
  const jy = 3 * q * Math.cos(ef.seed + 25 * ef.age);
  ctx.globalAlpha = 0.35 * fade;
  seg(ctx, '#88ddff', 14 - 6 * p, sx + jx, sy + jy, ex, ey);
  ctx.globalAlpha = 0.6 * fade;
  seg(ctx, '#aaeeff', 6 - 3 * p, sx + 0.5 * jx, sy + 0.5 * jy, ex, ey);
  ctx.globalAlpha = 0.9 * fade;
  seg(ctx, '#fff', 2.5 - p, sx, sy, ex, ey);

  const R = Math.round(20 + 40 * p);
  ctx.globalAlpha = fade * q * 0.5;
  drawGlow(ctx, `ionImpact:${R}`, ex, ey, R, IMPACT_GLOW);
  if (isSourceCut) return;
  ctx.globalAlpha = 0.4 * fade;
  drawGlow(ctx, 'ionSource:12', sx, sy, 12, SOURCE_GLOW);
};

type Stops = readonly (readonly [at: number, colour: string])[];

const IMPACT_GLOW: Stops = [
  [0, 'rgba(255,255,255,0.8)'],
  [0.3, 'rgba(100,220,255,0.5)'],
  [1, 'rgba(50,150,255,0)'],
];
const SOURCE_GLOW: Stops = [
  [0, 'rgba(200,240,255,0.9)'],
  [1, 'rgba(100,200,255,0)'],
];

/** The gradient lies at the origin, so that all glows of one size share it. */
function drawGlow(ctx: Surface2D, key: string, x: number, y: number, r: number, stops: Stops): void {
  ctx.save();
  ctx.translate(x, y);
  const glow = getCachedGradient(key, () => {
    const gradient = ctx.createRadialGradient(0, 0, 0, 0, 0, r);
    for (const [at, colour] of stops) gradient.addColorStop(at, colour);
    return gradient;
  });
  disc(ctx, glow, 0, 0, r);
  ctx.restore();
}
