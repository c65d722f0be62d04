import type { SoldierView } from '../../../match/combat/soldier-pose';
import { box, disc, oval, seg, shape } from '../brush';
import { gfxLine, gfxRR } from '../buildings/primitives';
import type { Surface2D } from '../types';
import { SOL_HL, SOL_P, solLight } from './constants';

/* The parts of a standing figure. The origin is the soldier's position; his soles are `GROUND` px below it. */

export const GROUND = 8.4;

/**
 * Draws a leg from the hip down. `fxx` is −1 for a mirrored view, `ang` is how far the foot swings, px, and `back`
 * marks the far leg, which is darker.
 */
export function solLeg(ctx: Surface2D, hx: number, hy: number, fxx: number, ang: number, back: boolean): void {
  const swing = fxx * ang;
  const kneeX = hx + 0.55 * swing;
  const footX = hx + swing;
  const cloth = back ? SOL_P.clothD : SOL_P.cloth;
  gfxLine(ctx, hx, hy, kneeX, hy + 2.9, cloth, 3.1);
  gfxLine(ctx, kneeX, hy + 2.9, footX, GROUND, cloth, 2.7);
  if (!back) gfxLine(ctx, hx + 0.9 * fxx, hy, kneeX + 0.9 * fxx, hy + 2.5, SOL_HL, 0.7);
  gfxRR(ctx, kneeX - 1.2 + 0.4 * fxx, hy + 2.1, 2.4, 1.8, 0.6, back ? SOL_P.vestD : '#33372a');
  gfxRR(ctx, footX - 1.95, GROUND - 0.5, 3.9, 2.2, 0.8, SOL_P.boot);
  oval(ctx, 'rgba(0,0,0,0.3)', footX, GROUND + 1.5, 2.1, 0.5);
}

/** A straight arm from shoulder to hand; `band` adds an armband in the side's colours. */
export function solArm(
  ctx: Surface2D,
  col: string,
  lcol: string,
  sx: number,
  sy: number,
  ex: number,
  ey: number,
  back: boolean,
  band: boolean,
): void {
  gfxLine(ctx, sx, sy, ex, ey, back ? SOL_P.clothD : SOL_P.cloth, 2.5);
  if (!band) return;
  drawArmband(ctx, col, 0.06, 0.54, sx, sy, ex, ey);
  drawArmband(ctx, lcol, 0.16, 0.44, sx, sy, ex, ey);
}

/** A band around the sleeve. `from` and `to` are its edges, as shares of the way from the shoulder to the hand. */
function drawArmband(
  ctx: Surface2D,
  paint: string,
  from: number,
  to: number,
  sx: number,
  sy: number,
  ex: number,
  ey: number,
): void {
  ctx.lineCap = 'butt';
  const dx = ex - sx;
  const dy = ey - sy;
  seg(ctx, paint, 2.7, sx + dx * from, sy + dy * from, sx + dx * to, sy + dy * to);
}

/** The torso; `civ` for a civilian's shirt. */
export function solTorso(ctx: Surface2D, col: string, lcol: string, view: SoldierView, fx: number, civ: boolean): void {
  if (view === 'side') drawFromSide(ctx, col, lcol, fx, civ);
  else if (view === 'front') drawFromFront(ctx, col, lcol, civ);
  else drawFromBack(ctx, col, lcol, civ);
}

const TOP = -5.2;
const HEIGHT = 9.5;

/** Finishes a torso with a lit top edge, and with light and shade. */
function finishTorso(ctx: Surface2D, half: number): void {
  box(ctx, SOL_HL, -half + 0.8, TOP, 2 * half - 1.6, 0.8);
  ctx.save();
  ctx.beginPath();
  ctx.rect(-half, TOP, 2 * half, HEIGHT);
  ctx.clip();
  solLight(ctx, -half, TOP, 2 * half, HEIGHT);
  ctx.restore();
}

function drawFromSide(ctx: Surface2D, col: string, lcol: string, fx: number, civ: boolean): void {
  ctx.save();
  ctx.scale(fx, 1);
  gfxRR(ctx, -5.3, -4.4, 3.4, 6.6, 1.1, SOL_P.clothD);
  box(ctx, SOL_P.strap, -5.1, -1.4, 3.2, 0.7);
  shape(ctx, SOL_P.cloth, -2.7, TOP, 2.7, TOP, 3.1, -2, 2.6, 4.3, -2.5, 4.3, -3.1, -2);
  gfxRR(ctx, -2.8, -4.5, 5.7, 6.3, 1, col);
  box(ctx, lcol, -2.4, -4.5, 4.9, 0.9);
  box(ctx, 'rgba(0,0,0,0.2)', -2.8, 0.2, 5.7, 1.6);
  if (!civ) {
    gfxRR(ctx, -0.5, 0.5, 1.5, 1.8, 0.4, SOL_P.vestD);
    gfxRR(ctx, 1.3, 0.5, 1.5, 1.8, 0.4, SOL_P.vestD);
    gfxLine(ctx, -2, -4.2, 2.2, 0.6, SOL_P.strap, 0.6);
  }
  box(ctx, SOL_P.clothD, -2.7, 2, 5.4, 1.1);
  ctx.restore();
  finishTorso(ctx, 3.1);
}

function drawFromFront(ctx: Surface2D, col: string, lcol: string, civ: boolean): void {
  shape(ctx, SOL_P.cloth, -4.2, TOP, 4.2, TOP, 4.4, -2.4, 3.5, 4.3, -3.5, 4.3, -4.4, -2.4);
  gfxRR(ctx, -3.5, -4.4, 7, 6.4, 1.2, col);
  box(ctx, lcol, -2.9, -4.4, 5.8, 0.9);
  box(ctx, 'rgba(0,0,0,0.2)', -3.5, 0.4, 7, 1.6);
  if (!civ) {
    for (const x of [-3, -0.95, 1.1]) gfxRR(ctx, x, -0.4, 1.9, 2.2, 0.4, SOL_P.vestD);
    for (const side of [-1, 1]) gfxLine(ctx, 2.5 * side, TOP + 0.2, 2.2 * side, -2.6, SOL_P.strap, 0.8);
  }
  box(ctx, SOL_P.clothD, -3.5, 2.1, 7, 1.1);
  finishTorso(ctx, 4.4);
}

function drawFromBack(ctx: Surface2D, col: string, lcol: string, civ: boolean): void {
  shape(ctx, SOL_P.cloth, -4, TOP, 4, TOP, 4.2, -2.4, 3.3, 4.3, -3.3, 4.3, -4.2, -2.4);
  if (civ) {
    gfxRR(ctx, -3.4, -4.5, 6.8, 6.6, 1.2, col);
    box(ctx, lcol, -1.6, -4.9, 3.2, 0.8);
  } else {
    gfxRR(ctx, -3.2, -4.2, 6.4, 6.4, 1.1, SOL_P.clothD);
    gfxRR(ctx, -2.8, -4, 5.6, 2.2, 0.6, col);
    box(ctx, lcol, -2.8, -4, 5.6, 0.6);
    for (const side of [-1, 1]) gfxLine(ctx, 2.4 * side, -4.2, 2.4 * side, 1.8, SOL_P.strap, 0.6);
    gfxRR(ctx, -3.3, 1.4, 6.6, 1.7, 0.8, SOL_P.vestD);
    ctx.strokeStyle = lcol;
    ctx.lineWidth = 0.7;
    ctx.beginPath();
    ctx.moveTo(-1.4, 0.6);
    ctx.lineTo(0, -0.6);
    ctx.lineTo(1.4, 0.6);
    ctx.stroke();
    gfxLine(ctx, 3.7, -4.6, 4.3, -12, SOL_P.gunL, 0.5);
  }
  box(ctx, SOL_P.clothD, -3.3, 3, 6.6, 1);
  finishTorso(ctx, 4.2);
}

/** Head and helmet, or a civilian's hair and cap. */
export function solHelmet(
  ctx: Surface2D,
  col: string,
  lcol: string,
  view: SoldierView,
  fx: number,
  civ: boolean,
): void {
  ctx.save();
  if (view === 'side') ctx.translate(0.9 * fx, 0);
  drawFace(ctx, view, fx);
  if (civ) drawCap(ctx, lcol, view, fx);
  else drawHelmet(ctx, col, lcol, view, fx);
  ctx.restore();
}

function drawFace(ctx: Surface2D, view: SoldierView, fx: number): void {
  if (view === 'back') {
    gfxRR(ctx, -1.6, -7.4, 3.2, 2.6, 0.8, SOL_P.nape);
    return;
  }
  if (view === 'front') {
    gfxRR(ctx, -2.1, -7.9, 4.2, 3.6, 1.2, SOL_P.skin);
    box(ctx, SOL_P.skinD, -1.4, -5, 2.8, 0.7);
    for (const side of [-1, 1]) box(ctx, '#20211c', 0.95 * side - 0.3, -6.9, 0.6, 0.7);
    return;
  }
  gfxRR(ctx, -1.5 + 0.3 * fx, -7.9, 3.1, 3.6, 1, SOL_P.skin);
  box(ctx, SOL_P.skinD, -1 + 0.3 * fx, -5, 2.2, 0.7);
  box(ctx, '#20211c', 1.05 * fx - 0.3, -6.9, 0.6, 0.7);
}

function drawCap(ctx: Surface2D, lcol: string, view: SoldierView, fx: number): void {
  const half = view === 'side' ? 2.4 : 2.6;
  gfxRR(ctx, -half, -9.4, 2 * half, view === 'back' ? 4 : 2.4, 1.2, '#3b2c1f');
  gfxRR(ctx, -half - 0.1, -10.2, 2 * half + 0.2, 2.2, 1.1, '#8f8672');
  if (view === 'side') gfxRR(ctx, fx > 0 ? 1.6 : -3.6, -8.6, 2, 0.7, 0.3, '#7b735f');
  box(ctx, lcol, -half, -8.7, 2 * half, 0.7);
  box(ctx, SOL_HL, -half + 0.6, -10.2, 2 * half - 1.2, 0.7);
}

const CROWN = -10.7;
const BRIM = -7.4;

function drawHelmet(ctx: Surface2D, col: string, lcol: string, view: SoldierView, fx: number): void {
  const half = view === 'side' ? 3 : 3.2;
  ctx.fillStyle = SOL_P.helm;
  ctx.beginPath();
  ctx.moveTo(-half, BRIM);
  ctx.lineTo(0.5 - half, BRIM - 1);
  ctx.bezierCurveTo(0.6 - half, CROWN + 0.5, -1.5, CROWN, 0, CROWN);
  ctx.bezierCurveTo(1.5, CROWN, half - 0.6, CROWN + 0.5, half - 0.5, BRIM - 1);
  ctx.lineTo(half, BRIM);
  ctx.quadraticCurveTo(0, BRIM - 0.9, -half, BRIM);
  ctx.closePath();
  ctx.fill();
  ctx.save();
  ctx.clip();
  const width = 2 * half;
  const left = -half;
  box(ctx, SOL_HL, left, CROWN, width, 0.7);
  box(ctx, lcol, left, CROWN + 0.9, width, 1.1);
  box(ctx, col, left, CROWN + 2, width, 0.4);
  box(ctx, SOL_P.helmD, left, CROWN + 2.6, width, 0.8);
  solLight(ctx, left, CROWN, width, BRIM - CROWN);
  ctx.restore();
  ctx.strokeStyle = SOL_P.helmD;
  ctx.lineWidth = 0.5;
  ctx.beginPath();
  ctx.moveTo(-half, BRIM);
  ctx.quadraticCurveTo(0, BRIM - 0.9, half, BRIM);
  ctx.stroke();
  if (view === 'back') {
    box(ctx, SOL_P.helmD, -half + 0.3, BRIM - 0.8, 2 * half - 0.6, 0.7);
    box(ctx, SOL_P.strap, -1.7, BRIM - 0.2, 3.4, 0.6);
    return;
  }
  const mount = view === 'side' ? 1.3 * fx : 0;
  gfxRR(ctx, mount - 1.1, CROWN - 0.6, 2.2, 1.3, 0.4, SOL_P.vestD);
  box(ctx, '#9fd6ee', mount - 0.8, CROWN - 0.2, 1.6, 0.4);
}

/** A jogger's bent arms, which swing in the opposite direction to his legs; `sw` is his stride. */
export function solJogArms(ctx: Surface2D, view: SoldierView, fx: number, sw: number): void {
  if (view === 'side') {
    for (const [swing, cloth] of [
      [sw, SOL_P.clothD],
      [-sw, SOL_P.cloth],
    ] as const) {
      const a = 0.95 * swing;
      const elbowX = 0.3 * fx + 3 * fx * Math.sin(a);
      const elbowY = -3.8 + 3 * Math.cos(a);
      const handX = elbowX + 2.6 * fx * Math.sin(a + 1.5);
      const handY = elbowY + 2.6 * Math.cos(a + 1.5);
      gfxLine(ctx, 0.3 * fx, -3.8, elbowX, elbowY, cloth, 2.4);
      gfxLine(ctx, elbowX, elbowY, handX, handY, cloth, 2.1);
      gfxRR(ctx, handX - 0.8, handY - 0.8, 1.6, 1.6, 0.6, SOL_P.skin);
    }
    return;
  }
  const cloth = view === 'front' ? SOL_P.cloth : SOL_P.clothD;
  for (const side of [-1, 1]) {
    const s = sw * side;
    const handY = -2.2 + 1.4 * s;
    gfxLine(ctx, 4.1 * side, -3.6, 4.8 * side, -0.6 + 0.6 * s, cloth, 2.4);
    gfxLine(ctx, 4.8 * side, -0.6 + 0.6 * s, 3.3 * side, handY, cloth, 2.1);
    if (view === 'front') disc(ctx, SOL_P.skin, 3.3 * side, handY, 0.9);
  }
}
