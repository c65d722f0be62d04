/*
 * Draws a four-legged machine, walking, standing or wrecked, around the current origin of a
 * canvas. For the living dog, two clocks are turned into leg phases and a body bob, and the
 * direction then picks the side view or the view from the front or behind. Nothing sorts by depth:
 * the order of the calls alone puts the far legs behind the body and the near legs before it. The
 * bob reaches the body, charge and face but not the legs, so the feet keep to the ground. The
 * wreck has its own fixed pose but shares proportions and helpers with the living dog, so a change
 * there shows in both.
 */
import type { SlotColor } from '../../../match/world/match-setup';
import { artRand } from '../art-noise';
import { box, disc, oval, seg, shape } from '../brush';
import type { Surface2D } from '../types';

/* In the dog's own coordinates, the origin is on the ground under it, and +x is forward in the side view. */

/** The dog's proportions, in px or as shares; the parts into which it breaks use them too. */
export const DOG = {
  bodyW: 18,
  bodyH: 6.2,
  bodyY: -6.8,
  round: 2,
  saddleIn: 2.8,
  saddleH: 0.34,
  faceLen: 2.8,
  reach: 6.8,
  kneeOut: 0.28,
  swing: 2,
  lift: 1.5,
  limb: 1.2,
  knee: 0.95,
  hip: 1.3,
  hipSpread: 5.6,
  frontW: 0.29,
  splay: 0.13,
};

/** Colours of the near and of the far legs: the limb and its dark outline, the knee, the hip pod and its highlight. */
const NEAR = { limb: '#767c85', liner: '#33383e', knee: '#5c636b', pod: '#4d535b', shine: '#61686f' };
const FAR = { limb: '#4b5057', liner: '#282c31', knee: '#41464d', pod: '#3a3f46', shine: '#464b52' };
const FOOT = '#22252a';
const SHELL = '#2b2f35';
const FACE = '#20242a';

/** The dog, walking or standing, around the current origin; `dir` is 0 right, 1 down, 2 left, 3 up. */
export function drawRobotDog(
  ctx: Surface2D,
  dir: number,
  col: string,
  lcol: string,
  sc: SlotColor,
  gt: number,
  at: number,
  moving: boolean,
): void {
  // Diagonal legs move together.
  const a = moving ? Math.sin(9 * gt) : 0;
  // Half a cycle after `a`, so the two pairs are opposite: when `a` is 1, `b` is −1. Standing sets
  // both to 0, which leaves every foot flat on the ground.
  const b = moving ? Math.sin(9 * gt + Math.PI) : 0;
  // A walking body bobs at twice the rate of the legs, once for each pair's step. A standing one
  // still sways by 0.18 px, on the other clock `at`.
  const bob = moving ? 0.55 * Math.sin(18 * gt) : 0.18 * Math.sin(2 * at);
  const endOn = dir === 1 || dir === 3;
  dogShadow(ctx, endOn);
  if (endOn) {
    drawEndOn(ctx, dir === 1, dir === 1 ? a : b, dir === 1 ? b : a, col, lcol, sc, bob, at);
    return;
  }
  // Everything in the side view is laid out facing right. The mirroring for left must be undone
  // afterwards, or it would flip whatever the caller draws next.
  ctx.save();
  if (dir === 2) ctx.scale(-1, 1);
  drawFromSide(ctx, a, b, col, lcol, sc, bob, at);
  ctx.restore();
}

/** The shadow is narrower when the dog is seen from the front or behind. */
function dogShadow(ctx: Surface2D, endOn: boolean): void {
  const { bodyW, frontW, hip } = DOG;
  // Half widths: 18 × 0.29 + 1.6 × 1.3 = 7.3 px end-on, against 0.52 × 18 = 9.36 px from the side.
  if (endOn) oval(ctx, 'rgba(0,0,0,0.30)', 0, 1.5, bodyW * frontW + 1.6 * hip, 2.9);
  else oval(ctx, 'rgba(0,0,0,0.30)', 0, 1.5, 0.52 * bodyW, 2.6);
}

/**
 * Paints far legs and pods, then the body with its charge and face, then near legs and pods. On
 * each side the front and rear legs get opposite phases, and the far side swaps them, which makes
 * diagonal legs move together. The hips are at −6.8 + 2.2 = −4.6, so a standing foot is at −4.6 +
 * 6.8 = 2.2.
 */
function drawFromSide(
  ctx: Surface2D,
  a: number,
  b: number,
  col: string,
  lcol: string,
  sc: SlotColor,
  bob: number,
  at: number,
): void {
  const { hipSpread: x, hip } = DOG;
  const y = DOG.bodyY + 2.2;
  dogLegSide(ctx, x, y, b, false);
  dogLegSide(ctx, -x, y, a, false);
  for (const side of [1, -1]) dogHipPod(ctx, x * side, y, 0.82 * hip, false);
  dogBody(ctx, col, lcol, bob);
  dogCharge(ctx, bob, at);
  dogFace(ctx, sc, bob, at);
  dogLegSide(ctx, x, y, a, true);
  dogLegSide(ctx, -x, y, b, true);
  for (const side of [1, -1]) dogHipPod(ctx, x * side, y, hip, true);
}

/** Draws the dog from the front or behind; the far legs stand closer together. */
function drawEndOn(
  ctx: Surface2D,
  isFront: boolean,
  right: number,
  left: number,
  col: string,
  lcol: string,
  sc: SlotColor,
  bob: number,
  at: number,
): void {
  const { bodyW, frontW, hip } = DOG;
  const y = DOG.bodyY + 1.6;
  // Near legs stand at 5.22 + 0.195 = 5.4 px from the middle, just outside the shell's edge at
  // 5.22; far legs at 4.4 px are partly hidden by it.
  const near = bodyW * frontW + 0.15 * hip;
  const far = 0.82 * near;
  // `right` and `left` name the near legs' phases. The far legs take them crosswise, to keep the
  // diagonal gait.
  dogLegFront(ctx, -far, y, right, false, -1);
  dogLegFront(ctx, far, y, left, false, 1);
  for (const side of [-1, 1]) dogHipPod(ctx, far * side, y, 0.72 * hip, false);
  // The returned box already includes the bob, so the face or grille placed by it moves with the
  // shell.
  const body = dogBodyEnd(ctx, col, lcol, bob);
  dogCharge(ctx, bob, at);
  dogLegFront(ctx, -near, y, left, true, -1);
  dogLegFront(ctx, near, y, right, true, 1);
  for (const side of [-1, 1]) dogHipPod(ctx, near * side, y, hip, true);
  if (isFront) dogFaceEnd(ctx, sc, body.hw, body.hh, body.y, at);
  else drawGrille(ctx, -body.hw + 1.6, body.hw - 1.6, 1.6, body.y - body.hh + 1.9, body.y + body.hh - 1.6, 0.45);
}

/**
 * Draws upright bars from `from` rightwards, as long as they don't pass `to`; `step` must be
 * positive, or the loop won't end. On the dog's side, −5.8 to 6.4 in steps of 2.1 gives six bars,
 * the last at 4.7.
 */
function drawGrille(ctx: Surface2D, from: number, to: number, step: number, top: number, bottom: number, w: number) {
  for (let x = from; x <= to; x += step) seg(ctx, 'rgba(0,0,0,0.30)', w, x, top, x, bottom);
}

/** Traces a rounded rectangle without painting it. */
export function dogRR(ctx: Surface2D, x: number, y: number, w: number, h: number, r: number): void {
  ctx.beginPath();
  ctx.roundRect(x, y, w, h, r);
}

/** The knee sits behind the hip, so that every leg zigzags. */
function dogLegSide(ctx: Surface2D, hx: number, hy: number, phase: number, near: boolean): void {
  const { reach, kneeOut, swing, lift } = DOG;
  const w = phase * swing;
  const kx = hx - reach * kneeOut + 0.3 * w;
  // The foot rises only once the swing passes 0.35 either way: at phase 1 by 0.65 × 1.5 = 0.975
  // px, at phase 0.3 not at all.
  const footY = hy + reach - Math.max(0, Math.abs(phase) - 0.35) * lift;
  strokeLeg(ctx, hx, hy, kx, hy + 0.5 * reach, hx + 0.8 * w, footY, near);
}

/** Seen from the front or behind, a leg doesn't zigzag: it only spreads outward. */
function dogLegFront(ctx: Surface2D, lx: number, hy: number, phase: number, near: boolean, side: number): void {
  const { reach, splay, swing, lift } = DOG;
  const out = side * reach * splay;
  const footY = hy + reach - Math.max(0, Math.abs(phase) - 0.3) * lift;
  strokeLeg(ctx, lx, hy, lx + out, hy + 0.5 * reach, lx + 0.3 * out + 0.22 * phase * swing, footY, near);
}

/**
 * Strokes one path twice, first wide and dark, then narrower in the limb's colour, so that a dark
 * rim remains: for a near leg 1.65 px under 1.2 px, about 0.22 px on each side. Far legs are
 * thinner as well as darker. Knee and foot come last and cover the joint and the end of the line.
 */
function strokeLeg(
  ctx: Surface2D,
  hx: number,
  hy: number,
  kx: number,
  ky: number,
  fx: number,
  fy: number,
  near: boolean,
): void {
  const { limb, knee } = DOG;
  const shades = near ? NEAR : FAR;
  ctx.lineCap = 'round';
  ctx.lineJoin = 'round';
  ctx.beginPath();
  ctx.moveTo(hx, hy);
  ctx.lineTo(kx, ky);
  ctx.lineTo(fx, fy);
  ctx.strokeStyle = shades.liner;
  ctx.lineWidth = limb * (near ? 1 : 0.8) + 0.45;
  ctx.stroke();
  ctx.strokeStyle = shades.limb;
  ctx.lineWidth = limb * (near ? 1 : 0.75);
  ctx.stroke();
  // Back to the canvas defaults, since no save surrounds this; round ends would otherwise carry
  // over to later strokes.
  ctx.lineCap = 'butt';
  ctx.lineJoin = 'miter';
  disc(ctx, shades.knee, kx, ky, knee * (near ? 1 : 0.78));
  oval(ctx, FOOT, fx, fy, near ? 0.95 : 0.75, 0.6);
}

/**
 * The highlight is shifted up and left by shares of `r`, and it stays inside the pod at any size:
 * 0.33 r away plus 0.55 r of its own radius is less than r.
 */
export function dogHipPod(ctx: Surface2D, x: number, y: number, r: number, near: boolean): void {
  const shades = near ? NEAR : FAR;
  disc(ctx, shades.pod, x, y, r);
  disc(ctx, shades.shine, x - 0.22 * r, y - 0.25 * r, 0.55 * r);
  ctx.strokeStyle = 'rgba(0,0,0,0.4)';
  ctx.lineWidth = 0.4;
  ctx.beginPath();
  ctx.arc(x, y, r, 0, Math.PI * 2);
  ctx.stroke();
}

function dogBody(ctx: Surface2D, col: string, lcol: string, bob: number): void {
  const { bodyW, bodyH, bodyY, round, saddleIn, saddleH } = DOG;
  const hw = bodyW / 2;
  const hh = bodyH / 2;
  const y = bodyY + bob;
  ctx.fillStyle = SHELL;
  dogRR(ctx, -hw, y - hh, bodyW, bodyH, round);
  ctx.fill();
  ctx.fillStyle = col;
  dogRR(ctx, -hw + saddleIn, y - hh + 0.7, bodyW - 2 * saddleIn, saddleH * bodyH, 0.5 * round);
  ctx.fill();
  drawGrille(ctx, -hw + 3.2, hw - 2.6, 2.1, y + 0.4, y + hh - 1.3, 0.35);
  seg(ctx, 'rgba(255,255,255,0.16)', 0.6, -hw + round, y - hh + 0.4, hw - round, y - hh + 0.4);
  box(ctx, 'rgba(0,0,0,0.28)', -hw + 1, y + hh - 1.6, bodyW - 2, 1.4);
  // The outline comes last, because the fills would cover the inner half of its line.
  outlineShell(ctx, lcol, hw, hh, y);
}

function outlineShell(ctx: Surface2D, lcol: string, hw: number, hh: number, y: number): void {
  const { round } = DOG;
  ctx.strokeStyle = lcol;
  ctx.lineWidth = 0.5;
  dogRR(ctx, -hw, y - hh, 2 * hw, 2 * hh, round);
  ctx.stroke();
}

function dogBodyEnd(ctx: Surface2D, col: string, lcol: string, bob: number): { hw: number; hh: number; y: number } {
  const { bodyW, bodyH, bodyY, round, frontW, saddleH } = DOG;
  const hw = bodyW * frontW;
  const hh = bodyH / 2;
  const y = bodyY + bob;
  ctx.fillStyle = SHELL;
  dogRR(ctx, -hw, y - hh, 2 * hw, bodyH, round);
  ctx.fill();
  box(ctx, col, -hw + 1.1, y - hh + 0.7, 2 * hw - 2.2, saddleH * bodyH);
  box(ctx, 'rgba(0,0,0,0.26)', -hw + 0.8, y + hh - 1.5, 2 * hw - 1.6, 1.2);
  outlineShell(ctx, lcol, hw, hh, y);
  return { hw, hh, y };
}

/**
 * `glowRgba` has to be an rgba colour cut off just before its alpha, since the alpha and the
 * closing bracket are appended here. The alpha swings between 0.10 and 0.80.
 */
function glowOf(sc: SlotColor, at: number): string {
  return `${sc.glowRgba}${(0.45 + 0.35 * Math.sin(4 * at)).toFixed(2)})`;
}

/** There is no head: the sensors are the front of the shell. */
function dogFace(ctx: Surface2D, sc: SlotColor, bob: number, at: number): void {
  const { bodyW, bodyH, bodyY, faceLen: length } = DOG;
  ctx.save();
  // Starts 0.6 px inside the shell's front edge, so that no gap shows between them.
  ctx.translate(bodyW / 2 - 0.6, bodyY + bob);
  const h = bodyH;
  shape(ctx, FACE, 0, -0.42 * h, length, -0.18 * h, length, 0.24 * h, 0, 0.42 * h);
  box(ctx, glowOf(sc, at), 0.42 * length, -0.1 * h, 0.5 * length, 0.26 * h);
  ctx.restore();
}

function dogFaceEnd(ctx: Surface2D, sc: SlotColor, hw: number, hh: number, y: number, at: number): void {
  ctx.fillStyle = FACE;
  dogRR(ctx, -0.62 * hw, y - hh - 1.7, 1.24 * hw, 2.4, 0.8);
  ctx.fill();
  for (const side of [-1, 1]) disc(ctx, glowOf(sc, at), 0.3 * hw * side, y - hh - 0.6, 0.7);
}

/** The explosive charge on the dog's back. */
function dogCharge(ctx: Surface2D, bob: number, at: number): void {
  // The top edge of the shell, bob included. The charge reaches 0.2 px below it and so seems to
  // rest on the back.
  const top = DOG.bodyY + bob - DOG.bodyH / 2;
  ctx.fillStyle = '#33383f';
  dogRR(ctx, -4.2, top - 3, 8.4, 3.2, 1);
  ctx.fill();
  box(ctx, '#8a2b24', -3.2, top - 2.3, 6.4, 1);
  // The light is on for about 44% of each cycle, while the sine is above 0.2.
  if (Math.sin(7 * at) > 0.2) disc(ctx, 'rgba(255,90,70,0.95)', 3, top - 1.4, 0.7);
  seg(ctx, 'rgba(0,0,0,0.35)', 0.4, -4.2, top - 3, 4.2, top - 3);
}

/** Hip, knee and foot of each folded leg. */
const FOLDED = [
  [-5.2, -2.4, -9.6, -3.4, -12, 0.2],
  [-3.4, -1.2, -7.6, 1, -10, 2.2],
  [5, -1.6, 9.8, -1.8, 12.4, 1],
  [3.6, -0.4, 7.2, 2.2, 10.2, 2.6],
] as const;

/** The broken dog, the same in every view. */
export function drawRobotDogWreck(ctx: Surface2D, at: number): void {
  const { bodyH, round, limb, knee, hip, faceLen } = DOG;
  oval(ctx, 'rgba(0,0,0,0.34)', 0, 1, 10.5, 3.4);
  ctx.lineCap = 'round';
  ctx.lineJoin = 'round';
  // The legs go first, so that the shell painted later hides their hip ends.
  for (const [hx, hy, kx, ky, fx, fy] of FOLDED) {
    ctx.beginPath();
    ctx.moveTo(hx, hy);
    ctx.lineTo(kx, ky);
    ctx.lineTo(fx, fy);
    ctx.strokeStyle = '#22252a';
    ctx.lineWidth = limb + 0.45;
    ctx.stroke();
    ctx.strokeStyle = '#575c63';
    ctx.lineWidth = limb;
    ctx.stroke();
    disc(ctx, '#41464d', kx, ky, 0.85 * knee);
  }
  ctx.lineCap = 'butt';
  ctx.lineJoin = 'miter';
  // Shell and face share a frame tilted by 0.2 radians, about 11°. The legs and the loose pod stay
  // outside it, in ground coordinates.
  ctx.save();
  ctx.translate(0, -1.8);
  ctx.rotate(0.2);
  ctx.fillStyle = '#25282d';
  dogRR(ctx, -8.4, -2.6, 16.8, 5.2, round);
  ctx.fill();
  oval(ctx, '#100e0c', -0.4, -1.9, 5, 1.3);
  box(ctx, '#4d5157', -6.2, -1.6, 2.2, 1.3);
  box(ctx, '#4d5157', 3.4, -1.4, 2.6, 1.3);
  ctx.strokeStyle = 'rgba(0,0,0,0.5)';
  ctx.lineWidth = 0.5;
  dogRR(ctx, -8.4, -2.6, 16.8, 5.2, round);
  ctx.stroke();
  const h = bodyH;
  shape(ctx, FACE, 7.8, -0.38 * h, 7.8 + faceLen, -0.16 * h, 7.8 + faceLen, 0.22 * h, 7.8, 0.38 * h);
  ctx.restore();
  dogHipPod(ctx, -9.4, 2.6, 0.9 * hip, true);
  // The spark shows for a third of each cycle, while the sine is above 0.5. It must stay the last
  // thing drawn, as this return skips all that follows.
  if (Math.sin(12 * at) <= 0.5) return;
  disc(ctx, 'rgba(255,200,50,0.7)', (artRand(7, Math.floor(60 * at))() - 0.5) * 8, 0, 1.5);
}
