import { siloRiseDist, siloRoundGeo } from '../../../match/strikes/silo-round';
import { eased } from '../../../match/world/numbers';
import type { Missile } from '../../../match/world/records/strikes';
import { box, disc, fillDisc, oval, seg, shape } from '../brush';
import { drawSoftDisc, type SoftDisc } from '../effects/soft-discs';
import { surface } from '../surface';
import type { Surface2D } from '../types';

/*
 * The strategic missiles, one airframe for each level, and the warheads of the highest level. Their animation depends
 * only on their phase and their age, which guests know as well.
 */

/** A silo's missile in its own coordinates, nose toward +x. */
export function drawSiloMissileBody(m: Missile): void {
  const { ctx } = surface;
  if (m.phase === 'split') {
    drawWarhead(ctx, m);
    return;
  }
  const isRising = m.phase === 'rising';
  const mouth = siloRiseDist(m) - siloRoundGeo(m).nose;
  ctx.save();
  if (isRising) clipAtMouth(ctx, m.angle, mouth);
  // The splitter has no shadow, since the shadow's width alone would show that the missile is about to split.
  if (!m.siloSplitter) drawShadow(ctx, m);
  airframeOf(m)(ctx, m.age);
  ctx.restore();
  if (isRising && m.age < CABLE_SECONDS) drawCables(ctx, m, mouth);
}

function airframeOf(m: Missile): (ctx: Surface2D, age: number) => void {
  if (m.siloSplitter) return drawSplitter;
  if (m.siloNuke) return drawNuclear;
  return m.siloUpgraded ? drawUpgraded : drawBasic;
}

// ---------------------------------------------------------------- out of the silo

/** Seconds of the climb and of the turn towards the target. */
const RISE_SECONDS = 1.2;
const TURN_SECONDS = 1;

/** Half the side of the clip area: far more than any missile with its plume, px. */
const CLIP = 400;

/** Hides what is still in the tube: all below the silo's middle, which is `mouth` px below the missile's middle. */
function clipAtMouth(ctx: Surface2D, angle: number, mouth: number): void {
  ctx.rotate(-angle);
  ctx.beginPath();
  ctx.rect(-CLIP, mouth - 2 * CLIP, 2 * CLIP, 2 * CLIP);
  ctx.clip();
  ctx.rotate(angle);
}

/** The shadow slides out from under the missile, a quarter of its way in the climb and the rest in the turn. */
function drawShadow(ctx: Surface2D, m: Missile): void {
  const height = heightOf(m);
  if (height <= 0.02) return;
  const c = Math.cos(m.angle);
  const s = Math.sin(m.angle);
  const right = 7 * height;
  const down = 12 * height;
  const [length, width] = m.siloNuke ? [37, 4.4] : m.siloUpgraded ? [29, 3.3] : [23, 2.2];
  ctx.globalAlpha = 0.22 - 0.08 * height;
  oval(ctx, '#000', right * c + down * s, down * c - right * s, length, width);
  ctx.globalAlpha = 1;
}

function heightOf({ phase, age }: Missile): number {
  if (phase === 'rising') return 0.25 * Math.min(1, age / RISE_SECONDS);
  return phase === 'turning' ? 0.25 + 0.75 * eased((age - RISE_SECONDS) / TURN_SECONDS) : 1;
}

/** Seconds until the cables are gone, until they come off the missile, and until they begin to fade. */
const CABLE_SECONDS = 0.4;
const CABLE_OFF = 0.14;
const CABLE_FADES = 0.25;

/** Two cables from the silo's collar hold the missile for a moment, then swing back and fall into the silo. */
function drawCables(ctx: Surface2D, m: Missile, mouth: number): void {
  const k = m.age / CABLE_SECONDS;
  const isLoose = m.age > CABLE_OFF;
  const bodyX = 1.05 * siloRoundGeo(m).r;
  const bodyY = isLoose ? 22 * k * k - 3 : -3;
  const bendY = isLoose ? 2 + 8 * k : 4 * k - 8;
  ctx.save();
  ctx.rotate(-m.angle);
  ctx.translate(0, mouth);
  ctx.lineCap = 'round';
  ctx.lineWidth = 1.1;
  ctx.strokeStyle = '#20242a';
  ctx.globalAlpha = 0.9 * (1 - eased((m.age - CABLE_FADES) / (CABLE_SECONDS - CABLE_FADES)));
  for (const side of [-1, 1]) {
    ctx.beginPath();
    ctx.moveTo(15 * side, -9);
    ctx.quadraticCurveTo((10 - 4 * k) * side, bendY, bodyX * side, bodyY);
    ctx.stroke();
  }
  ctx.globalAlpha = 1;
  for (const side of [-1, 1]) disc(ctx, '#8a927c', 15 * side, -9, 1.6);
  ctx.restore();
}

// ---------------------------------------------------------------- the airframes

const OLIVE = '#6f7a45';
const DARK_OLIVE = '#4a5230';
const INTERSTAGE = '#2a2d31';
const NEAR_BLACK = '#16181b';
const DARK = '#343a42';
const GREY = '#8b9299';
const LIGHT_GREY = '#c3c8cd';
const WHITE = '#eef1f4';
const GOLD = '#d8ab2c';
const CYAN = '#1fb8e0';

function drawBasic(ctx: Surface2D, age: number): void {
  plume(ctx, age, -22, 24, 2.8, 0, BRIGHT);
  nozzle(ctx, -20, 3.1, 2.4);
  fins(ctx, DARK_OLIVE, -20, -13, 3.1, 7, 5);
  tube(ctx, OLIVE, -20, -4, 3.1);
  tube(ctx, INTERSTAGE, -4, -2, 3.1, 2.5);
  fins(ctx, LIGHT_GREY, -2, 3, 2.5, 5, 3);
  tube(ctx, LIGHT_GREY, -2, 11, 2.5);
  band(ctx, '#f04a1c', 7, 2.2, 2.5);
  tube(ctx, WHITE, 11, 25, 2.5, 0.4);
}

function drawUpgraded(ctx: Surface2D, age: number): void {
  plume(ctx, age, -28, 30, 3.4, 0, RED);
  nozzle(ctx, -26, 3.8, 2.8);
  fins(ctx, '#3b4228', -26, -17, 3.8, 9, 6);
  tube(ctx, DARK_OLIVE, -26, -6, 3.8);
  box(ctx, NEAR_BLACK, -22, -3.8, 3, 3.8);
  box(ctx, NEAR_BLACK, -19, 0, 3, 3.8);
  tube(ctx, INTERSTAGE, -6, -3, 3.8, 3.1);
  fins(ctx, GREY, -3, 3, 3.1, 6, 3);
  tube(ctx, GREY, -3, 14, 3.1);
  band(ctx, '#d21c12', 9.5, 3, 3.1);
  tube(ctx, NEAR_BLACK, 14, 22, 3.1, 2);
  tube(ctx, NEAR_BLACK, 22, 31, 2, 0.4);
}

function drawNuclear(ctx: Surface2D, age: number): void {
  drawAftSection(ctx, age);
  tube(ctx, DARK, -32, 14, 5.8);
  band(ctx, GOLD, -12, 2, 5.8);
  band(ctx, GOLD, -9, 0.8, 5.8);
  seam(ctx, -22);
  seam(ctx, 2);
  drawRadiationSign(ctx, -4, 0, 3);
  band(ctx, '#8e1712', 10, 2.4, 5.8);
  tube(ctx, DARK, 14, 18, 5.8, 5.2);
  roundedNose(ctx, '#272b31', 18, 5.2, 27.9, { light: 0.22, lightTo: -2.3, shade: 0.28, shadeFrom: 1.8 });
}

/** The nuclear airframe with a white nose that is wider than the body, as on no other missile. */
function drawSplitter(ctx: Surface2D, age: number): void {
  drawAftSection(ctx, age);
  tube(ctx, DARK, -32, -2, 5.8);
  band(ctx, CYAN, -15, 2, 5.8);
  band(ctx, CYAN, -12, 0.8, 5.8);
  seam(ctx, -24);
  tube(ctx, '#23272d', -2, 3, 5.8, 7.4);
  tube(ctx, WHITE, 3, 22, 7.4);
  roundedNose(ctx, WHITE, 22, 7.4, 30, { light: 0.35, lightTo: -4, shade: 0.22, shadeFrom: 2.4 });
  band(ctx, CYAN, 3, 1.6, 7.4);
  ctx.globalAlpha = 0.75;
  seg(ctx, '#23272d', 0.6, 4.6, 0, 33, 0);
  ctx.globalAlpha = 1;
  disc(ctx, '#ff8c1e', 5.6, 0, 0.9);
  disc(ctx, '#ff8c1e', 30.5, 0, 0.8);
  // One mark for each warhead aboard.
  for (const x of [9, 14.5, 20]) disc(ctx, '#e8261a', x, -2.6, 1.5);
  for (const x of [8, 11.5, 15, 18.5, 22, 25.5]) disc(ctx, '#f0a01c', x, 3.4, 1);
}

function drawAftSection(ctx: Surface2D, age: number): void {
  plume(ctx, age, -38, 44, 5.2, 3, BRIGHT);
  nozzle(ctx, -35, 6, 3.2);
  tube(ctx, NEAR_BLACK, -35, -32, 6.2, 5.8);
}

function drawRadiationSign(ctx: Surface2D, x: number, y: number, size: number): void {
  shape(ctx, '#ffd21e', x, y - 1.1 * size, x + size, y + 0.7 * size, x - size, y + 0.7 * size);
  ctx.strokeStyle = NEAR_BLACK;
  ctx.lineWidth = 0.4;
  ctx.stroke();
  ctx.fillStyle = NEAR_BLACK;
  for (let i = 0; i < 3; i++) {
    const towards = -Math.PI / 2 + (i * 2 * Math.PI) / 3;
    ctx.beginPath();
    ctx.moveTo(x, y);
    ctx.arc(x, y, 0.55 * size, towards - 0.4, towards + 0.4);
    ctx.fill();
  }
  fillDisc(ctx, x, y, 0.18 * size);
}

// ---------------------------------------------------------------- the warheads

const STREAK_RED = '#ff4a24';
const STREAK_AMBER = '#ffb43c';

function drawWarhead(ctx: Surface2D, m: Missile): void {
  const age = m.age || 0;
  if (m.splitNuke) {
    streak(ctx, STREAK_RED, 58, 3.6, 0.32, 0.7);
    plume(ctx, age, -10, 16, 2.6, 1, RED);
    drawPulse(ctx, 0.5 + 0.5 * Math.sin(12 * age));
    tube(ctx, '#2b2f35', -10, 12, 4.4, 1.2);
    disc(ctx, '#2b2f35', 12, 0, 1.2);
    band(ctx, '#ffd21e', -4, 2.2, 3.4);
    disc(ctx, '#ff2a18', 4, 0, 1.3);
    box(ctx, NEAR_BLACK, -11, -4.4, 1.6, 8.8);
    return;
  }
  streak(ctx, STREAK_AMBER, 38, 2.1, 0.3, 0.65);
  plume(ctx, age, -7, 11, 1.7, 0, BRIGHT);
  tube(ctx, LIGHT_GREY, -7, 9, 2.7, 0.6);
  disc(ctx, LIGHT_GREY, 9, 0, 0.6);
  band(ctx, '#ff7a1e', -2, 1.8, 2.1);
  box(ctx, GREY, -8, -2.7, 1.3, 5.4);
}

function drawPulse(ctx: Surface2D, p: number): void {
  ctx.globalAlpha = 0.35 + 0.4 * p;
  ctx.strokeStyle = STREAK_RED;
  ctx.lineWidth = 1.5;
  ctx.beginPath();
  ctx.arc(1, 0, 11 + 1.5 * p, 0, 2 * Math.PI);
  ctx.stroke();
  ctx.globalAlpha = 1;
}

/** The burning air behind a falling warhead: a faint wedge with a bright one inside. */
function streak(ctx: Surface2D, colour: string, length: number, width: number, faint: number, bright: number): void {
  ctx.globalAlpha = faint;
  shape(ctx, colour, -5, -width, -length, 0, -5, width);
  ctx.globalAlpha = bright;
  shape(ctx, colour, -5, -0.6 * width, -0.5 * length, 0, -5, 0.6 * width);
  ctx.globalAlpha = 1;
}

// ---------------------------------------------------------------- what the bodies are made of

const LIT = 'rgba(255,255,255,0.22)';
const SHADED = 'rgba(0,0,0,0.28)';
const SHADED_PAINT = 'rgba(0,0,0,0.25)';

/** A cylinder or a cone along the axis, lit from above. */
function tube(ctx: Surface2D, fill: string, x0: number, x1: number, r0: number, r1 = r0): void {
  shape(ctx, fill, x0, -r0, x1, -r1, x1, r1, x0, r0);
  shape(ctx, LIT, x0, -r0, x1, -r1, x1, -0.45 * r1, x0, -0.45 * r0);
  shape(ctx, SHADED, x0, 0.35 * r0, x1, 0.35 * r1, x1, r1, x0, r0);
}

function band(ctx: Surface2D, fill: string, x: number, width: number, r: number): void {
  box(ctx, fill, x, -r, width, 2 * r);
  box(ctx, SHADED_PAINT, x, 0.35 * r, width, 0.65 * r);
}

function seam(ctx: Surface2D, x: number): void {
  seg(ctx, 'rgba(0,0,0,0.4)', 0.7, x, -5.8, x, 5.8);
}

/** A pair of fins from `rear` to `front` on a body of radius `r`, `span` px off the axis at their tips. */
function fins(ctx: Surface2D, fill: string, rear: number, front: number, r: number, span: number, sweep: number): void {
  const back = rear - 0.3 * sweep;
  const tip = rear + 0.45 * (front - rear) - 0.3 * sweep;
  shape(ctx, fill, front, -r, rear, -r, back, -span, tip, -span);
  shape(ctx, fill, front, r, rear, r, back, span, tip, span);
  ctx.fillStyle = SHADED_PAINT;
  ctx.fill();
}

function nozzle(ctx: Surface2D, x: number, r: number, length: number): void {
  shape(ctx, '#0d0e10', x, -0.55 * r, x - length, -0.85 * r, x - length, 0.85 * r, x, 0.55 * r);
}

/**
 * The opacity of the light on the upper half and the y where it ends, then the opacity of the shade on the lower half
 * and the y where it begins.
 */
interface NoseLight {
  light: number;
  lightTo: number;
  shade: number;
  shadeFrom: number;
}

/** The tip of all rounded noses, px ahead of the missile's middle. */
const TIP = 34;

function roundedNose(ctx: Surface2D, fill: string, x: number, r: number, bulge: number, look: NoseLight): void {
  ctx.save();
  ctx.fillStyle = fill;
  ctx.beginPath();
  ctx.moveTo(x, -r);
  ctx.quadraticCurveTo(bulge, -r, TIP, 0);
  ctx.quadraticCurveTo(bulge, r, x, r);
  ctx.closePath();
  ctx.fill();
  ctx.clip();
  box(ctx, `rgba(255,255,255,${look.light})`, x, -r, TIP - x, r + look.lightTo);
  box(ctx, `rgba(0,0,0,${look.shade})`, x, look.shadeFrom, TIP - x, r - look.shadeFrom);
  ctx.restore();
}

// ---------------------------------------------------------------- the plume

interface Fire {
  glow: SoftDisc;
  outer: string;
  inner: string;
}

const BRIGHT: Fire = { glow: { rgb: '255,140,40' }, outer: '#ff8c28', inner: '#ffd84a' };
const RED: Fire = { glow: { rgb: '255,80,30' }, outer: '#ff4a1a', inner: '#ff9a2e' };

/**
 * The rocket's fire, from the tail at `x` backwards. `shocks` is the number of bright diamonds in it, which only strong
 * motors have.
 */
function plume(ctx: Surface2D, age: number, x: number, length: number, r: number, shocks: number, fire: Fire): void {
  const f = 0.82 + 0.18 * Math.sin(40 * age);
  const l = length * f;
  drawGlow(ctx, fire.glow, x - 0.55 * l, 0.75 * l, 2.4 * r);
  ctx.globalAlpha = 0.85 * f;
  tongue(ctx, fire.outer, x, l, r, 0.5 * l, 1.5 * r);
  ctx.globalAlpha = 0.9 * f;
  tongue(ctx, fire.inner, x, 0.66 * l, 0.6 * r, 0.35 * l, 0.8 * r);
  ctx.globalAlpha = 0.95;
  oval(ctx, '#fffdf0', x - 0.12 * l, 0, 0.16 * l, 0.42 * r);
  for (let i = 0; i < shocks; i++) {
    const at = x - l * (0.26 + 0.17 * i);
    const d = r * (0.5 - 0.1 * i);
    ctx.globalAlpha = 0.85 - 0.2 * i;
    shape(ctx, '#fff6c0', at - 1.3 * d, 0, at, -d, at + 1.3 * d, 0, at, d);
  }
  ctx.globalAlpha = 1;
}

function drawGlow(ctx: Surface2D, glow: SoftDisc, x: number, length: number, width: number): void {
  ctx.save();
  ctx.translate(x, 0);
  ctx.scale(1, width / length);
  drawSoftDisc(ctx, glow, 0, 0, 1.2 * length, 0.24);
  ctx.restore();
}

function tongue(
  ctx: Surface2D,
  fill: string,
  x: number,
  length: number,
  r: number,
  bellyX: number,
  belly: number,
): void {
  ctx.fillStyle = fill;
  ctx.beginPath();
  ctx.moveTo(x, -r);
  ctx.quadraticCurveTo(x - bellyX, -belly, x - length, 0);
  ctx.quadraticCurveTo(x - bellyX, belly, x, r);
  ctx.fill();
}
