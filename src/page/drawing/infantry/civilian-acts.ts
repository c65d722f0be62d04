/*
 * Draws a civilian's two idle pastimes, push-ups seen from the side and typing on a laptop seen
 * from the front. Every position comes from the time `t` and the unit's id, and nothing is kept
 * between calls, so a frame can be drawn in isolation. Within a scene, the order of the calls is
 * the depth order: what is nearer to the viewer is painted later.
 */
import type { Unit } from '../../../match/world/entity';
import { box, disc, oval } from '../brush';
import { gfxLine, gfxRR } from '../buildings/primitives';
import type { Surface2D } from '../types';
import { GROUND, solArm, solHelmet, solLeg, solTorso } from './body';
import { SOL_P } from './constants';

const HAIR = '#4a3a2c';
const EYE = '#20211c';
const SHADOW = 'rgba(0,0,0,0.26)';

/**
 * What an idle civilian does to pass the time, drawn around the current origin. The movement depends on the id, too, so
 * that two civilians don't move in step.
 */
export function drawCivAct(ctx: Surface2D, e: Unit, col: string, lcol: string, t: number): void {
  // A unit without `creature`, or with any other `civAct`, gets the laptop.
  if (e.creature?.civAct === 'pushups') drawPushUps(ctx, e, col, lcol, t);
  else drawLaptop(ctx, e, col, lcol, t);
}

// ---------------------------------------------------------------- push-ups

function drawPushUps(ctx: Surface2D, e: Unit, col: string, lcol: string, t: number): void {
  // One push-up takes 2π / 4.2, about 1.5 seconds; the id shifts the start by one radian per unit.
  const phase = 4.2 * t + e.id;
  // 1 with the arms stretched, 0 at the lowest point. The shoulder moves 3.3 px and the hip only
  // 2, while the boots stay put, so the body pivots around the feet.
  const up = 0.5 + 0.5 * Math.cos(phase);
  const shoulder = { x: 3.4, y: GROUND - 1.9 - 3.3 * up };
  const hip = { x: -2.4, y: GROUND - 1.1 - 2 * up };
  ctx.save();
  // All coordinates below are for a figure facing right; mirroring serves the other half of the
  // angles.
  ctx.scale(Math.cos(e.facingAngle) < 0 ? -1 : 1, 1);
  oval(ctx, SHADOW, -1.6, GROUND + 0.6, 10.5, 2.2);
  // The far arm, darker and shifted by 0.7, must come before the body; the near one follows after
  // the head.
  drawPropArm(ctx, shoulder.y, 0.7, SOL_P.clothD);
  gfxLine(ctx, hip.x, hip.y + 0.5, -8.2, GROUND - 0.4, SOL_P.clothD, 2.6);
  gfxLine(ctx, hip.x, hip.y, -8.5, GROUND - 0.7, SOL_P.cloth, 2.7);
  gfxRR(ctx, -9.8, GROUND - 1.9, 1.9, 2.9, 0.7, SOL_P.boot);
  gfxLine(ctx, hip.x, hip.y, shoulder.x, shoulder.y, col, 4.2);
  gfxLine(ctx, hip.x + 0.4, hip.y - 1.5, shoulder.x, shoulder.y - 1.5, lcol, 0.8);
  // Covers the round end of the shirt, which reaches past his hip.
  gfxLine(ctx, hip.x - 1.3, hip.y + 0.2, hip.x - 0.5, hip.y, SOL_P.cloth, 3.6);
  gfxLine(ctx, hip.x + 0.8, hip.y - 1.4, hip.x + 0.8, hip.y + 1.2, SOL_P.clothD, 1.1);
  const headX = shoulder.x + 2.7;
  const headY = shoulder.y + 0.3;
  disc(ctx, SOL_P.skin, headX, headY, 1.9);
  oval(ctx, HAIR, headX - 0.2, headY - 0.9, 1.9, 1.3, 0.3);
  box(ctx, EYE, headX + 0.9, headY + 0.4, 0.6, 0.6);
  drawPropArm(ctx, shoulder.y, 0, SOL_P.cloth);
  drawSweat(ctx, phase, headX + 1.6, headY + 1);
  ctx.restore();
}

/** An arm whose hand lies flat on the ground under the shoulder; the elbow bends as he goes down. */
function drawPropArm(ctx: Surface2D, shoulderY: number, shift: number, cloth: string): void {
  const hand = 3.9 + shift;
  const d = Math.max(0.5, GROUND - shoulderY);
  // Both arm segments count as 2.7 long, so half the shoulder's height and this offset form a
  // right triangle. At the top `d` is 5.2 and the offset 0.73; at the bottom 1.9 and 2.53. The
  // inner `max` prevents the root of a negative number if `d` exceeds 5.4.
  const bend = Math.sqrt(Math.max(0, 2.7 * 2.7 - (d / 2) ** 2));
  const elbowX = hand - 0.9 * bend;
  const elbowY = shoulderY + d / 2;
  gfxLine(ctx, 3.4 + shift, shoulderY, elbowX, elbowY, cloth, 2.1);
  gfxLine(ctx, elbowX, elbowY, hand, GROUND - 0.2, cloth, 2.1);
  gfxRR(ctx, hand - 0.7, GROUND - 0.5, 2, 1.2, 0.5, SOL_P.skin);
}

/** Sweat drips from his brow on every second push-up. */
function drawSweat(ctx: Surface2D, phase: number, x: number, y: number): void {
  // Push-ups counted modulo 2, kept non-negative even for a negative phase. Whole numbers are the
  // top position, so the drop starts just after every second top.
  const count = (((phase / (2 * Math.PI)) % 2) + 2) % 2;
  if (count <= 1.05 || count >= 1.55) return;
  // Runs from 0 to 1 during half a push-up: at count 1.3 it is 0.5, and the drop is halfway to the
  // ground at half its opacity.
  const k = (count - 1.05) / 0.5;
  oval(ctx, `rgba(170,215,255,${0.85 * (1 - k)})`, x + 0.8 * k, y + (GROUND - y) * k, 0.5, 0.8);
}

// ---------------------------------------------------------------- the laptop

const GLYPHS = ['</>', '{ }', '01', ';', '=>', '++'];

function drawLaptop(ctx: Surface2D, e: Unit, col: string, lcol: string, t: number): void {
  // True for about 3 of every 4.8 seconds; in the pauses the hands rest and the head sways slowly.
  const typing = Math.sin(1.3 * t + e.id) > -0.35;
  // The `max` keeps a hand down for half of each cycle, and the offset of 2.1 stops both hands
  // from tapping together.
  const tap = (finger: number) => (typing ? 0.7 * Math.max(0, Math.sin(27 * t + 2.1 * finger)) : 0);
  oval(ctx, SHADOW, 0, 7.9, 7, 2.8);
  for (const x of [-2.1, 2.1]) solLeg(ctx, x, 3.6, 1, 0, false);
  solTorso(ctx, col, lcol, 'front', 1, true);
  ctx.save();
  ctx.translate(0, typing ? 0.35 : 0.15 * Math.sin(2 * t));
  solHelmet(ctx, col, lcol, 'front', 1, true);
  oval(ctx, 'rgba(140,200,255,0.16)', 0, -6, 2, 1.8);
  ctx.restore();
  // The forearms go under the laptop and the hands, further down, over it. Both use the same
  // `tap(finger)`, which keeps hand and forearm joined.
  for (const [finger, side] of [-1, 1].entries()) {
    solArm(ctx, col, lcol, 4.2 * side, -3.6, 4.9 * side, -0.4, false, false);
    gfxLine(ctx, 4.9 * side, -0.4, 2.9 * side, 0.8 - tap(finger), SOL_P.cloth, 2.1);
  }
  gfxRR(ctx, -4.6, 1, 9.2, 1.4, 0.4, '#7d848b');
  gfxRR(ctx, -4.2, 1.6, 8.4, 5.3, 0.7, '#2b2f34');
  box(ctx, 'rgba(255,255,255,0.16)', -3.9, 1.7, 7.8, 0.6);
  box(ctx, 'rgba(0,0,0,0.28)', -4, 5.8, 8, 0.9);
  disc(ctx, `rgba(190,225,255,${0.55 + 0.3 * Math.sin(1.7 * t)})`, 0, 4.2, 0.8);
  box(ctx, 'rgba(140,200,255,0.35)', -4, 1.1, 8, 0.5);
  for (const [finger, side] of [-1, 1].entries()) {
    gfxRR(ctx, 2.9 * side - 0.8, 0.3 - tap(finger), 1.6, 1.2, 0.5, SOL_P.skin);
  }
  if (typing) drawGlyphs(ctx, e.id, t);
}

/** The characters that he types float up and fade. */
function drawGlyphs(ctx: Surface2D, id: number, t: number): void {
  ctx.font = 'bold 3.6px monospace';
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  for (let i = 0; i < 2; i++) {
    // The whole part `n` numbers the glyph and the fraction `q` is its progress. A glyph lives
    // about 1.8 seconds, and the two sides are half a life apart.
    const u = 0.55 * t + 0.5 * i + 0.37 * id;
    const n = Math.floor(u);
    const q = u - n;
    // For `n` = 2 and `i` = 1 the index is 17 % 6 = 5, which gives '++'. The glyph changes only
    // when `q` wraps to 0, after the old one has faded out. The second modulo keeps the index
    // valid for negative `n`.
    const glyph = GLYPHS[(((7 * n + 3 * i) % GLYPHS.length) + GLYPHS.length) % GLYPHS.length];
    ctx.fillStyle = `rgba(170,255,190,${0.9 * (1 - q)})`;
    ctx.fillText(glyph, (i === 0 ? -1 : 1) * (6.8 + 1.5 * q), -3 - 6 * q);
  }
}
