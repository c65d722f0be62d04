/*
 * Paints two submarines in every state between dived and surfaced, led by the dive progress, which
 * is 0 under water and 1 at the surface. A boat that is fully up and not in a dive phase goes
 * through `drawStill`; otherwise its painter runs directly on the surface with less opacity, and
 * light patterns and bubbles are added over it. Hull and effects use separate save levels, because
 * the hull turns with the heading while the effects keep to the map's axes. Both boats share the
 * same helpers for hull, stripes and sail, fed with each boat's own measurements. `traceHull` has
 * to come directly before `finishHull`, which paints the path it leaves.
 */
import { ZEUS_HULL_SCALE } from '../../../match/combat/mounts';
import type { Submarine, Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { artRand } from '../art-noise';
import { box, disc, oval, seg, shape } from '../brush';
import { ctxGrad } from '../gradients';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { airLight } from './light';
import { drawStill } from './ship-pictures';

/*
 * Both boats are dark grey for every owner, with the side's colour on fins, flanks and sail. They are drawn with the
 * bow toward +x. The missile boat's coordinates are for a larger boat, so it is scaled down, and even more while it is
 * dived.
 */

const PLANES = '#2a2f37';
/**
 * The greys get lighter from the hull up to the bridge, which sets the stacked parts off from each
 * other.
 */
const HULL = '#2f353e';
const CASING = '#39404a';
const SAIL = '#3b424c';
const BRIDGE = '#48505b';

/** The missile submarine. */
export function drawUnit_ZEUS_SUB(e: Submarine, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const { lcol, moving, alpha } = look;
  // Missing progress counts as fully dived.
  const up = e.submarine.subDiveProgress || 0;
  // A dived boat is drawn at 82% of its surfaced size. Halfway up it is at 91%.
  const scale = ZEUS_HULL_SCALE * (0.82 + 0.18 * up);
  // Both conditions are needed: a boat whose progress is 1 but which is still in a dive phase is
  // painted live.
  const isSurfaced = up === 1 && !e.subDivePhase;
  // `drawStill` is given the point itself, so it runs before the origin is moved. The hull is
  // skipped further down in that case.
  if (isSurfaced) drawStill(e, s, look, paintMissileBoat);
  ctx.save();
  ctx.translate(s.x, s.y);
  ctx.save();
  ctx.rotate(e.facingAngle);
  ctx.scale(scale, scale);
  // Opacity goes from 35% of the unit's own when dived to all of it when surfaced. Halfway up it
  // is 67.5%.
  ctx.globalAlpha = alpha * (0.35 + 0.65 * up);
  if (!isSurfaced) drawMissileBoat(ctx, lcol);
  // The boat's painter shows all silos shut, so the open one is laid over it, also over the still.
  // At full progress `scale` equals the still's `ZEUS_HULL_SCALE`, so the silo lands in its place.
  drawOpenSilo(ctx, e);
  ctx.restore();
  // The restore dropped the scale together with the heading. Only the scale is set again, so the
  // effects don't turn with the boat.
  ctx.scale(scale, scale);
  const { animTick } = clock;
  drawCaustics(ctx, 1 - up, { k: 0.09, width: 0.9, clock: 0.5 * animTick, a: 34, b: 15, r: 6, sway: 3, rate: 0.6 });
  // Bubbles from diving or rising take precedence. The slow idle ones need a boat at rest with
  // progress below 0.45.
  if (e.subDivePhase) drawBubbles(ctx, e, { tries: 7, w: 90, h: 34, r: 1.6, spread: 3.4 });
  else if (!moving && 1 - up > 0.55) drawIdleBubbles(ctx, 1 - up);
  ctx.restore();
}

/** The attack submarine. */
export function drawUnit_SUBMARINE(e: Submarine, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const { moving, alpha } = look;
  const up = e.submarine.subDiveProgress || 0;
  // This painter's coordinates are already at final size, so it is passed on as it is, without a
  // scaling wrapper.
  if (up === 1 && !e.subDivePhase) {
    drawStill(e, s, look, drawAttackBoat);
    return;
  }
  ctx.save();
  ctx.translate(s.x, s.y);
  ctx.save();
  ctx.rotate(e.facingAngle);
  ctx.globalAlpha = alpha * (0.35 + 0.65 * up);
  drawAttackBoat(ctx, look);
  ctx.restore();
  const { animTick } = clock;
  drawCaustics(ctx, 1 - up, { k: 0.12, width: 0.6, clock: 2 * animTick, a: 18, b: 10, r: 3, sway: 2, rate: 1.2 });
  // A moving boat gets a pulsing ring, 22 to 30 px by 10 to 16 px in radius, that grows fainter as
  // it rises. At this depth `drawCaustics` has just set the opacity to 1, so the ring's own colour
  // alone decides how strong it is.
  if (moving && 1 - up > 0.3) {
    const q = 3 * animTick;
    ctx.strokeStyle = `rgba(60,150,220,${0.3 * (1 - up)})`;
    ctx.lineWidth = 1;
    ctx.beginPath();
    ctx.ellipse(0, 0, 26 + 4 * Math.sin(q), 13 + 3 * Math.cos(1.3 * q), 0, 0, Math.PI * 2);
    ctx.stroke();
  }
  if (e.subDivePhase) drawBubbles(ctx, e, { tries: 3, w: 36, h: 16, r: 1, spread: 2.5 });
  ctx.restore();
}

// ---------------------------------------------------------------- the missile boat

function paintMissileBoat(ctx: Surface2D, { lcol }: UnitLook): void {
  // The still's painter must apply the scale itself, since `drawMissileBoat` works in the larger
  // boat's coordinates.
  ctx.scale(ZEUS_HULL_SCALE, ZEUS_HULL_SCALE);
  drawMissileBoat(ctx, lcol);
}

/** The boat with all its silos shut. */
function drawMissileBoat(ctx: Surface2D, lcol: string): void {
  // Everything is painted from the bottom up: fins and propeller, hull, stripes, casing, missile
  // deck with silos, and the sail last. Moving a step changes what covers what.
  for (const side of [-1, 1]) {
    shape(ctx, PLANES, -57, 8 * side, -62, 2.5 * side, -81, 2.5 * side, -81, 24 * side, -74, 24 * side);
    // The stripe is 1.4 wide and centred on the fin's tip: from 23.3 to 24.7 on one side and from
    // -24.7 to -23.3 on the other.
    box(ctx, lcol, -81.5, side < 0 ? -24.7 : 23.3, 8.5, 1.4);
    seg(ctx, 'rgba(0,0,0,0.35)', 0.8, -76.5, 5 * side, -76.5, 23 * side);
  }
  shape(ctx, '#1d2127', -75, -4.2, -84, -5.4, -87, -4.6, -87, 4.6, -84, 5.4, -75, 4.2);
  box(ctx, '#4a525d', -85.4, -5.4, 1.6, 10.8);
  shape(ctx, '#2c3138', -87, -4.4, -91, 0, -87, 4.4);
  traceHull(ctx, { bow: 82, full: 53, taper: -23, stern: -76, half: 19, end: 3.4 });
  finishHull(ctx, 19, 21, [-84, 82], 1, () => {
    // These seams run to 20 on a hull with a half width of 19. The clip in `finishHull` cuts off
    // the rest.
    for (const x of [44, 22, -50, -62]) seg(ctx, 'rgba(0,0,0,0.25)', 0.8, x, -20, x, 20);
    strokeOval(ctx, 60, 9, 20, 'rgba(0,0,0,0.3)', 0.8);
    drawDraughtMarks(ctx, 57, 12, 2.4);
  });
  // The breaks fall 34 and 80.5 units from the stripe's aft end. The last dash of 300 is longer
  // than what remains, so the pattern doesn't start over.
  drawPinstripes(ctx, lcol, 1.7, [34, 2.5, 44, 2.5, 300], [-60, 10.2, -23, 16.4, 50, 76.5, 5.9]);
  shape(ctx, CASING, 74, 0, 64, -7, -52, -7, -66, -3, -66, 3, -52, 7, 64, 7);
  for (const [x, r] of [
    [63, 2.2],
    [-58, 1.9],
  ] as const) {
    drawTrunk(ctx, x, r);
  }
  ctx.strokeStyle = 'rgba(0,0,0,0.35)';
  ctx.lineWidth = 0.7;
  ctx.strokeRect(-52.4, -3.4, 6.4, 6.8);
  seg(ctx, '#6a7480', 1.2, 69, -1.8, 69, 1.8);
  drawMissileDeck(ctx);
  for (let i = 0; i < 6; i++) drawSilo(ctx, i, 0);
  box(ctx, '#49515c', -80, -1.1, 20, 2.2);
  box(ctx, lcol, -80, -1.1, 3, 2.2);
  drawSail(ctx, ZEUS_SAIL, lcol);
}

function drawMissileDeck(ctx: Surface2D): void {
  // Used twice: first shifted as the shadow, then in place as the deck itself.
  const deck = (dx: number, dy: number, paint: string) => {
    ctx.fillStyle = paint;
    ctx.beginPath();
    ctx.roundRect(-44 + dx, -15.4 + dy, 62, 30.8, 4.5);
    ctx.fill();
  };
  deck(-0.6, 1, 'rgba(0,0,0,0.32)');
  deck(0, 0, '#3f4651');
  airLight(ctx, 16, 'x', [-44, 18]);
  ctx.strokeStyle = 'rgba(0,0,0,0.45)';
  ctx.lineWidth = 0.8;
  ctx.beginPath();
  ctx.roundRect(-44, -15.4, 62, 30.8, 4.5);
  ctx.stroke();
  // The seams lie midway between the silo columns at -33, -14 and 5, so they have to move with the
  // spacing in `drawSilo`.
  for (const x of [-23.5, -4.5]) seg(ctx, 'rgba(0,0,0,0.28)', 0.8, x, -15.4, x, 15.4);
}

/** Seconds that a silo takes to close after a launch. */
const SILO_CLOSES = 1.2;

/** Only the silo that fired last is ever open. */
function drawOpenSilo(ctx: Surface2D, { submarine: { zeusLastSilo, zeusLastSiloT } }: Submarine): void {
  // The lid falls shut evenly: at 0 seconds `open` is 1, at 0.3 it is 0.75, and from 1.2 on
  // nothing is drawn over the shut silo.
  if (zeusLastSiloT < SILO_CLOSES) drawSilo(ctx, zeusLastSilo, 1 - zeusLastSiloT / SILO_CLOSES);
}

/**
 * Draws one of the six silos, which stand in two rows of three. The lid is hinged on the outer side; `open` is from 0
 * to 1.
 */
function drawSilo(ctx: Surface2D, i: number, open: number): void {
  // `i` is 0 to 5, with 0 to 2 in the row at negative y. Silo 4 is the middle one of the other
  // row, at x = -14 and y = 8.
  const x = 5 - 19 * (i % 3);
  const side = i < 3 ? -1 : 1;
  const y = 8 * side;
  const shut = 1 - open;
  disc(ctx, '#14171c', x, y, 7.2);
  disc(ctx, '#56606c', x, y, 6.2);
  // The shaft glows yellow when wide open and turns to orange as the lid comes down: green is 220
  // at 1 and 180 at 0.5.
  disc(ctx, open > 0 ? `rgb(255,${Math.round(140 + 80 * open)},60)` : '#0c0e12', x, y, 5);
  if (open > 0) disc(ctx, `rgba(255,190,90,${0.3 * open})`, x, y, 9.7);
  // An almost fully open lid stands on edge and would be a mere sliver, so it is left out.
  if (shut <= 0.04) return;
  // The lid moves outward by as much as it narrows, which keeps its outer edge in place like a
  // hinge. At 0.5 its middle is 2.5 out and its half height is 2.5, so the edge is still 5 from
  // the silo's middle.
  const lid = y + 5 * open * side;
  oval(ctx, '#737d8a', x, lid, 5, 5 * shut);
  ctx.fillStyle = 'rgba(255,255,255,0.16)';
  ctx.beginPath();
  ctx.ellipse(x, lid - 1.1 * shut, 4.3, 3.5 * shut, 0, Math.PI, Math.PI * 2);
  ctx.fill();
  ctx.strokeStyle = 'rgba(0,0,0,0.40)';
  ctx.lineWidth = 0.7;
  ctx.beginPath();
  ctx.ellipse(x, lid, 2.9, 2.9 * shut, 0, 0, Math.PI * 2);
  ctx.stroke();
  oval(ctx, '#9aa4b0', x, lid, 1.1, 1.1 * shut);
}

// ---------------------------------------------------------------- the attack boat

function drawAttackBoat(ctx: Surface2D, { lcol }: UnitLook): void {
  // Built in the same order as the missile boat, but with fewer parts and no missile deck.
  for (const side of [-1, 1]) {
    shape(ctx, PLANES, -17, 3 * side, -19, 1.2 * side, -26.5, 1.2 * side, -26.5, 10 * side, -23.5, 10 * side);
    box(ctx, lcol, -26.8, side < 0 ? -10.4 : 9.5, 3.6, 0.9);
  }
  shape(ctx, '#1d2127', -24.5, -1.9, -28, -2.5, -29.2, -2.1, -29.2, 2.1, -28, 2.5, -24.5, 1.9);
  box(ctx, '#4a525d', -28.7, -2.5, 0.8, 5);
  shape(ctx, '#2c3138', -29.2, -2, -31, 0, -29.2, 2);
  traceHull(ctx, { bow: 26, full: 15, taper: -8, stern: -25, half: 7, end: 1.6 });
  finishHull(ctx, 7, 7, [-26, 26], 0.8, () => {
    for (const x of [13, -13]) seg(ctx, 'rgba(0,0,0,0.25)', 0.5, x, -8, x, 8);
    strokeOval(ctx, 18.5, 3.2, 7.4, 'rgba(0,0,0,0.3)', 0.5);
    drawDraughtMarks(ctx, 16.5, 4.6, 1.2);
    for (const y of [-4, 3.1]) box(ctx, 'rgba(0,0,0,0.45)', 20.4, y, 2.8, 0.9);
  });
  // The breaks come 12 and 29.4 px from the aft end, and the dash of 100 outlasts the rest of the
  // stripe.
  drawPinstripes(ctx, lcol, 1.1, [12, 1.4, 16, 1.4, 100], [-19.5, 3.3, -8, 5.7, 14, 24.2, 1.9]);
  shape(ctx, CASING, 23.5, 0, 20, -2.6, -17, -2.6, -21, -1.1, -21, 1.1, -17, 2.6, 20, 2.6);
  drawTrunk(ctx, 17.5, 1.2);
  drawTrunk(ctx, -14.5, 1);
  box(ctx, '#49515c', -26, -0.6, 7, 1.2);
  box(ctx, lcol, -26, -0.6, 1.4, 1.2);
  drawSail(ctx, ATTACK_SAIL, lcol);
}

// ---------------------------------------------------------------- what both are made of

interface HullLine {
  /**
   * The four x positions must fall from bow to stern, as in 82, 53, -23, -76.
   */
  bow: number;
  /** The hull has its full width from here back to `taper`. */
  full: number;
  taper: number;
  stern: number;
  /**
   * Half of the greatest width.
   */
  half: number;
  /** Half the width at the stern, where the propeller is. */
  end: number;
}

/**
 * Sets the fill colour and leaves the outline as the current path, but paints nothing.
 */
function traceHull(ctx: Surface2D, { bow, full, taper, stern, half, end }: HullLine): void {
  ctx.fillStyle = HULL;
  ctx.beginPath();
  ctx.moveTo(bow, 0);
  ctx.bezierCurveTo(bow, -0.62 * half, full + 0.5 * (bow - full), -half, full, -half);
  ctx.lineTo(taper, -half);
  // The control point is halfway to the stern at full width, so the side bends in smoothly from
  // the straight part. For the missile boat it lies at x = -49.5.
  ctx.quadraticCurveTo(taper + 0.5 * (stern - taper), -half, stern, -end);
  ctx.lineTo(stern, end);
  ctx.quadraticCurveTo(taper + 0.5 * (stern - taper), half, taper, half);
  ctx.lineTo(full, half);
  ctx.bezierCurveTo(full + 0.5 * (bow - full), half, bow, 0.62 * half, bow, 0);
  ctx.closePath();
}

/** Dark toward both sides, brightest a little left of the middle. */
const ROUNDNESS = [
  [0, 'rgba(0,0,0,0.42)'],
  [0.22, 'rgba(0,0,0,0.10)'],
  [0.42, 'rgba(255,255,255,0.07)'],
  [0.58, 'rgba(0,0,0,0)'],
  [0.8, 'rgba(0,0,0,0.14)'],
  [1, 'rgba(0,0,0,0.50)'],
] as const;

/**
 * Fills the hull, whose outline is the current path. Then outlines it, makes it look round and draws the details on it.
 */
function finishHull(
  ctx: Surface2D,
  half: number,
  lightHalf: number,
  span: readonly [number, number],
  outline: number,
  details: () => void,
): void {
  ctx.fill();
  ctx.strokeStyle = 'rgba(0,0,0,0.55)';
  ctx.lineWidth = outline;
  ctx.stroke();
  ctx.save();
  // From here on the shading and details may overrun the outline. Fill and stroke come before the
  // clip, which would otherwise cut away the outer half of the edge line.
  ctx.clip();
  // The key needs only `half`, since nothing else in the gradient differs between boats.
  ctx.fillStyle = ctxGrad(ctx, `sub_round|${half}`, () => {
    const round = ctx.createLinearGradient(0, -half, 0, half);
    for (const [stop, paint] of ROUNDNESS) round.addColorStop(stop, paint);
    return round;
  });
  ctx.fillRect(span[0], -half, span[1] - span[0], 2 * half);
  ctx.fillStyle = 'rgba(255,255,255,0.13)';
  // The light strip covers the outer half of the flank at negative y. For the attack boat it runs
  // from -7 to -3.5.
  ctx.fillRect(span[0], -lightHalf, span[1] - span[0], 0.5 * lightHalf);
  details();
  // This lifts the clip, so that later parts can reach beyond the hull.
  ctx.restore();
}

function strokeOval(ctx: Surface2D, x: number, rx: number, ry: number, paint: string, width: number): void {
  ctx.strokeStyle = paint;
  ctx.lineWidth = width;
  ctx.beginPath();
  // Only the half toward the bow is drawn, from one flank round to the other.
  ctx.ellipse(x, 0, rx, ry, 0, -Math.PI / 2, Math.PI / 2);
  ctx.stroke();
}

function drawDraughtMarks(ctx: Surface2D, x: number, y: number, size: number): void {
  ctx.fillStyle = 'rgba(235,240,245,0.4)';
  for (let i = 0; i < 3; i++) {
    // The marks go aft from `x` in steps of 1.8 times their length, so the gaps are 0.8 of a mark.
    // With a size of 2.4 they start at 57, 52.68 and 48.36.
    ctx.fillRect(x - 1.8 * size * i, -y - 0.3, size, 0.6);
    ctx.fillRect(x - 1.8 * size * i, y - 0.3, size, 0.6);
  }
}

/**
 * One flank's stripe from stern to bow. The y values are given for the positive side and mirrored
 * for the other.
 */
type StripeLine = readonly [
  aft: number,
  aftY: number,
  from: number,
  y: number,
  to: number,
  fore: number,
  foreY: number,
];

/** Stripes along both flanks, curling in at the ends, with two short breaks. */
function drawPinstripes(ctx: Surface2D, lcol: string, width: number, dash: number[], line: StripeLine): void {
  const [aft, aftY, from, y, to, fore, foreY] = line;
  ctx.strokeStyle = lcol;
  ctx.lineWidth = width;
  // Round or square caps would lengthen each dash by half the line width and nearly close the
  // breaks: the missile boat's 2.5 would shrink to 0.8.
  ctx.lineCap = 'butt';
  ctx.setLineDash(dash);
  ctx.lineDashOffset = 0;
  for (const side of [-1, 1]) {
    // Each flank is a path of its own begun at the stern, so the breaks lie opposite each other.
    ctx.beginPath();
    ctx.moveTo(aft, aftY * side);
    ctx.quadraticCurveTo((aft + from) / 2, y * side, from, y * side);
    ctx.lineTo(to, y * side);
    ctx.quadraticCurveTo((to + fore) / 2 + 4, y * side, fore, foreY * side);
    ctx.stroke();
  }
  // The casing, deck and sail are stroked after this and must not come out dashed.
  ctx.setLineDash([]);
}

function drawTrunk(ctx: Surface2D, x: number, r: number): void {
  disc(ctx, 'rgba(0,0,0,0.4)', x, 0, r + 0.5);
  disc(ctx, 'rgba(255,255,255,0.10)', x, 0, r);
}

/** Where the sail's outline turns, its half width, and what stands on it. */
interface SailPlan {
  /**
   * The x positions fall from `nose` to `after`. `curve` only steers the bend at the front; the
   * outline doesn't pass through it.
   */
  nose: number;
  curve: number;
  shoulder: number;
  taper: number;
  after: number;
  half: number;
  /**
   * Offset of the sail's shadow, in the hull's axes, so it turns with the boat.
   */
  shadow: readonly [number, number];
  outline: number;
  /**
   * A narrower copy of the sail's outline, moved by `dx`, and painted only between `x0` and `x1`.
   */
  bridge: { dx: number; half: number; x0: number; x1: number };
  /**
   * `x` is the band's aft edge. Its height is the full extent across the sail, centred on the
   * middle line.
   */
  band: readonly [x: number, width: number, height: number];
  cockpit: readonly [x: number, rx: number, ry: number];
  masts: readonly (readonly [x: number, y: number, r: number])[];
  /** How far a mast's shadow falls. */
  cast: readonly [number, number];
}

/**
 * In the unscaled coordinates of the missile boat. The sail's aft end at 21 must stay clear of the
 * missile deck, which ends at 18.
 */
const ZEUS_SAIL: SailPlan = {
  nose: 57,
  curve: 52,
  shoulder: 46,
  taper: 30,
  after: 21,
  half: 8.6,
  shadow: [-1.2, 2.4],
  outline: 0.9,
  bridge: { dx: -1.5, half: 5, x0: 27, x1: 50 },
  band: [23.5, 2.2, 13.8],
  cockpit: [48, 2.6, 1.9],
  masts: [
    [40, -1.6, 1.5],
    [35, 1.4, 1.2],
    [45.5, 1.8, 1],
  ],
  cast: [-2.4, 3.6],
};

const ATTACK_SAIL: SailPlan = {
  nose: 10,
  curve: 8,
  shoulder: 5.5,
  taper: -1.5,
  after: -5,
  half: 3.7,
  shadow: [-0.6, 1.1],
  outline: 0.6,
  bridge: { dx: -0.6, half: 2.1, x0: -2.4, x1: 7.2 },
  band: [-3.9, 1.2, 5.8],
  cockpit: [6.6, 1.2, 0.9],
  masts: [
    [3.2, -0.7, 0.8],
    [0.6, 0.7, 0.6],
  ],
  cast: [-1.1, 1.6],
};

/**
 * `w` is the half width, reached at the shoulder; at the taper it is 0.86 of that. The same
 * outline serves for the shadow, the sail and the clip of the bridge, and the caller decides how
 * to use it.
 */
function traceSail(ctx: Surface2D, plan: SailPlan, dx: number, dy: number, w: number): void {
  const { nose, curve, shoulder, taper, after } = plan;
  ctx.beginPath();
  ctx.moveTo(nose + dx, dy);
  ctx.bezierCurveTo(nose + dx, dy - 0.9 * w, curve + dx, dy - w, shoulder + dx, dy - w);
  ctx.lineTo(taper + dx, dy - 0.86 * w);
  ctx.quadraticCurveTo(after + dx, dy - 0.8 * w, after + dx, dy);
  ctx.quadraticCurveTo(after + dx, dy + 0.8 * w, taper + dx, dy + 0.86 * w);
  ctx.lineTo(shoulder + dx, dy + w);
  ctx.bezierCurveTo(curve + dx, dy + w, nose + dx, dy + 0.9 * w, nose + dx, dy);
  ctx.closePath();
}

function drawSail(ctx: Surface2D, plan: SailPlan, lcol: string): void {
  const { half, shadow, bridge, band, cockpit, masts, cast } = plan;
  traceSail(ctx, plan, shadow[0], shadow[1], half);
  ctx.fillStyle = 'rgba(0,0,0,0.38)';
  ctx.fill();
  traceSail(ctx, plan, 0, 0, half);
  ctx.fillStyle = SAIL;
  ctx.fill();
  ctx.strokeStyle = 'rgba(0,0,0,0.5)';
  ctx.lineWidth = plan.outline;
  ctx.stroke();
  airLight(ctx, half, 'x', [plan.after, plan.nose]);
  ctx.save();
  traceSail(ctx, plan, bridge.dx, 0, bridge.half);
  // The bridge is a plain rectangle, and the clip gives it the sail's curved ends. The restore
  // below frees the band and masts from it.
  ctx.clip();
  box(ctx, BRIDGE, bridge.x0, -bridge.half, bridge.x1 - bridge.x0, 2 * bridge.half);
  ctx.strokeStyle = 'rgba(0,0,0,0.3)';
  ctx.lineWidth = 0.5;
  ctx.strokeRect(bridge.x0, -0.95 * bridge.half, bridge.x1 - bridge.x0, 1.9 * bridge.half);
  ctx.restore();
  box(ctx, lcol, band[0], -band[2] / 2, band[1], band[2]);
  oval(ctx, 'rgba(0,0,0,0.45)', ...([cockpit[0], 0, cockpit[1], cockpit[2]] as const));
  for (const [x, y, r] of masts) {
    seg(ctx, 'rgba(0,0,0,0.40)', r, x, y, x + cast[0], y + cast[1]);
    disc(ctx, '#15181d', x, y, r + 0.4);
    // The light cap sits slightly off centre, which leaves more of the dark disc showing on the
    // side away from it.
    disc(ctx, '#aab3bf', x - 0.25, y - 0.25, 0.62 * r);
  }
}

// ---------------------------------------------------------------- under water

interface Caustics {
  /**
   * Opacity at full depth; it shrinks in step with the depth.
   */
  k: number;
  width: number;
  clock: number;
  /**
   * `a` and `b` are how far the ovals wander from the boat along x and y.
   */
  a: number;
  b: number;
  /**
   * The size swings by `sway` around `r`, so `sway` must stay the smaller of the two: an ellipse
   * with a negative radius throws.
   */
  r: number;
  sway: number;
  rate: number;
}

/** Patterns of light on the water over a dived boat. They lie along the map's axes, whatever the boat's heading. */
function drawCaustics(ctx: Surface2D, depth: number, { k, width, clock: c, a, b, r, sway, rate }: Caustics): void {
  if (depth <= 0.2) return;
  ctx.globalAlpha = depth * k;
  ctx.strokeStyle = 'rgba(120,200,255,0.8)';
  ctx.lineWidth = width;
  for (let i = 0; i < 5; i++) {
    const size = r + sway * Math.sin(rate * c + i);
    ctx.beginPath();
    // Adding multiples of `i` to the phases keeps the five ovals from moving as one.
    ctx.ellipse(a * Math.sin(c + 1.3 * i), b * Math.cos(0.7 * c + 2.1 * i), size, 0.6 * size, c + i, 0, Math.PI * 2);
    ctx.stroke();
  }
  // Sets full opacity, not the earlier value, so whatever follows is governed by its own colours.
  ctx.globalAlpha = 1;
}

interface Bubbles {
  /**
   * The upper limit of bubbles in one frame, as each try can be skipped.
   */
  tries: number;
  w: number;
  h: number;
  r: number;
  spread: number;
}

function drawBubbles(ctx: Surface2D, e: Unit, { tries, w, h, r, spread }: Bubbles): void {
  // The second argument changes 60 times per second of game time, so the pattern flickers at that
  // pace at most and holds still when the clock does.
  const rand = artRand(e.id, Math.floor(60 * clock.gameTime));
  for (let i = 0; i < tries; i++) {
    if (rand() >= 0.5) continue;
    // Spreads the bubbles evenly around the boat's middle, up to `w / 2` to either side: 45 for
    // the missile boat.
    const x = (rand() - 0.5) * w;
    const y = (rand() - 0.5) * h;
    const size = r + spread * rand();
    disc(ctx, `rgba(170,215,255,${0.25 + 0.2 * rand()})`, x, y, size);
  }
}

/** The bubbles grow and fade at four fixed points. */
function drawIdleBubbles(ctx: Surface2D, depth: number): void {
  for (let b = 0; b < 4; b++) {
    const spot = 2.399 * b;
    const x = 26 * Math.cos(spot) + 10 * Math.sin(3 * spot);
    // Each bubble's cycle runs from 0 to 1 and is a quarter behind the next, so they don't all
    // appear at once.
    const u = (0.14 * clock.animTick + 0.25 * b) % 1;
    // The strength is 0 at both ends of the cycle, which hides the jump from full size back to
    // small. It peaks halfway, at 0.34 for full depth.
    const strength = 0.34 * depth * Math.sin(Math.PI * u);
    disc(ctx, `rgba(180,220,255,${strength})`, x, 9 * Math.sin(1.7 * spot), 1.1 + 3.4 * u);
    ctx.strokeStyle = `rgba(215,240,255,${0.6 * strength})`;
    ctx.lineWidth = 0.7;
    // Outlines the disc just drawn, whose circle must still be the current path.
    ctx.stroke();
  }
}
