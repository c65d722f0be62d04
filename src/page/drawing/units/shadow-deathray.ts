import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { UDEF } from '../../../match/world/units';
import { artRand } from '../art-noise';
import { box, disc, oval, seg, shape } from '../brush';
import { ctxGrad } from '../gradients';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { drawSmokeTrail } from './drone-trail';
import { enterHull } from './hull';
import { airLight, unitGlowBlur } from './light';

// ---------------------------------------------------------------- the attack drone

/** The one-way attack drone: a grey triangle, tinted in its side's colour. */
export function drawUnit_SHADOW_DRONE(e: Unit, s: Point, look: UnitLook): void {
  if (!surface.isBaking) drawSmokeTrail(e, look.moving);
  const { ctx } = surface;
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  if (look.moving) sputter(ctx, e);
  if (!look.crashShadowOff) oval(ctx, 'rgba(0,0,0,0.18)', 2, 2, 10, 4);
  shape(ctx, '#aaa', 0, -10, -10, 6, -6, 6, 0, 1, 6, 6, 10, 6);
  // The tint and the light cover the wing, whose outline is still the current path.
  ctx.globalAlpha = look.alpha * 0.5;
  ctx.fillStyle = look.col;
  ctx.fill();
  airLight(ctx, 11, 'y');
  ctx.globalAlpha = look.alpha;
  oval(ctx, '#888', 0, -1, 2.5, 9);
  ctx.globalAlpha = look.alpha * 0.75;
  ctx.fillStyle = look.col;
  ctx.fill();
  ctx.globalAlpha = look.alpha;
  disc(ctx, 'rgba(255,50,50,0.9)', 0, -6, 1.8);
  box(ctx, look.lcol, -6, 4, 12, 1.2);
  ctx.restore();
}

/** A piston engine's exhaust: it flickers with game time, so it stands still in a pause. */
function sputter(ctx: Surface2D, e: Unit): void {
  const rand = artRand(e.id, Math.floor(60 * clock.gameTime));
  const strength = 0.3 + 0.4 * rand();
  oval(ctx, `rgba(180,120,40,${strength})`, 0, 10, 2, 4 + 2 * rand());
  oval(ctx, `rgba(120,120,120,${0.6 * strength})`, 0, 13, 1.5, 3);
}

// ---------------------------------------------------------------- the orbital weapon

/** The scale at which the weapon is drawn; its crash marks and fragments have the same scale. */
const DEATHRAY_SCALE = 1.4;

/** The share of the reload that the weapon spends warming up, just before it is ready. */
const WARM_UP = 0.3;

/** The orbital weapon; its fins, rings and lens show how near the next shot is. */
export function drawUnit_DEATHRAY(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const charge = deathrayCharge(e);
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  ctx.scale(DEATHRAY_SCALE, DEATHRAY_SCALE);
  if (!look.crashShadowOff) oval(ctx, 'rgba(0,0,0,0.22)', 3, 3, 22, 10);
  for (const side of [-1, 1]) drawRadiator(ctx, side, charge);
  drawSpine(ctx, look);
  drawLens(ctx, charge);
  for (const x of [-4, 4]) {
    oval(ctx, '#20252c', x, 21, 3, 2);
    if (look.moving) oval(ctx, 'rgba(120,190,255,0.5)', x, 25, 2, 4.5);
  }
  const beacon = Math.sin(3 * clock.animTick) > 0 ? '#ff4444' : '#661111';
  for (const x of [-27, 27]) disc(ctx, beacon, x, -9, 1.5);
  ctx.restore();
}

/** 0 after a shot, 1 when the weapon is ready. */
function deathrayCharge(e: Unit): number {
  const waiting = e.attackTimer * UDEF.DEATHRAY.attackRate;
  return Math.max(0, Math.min(1, 1 - waiting / WARM_UP));
}

/** A swept fin whose ribs glow with the charge. */
function drawRadiator(ctx: Surface2D, side: number, charge: number): void {
  ctx.save();
  ctx.scale(side, 1);
  shape(ctx, finMetal(ctx), 5, -11, 25, -17, 28, -2, 7, 3);
  ctx.clip();
  const heat = `${Math.round(150 - 90 * charge)},${Math.round(80 - 55 * charge)}`;
  const rib = `rgba(255,${heat},${(0.14 + 0.76 * charge).toFixed(2)})`;
  for (let i = 0; i < 5; i++) {
    const out = i / 4;
    seg(ctx, rib, 1.1, 8 + 18 * out, -11.5 - 5.5 * out, 9 + 18 * out, 2 - 4 * out);
  }
  ctx.restore();
}

function finMetal(ctx: Surface2D): CanvasGradient {
  return ctxGrad(ctx, 'deathray-fin', () => {
    const metal = ctx.createLinearGradient(5, 0, 28, 0);
    metal.addColorStop(0, '#3d4654');
    metal.addColorStop(1, '#222932');
    return metal;
  });
}

function drawSpine(ctx: Surface2D, { col, lcol }: UnitLook): void {
  shape(ctx, spineMetal(ctx), -6, -24, 6, -24, 9, -5, 7, 20, -7, 20, -9, -5);
  ctx.strokeStyle = 'rgba(255,255,255,0.14)';
  ctx.lineWidth = 1;
  ctx.stroke();
  box(ctx, col, -7, 5, 14, 3);
  box(ctx, lcol, -7, 5, 14, 1);
}

function spineMetal(ctx: Surface2D): CanvasGradient {
  return ctxGrad(ctx, 'deathray-spine', () => {
    const metal = ctx.createLinearGradient(0, -9, 0, 11);
    metal.addColorStop(0, '#7a8598');
    metal.addColorStop(0.5, '#4a525f');
    metal.addColorStop(1, '#2b313a');
    return metal;
  });
}

/** The rings around the lens get smaller toward the nose. */
function drawLens(ctx: Surface2D, charge: number): void {
  const tint = `${Math.round(140 + 115 * charge)},${Math.round(220 + 35 * charge)}`;
  ctx.strokeStyle = `rgba(${tint},255,${(0.25 + 0.7 * charge).toFixed(2)})`;
  ctx.lineWidth = 1.5;
  for (let i = 0; i < 3; i++) {
    const r = 10 - 2 * i;
    ctx.beginPath();
    ctx.ellipse(0, -24 - 3 * i, r, 0.34 * r, 0, 0, 2 * Math.PI);
    ctx.stroke();
  }
  const light = ctx.createRadialGradient(0, -25, 1, 0, -25, 8);
  light.addColorStop(0, `rgba(255,255,255,${0.5 + 0.5 * charge})`);
  light.addColorStop(0.5, `rgba(120,225,255,${0.35 + 0.6 * charge})`);
  light.addColorStop(1, 'rgba(20,60,90,0.15)');
  ctx.shadowColor = '#9fe8ff';
  ctx.shadowBlur = unitGlowBlur(4 + 26 * charge);
  oval(ctx, light, 0, -25, 8, 4.5);
  ctx.shadowBlur = 0;
}
