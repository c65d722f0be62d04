import { SOLDIER_STANCES, type SoldierView, soldierStance } from '../../../match/combat/soldier-pose';
import type { Unit } from '../../../match/world/entity';
import { fallen } from '../../../match/world/entity';
import { box, oval } from '../brush';
import { ctxGrad } from '../gradients';
import { WALK_RATE } from '../stride';
import type { Surface2D } from '../types';
import { solHelmet, solJogArms, solLeg, solTorso } from './body';
import { drawCivAct } from './civilian-acts';
import { knockLean } from './constants';
import { drawSoldierCorpse } from './corpses';
import { solWeapon } from './weapons';

/**
 * Walking and jogging: radians per second of the legs' swing, stride length as a factor, and how far the body bobs, px.
 */
const WALK = { rate: WALK_RATE, stride: 1, bob: 0.5 };
const JOG = { rate: 15, stride: 1.3, bob: 1.2 };

/** How far a sniper's shot shoves him back, in px. */
const SNIPER_KICK = 4;

/** Radians a second at which a firing soldier's weapon jolts, and how far back, in px. */
const JOLT = { rate: 22, px: 1.5 };

/** Steps of a jolt, half a pixel each; each step has its own cached picture. */
const JOLT_STEPS = 3;

/** The jolt step to draw while a picture for many soldiers is taken; null at any other time. */
export const heldJolt = { step: null as number | null };

/** Draws a soldier or civilian, alive or dead, at a point of the view. All of them walk in step. */
export function drawSoldier(
  ctx: Surface2D,
  e: Unit,
  sx: number,
  sy: number,
  col: string,
  lcol: string,
  acol: string,
  moving: boolean,
  t: number,
): void {
  ctx.save();
  ctx.translate(sx, sy);
  if (e.dead) drawSoldierCorpse(ctx, fallen(e), col, lcol);
  else drawLiving(ctx, e, col, lcol, acol, moving, t);
  ctx.restore();
}

function drawLiving(
  ctx: Surface2D,
  e: Unit,
  col: string,
  lcol: string,
  acol: string,
  moving: boolean,
  t: number,
): void {
  const lean = tipOver(ctx, e);
  if (e.type === 'CIVILIAN' && e.creature?.civAct && e.creature.civAct !== 'jog' && !moving && lean === 0) {
    drawCivAct(ctx, e, col, lcol, t);
    return;
  }
  const { view, mirror: fx } = SOLDIER_STANCES[soldierStance(e.facingAngle || 0)];
  const jogging = moving && e.creature?.civAct === 'jog';
  const gait = jogging ? JOG : WALK;
  const swing = moving ? Math.sin(gait.rate * t) : 0;
  const stride = swing * gait.stride;
  const step = heldJolt.step;
  const jolt = step !== null ? step / JOLT_STEPS : lean === 0 ? joltOf(e, t) : 0;

  oval(ctx, groundShadow(ctx), 0, 7.9, 7.4, 3);
  ctx.translate(0, -Math.abs(swing) * gait.bob);
  drawLegs(ctx, view, fx, stride);
  const civ = e.type === 'CIVILIAN';
  solTorso(ctx, col, lcol, view, fx, civ);
  if (jogging) solJogArms(ctx, view, fx, stride);
  else solWeapon(ctx, col, lcol, acol, e.type, view, fx, jolt * JOLT.px);
  solHelmet(ctx, col, lcol, view, fx, civ);
  if (e.type === 'MEDIC') markMedic(ctx, view === 'side' ? 0.9 * fx : 0);
  if (e.type === 'ENGINEER') markEngineer(ctx, view === 'side' ? 5.8 : 7.2);
}

/** How far back a soldier's weapon is at this moment, 0 to 1. */
function joltOf(e: Unit, t: number): number {
  return e.state === 'attacking' ? Math.max(0, Math.sin(JOLT.rate * t)) : 0;
}

/** The jolt at this moment in steps, from 0 to `JOLT_STEPS`. */
export function joltStep(e: Unit, t: number): number {
  return Math.round(joltOf(e, t) * JOLT_STEPS);
}

/** How far a sniper is still shoved back by his last shot, in px. */
export function sniperKick(e: Unit): number {
  return e.recoil > 0 ? SNIPER_KICK * Math.min(1, e.recoil) : 0;
}

/** Shoves a sniper back after a shot, and tips over a soldier hit by a blast; returns how far he has tipped. */
function tipOver(ctx: Surface2D, e: Unit): number {
  const kick = heldJolt.step === null ? sniperKick(e) : 0;
  if (kick > 0) ctx.translate(-Math.cos(e.facingAngle) * kick, -Math.sin(e.facingAngle) * kick);
  const lean = knockLean(e);
  if (lean > 0) {
    ctx.rotate((e.knockSide * lean * Math.PI) / 2);
    ctx.scale(1, 1 - 0.3 * lean);
  }
  return lean;
}

function groundShadow(ctx: Surface2D): CanvasGradient {
  return ctxGrad(ctx, 'sol_shadow', () => {
    const soft = ctx.createRadialGradient(0, 7.9, 0, 0, 7.9, 7.4);
    soft.addColorStop(0, 'rgba(0,0,0,0.42)');
    soft.addColorStop(0.6, 'rgba(0,0,0,0.23)');
    soft.addColorStop(1, 'rgba(0,0,0,0)');
    return soft;
  });
}

/** Draws the far leg first. Seen from the front or behind, the feet move apart and together. */
function drawLegs(ctx: Surface2D, view: SoldierView, fx: number, stride: number): void {
  if (view === 'side') {
    solLeg(ctx, -0.3, 3.4, fx, -3.4 * stride, true);
    solLeg(ctx, 0.3, 3.4, fx, 3.4 * stride, false);
    return;
  }
  solLeg(ctx, -2.1, 3.6, 1, -1.5 * stride, view === 'back');
  solLeg(ctx, 2.1, 3.6, 1, 1.5 * stride, view === 'back');
}

function markMedic(ctx: Surface2D, x: number): void {
  box(ctx, '#eef0f1', x - 1.6, -10, 3.2, 2.1);
  box(ctx, '#c02020', x - 0.3, -9.8, 0.6, 1.7);
  box(ctx, '#c02020', x - 0.85, -9.25, 1.7, 0.6);
}

function markEngineer(ctx: Surface2D, width: number): void {
  box(ctx, 'rgba(255,171,36,0.94)', -width / 2, -2.5, width, 1.5);
  box(ctx, 'rgba(255,255,255,0.8)', -width / 2, -2.5, width, 0.45);
}
