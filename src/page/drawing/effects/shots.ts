import type { Effect } from '../../../match/world/records/effects';
import { view } from '../../../match/world/state';
import { box, disc, oval, seg } from '../brush';
import { ctxGrad } from '../gradients';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import type { Picture, Surface2D } from '../types';
import type { EffectPainter } from './painter';
import { drawSoftDisc, type SoftDisc } from './soft-discs';
import { addDot } from './strokes';

/* Weapons that fire: the flash at the muzzle and what flies or shines from there to the target. */

// ---------------------------------------------------------------- from shooter to target

export const drawBullet: EffectPainter = (ctx, ef, sx, sy, p) => {
  const ex = ef.tx - view.camX;
  const ey = ef.ty - view.camY;
  if (p < 0.35) {
    const t = 1 - p / 0.35;
    ctx.globalAlpha = 0.6 * t;
    seg(ctx, 'rgb(255,224,96)', 2.5, sx, sy, ex, ey);
    ctx.globalAlpha = t;
    seg(ctx, 'rgb(255,255,200)', 0.8, sx, sy, ex, ey);
  }
  if (p < 0.15) {
    const f = 1 - p / 0.15;
    drawSoftDisc(ctx, HIT_FLASH, ex, ey, 3.5 * f, f);
  }
  if (p > 0.03 && p < 0.58) kickUpDust(ctx, ef.seed, ex, ey, (p - 0.03) / 0.55);
  if (p < 0.3) ricochet(ctx, ef.seed, ex, ey, p / 0.3);
};

const HIT_FLASH: SoftDisc = { rgb: '255,240,180' };
const DUST: SoftDisc = { rgb: '160,140,110' };

const UP = -Math.PI / 2;

function kickUpDust(ctx: Surface2D, seed: number, x: number, y: number, d: number): void {
  for (let i = 0; i < 3; i++) {
    const angle = UP + 0.7 * (i - 1) + seed;
    const far = d * (7 + 3 * i);
    const py = y + Math.sin(angle) * far - 5 * d;
    drawSoftDisc(ctx, DUST, x + Math.cos(angle) * far, py, 1.5 + 2.5 * d, 0.35 * (1 - d));
  }
}

/** The sparks cool from yellow to red while they fly, all three alike. */
function ricochet(ctx: Surface2D, seed: number, x: number, y: number, r: number): void {
  const heat = Math.max(0, 1 - 2 * r);
  ctx.globalAlpha = 0.7 * (1 - r);
  ctx.strokeStyle = `rgb(255,${Math.floor(200 * heat)},${Math.floor(60 * heat)})`;
  ctx.lineWidth = 1.4;
  ctx.lineCap = 'round';
  ctx.beginPath();
  for (let i = 0; i < 3; i++) {
    const angle = UP + Math.PI * (0.6 * ((seed + 1.9 * i) % 1) - 0.3);
    const far = r * (18 + 14 * i);
    addDot(ctx, x + Math.cos(angle) * far, y + Math.sin(angle) * far);
  }
  ctx.stroke();
  ctx.lineCap = 'butt';
}

const WHITE: SoftDisc = { rgb: '255,255,255' };

export const drawSniperTracer: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const ex = ef.tx - view.camX;
  const ey = ef.ty - view.camY;
  ctx.globalAlpha = 0.95 * q * Math.min(8 * p, 1);
  seg(ctx, 'rgba(120,220,255,0.5)', 3, sx, sy, ex, ey);
  seg(ctx, '#fff', 1, sx, sy, ex, ey);
  drawSoftDisc(ctx, WHITE, ex, ey, 2 * q, 0.9 * q);
};

/** Every tank that adds its light makes the beam and its flash wider. */
export const drawPrismBeam: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const ex = ef.tx - view.camX;
  const ey = ef.ty - view.camY;
  const boosted = ef.boosted ?? 0;
  const shown = q * Math.min(6 * p, 1);
  const width = 2 + 1.5 * boosted;
  ctx.globalAlpha = 0.6 * shown;
  seg(ctx, 'rgba(100,180,255,0.4)', width + 4 + 2 * boosted, sx, sy, ex, ey);
  ctx.globalAlpha = 0.95 * shown;
  seg(ctx, '#fff', width, sx, sy, ex, ey);
  seg(ctx, 'rgba(200,230,255,0.8)', 0.4 * width, sx, sy, ex, ey);
  drawSoftDisc(ctx, WHITE, ex, ey, 3 + 2 * boosted, 0.9 * q);
  ctx.globalAlpha = 0.9 * q * 0.2 * q;
  oval(ctx, 'rgb(100,180,255)', ex, ey + 2, 8 + 4 * boosted, 3);
};

export const drawPrismLink: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  const ex = ef.tx - view.camX;
  const ey = ef.ty - view.camY;
  ctx.globalAlpha = 0.7 * q;
  seg(ctx, 'rgba(150,200,255,0.5)', 2, sx, sy, ex, ey);
  seg(ctx, 'rgba(220,240,255,0.6)', 0.8, sx, sy, ex, ey);
};

/** Length of a rifle bullet's streak, px. */
const GLINT = 3.2;

/** The bullet arrives as the effect ends, when its hit begins to show. */
export const drawRifleGlint: EffectPainter = (ctx, ef, sx, sy, p) => {
  const dx = ef.tx - view.camX - sx;
  const dy = ef.ty - view.camY - sy;
  const back = GLINT / (Math.hypot(dx, dy) || Infinity);
  const x = sx + dx * p;
  const y = sy + dy * p;
  ctx.globalCompositeOperation = 'lighter';
  ctx.globalAlpha = 0.8;
  ctx.lineCap = 'round';
  seg(ctx, 'rgb(255,245,210)', 0.8, x - dx * back, y - dy * back, x, y);
  ctx.lineCap = 'butt';
  ctx.globalCompositeOperation = 'source-over';
};

// ---------------------------------------------------------------- at the muzzle

const BARREL_SMOKE: SoftDisc = { rgb: '150,150,150' };

let muzzlePicture: Picture | null = null;
whenPicturesAreLost(() => void (muzzlePicture = null));

/** One picture is enough, since the flash only shrinks and fades. */
export const drawMuzzle: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const aim = ef.angle ?? ef.seed;
  muzzlePicture ??= bakeMuzzle();
  ctx.save();
  ctx.translate(sx, sy);
  ctx.rotate(aim);
  ctx.globalAlpha = q * q * q;
  ctx.drawImage(muzzlePicture, -MUZZLE_BACK * q, -MUZZLE_SIDE * q, MUZZLE_LENGTH * q, 2 * MUZZLE_SIDE * q);
  ctx.restore();
  if (p > 0.4) drawBarrelSmoke(ctx, ef, sx, sy, aim, (p - 0.4) / 0.6);
};

/**
 * The picture's reach in px behind the muzzle and to either side, its whole length in px, and its resolution in picture
 * pixels per world pixel.
 */
const MUZZLE_BACK = 4;
const MUZZLE_SIDE = 12;
const MUZZLE_LENGTH = 26;
const MUZZLE_DENSITY = 4;

/** A cone of burning gas along the barrel, white-hot at the muzzle. */
function bakeMuzzle(): Picture {
  const { picture, ctx } = makePicture(MUZZLE_LENGTH * MUZZLE_DENSITY, 2 * MUZZLE_SIDE * MUZZLE_DENSITY);
  ctx.scale(MUZZLE_DENSITY, MUZZLE_DENSITY);
  ctx.translate(MUZZLE_BACK, MUZZLE_SIDE);
  const gas = ctx.createRadialGradient(3, 0, 0, 3, 0, 18);
  gas.addColorStop(0, 'rgb(255,255,245)');
  gas.addColorStop(0.25, 'rgba(255,230,120,0.9)');
  gas.addColorStop(0.6, 'rgba(255,160,40,0.6)');
  gas.addColorStop(1, 'rgba(255,80,0,0)');
  box(ctx, gas, -MUZZLE_BACK, -MUZZLE_SIDE, MUZZLE_LENGTH, 2 * MUZZLE_SIDE);
  ctx.globalCompositeOperation = 'destination-in';
  box(ctx, coneMask(ctx), -MUZZLE_BACK, -MUZZLE_SIDE, MUZZLE_LENGTH, 2 * MUZZLE_SIDE);
  ctx.globalCompositeOperation = 'source-over';
  const core = ctx.createRadialGradient(2, 0, 0, 2, 0, 5.5);
  core.addColorStop(0, 'rgb(255,255,240)');
  core.addColorStop(0.35, 'rgba(255,255,240,0.9)');
  core.addColorStop(1, 'rgba(255,235,170,0)');
  disc(ctx, core, 2, 0, 5.5);
  return picture;
}

/** Half the cone's angle, and how far to either side of its edges the gas thins out, in radians. */
const CONE = 0.5;
const CONE_RIM = 0.3;

function coneMask(ctx: Surface2D): CanvasGradient {
  const turn = Math.PI * 2;
  const mask = ctx.createConicGradient(-CONE - CONE_RIM, -2, 0);
  mask.addColorStop(0, 'rgba(0,0,0,0)');
  mask.addColorStop((2 * CONE_RIM) / turn, '#000');
  mask.addColorStop((2 * CONE) / turn, '#000');
  mask.addColorStop((2 * (CONE + CONE_RIM)) / turn, 'rgba(0,0,0,0)');
  return mask;
}

function drawBarrelSmoke(ctx: Surface2D, ef: Effect, sx: number, sy: number, aim: number, s: number): void {
  const x = sx - 4 * Math.cos(aim) + 5 * s * Math.sin(8 * ef.age);
  drawSoftDisc(ctx, BARREL_SMOKE, x, sy - 4 * Math.sin(aim) - 10 * s, 2 + 4 * s, 0.3 * (1 - s));
}

/** Steps in the strength of a flash; each has its own gradient. */
const RIFLE_STEPS = 16;

export const drawRifleFlash: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  ctx.save();
  ctx.translate(sx, sy);
  ctx.rotate(ef.angle ?? ef.seed);
  ctx.globalCompositeOperation = 'lighter';
  ctx.globalAlpha = 1;
  disc(ctx, rifleGlow(ctx, Math.round(q * RIFLE_STEPS) / RIFLE_STEPS), 1, 0, 5.5);
  ctx.globalAlpha = 0.95 * q;
  const spike = (4.2 + (1.6 * ef.seed) / (Math.PI * 2)) * (0.6 + 0.4 * q);
  ctx.fillStyle = 'rgb(255,214,120)';
  ctx.beginPath();
  ctx.moveTo(0, -1.1);
  ctx.lineTo(spike, 0);
  ctx.lineTo(0, 1.1);
  ctx.closePath();
  ctx.moveTo(0.4, 0);
  ctx.lineTo(1.4, -2.4);
  ctx.lineTo(1.2, 0);
  ctx.lineTo(1.4, 2.4);
  ctx.closePath();
  ctx.fill();
  ctx.globalAlpha = q;
  disc(ctx, 'rgb(255,255,240)', 0.6, 0, 1.15);
  ctx.restore();
  ctx.globalAlpha = 1;
};

function rifleGlow(ctx: Surface2D, g: number): CanvasGradient {
  return ctxGrad(ctx, `rflash:${g}`, () => {
    const glow = ctx.createRadialGradient(1, 0, 0, 1, 0, 5.5);
    glow.addColorStop(0, `rgba(255,240,190,${0.55 * g})`);
    glow.addColorStop(1, 'rgba(255,150,40,0)');
    return glow;
  });
}
