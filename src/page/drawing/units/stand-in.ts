/*
 * Paints units as flat vector shapes: `drawUnitStandIn` picks a painter by type, moves the origin
 * to the unit's point, lays a ground shadow where one applies, and turns the surface so that
 * painters can draw with the bow toward +x. Aircraft and ships pass a half outline through
 * `trace`, which leaves a path, and `finish` then paints that path, so the two must run back to
 * back. Aircraft are sized by the scaled ring radius `r`, water craft by their `WAKE_GEO` entry if
 * they have one. The walker stands apart: it is drawn upright, and its caller must already have
 * put the origin at its ground point.
 */
import { AIR_GROUND_SHADOW, AIR_SHADOW_FALLBACK } from '../../../match/destruction/falls';
import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { _selRings, WAKE_GEO } from '../../../match/world/type-sets';
import type { UnitType } from '../../../match/world/units';
import { box, disc, oval, seg } from '../brush';
import { _airLight } from '../shared';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';

/*
 * Silhouettes in the side's colours for units whose own art isn't drawn yet: plane, helicopter, drone, ship,
 * hovercraft, walker. They have the size, heading and shadow of the unit.
 */

type Silhouette = (ctx: Surface2D, r: number, look: UnitLook, e: Unit) => void;

/**
 * A type that is missing here falls back to `drawPlane`. `castShadow` compares these function
 * references to choose a shadow, so an entry wrapped in a new function would get the plane's
 * shadow.
 */
const SILHOUETTES: { readonly [type in UnitType]?: Silhouette } = {
  HELICOPTER: drawHelicopter,
  HARPOON: drawHelicopter,
  GUNSHIP: drawHelicopter,
  THUNDERHAWK: drawHelicopter,
  STEALTH_BOMBER: drawFlyingWing,
  B2: drawFlyingWing,
  SHADOW_DRONE: drawFlyingWing,
  SPY_DRONE: drawQuadrotor,
  MINI_DRONE: drawQuadrotor,
  DRONE_CARRIER: drawQuadrotor,
  DEATHRAY: drawQuadrotor,
  BATTLESHIP: drawShip,
  DREADNOUGHT: drawShip,
  AIRCRAFT_CARRIER: drawShip,
  ACV: drawHovercraft,
};

/** One half of an outline from bow to stern, as shares of half the length; the other half mirrors it. */
const PLANE = [
  1, 0, 0.74, 0.09, 0.34, 0.13, -0.16, 0.84, -0.4, 0.84, -0.2, 0.15, -0.66, 0.1, -0.84, 0.4, -1, 0.4, -0.92, 0,
];
/**
 * The numbers are x, y pairs. The first and last points have y = 0, so both halves meet on the
 * centre line. The last x, -0.3, lies ahead of the -0.5 before it, which notches the trailing
 * edge.
 */
const WING = [0.62, 0, 0.3, 0.2, -0.34, 1, -0.54, 0.96, -0.26, 0.5, -0.5, 0.24, -0.3, 0];
/**
 * This outline starts off the centre line, so closing it leaves a blunt front edge at x = 0.1. The
 * helicopter's body oval is drawn later and covers that edge.
 */
const TAIL_BOOM = [0.1, 0.16, -0.84, 0.05, -0.86, 0.24, -1, 0.24, -1, 0];
/**
 * The list ends at y = 0.7, so the mirrored half gives a flat stern. Here x is scaled by the
 * ship's length and y by half its beam.
 */
const SHIP = [1, 0, 0.78, 0.46, 0.4, 0.92, 0.1, 1, -0.78, 0.96, -1, 0.7];

/** Ring radius of the types that have none of their own. */
const PLAIN_RADIUS = 12;

export function drawUnitStandIn(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  // With the plain radius this gives 12 * 0.95 = 11.4 px.
  const r = (_selRings[e.type] ?? PLAIN_RADIUS) * 0.95;
  const draw = SILHOUETTES[e.type] ?? drawPlane;
  ctx.save();
  ctx.translate(s.x, s.y);
  // The shadow comes before the rotation because its offset runs along the map's axes, not the
  // unit's. Types with a wake entry cast none.
  if (!WAKE_GEO[e.type] && !look._crashShadowOff) castShadow(ctx, e, r);
  ctx.rotate(e.facingAngle);
  draw(ctx, r, look, e);
  ctx.restore();
}

function castShadow(ctx: Surface2D, e: Unit, r: number): void {
  const { dx, dy } = AIR_GROUND_SHADOW[e.type] ?? AIR_SHADOW_FALLBACK;
  // Both a missing value and 0 count as 1, the full offset. A value of 0.5 puts the shadow half as
  // far from the unit.
  const height = e._airShadowK || 1;
  ctx.save();
  ctx.translate(dx * height, dy * height);
  ctx.rotate(e.facingAngle);
  // This must be the same choice as in `drawUnitStandIn`, or the shadow won't fit the shape above
  // it. A new kind of silhouette needs its own branch below, since all others get the plane's
  // outline.
  const draw = SILHOUETTES[e.type] ?? drawPlane;
  ctx.fillStyle = 'rgba(0,0,0,0.22)';
  if (draw === drawQuadrotor) oval(ctx, 'rgba(0,0,0,0.22)', 0, 0, 0.8 * r, 0.8 * r);
  else if (draw === drawHelicopter) {
    trace(ctx, TAIL_BOOM, r, r);
    ctx.fill();
    oval(ctx, 'rgba(0,0,0,0.22)', 0.15 * r, 0, 0.5 * r, 0.26 * r);
  } else {
    trace(ctx, draw === drawFlyingWing ? WING : PLANE, r, r);
    ctx.fill();
  }
  ctx.restore();
}

/**
 * Leaves a closed outline as the current path and paints nothing. `half` must hold whole x, y
 * pairs. With a length and width of 10, the plane's wing tip at -0.16, 0.84 lands at -1.6, 8.4
 * and, mirrored, at -1.6, -8.4.
 */
function trace(ctx: Surface2D, half: readonly number[], length: number, width: number): void {
  ctx.beginPath();
  for (let i = 0; i < half.length; i += 2) ctx.lineTo(half[i]! * length, half[i + 1]! * width);
  // Walking back from the last pair to the first carries the line on from stern to bow. In forward
  // order it would cross the shape.
  for (let i = half.length - 2; i >= 0; i -= 2) ctx.lineTo(half[i]! * length, -half[i + 1]! * width);
  ctx.closePath();
}

/** Fills, rounds and outlines the current path. */
function finish(ctx: Surface2D, paint: string, edge: string, half: number, length: number): void {
  ctx.fillStyle = paint;
  ctx.fill();
  _airLight(ctx, half, 'x', [-length, length]);
  ctx.strokeStyle = edge;
  ctx.lineWidth = 0.9;
  // This strokes the same path that was filled, so nothing above may begin a new one.
  ctx.stroke();
}

// ---------------------------------------------------------------- aircraft

function drawPlane(ctx: Surface2D, r: number, { col, lcol, acol }: UnitLook, e: Unit): void {
  trace(ctx, PLANE, r, r);
  finish(ctx, col, lcol, r, r);
  seg(ctx, 'rgba(0,0,0,0.35)', 0.8, -0.86 * r, 0, 0.3 * r, 0);
  oval(ctx, '#16222e', 0.52 * r, 0, 0.18 * r, 0.065 * r);
  oval(ctx, 'rgba(170,220,255,0.8)', 0.56 * r, -0.015 * r, 0.1 * r, 0.03 * r);
  // The marks sit at 0.79 of `r`, just inside the wing tips at 0.84.
  for (const side of [-1, 1]) seg(ctx, acol, 1.2, -0.18 * r, 0.79 * side * r, -0.38 * r, 0.79 * side * r);
  if (e.type !== 'AWACS') return;
  disc(ctx, '#59626d', -0.15 * r, 0, 0.3 * r);
  disc(ctx, lcol, -0.15 * r, 0, 0.24 * r);
  // The bar reaches 0.22 * r to either side of the disc's middle at -0.15 * r, so it stays within
  // the inner disc of 0.24 * r.
  seg(ctx, '#e8edf2', 1.4, -0.37 * r, 0, 0.07 * r, 0);
}

function drawFlyingWing(ctx: Surface2D, r: number, { lcol, acol, _sc }: UnitLook): void {
  trace(ctx, WING, r, r);
  finish(ctx, _sc.dcol, lcol, r, r);
  oval(ctx, '#0d141b', 0.26 * r, 0, 0.16 * r, 0.08 * r);
  for (const side of [-1, 1]) {
    seg(ctx, acol, 1, -0.3 * r, 0.9 * side * r, -0.46 * r, 0.9 * side * r);
    oval(ctx, '#15181c', -0.08 * r, 0.2 * side * r, 0.12 * r, 0.05 * r);
  }
}

/** Turns a second of a rotor's blades. */
const ROTOR_RATE = 24;

/**
 * Parts are painted from the bottom up: boom, skids, crosspiece, body, canopy, and the rotor over
 * everything.
 */
function drawHelicopter(ctx: Surface2D, r: number, { col, lcol, acol, _sc }: UnitLook): void {
  trace(ctx, TAIL_BOOM, r, r);
  finish(ctx, _sc.dcol, lcol, 0.2 * r, r);
  for (const side of [-1, 1]) box(ctx, '#3a4048', 0, 0.34 * side * r - 1, 0.3 * r, 2);
  box(ctx, _sc.dcol, 0.06 * r, -0.36 * r, 0.14 * r, 0.72 * r);
  oval(ctx, col, 0.15 * r, 0, 0.5 * r, 0.24 * r);
  // `finish` has no shape of its own here, so the ellipse of the oval just drawn must still be the
  // current path. A call put between the two would get the outline instead.
  finish(ctx, col, lcol, 0.24 * r, r);
  oval(ctx, '#16222e', 0.44 * r, 0, 0.16 * r, 0.15 * r);
  oval(ctx, 'rgba(170,220,255,0.75)', 0.48 * r, -0.05 * r, 0.08 * r, 0.05 * r);
  box(ctx, acol, -0.3 * r, -0.06 * r, 0.2 * r, 0.12 * r);
  drawRotor(ctx, 0.1 * r, 0, 0.92 * r);
}

function drawQuadrotor(ctx: Surface2D, r: number, { col, lcol, acol }: UnitLook): void {
  const arm = 0.62 * r;
  // The two passes give the two diagonals of an X, and the rotors stand on its four ends.
  // Neighbouring rotors are 1.24 * r apart and 0.84 * r across, so they don't overlap.
  for (const side of [-1, 1]) seg(ctx, '#3a4048', 0.12 * r, -arm, -arm * side, arm, arm * side);
  disc(ctx, col, 0, 0, 0.42 * r);
  finish(ctx, col, lcol, 0.42 * r, r);
  disc(ctx, acol, 0.2 * r, 0, 0.1 * r);
  for (const x of [-arm, arm]) for (const y of [-arm, arm]) drawRotor(ctx, x, y, 0.42 * r);
}

function drawRotor(ctx: Surface2D, x: number, y: number, r: number): void {
  disc(ctx, 'rgba(210,225,235,0.14)', x, y, r);
  // The angle is in radians and follows game time, so the blades stand still whenever that clock
  // does.
  const turn = ROTOR_RATE * clock.gameTime;
  for (let blade = 0; blade < 2; blade++) {
    // Each pass draws a bar right through the hub. Two bars at a right angle look like four
    // blades.
    const dx = r * Math.cos(turn + (blade * Math.PI) / 2);
    const dy = r * Math.sin(turn + (blade * Math.PI) / 2);
    // The minimum keeps thin blades visible: a rotor of 4.8 px would otherwise get a line of only
    // 0.34 px.
    seg(ctx, 'rgba(18,21,25,0.8)', Math.max(0.8, 0.07 * r), x - dx, y - dy, x + dx, y + dy);
  }
  disc(ctx, '#7d858e', x, y, Math.max(0.9, 0.09 * r));
}

// ---------------------------------------------------------------- on the water

function drawShip(ctx: Surface2D, r: number, { col, lcol, acol, _sc }: UnitLook, e: Unit): void {
  const length = WAKE_GEO[e.type]?.bow ?? r;
  // `beam` is the full width, so it is halved. `bow` is used as half the length, because the
  // outline runs from -1 to 1.
  const half = (WAKE_GEO[e.type]?.beam ?? r) / 2;
  trace(ctx, SHIP, length, half);
  finish(ctx, col, lcol, half, length);
  trace(ctx, SHIP, 0.9 * length, 0.74 * half);
  ctx.fillStyle = e.type === 'AIRCRAFT_CARRIER' ? '#3c434b' : _sc.dcol;
  ctx.fill();
  if (e.type === 'AIRCRAFT_CARRIER') {
    ctx.setLineDash([8, 6]);
    seg(ctx, '#e8edf2', 1.4, -0.86 * length, -0.2 * half, 0.7 * length, -0.2 * half);
    // Without this reset the two deck lines that follow would be dashed as well.
    ctx.setLineDash([]);
    for (const y of [-0.62, 0.22]) seg(ctx, lcol, 0.9, -0.82 * length, y * half, 0.5 * length, y * half);
    drawDeckhouse(ctx, -0.05 * length, 0.68 * half, 0.2 * length, 0.2 * half, acol);
    return;
  }
  drawDeckhouse(ctx, 0.02 * length, 0, 0.24 * length, 0.44 * half, acol);
  disc(ctx, '#2b2f35', -0.12 * length, 0, 0.16 * half);
  // The surface is already turned with the hull, so the hull's angle is taken off again. A turret
  // at 90 degrees on a hull at 30 is turned by 60.
  for (const x of [0.52, -0.52]) drawGun(ctx, x * length, 0.42 * half, e.turretAngle - e.facingAngle);
}

/**
 * `x` and `y` are the middle, and `w` and `h` are half sizes. The light and dark strips each cover
 * a quarter of the full height.
 */
function drawDeckhouse(ctx: Surface2D, x: number, y: number, w: number, h: number, acol: string): void {
  box(ctx, 'rgba(0,0,0,0.3)', x - w + 1.5, y - h + 1.5, 2 * w, 2 * h);
  box(ctx, acol, x - w, y - h, 2 * w, 2 * h);
  box(ctx, 'rgba(255,255,255,0.2)', x - w, y - h, 2 * w, 0.5 * h);
  box(ctx, 'rgba(0,0,0,0.25)', x - w, y + 0.5 * h, 2 * w, 0.5 * h);
  box(ctx, '#16222e', x + 0.72 * w, y - 0.8 * h, 0.16 * w, 1.6 * h);
}

function drawGun(ctx: Surface2D, x: number, r: number, turn: number): void {
  ctx.save();
  ctx.translate(x, 0);
  ctx.rotate(turn);
  // The barrels start at the pivot and are drawn first, so the turret's discs hide their inner
  // ends.
  for (const y of [-0.35 * r, 0.35 * r]) seg(ctx, '#444b53', 0.3 * r, 0, y, 2.5 * r, y);
  disc(ctx, '#2b2f35', 0, 0, 1.12 * r);
  disc(ctx, '#8d949d', 0, 0, r);
  disc(ctx, 'rgba(255,255,255,0.2)', -0.2 * r, -0.2 * r, 0.55 * r);
  ctx.restore();
}

function drawHovercraft(ctx: Surface2D, r: number, { col, lcol, acol }: UnitLook, e: Unit): void {
  const length = WAKE_GEO[e.type]?.bow ?? r;
  const half = (WAKE_GEO[e.type]?.beam ?? r) / 2;
  ctx.beginPath();
  ctx.roundRect(-length, -half, 2 * length, 2 * half, 0.6 * half);
  // The dark skirt is finished before the smaller deck path is begun, because `finish` paints
  // whatever path is current.
  finish(ctx, '#23272c', '#121417', half, length);
  ctx.beginPath();
  ctx.roundRect(-0.84 * length, -0.74 * half, 1.68 * length, 1.48 * half, 0.3 * half);
  finish(ctx, col, lcol, 0.74 * half, length);
  box(ctx, '#3c434b', -0.3 * length, -0.42 * half, 0.95 * length, 0.84 * half);
  drawDeckhouse(ctx, 0.5 * length, 0.46 * half, 0.16 * length, 0.2 * half, acol);
  for (const y of [-0.42, 0.42]) drawRotor(ctx, -0.68 * length, y * half, 0.34 * half);
}

// ---------------------------------------------------------------- the walker

/** The walker with its ground point at the origin, seen upright from the front or the back. */
export function drawWalkerStandIn(ctx: Surface2D, e: Unit, sc: SlotColor, t: number, moving: boolean): void {
  // The swing is between -2.4 and 2.4 px, and 0 when standing.
  const step = moving ? 2.4 * Math.sin(6 * t) : 0;
  const lean = Math.cos(e.facingAngle);
  oval(ctx, 'rgba(0,0,0,0.3)', 0, 0, 13, 5);
  for (const side of [-1, 1]) {
    // Only the positive half of the swing lifts a foot, so one foot is always on the ground. At a
    // step of 2.4 the right foot rises by 2.4 and the left stays at 0.
    const foot = Math.max(0, step * side);
    seg(ctx, '#3a4048', 4, 4 * side, -17, 6 * side, -9 - foot);
    seg(ctx, '#59626d', 3.4, 6 * side, -9 - foot, 5.4 * side, -2 - foot);
    box(ctx, '#23272c', 5.4 * side - 3.4, -2.6 - foot, 6.8, 3.4);
    // `lean` runs from -1 to 1 and shifts forearms, head and visor toward the side the walker is
    // heading for.
    seg(ctx, '#2b3036', 4.4, 10 * side, -29, 11 * side + 4 * lean, -17);
    box(ctx, sc.dcol, 10 * side - 3, -33, 6, 7);
  }
  ctx.beginPath();
  ctx.roundRect(-8, -35, 16, 18, 3);
  ctx.fillStyle = sc.col;
  ctx.fill();
  ctx.strokeStyle = sc.lcol;
  ctx.lineWidth = 0.9;
  ctx.stroke();
  box(ctx, 'rgba(255,255,255,0.16)', -7.4, -34, 4, 16);
  box(ctx, 'rgba(0,0,0,0.24)', 3.4, -34, 4, 16);
  box(ctx, sc.acol, -4, -24, 8, 1.6);
  box(ctx, sc.lcol, 2 * lean - 4, -41, 8, 7);
  // On the screen y grows downward, so a negative sine means heading away from the viewer. The
  // visor is hidden within 60 degrees of straight up.
  if (Math.sin(e.facingAngle) > -0.5) box(ctx, '#bfeaff', 3.4 * lean - 2.6, -38.6, 5.2, 1.9);
}
