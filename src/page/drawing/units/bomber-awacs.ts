import { airPartAt } from '../../../match/destruction/aircraft-parts';
import { AIR_GROUND_SHADOW } from '../../../match/destruction/falls';
import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { box, disc, oval, seg, shape } from '../brush';
import { awacsBankTick, awacsDomeAngle } from '../rigs/attitude';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { liftOff } from './aircraft';
import { enterHull } from './hull';
import { airLight } from './light';

/* Both aircraft are drawn with the nose toward -y and the right wing toward +x. */

/** The right half of an outline as x0, y0, x1, y1 … from the nose to the tail; the left one mirrors it. */
type Half = readonly number[];

const SIDES = [-1, 1] as const;
type Side = (typeof SIDES)[number];

/** Adds both halves of an outline to the current path. */
function addWhole(ctx: Surface2D, half: Half): void {
  for (let i = 0; i < half.length; i += 2) {
    if (i === 0) ctx.moveTo(half[0], half[1]);
    else ctx.lineTo(half[i], half[i + 1]);
  }
  for (let i = half.length - 2; i >= 0; i -= 2) ctx.lineTo(-half[i], half[i + 1]);
  ctx.closePath();
}

/**
 * Adds the outline of a part on one side. Both sides are traced in the same direction, so that overlapping parts leave
 * no holes in a shadow.
 */
function addSide(ctx: Surface2D, half: Half, side: Side): void {
  const last = half.length - 2;
  for (let i = 0; i <= last; i += 2) {
    const at = side > 0 ? i : last - i;
    if (i === 0) ctx.moveTo(side * half[at], half[at + 1]);
    else ctx.lineTo(side * half[at], half[at + 1]);
  }
  ctx.closePath();
}

/** Fills an outline, which stays the current path. */
function fillWhole(ctx: Surface2D, paint: string, half: Half): void {
  ctx.beginPath();
  addWhole(ctx, half);
  ctx.fillStyle = paint;
  ctx.fill();
}

/** Fills a part that both sides have. */
function fillSides(ctx: Surface2D, paint: string, half: Half): void {
  ctx.beginPath();
  for (const side of SIDES) addSide(ctx, half, side);
  ctx.fillStyle = paint;
  ctx.fill();
}

/** Moves the origin to the aircraft's shadow, which lies down and to the right on the screen, whatever the heading. */
function enterShadow(ctx: Surface2D, e: Unit, s: Point): void {
  const { dx, dy } = AIR_GROUND_SHADOW[e.type]!;
  const height = liftOff.height || 1;
  enterHull(ctx, e, s.x + dx * height, s.y + dy * height);
}

// ---------------------------------------------------------------- the stealth bomber

const SB = {
  fuselage: [0, -30, 2.4, -22, 5.2, -11, 6.6, 0, 6, 14, 3.8, 25, 1.8, 30],
  /** Relative to the wing's pivot, for a wing that points straight out. */
  wing: [-9, -5.2, 30, -1.8, 29.4, 2.6, -7.5, 7.5],
  glove: [4.2, -12, 12.8, -1, 12.6, 1.6, 5.2, 1.6],
  nacelles: [5.4, 1, 12.6, 1, 12.8, 20, 5.6, 20],
  tailplane: [1.8, 21.5, 14, 28.6, 13, 31.2, 1.6, 27.5],
  canopyFrame: [0, -21.6, 2.2, -17.4, 2, -13.8],
  canopy: [0, -20.6, 1.6, -17.4, 1.4, -14.6],
} as const;

const SB_SKIN = '#2b2e33';
const SB_LIGHT = '#3b3f47';
const SB_DARK = '#1c1e23';

const PIVOT_X = 7;
const PIVOT_Y = -2;
const NOZZLES = [7.2, 10.8] as const;

/** How far the wings point backward when spread, and how much a full sweep adds, in radians. */
const SPREAD = 0.22;
const SWEEP = 0.56;

/** The stealth bomber; its wings are spread while it is parked or circles without an order, otherwise swept back. */
export function drawUnit_STEALTH_BOMBER(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const sweep = SPREAD + SWEEP * (e.flight?.sbSweep ?? 1);
  if (!look.crashShadowOff) castBomberShadow(ctx, e, s, sweep);
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  if (look.moving) drawBomberExhaust(ctx, look);
  fillSides(ctx, SB_DARK, SB.tailplane);
  airLight(ctx, 14, 'y', [21, 32]);
  for (const side of SIDES) drawSwingWing(ctx, side, sweep, look);
  fillSides(ctx, SB_SKIN, SB.glove);
  airLight(ctx, 14, 'y', [-12, 2]);
  for (const side of SIDES) seg(ctx, SB_DARK, 1.2, 4.2 * side, -12, 12.8 * side, -1);
  drawNacelles(ctx, look.moving);
  drawBomberBody(ctx, look);
  ctx.restore();
}

function castBomberShadow(ctx: Surface2D, e: Unit, s: Point, sweep: number): void {
  ctx.save();
  enterShadow(ctx, e, s);
  ctx.beginPath();
  addWhole(ctx, SB.fuselage);
  for (const side of SIDES) {
    addSide(ctx, SB.tailplane, side);
    addSide(ctx, SB.nacelles, side);
    addSide(ctx, SB.glove, side);
    ctx.save();
    enterSwingWing(ctx, side, sweep);
    addSide(ctx, SB.wing, side);
    ctx.restore();
  }
  ctx.fillStyle = 'rgba(0,0,0,0.25)';
  ctx.fill();
  ctx.restore();
}

function enterSwingWing(ctx: Surface2D, side: Side, sweep: number): void {
  ctx.translate(PIVOT_X * side, PIVOT_Y);
  ctx.rotate(sweep * side);
}

function drawBomberExhaust(ctx: Surface2D, { sc }: UnitLook): void {
  for (const side of SIDES) {
    for (const x of NOZZLES) {
      oval(ctx, 'rgba(255,140,40,0.40)', x * side, 22.5, 1.6, 5);
      oval(ctx, `${sc.glowRgba}0.3)`, x * side, 25, 1.1, 3);
    }
  }
}

function drawSwingWing(ctx: Surface2D, side: Side, sweep: number, { acol, sc, alpha }: UnitLook): void {
  ctx.save();
  enterSwingWing(ctx, side, sweep);
  ctx.scale(side, 1);
  shape(ctx, SB_SKIN, ...SB.wing);
  airLight(ctx, 27, 'x', [-2, 31]);
  ctx.fillStyle = `rgba(${sc.rgbLo},0.16)`;
  ctx.fill();
  seg(ctx, SB_DARK, 1.2, -9, -5.2, 30, -1.8);
  ctx.globalAlpha = 0.8 * alpha;
  box(ctx, acol, 26.4, -2.1, 2.2, 4.3);
  ctx.restore();
}

function drawNacelles(ctx: Surface2D, running: boolean): void {
  fillSides(ctx, SB_DARK, SB.nacelles);
  airLight(ctx, 14, 'y', [1, 20]);
  for (const side of SIDES) {
    const middle = 9 * side;
    box(ctx, '#0c0d10', middle - 3.4, 1, 6.8, 2.2);
    seg(ctx, 'rgba(0,0,0,0.35)', 0.6, middle, 3.5, middle, 20);
    for (const x of NOZZLES) {
      box(ctx, '#17181b', x * side - 1.4, 18, 2.8, 2.4);
      if (running) box(ctx, 'rgba(255,150,50,0.75)', x * side - 1, 19.4, 2, 1.1);
    }
  }
}

function drawBomberBody(ctx: Surface2D, { lcol, acol, sc, alpha }: UnitLook): void {
  fillWhole(ctx, SB_LIGHT, SB.fuselage);
  airLight(ctx, 6, 'y', [-31, 31]);
  ctx.fillStyle = `rgba(${sc.rgbLo},0.16)`;
  ctx.fill();
  seg(ctx, 'rgba(0,0,0,0.28)', 0.5, 0, -8, 0, 20);
  shape(ctx, SB_DARK, 0, -30, 1.6, -24, -1.6, -24);
  box(ctx, 'rgba(0,0,0,0.35)', -2.6, -2, 5.2, 15);
  box(ctx, SB_LIGHT, -0.25, -2, 0.5, 15);
  fillWhole(ctx, lcol, SB.canopyFrame);
  fillWhole(ctx, '#0d1218', SB.canopy);
  shape(ctx, `rgba(${sc.rgbMd},0.45)`, 0, -20, 1, -18, -1, -18);
  box(ctx, SB_DARK, -1.3, 12, 2.6, 17.5);
  ctx.globalAlpha = 0.85 * alpha;
  box(ctx, lcol, -0.5, 18, 1, 10);
  ctx.globalAlpha = alpha;
  box(ctx, acol, -0.6, 28.6, 1.2, 1.2);
}

// ---------------------------------------------------------------- the early-warning aircraft

const AW = {
  fuselage: [0, -42, 3, -38, 4.4, -30, 4.8, -10, 4.8, 18, 4.2, 30, 3.2, 38, 1.6, 41],
  wing: [4.6, -8, 40, 15, 40, 19.5, 4.6, 11],
  tailplane: [2, 29, 17, 36, 17, 39.5, 2, 35.5],
  canopyFrame: [0, -38.5, 3.2, -35, 3, -32],
  canopy: [0, -37.6, 2.4, -35, 2.2, -32.8],
} as const;

const AW_SKIN = '#b7bcc2';
const AW_LIGHT = '#ccd0d5';
const AW_DARK = '#8a9198';
const AW_PANEL = '#00000042';

/** Where the engines hang on the leading edge of the right wing. */
const ENGINES = [
  [14, -1.9],
  [27, 6.6],
] as const;
const POD_HALF = 2.3;
const POD_FORE = 4.5;
const POD_AFT = 8.5;

const DOME_Y = 12;
const DOME_R = 11;

/** The wings are shaded when the sine of the bank angle is larger than this. */
const BANK_SHOWS = 0.02;

/** The parts that the aircraft still has. A falling aircraft loses them one by one. */
interface Attached {
  /** The sides that still have a wing: -1 for left, 1 for right. */
  wings: Side[];
  dome: boolean;
  tail: boolean;
}

const BOTH: Side[] = [...SIDES];
const LEFT: Side[] = [-1];
const RIGHT: Side[] = [1];
const NEITHER: Side[] = [];

/** Filled anew for every aircraft. */
const attached: Attached = { wings: BOTH, dome: true, tail: true };

/** The early-warning aircraft with its dome. */
export function drawUnit_AWACS(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  // Aircraft with the same heading share a picture, which shows them in level flight.
  const bank = surface.isBaking ? 0 : awacsBankTick(e);
  const dome = awacsDomeAngle(e);
  countParts(e);
  if (!look.crashShadowOff) castAwacsShadow(ctx, e, s, bank);
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  ctx.scale(Math.cos(bank), 1);
  if (look.moving) drawAwacsExhaust(ctx, look);
  if (attached.tail) {
    fillSides(ctx, AW_DARK, AW.tailplane);
    airLight(ctx, 17, 'y', [28, 40]);
  }
  drawAwacsWings(ctx, Math.sin(bank), look);
  for (const side of attached.wings) for (const [x, y] of ENGINES) drawEngine(ctx, x * side, y);
  drawAwacsBody(ctx, look);
  if (attached.tail) drawFin(ctx, look);
  if (attached.dome) drawDome(ctx, dome, look);
  ctx.restore();
}

function countParts(e: Unit): void {
  const left = !hasLost(e, 'awwingL');
  const right = !hasLost(e, 'awwingR');
  attached.wings = left ? (right ? BOTH : LEFT) : right ? RIGHT : NEITHER;
  attached.dome = !hasLost(e, 'awdome');
  attached.tail = !hasLost(e, 'awtail');
}

function hasLost(e: Unit, part: string): boolean {
  if (!e.dead) return false;
  for (let i = 0; i < (e.death?.crashShedIdx ?? 0); i++) if (airPartAt(e.type, i, e.id) === part) return true;
  return false;
}

/** When the aircraft banks, its shadow slides toward the lower wing and gets narrower. */
function castAwacsShadow(ctx: Surface2D, e: Unit, s: Point, bank: number): void {
  ctx.save();
  enterShadow(ctx, e, s);
  ctx.translate(Math.sin(bank) * 8 * (liftOff.height || 1), 0);
  ctx.scale(Math.cos(bank), 1);
  ctx.beginPath();
  addWhole(ctx, AW.fuselage);
  for (const side of attached.wings) {
    addSide(ctx, AW.wing, side);
    for (const [x, y] of ENGINES) ctx.rect(x * side - POD_HALF, y - POD_FORE, 2 * POD_HALF, POD_FORE + POD_AFT);
  }
  if (attached.tail) for (const side of SIDES) addSide(ctx, AW.tailplane, side);
  if (attached.dome) {
    ctx.moveTo(DOME_R, DOME_Y);
    ctx.arc(0, DOME_Y, DOME_R, 0, 2 * Math.PI);
  }
  ctx.fillStyle = 'rgba(0,0,0,0.24)';
  ctx.fill();
  ctx.restore();
}

function drawAwacsExhaust(ctx: Surface2D, { sc }: UnitLook): void {
  for (const side of attached.wings) {
    for (const [x, y] of ENGINES) {
      oval(ctx, 'rgba(255,190,120,0.30)', x * side, y + 11, 1.5, 3.6);
      oval(ctx, `${sc.glowRgba}0.22)`, x * side, y + 13, 1, 2.2);
    }
  }
}

function drawAwacsWings(ctx: Surface2D, lean: number, { acol, alpha }: UnitLook): void {
  ctx.beginPath();
  for (const side of attached.wings) addSide(ctx, AW.wing, side);
  ctx.fillStyle = AW_SKIN;
  ctx.fill();
  airLight(ctx, 40, 'y', [-9, 20]);
  for (const side of attached.wings) {
    seg(ctx, AW_PANEL, 0.5, 6 * side, 9.4, 39 * side, 18.4);
    seg(ctx, AW_PANEL, 0.5, 22 * side, 5.5, 21 * side, 15);
    if (Math.abs(lean) > BANK_SHOWS) {
      const isLow = side * lean > 0;
      ctx.beginPath();
      addSide(ctx, AW.wing, side);
      ctx.fillStyle = isLow ? `rgba(0,0,0,${0.24 * Math.abs(lean)})` : `rgba(255,255,255,${0.2 * Math.abs(lean)})`;
      ctx.fill();
    }
    ctx.globalAlpha = 0.85 * alpha;
    box(ctx, acol, 39 * side - 1, 15.4, 2, 4);
    ctx.globalAlpha = alpha;
  }
}

function drawEngine(ctx: Surface2D, x: number, y: number): void {
  const left = x - POD_HALF;
  const front = y - POD_FORE;
  box(ctx, AW_DARK, left, front, 2 * POD_HALF, POD_FORE + POD_AFT);
  box(ctx, 'rgba(255,255,255,0.14)', left + 0.2, front, 1.4, POD_FORE + POD_AFT);
  box(ctx, '#22262a', left, front, 2 * POD_HALF, 1.8);
  box(ctx, '#3a3f45', x - 1.8, y + 6.8, 3.6, 1.7);
  seg(ctx, AW_PANEL, 0.5, x, y - 2.5, x, y + 6.5);
}

function drawAwacsBody(ctx: Surface2D, { lcol, sc, alpha }: UnitLook): void {
  fillWhole(ctx, AW_LIGHT, AW.fuselage);
  airLight(ctx, 5, 'y', [-42, 41]);
  ctx.fillStyle = `rgba(${sc.rgbLo},0.12)`;
  ctx.fill();
  ctx.globalAlpha = 0.8 * alpha;
  for (const side of SIDES) seg(ctx, lcol, 0.9, 4 * side, -30, 4.4 * side, 26);
  ctx.globalAlpha = alpha;
  seg(ctx, AW_PANEL, 0.5, -4.6, -24, 4.6, -24);
  seg(ctx, AW_PANEL, 0.5, -4.6, 22, 4.6, 22);
  fillWhole(ctx, lcol, AW.canopyFrame);
  fillWhole(ctx, '#0f151b', AW.canopy);
}

function drawFin(ctx: Surface2D, { lcol, acol, alpha }: UnitLook): void {
  box(ctx, AW_DARK, -1.3, 19, 2.6, 19.5);
  ctx.globalAlpha = 0.9 * alpha;
  box(ctx, lcol, -0.6, 29, 1.2, 9);
  ctx.globalAlpha = alpha;
  box(ctx, acol, -0.7, 38.2, 1.4, 1.4);
}

/** One half of the dome is darker and a bar lies across it, so that its rotation can be seen. */
function drawDome(ctx: Surface2D, angle: number, { lcol, alpha }: UnitLook): void {
  for (const x of [-4.6, 2.4]) box(ctx, '#4d545b', x, 6, 2.2, 12);
  ctx.save();
  ctx.translate(0, DOME_Y);
  disc(ctx, '#d5d9dd', 0, 0, DOME_R);
  ctx.strokeStyle = '#6f777e';
  ctx.lineWidth = 1;
  ctx.stroke();
  ctx.rotate(angle);
  ctx.beginPath();
  ctx.arc(0, 0, 10.2, Math.PI / 2, (3 * Math.PI) / 2);
  ctx.fillStyle = 'rgba(0,0,0,0.09)';
  ctx.fill();
  box(ctx, '#f7f9fb', -10.4, -2.5, 20.8, 5);
  ctx.strokeStyle = 'rgba(0,0,0,0.3)';
  ctx.lineWidth = 0.5;
  ctx.strokeRect(-10.4, -2.5, 20.8, 5);
  box(ctx, '#2d3238', -10.4, -2.5, 20.8, 1.1);
  ctx.beginPath();
  ctx.arc(0, 0, 9.6, 0, 2 * Math.PI);
  ctx.globalAlpha = 0.75 * alpha;
  ctx.strokeStyle = lcol;
  ctx.lineWidth = 1.1;
  ctx.stroke();
  ctx.globalAlpha = alpha;
  disc(ctx, '#5c636a', 0, 0, 1.8);
  ctx.restore();
}
