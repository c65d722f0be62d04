import type { Unit } from '../../../match/world/entity';
import { NEVER } from '../../../match/world/entity-fields';
import { TILE } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { clock, ground } from '../../../match/world/state';
import { UDEF } from '../../../match/world/units';
import { box, disc, outline, oval, seg, shape } from '../brush';
import { ctxGrad } from '../gradients';
import { solveKnee } from '../infantry/knee';
import { notesOfEach } from '../memory';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { airLight } from './light';

/** World pixels per unit of the drawing. All lengths below are in the drawing's units. */
const SCALE = 1.6;

/** Distances of the hips and of the resting feet from the body's middle, and the length of the legs' bones. */
const HIP = 14;
const REST_FOOT = 48;
const BONE = 20;
/**
 * How far a foot moves ahead of its resting place and behind it, how far it is pulled in while lifted, and how far it
 * is pulled in when it would stand on a building.
 */
const STRIDE = 8;
const LIFT = 6;
const STEP_OVER = 8;

/** Share of a stride during which the foot stands. */
const PLANTED = 0.8;

/** The legs keep walking for this many game seconds after the unit was last seen moving. */
const STEPS_ON = 0.5;

/**
 * For each leg: its direction from the heading, in half turns, and its offset in the stride. Three legs swing at a
 * time.
 */
const LEGS = [
  { off: -0.28, phase: 0 },
  { off: 0.28, phase: 0.5 },
  { off: -0.5, phase: 0.5 },
  { off: 0.5, phase: 0 },
  { off: -0.72, phase: 0 },
  { off: 0.72, phase: 0.5 },
] as const;

/** The gun glows when less than this share of its reload is left. */
const NEARLY_READY = 0.15;

/** The walking siege gun. */
export function drawUnit_SPIDER_ARTILLERY(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const { gameTime, animTick } = clock;
  const walking = trackSteps(e);
  const heading = e.facingAngle;
  const stride = walking ? gameTime - Math.floor(gameTime) : 0;
  const sway = walking ? 1.2 * Math.sin(2 * Math.PI * stride) : 0;
  const bob = walking ? 1.2 * Math.sin(6 * gameTime) : 0.5 * Math.sin(1.5 * animTick);
  ctx.save();
  ctx.globalAlpha = look.alpha;
  ctx.translate(s.x, s.y);
  ctx.scale(SCALE, SCALE);
  oval(ctx, 'rgba(0,0,0,0.20)', 1, 1, 14, 11, heading);
  const swayX = -Math.sin(heading) * sway;
  const swayY = Math.cos(heading) * sway;
  cast.x = -3 * Math.sin(heading) - 2 * Math.cos(heading);
  cast.y = 3 * Math.cos(heading) - 2 * Math.sin(heading);
  for (const { off, phase } of LEGS) {
    const rest = heading + off * Math.PI;
    const t = walking ? (stride + phase) % 1 : null;
    placeFoot(e, rest, t);
    drawLeg(ctx, HIP * Math.cos(rest) + swayX, HIP * Math.sin(rest) + swayY, off < 0 ? -1 : 1, walking);
  }
  ctx.translate(0, bob);
  drawBody(ctx, heading, look);
  for (const { off } of LEGS) {
    const rest = heading + off * Math.PI;
    disc(ctx, '#2a2a2a', 13 * Math.cos(rest), 13 * Math.sin(rest), 3);
  }
  drawLauncher(ctx, e.turretAngle ?? heading, look.acol);
  if (e.attackTimer * (UDEF.SPIDER_ARTILLERY.attackRate ?? 0) < NEARLY_READY) {
    disc(ctx, readyGlow(ctx), 0, 0, READY_RADIUS);
  }
  ctx.restore();
}

const READY_RADIUS = 9;

/** Bright in the middle and transparent at the rim, so that the launcher shows through. */
function readyGlow(ctx: Surface2D): CanvasGradient {
  return ctxGrad(ctx, 'spider_ready', () => {
    const glow = ctx.createRadialGradient(0, 0, 0, 0, 0, READY_RADIUS);
    glow.addColorStop(0, 'rgba(255,205,110,0.62)');
    glow.addColorStop(0.45, 'rgba(255,180,50,0.35)');
    glow.addColorStop(1, 'rgba(255,180,50,0)');
    return glow;
  });
}

const gaitOf = notesOfEach(() => ({ stepsUntil: NEVER }));

/** Taking a picture of the unit must not change `stepsUntil`. */
function trackSteps(e: Unit): boolean {
  const gait = gaitOf(e);
  const isGoing = Math.hypot(e.vx, e.vy) > 0.02 || e.pathIdx < e.path.length;
  if (isGoing && !surface.isBaking) gait.stepsUntil = clock.gameTime + STEPS_ON;
  const left = gait.stepsUntil - clock.gameTime;
  return isGoing || (left > 0 && left <= STEPS_ON);
}

/** The foot being placed; one record serves all. */
const foot = { x: 0, y: 0, isLifted: false };

/** `t` is the place in the stride; null for a leg at rest. */
function placeFoot(e: Unit, rest: number, t: number | null): void {
  let ahead = 0;
  let reach = REST_FOOT;
  foot.isLifted = t !== null && t >= PLANTED;
  if (foot.isLifted) {
    const p = (t! - PLANTED) / (1 - PLANTED);
    ahead = STRIDE * (2 * p * p * (3 - 2 * p) - 1);
    reach -= LIFT * Math.sin(Math.PI * p);
  } else if (t !== null) ahead = STRIDE * (1 - (2 * t) / PLANTED);
  setFoot(e, rest, reach, ahead);
  if (!foot.isLifted && isBuiltOn(e.x + SCALE * foot.x, e.y + SCALE * foot.y)) {
    setFoot(e, rest, reach - STEP_OVER, ahead);
  }
}

function setFoot(e: Unit, rest: number, reach: number, ahead: number): void {
  foot.x = reach * Math.cos(rest) + ahead * Math.cos(e.facingAngle);
  foot.y = reach * Math.sin(rest) + ahead * Math.sin(e.facingAngle);
}

function isBuiltOn(x: number, y: number): boolean {
  const { MAP_W, MAP_H, buildingGrid } = ground;
  const tx = Math.floor(x / TILE);
  const ty = Math.floor(y / TILE);
  return Boolean(tx >= 0 && ty >= 0 && tx < MAP_W && ty < MAP_H && buildingGrid?.[ty * MAP_W + tx]);
}

/** How far the legs' shadows fall, to the hull's right and rear. */
const cast = { x: 0, y: 0 };

function drawLeg(ctx: Surface2D, hipX: number, hipY: number, bend: number, walking: boolean): void {
  const { x, y, isLifted } = foot;
  const knee = solveKnee(hipX, hipY, x, y, bend, BONE, BONE);
  const kx = knee.x;
  const ky = knee.y;
  ctx.beginPath();
  ctx.moveTo(hipX + cast.x, hipY + cast.y);
  ctx.lineTo(kx + cast.x, ky + cast.y);
  // A standing foot touches its shadow.
  ctx.lineTo(isLifted ? x + cast.x : x, isLifted ? y + cast.y : y);
  outline(ctx, 'rgba(0,0,0,0.18)', 3.4);
  if (!isLifted) disc(ctx, 'rgba(0,0,0,0.22)', x + 0.25 * cast.x, y + 0.25 * cast.y, 4.4);
  disc(ctx, '#505050', hipX, hipY, 3);
  outline(ctx, '#333', 0.6);
  seg(ctx, isLifted ? '#4a4a4a' : '#3a3a3a', 3.8, hipX, hipY, kx, ky);
  drawPiston(ctx, hipX, hipY, kx, ky, 2.2, 1.2, 1);
  disc(ctx, isLifted ? '#5a5a5a' : '#4a4a4a', kx, ky, 2.8);
  outline(ctx, '#333', 0.5);
  disc(ctx, '#666', kx, ky, 1.2);
  seg(ctx, isLifted ? '#555' : '#484848', 2.8, kx, ky, x, y);
  drawPiston(ctx, kx, ky, x, y, -1.5, -0.8, 0.8);
  if (isLifted) {
    disc(ctx, '#888', x, y, 2);
    return;
  }
  disc(ctx, '#555', x, y, 3.8);
  disc(ctx, '#666', x, y, 2.5);
  if (!walking) return;
  ctx.beginPath();
  ctx.arc(x, y, 5.5, 0, Math.PI * 2);
  outline(ctx, 'rgba(100,80,50,0.15)', 1.5);
}

/** A piston to the right of a bone; `off0` and `off1` are its distances at either end. */
function drawPiston(
  ctx: Surface2D,
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  off0: number,
  off1: number,
  width: number,
): void {
  const length = Math.hypot(x1 - x0, y1 - y0) || 1;
  const nx = -(y1 - y0) / length;
  const ny = (x1 - x0) / length;
  seg(ctx, '#5a5a5a', width, x0 + nx * off0, y0 + ny * off0, x1 + nx * off1, y1 + ny * off1);
}

function drawBody(ctx: Surface2D, heading: number, { col, lcol }: UnitLook): void {
  ctx.save();
  ctx.rotate(heading + Math.PI / 2);
  octagon(ctx, '#3a3a3a', 11, 16);
  octagon(ctx, col, 9, 14);
  airLight(ctx, 9, 'y', [-14, 14]);
  octagon(ctx, 'rgba(0,0,0,0.16)', 7, 11);
  for (const y of [-12.4, 10.8]) box(ctx, lcol, -3.4, y, 6.8, 1.6);
  seg(ctx, 'rgba(0,0,0,0.3)', 0.6, -9, 0, 9, 0);
  seg(ctx, 'rgba(0,0,0,0.3)', 0.6, 0, -13, 0, 13);
  octagon(ctx, 'rgba(0,0,0,0)', 11, 16);
  outline(ctx, lcol, 0.8);
  ctx.restore();
}

function octagon(ctx: Surface2D, paint: string, w: number, l: number): void {
  const [cw, cl] = [0.6 * w, 0.6 * l];
  shape(ctx, paint, -w, -cl, -cw, -l, cw, -l, w, -cl, w, cl, cw, l, -cw, l, -w, cl);
}

/** Two missile tubes beside the long gun. */
function drawLauncher(ctx: Surface2D, aim: number, acol: string): void {
  ctx.save();
  ctx.rotate(aim + Math.PI / 2);
  disc(ctx, 'rgba(0,0,0,0.32)', 0, 0, 8.2);
  disc(ctx, '#555', 0, 0, 7);
  disc(ctx, acol, 0, 0, 6);
  disc(ctx, 'rgba(0,0,0,0.5)', 0, 3.9, 1.6);
  disc(ctx, '#6a7078', 0, 3.9, 1);
  box(ctx, '#4a4a4a', -6, -6, 12, 8);
  box(ctx, '#2f2f2f', -6, -6, 12, 0.8);
  for (const x of [-6.5, 2.5]) {
    box(ctx, '#1a1a1a', x, -22, 4, 16);
    box(ctx, '#111', x, -22, 4, 1.6);
    box(ctx, 'rgba(255,255,255,0.04)', x, -22, 1.2, 16);
    for (const y of [-14, -10]) box(ctx, '#444', x, y, 4, 1);
    ctx.strokeStyle = '#333';
    ctx.lineWidth = 0.5;
    ctx.strokeRect(x, -22, 4, 16);
  }
  box(ctx, '#2a2a2a', -2, -28, 4, 22);
  box(ctx, 'rgba(255,255,255,0.04)', -2, -28, 1.2, 22);
  box(ctx, '#3a3a3a', -3, -32, 6, 4);
  box(ctx, '#444', -1.2, -33.2, 2.4, 1.4);
  ctx.restore();
}
