/*
 * Paints small impacts and a blast's pressure wave, each as a function that draws one effect at
 * one moment. Shape and fading follow from the progress `p`, its companion `q` and the effect's
 * own seed or angle, so nothing is stored between calls. Soft discs and rings make up the clouds,
 * and strokes or a tiny box the sharp light. A painter that sets alpha, blend mode or line cap
 * itself restores the defaults before it returns.
 */
import type { Effect } from '../../../match/world/records/effects';
import { artRand } from '../art-noise';
import { box, seg } from '../brush';
import type { EffectPainter } from './painter';
import { drawSoftDisc, type SoftDisc } from './soft-discs';
import { drawSoftRing, type SoftRing } from './soft-rings';

/* Shots that arrive: puffs, sparks and the pressure ring of a blast. */

const MIST: SoftDisc = { rgb: '180,40,40' };
const WOUND: SoftDisc = { rgb: '220,80,60' };
const FLECK: SoftDisc = { rgb: '140,60,50' };

export const drawSniperImpact: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const grown = 1 + 3 * p;
  const shown = 0.7 * q * q;
  drawSoftDisc(ctx, MIST, sx, sy, 4 * grown, 0.6 * shown);
  const noise = artNoise(ef, 0);
  const x = sx + 2 * (noise() - 0.5);
  drawSoftDisc(ctx, WOUND, x, sy + 2 * (noise() - 0.5), 2 * grown, 0.5 * shown);
  if (p >= 0.5) return;
  for (let i = 0; i < 3; i++) {
    // Steps of 2.1 radians are about a third of a turn, so the three flecks spread evenly around
    // the hit.
    const angle = 7 * ef.seed + 2.1 * i;
    const far = 5 * grown * p;
    drawSoftDisc(ctx, FLECK, sx + Math.cos(angle) * far, sy + Math.sin(angle) * far, 1.5 * q, 0.4 * shown);
  }
};

/** Noise that changes every sixtieth of a second of the effect's life. */
function artNoise(ef: Effect, index: number): () => number {
  // Scaling before rounding down keeps the seed's fraction: 0.2 and 0.7 would otherwise both
  // become 0.
  return artRand(Math.floor(ef.seed * 1e9) + index, Math.floor(60 * ef.age));
}

const CLOTH: SoftDisc = { rgb: '176,160,132' };

/** A rifle bullet strikes a soldier: cloth and dust fly back toward the shooter. */
export const drawRifleHit: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  // `??` keeps an angle of 0; only a missing angle falls back to the seed.
  const back = ef.angle ?? ef.seed;
  const skew = ef.seed / (Math.PI * 2) - 0.5;
  for (let i = 0; i < 3; i++) {
    const angle = back + 0.9 * (i - 1) + 0.6 * skew;
    const far = p * (2.2 + 1.3 * i);
    const y = sy + Math.sin(angle) * far - 2.5 * p;
    drawSoftDisc(ctx, CLOTH, sx + Math.cos(angle) * far, y, 0.8 + p * (1.8 + 0.4 * i), 0.55 * q);
  }
  if (p < 0.25) {
    ctx.globalAlpha = 1 - p / 0.25;
    box(ctx, 'rgb(255,238,200)', sx - 0.6, sy - 0.6, 1.2, 1.2);
  }
  ctx.globalAlpha = 1;
};

const STRIKE: SoftDisc = { rgb: '255,230,160' };
const RIFLE_STREAKS = ['rgb(255,200,90)', 'rgb(255,170,90)', 'rgb(255,140,90)'] as const;

/** A rifle bullet strikes something harder than a soldier. */
export const drawRifleSpark: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const back = ef.angle ?? ef.seed;
  const skew = ef.seed / (Math.PI * 2) - 0.5;
  ctx.globalCompositeOperation = 'lighter';
  if (p < 0.3) {
    const f = 1 - p / 0.3;
    drawSoftDisc(ctx, STRIKE, sx, sy, 1.6 * f + 0.4, f);
  }
  ctx.globalAlpha = q;
  ctx.lineCap = 'round';
  const drop = 4 * p * p;
  for (let i = 0; i < 3; i++) {
    const angle = back + 0.75 * (i - 1) + 0.8 * skew;
    const outer = p * (7 + 2.5 * i);
    // A streak is at most 2.6 px long. At `p` = 0.2 the first reaches 1.4 px, and without the
    // clamp its tail would start 1.2 px behind the hit.
    const inner = Math.max(0, outer - 2.6);
    const dx = Math.cos(angle);
    const dy = Math.sin(angle);
    seg(ctx, RIFLE_STREAKS[i], 0.7, sx + dx * inner, sy + dy * inner + drop, sx + dx * outer, sy + dy * outer + drop);
  }
  ctx.lineCap = 'butt';
  ctx.globalCompositeOperation = 'source-over';
  ctx.globalAlpha = 1;
};

// ---------------------------------------------------------------- pressure

const WAVE: SoftRing = { rgb: '255,245,200' };
const SWEPT_DUST: SoftRing = { rgb: '210,185,130' };

export const drawShockwave: EffectPainter = (ctx, _ef, sx, sy, p, q) => {
  drawSoftRing(ctx, WAVE, 3 * q, 0.65 * q * q, sx, sy, 90 * p);
  // The dust stays at three quarters of the wave's radius: 33.75 against 45 at `p` = 0.5.
  drawSoftRing(ctx, SWEPT_DUST, 10 * q, 0.2 * q * q, sx, sy, 67.5 * p);
};
