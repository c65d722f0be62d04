import { spawnEffect } from '../../../match/effects/pool';
import type { Unit } from '../../../match/world/entity';
import { NEVER } from '../../../match/world/entity-fields';
import { TAU } from '../../../match/world/numbers';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { artRand } from '../art-noise';
import { box, disc, line, outline, oval, seg, shape } from '../brush';
import { notesOfEach } from '../memory';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { enterHull } from './hull';
import { airLight } from './light';

function ring(ctx: Surface2D, paint: string, width: number, x: number, y: number, r: number, from = 0, to = TAU): void {
  ctx.beginPath();
  ctx.arc(x, y, r, from, to);
  outline(ctx, paint, width);
}

/** Fills a hexagon, which stays the current path. `turn` is the direction of its first corner. */
function hexagon(ctx: Surface2D, paint: string, x: number, y: number, r: number, turn: number): void {
  ctx.beginPath();
  for (let k = 0; k < 6; k++) {
    const angle = (k * Math.PI) / 3 + turn;
    ctx.lineTo(x + r * Math.cos(angle), y + r * Math.sin(angle));
  }
  ctx.closePath();
  ctx.fillStyle = paint;
  ctx.fill();
}

// ---------------------------------------------------------------- quadrotors, which look the same in every heading

interface Quadrotor {
  /** Radians per second. */
  spin: number;
  arm: number;
  armWidth: number;
  discR: number;
  discAlpha: number;
  rotorWidth: number;
  /** Length, opacity and number of the strokes that make up the turning blades. */
  blade: number;
  bladeAlpha: number;
  blades: 1 | 2;
}

const SPY: Quadrotor = {
  spin: 9,
  arm: 8,
  armWidth: 1.5,
  discR: 4.5,
  discAlpha: 0.45,
  rotorWidth: 1,
  blade: 8,
  bladeAlpha: 0.7,
  blades: 2,
};

const MINI: Quadrotor = {
  spin: 12,
  arm: 5.5,
  armWidth: 1,
  discR: 3,
  discAlpha: 0.4,
  rotorWidth: 0.8,
  blade: 5,
  bladeAlpha: 0.6,
  blades: 1,
};

/** The scouting quadrotor; the ring around it disappears while it attacks. */
export function drawUnit_SPY_DRONE(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const { col, lcol, sc } = look;
  ctx.save();
  ctx.translate(s.x, s.y);
  if (!look.crashShadowOff) oval(ctx, 'rgba(0,0,0,0.18)', 2, 2, 8, 4);
  drawRotors(ctx, SPY, look);
  hexagon(ctx, col, 0, 0, 4.5, 0);
  airLight(ctx, 5, 'y');
  outline(ctx, lcol, 1);
  disc(ctx, 'rgba(20,20,20,0.9)', 0, 0, 2);
  ring(ctx, `rgba(${sc.rgbLo},0.8)`, 0.8, 0, 0, 2.8);
  if (e.state !== 'attacking') {
    const pulse = 0.5 + 0.5 * Math.sin(2 * clock.gameTime);
    ctx.setLineDash([3, 5]);
    ring(ctx, `rgba(${sc.rgbLo},${0.08 + 0.06 * pulse})`, 1, 0, 0, 28);
  }
  ctx.restore();
}

/** The small attack quadrotor. */
export function drawUnit_MINI_DRONE(_e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  ctx.save();
  ctx.translate(s.x, s.y);
  if (!look.crashShadowOff) oval(ctx, 'rgba(0,0,0,0.15)', 1, 1, 6, 3);
  drawRotors(ctx, MINI, look);
  shape(ctx, look.col, 0, -3.5, 3, 0, 0, 3.5, -3, 0);
  airLight(ctx, 4, 'y');
  outline(ctx, look.lcol, 0.6);
  disc(ctx, look.acol, 0, 0, 1.2);
  ctx.restore();
}

/** Four arms, with a rotor on each. */
function drawRotors(ctx: Surface2D, drone: Quadrotor, { lcol, sc }: UnitLook): void {
  const turn = (clock.gameTime * drone.spin) % TAU;
  const half = drone.blade / 2;
  for (let i = 0; i < 4; i++) {
    const angle = Math.PI / 4 + (i * Math.PI) / 2;
    const x = drone.arm * Math.cos(angle);
    const y = drone.arm * Math.sin(angle);
    seg(ctx, lcol, drone.armWidth, 0, 0, x, y);
    ring(ctx, `rgba(${sc.rgbSat},${drone.discAlpha})`, drone.rotorWidth, x, y, drone.discR);
    const blades = `rgba(${sc.rgbBr},${drone.bladeAlpha})`;
    for (let blade = 0; blade < drone.blades; blade++) {
      const at = turn + ((i + blade) * Math.PI) / 2;
      const dx = half * Math.cos(at);
      const dy = half * Math.sin(at);
      seg(ctx, blades, drone.rotorWidth, x - dx, y - dy, x + dx, y + dy);
    }
  }
}

// ---------------------------------------------------------------- the drone carrier

/** The carrier's pads, in the order in which they fill. */
const PADS = [
  [-8, -10],
  [8, -10],
  [-8, 8],
  [8, 8],
] as const;

const THRUSTERS = [
  [-28, -18],
  [28, -18],
  [-32, 4],
  [32, 4],
  [-24, 22],
  [24, 22],
] as const;

/**
 * The carrier counts as moving above the first speed and has full thrust from the second on, in world pixels per 60th
 * of a second. `HOVER_THRUST` is its thrust while it hovers, as a share of full thrust.
 */
const UNDER_WAY = 0.3;
const FULL_THRUST = 2;
const HOVER_THRUST = 0.12;

/** The airborne drone carrier; its deck shows how many of its drones are aboard. */
export function drawUnit_DRONE_CARRIER(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  // The id shifts the phase, so that carriers side by side don't sway in step.
  const t = clock.gameTime;
  const sway = 0.015 * Math.sin(t + 0.7 * e.id);
  const pulse = 0.5 + 0.5 * Math.sin(2.5 * t + 0.9 * e.id);
  const speed = carrierSpeed(e);
  const thrust = speed > UNDER_WAY ? Math.min(1, speed / FULL_THRUST) : HOVER_THRUST;
  ctx.save();
  if (!look.crashShadowOff) oval(ctx, 'rgba(0,0,0,0.18)', s.x + 5, s.y + 9, 42, 24);
  enterHull(ctx, e, s.x, s.y);
  ctx.rotate(sway);
  drawCarrierHull(ctx, look, pulse);
  for (let i = 0; i < PADS.length; i++) drawPad(ctx, e, i, look, pulse);
  drawBays(ctx, look, pulse);
  drawSensorDome(ctx, (1.5 * t + 0.3 * e.id) % TAU, look, pulse);
  drawBridgeAndMasts(ctx, look, pulse);
  drawExhaustGrilles(ctx, look, pulse);
  for (let i = 0; i < THRUSTERS.length; i++) drawThruster(ctx, i, thrust, look);
  const edge = `${look.sc.glowRgba}${0.08 + 0.06 * pulse})`;
  line(ctx, edge, 1, -12, -28, 0, -34, 12, -28);
  seg(ctx, edge, 1, -10, 32, 10, 32);
  ctx.restore();
  if (!surface.isBaking) puff(e, speed > UNDER_WAY, thrust, e.facingAngle + Math.PI / 2 + sway);
}

/** The carrier's speed in world pixels per 60th of a second, whatever the length of the last step. */
function carrierSpeed(e: Unit): number {
  const steps = clock.simDt > 0 ? clock.simDt * 60 : 1;
  return Math.hypot(e.vx, e.vy) / steps;
}

function drawCarrierHull(ctx: Surface2D, { col, lcol, sc, moving }: UnitLook, pulse: number): void {
  if (moving) {
    const shimmer = `${sc.glowRgba}${0.04 + 0.04 * Math.sin(8 * clock.gameTime)})`;
    line(ctx, shimmer, 2, 0, -36, 28, -20, 34, 4, 28, 26, 0, 36, -28, 26, -34, 4, -28, -20, 0, -36);
  }
  shape(ctx, col, 0, -34, 18, -28, 30, -12, 32, 4, 28, 22, 12, 32, -12, 32, -28, 22, -32, 4, -30, -12, -18, -28);
  airLight(ctx, 33, 'y');
  outline(ctx, 'rgba(0,0,0,0.3)', 1.2);
  const panel = `${sc.glowRgba}${0.06 + 0.06 * pulse})`;
  seg(ctx, panel, 0.6, -28, -14, 28, -14);
  seg(ctx, panel, 0.6, -32, 0, 32, 0);
  seg(ctx, panel, 0.6, -28, 14, 28, 14);
  seg(ctx, panel, 0.6, -18, 26, 18, 26);
  for (const x of [-14, 14]) {
    seg(ctx, panel, 0.6, x, -30, x, 30);
    seg(ctx, panel, 0.6, 0, -34, x, -14);
  }
  shape(ctx, lcol, 0, -20, 16, -8, 16, 12, 0, 22, -16, 12, -16, -8);
  outline(ctx, 'rgba(0,0,0,0.12)', 0.6);
}

/** A pad shows whether its drone is aboard, out, or not built yet. */
function drawPad(ctx: Surface2D, e: Unit, i: number, { lcol, acol, sc }: UnitLook, pulse: number): void {
  const [x, y] = PADS[i];
  if (i < (e.drones?.dronesStored ?? 0)) {
    hexagon(ctx, `${sc.glowRgba}${0.12 + 0.1 * pulse})`, x, y, 6, -Math.PI / 6);
    outline(ctx, `${sc.glowRgba}${0.4 + 0.25 * pulse})`, 0.8);
    disc(ctx, acol, x, y, 3);
    for (const slope of [-1, 1]) seg(ctx, lcol, 0.7, x - 1.77, y - 1.77 * slope, x + 1.77, y + 1.77 * slope);
  } else if (i < (e.drones?.droneIds.length ?? 0)) {
    hexagon(ctx, 'transparent', x, y, 6, -Math.PI / 6);
    ctx.setLineDash([2, 2]);
    outline(ctx, `${sc.glowRgba}${0.1 + 0.15 * pulse})`, 0.6);
    ctx.setLineDash([]);
    disc(ctx, `${sc.glowRgba}0.08)`, x, y, 3);
  } else {
    hexagon(ctx, 'transparent', x, y, 6, -Math.PI / 6);
    outline(ctx, 'rgba(100,100,100,0.2)', 0.5);
  }
}

/** Where the drones leave: one opening on each flank and one at the bow. */
function drawBays(ctx: Surface2D, { sc }: UnitLook, pulse: number): void {
  const guide = `${sc.glowRgba}${0.3 + 0.2 * pulse})`;
  const inside = `${sc.glowRgba}${0.15 + 0.1 * pulse})`;
  for (const side of [-1, 1]) {
    shape(ctx, 'rgba(0,0,0,0.45)', 32 * side, -6, 28 * side, -8, 28 * side, 4, 32 * side, 6);
    for (const y of [-5, 0, 3]) seg(ctx, guide, 0.6, 31 * side, y, 29 * side, y);
    box(ctx, inside, 30 * side - 1, -4, 2, 7);
  }
  box(ctx, 'rgba(0,0,0,0.4)', -7, -34, 14, 4);
  box(ctx, `${sc.glowRgba}${0.2 + 0.15 * pulse})`, -5, -33, 10, 2);
}

function drawSensorDome(ctx: Surface2D, scan: number, { sc }: UnitLook, pulse: number): void {
  disc(ctx, '#3a3a3a', 0, -2, 8);
  disc(ctx, `${sc.glowRgba}0.5)`, 0, -2, 6);
  disc(ctx, `${sc.glowRgba}${0.2 + 0.2 * pulse})`, 0, -2, 4);
  ring(ctx, '#2a2a2a', 0.8, 0, -2, 8);
  ring(ctx, `${sc.glowRgba}${0.35 + 0.25 * pulse})`, 1.2, 0, -2, 11, scan, scan + 0.35 * Math.PI);
  ring(ctx, `${sc.glowRgba}${0.15 + 0.1 * pulse})`, 0.8, 0, -2, 13, -0.7 * scan, -0.7 * scan + 0.2 * Math.PI);
}

function drawBridgeAndMasts(ctx: Surface2D, { sc }: UnitLook, pulse: number): void {
  shape(ctx, `${sc.glowRgba}0.55)`, 0, -28, 6, -22, 6, -18, -6, -18, -6, -22);
  outline(ctx, '#2a2a2a', 0.8);
  shape(ctx, 'rgba(200,240,255,0.25)', 0, -27, 3, -23, 3, -19, -1, -19, -1, -23);
  const tip = `${sc.glowRgba}${0.5 + 0.5 * pulse})`;
  for (const side of [-1, 1]) {
    seg(ctx, '#444', 0.8, 20 * side, -24, 28 * side, -30);
    disc(ctx, tip, 28 * side, -30, 1.5);
  }
  seg(ctx, '#444', 1, 0, 30, 0, 38);
  disc(ctx, tip, 0, 38, 1.8);
  ring(ctx, `${sc.glowRgba}${0.15 + 0.15 * pulse})`, 0.5, 0, 38, 3.5);
}

function drawExhaustGrilles(ctx: Surface2D, { sc, moving }: UnitLook, pulse: number): void {
  box(ctx, `${sc.glowRgba}${moving ? 0.15 + 0.1 * pulse : 0.05})`, -8, 20, 16, 10);
  for (const y of [20, 22.5, 25, 27.5]) seg(ctx, 'rgba(0,0,0,0.3)', 0.6, -10, y, 10, y);
}

function drawThruster(ctx: Surface2D, i: number, thrust: number, { sc }: UnitLook): void {
  const [x, y] = THRUSTERS[i];
  shape(ctx, '#3a3a3a', x - 4, y - 4, x + 4, y - 4, x + 5, y, x + 4, y + 4, x - 4, y + 4, x - 5, y);
  outline(ctx, '#222', 0.6);
  disc(ctx, '#2a2a2a', x, y, 3);
  const glow = thrust * (0.7 + 0.3 * Math.sin(12 * clock.gameTime + 1.7 * i));
  disc(ctx, `${sc.glowRgba}${0.3 * glow})`, x, y, 5.5 + 2 * thrust);
  disc(ctx, `${sc.glowRgba}${0.7 * glow})`, x, y, 2.2 + thrust);
  disc(ctx, `rgba(220,240,255,${0.5 * glow})`, x, y, 1);
}

/**
 * Seconds between two puffs of smoke at full thrust, and while hovering. The first gap gets longer as the thrust falls,
 * down to `LEAST_THRUST`.
 */
const PUFF_GAP = 0.08;
const HOVER_PUFF_GAP = 0.5;
const LEAST_THRUST = 0.3;
/** When the carrier hasn't been drawn for a while, only this many seconds count toward the next puff. */
const LONGEST_GAP = 0.25;

const smokeOf = notesOfEach(() => ({ seconds: 0, lastAt: NEVER }));

/** Smoke from one of the thrusters. The puffs follow game time, not the frame rate. */
function puff(e: Unit, isUnderWay: boolean, thrust: number, turn: number): void {
  const pace = smokeOf(e);
  const now = clock.gameTime;
  const since = pace.lastAt === Number.NEGATIVE_INFINITY ? 0 : now - pace.lastAt;
  pace.seconds += Math.max(0, Math.min(LONGEST_GAP, since));
  pace.lastAt = now;
  if (pace.seconds <= (isUnderWay ? PUFF_GAP / Math.max(LEAST_THRUST, thrust) : HOVER_PUFF_GAP)) return;
  pace.seconds = 0;
  const rand = artRand(e.id, Math.floor(60 * now));
  const [x, y] = THRUSTERS[Math.floor(rand() * THRUSTERS.length)];
  const scatter = isUnderWay ? 4 : 0;
  const smoke = spawnEffect(
    'smoke',
    e.x + x * Math.cos(turn) - y * Math.sin(turn) + (rand() - 0.5) * scatter,
    e.y + x * Math.sin(turn) + y * Math.cos(turn) + (rand() - 0.5) * scatter,
  );
  if (!smoke) return;
  const drift = isUnderWay ? 6 : 3;
  smoke.maxLife = isUnderWay ? 0.3 + 0.25 * rand() : 0.2 + 0.15 * rand();
  smoke.dx = (rand() - 0.5) * drift;
  smoke.dy = (rand() - 0.5) * drift;
}
