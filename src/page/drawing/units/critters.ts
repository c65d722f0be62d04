/*
 * Draws the three animals through one shared path. Each exported painter hands `drawAnimal` a
 * figure, which is drawn around the origin after the surface has been moved to the animal's place
 * and turned or mirrored to its heading. A dead animal skips its figure and becomes two ovals,
 * sized and coloured from `CARCASSES`. Within a figure, later strokes cover earlier ones, so the
 * order of the strokes decides what lies on top.
 */
import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitType } from '../../../match/world/units';
import { box, disc, oval, seg, shape } from '../brush';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { airLight } from './light';

const SHADOW = 'rgba(0,0,0,0.18)';

/** Radii of the pool of blood and of the body in it. */
interface Carcass {
  pool: readonly [number, number];
  body: readonly [number, number];
  colour: string;
}

/**
 * A type without an entry has no carcass: `drawAnimal` would go on drawing its living figure after
 * death.
 */
const CARCASSES: { readonly [type in UnitType]?: Carcass } = {
  RABBIT: { pool: [5, 3], body: [2.5, 1.5], colour: '#6a5540' },
  SHEEP: { pool: [6, 4], body: [3.5, 2], colour: '#d0cbc0' },
  DEER: { pool: [8, 4], body: [5, 2.5], colour: '#8a6838' },
};

/** A rabbit, alive or dead. */
export function drawUnit_RABBIT(e: Unit, s: Point): void {
  drawAnimal(e, s, drawRabbit);
}

/** A sheep, alive or dead. */
export function drawUnit_SHEEP(e: Unit, s: Point): void {
  drawAnimal(e, s, drawSheep);
}

/** A deer, alive or dead. */
export function drawUnit_DEER(e: Unit, s: Point): void {
  // The deer is the one figure seen from the side; turning it like the others would stand it on
  // its head when it walks left.
  drawAnimal(e, s, drawDeer, true);
}

/** The animals have no walking animation: only their place and heading change. */
function drawAnimal(e: Unit, s: Point, figure: (ctx: Surface2D) => void, isSideOn = false): void {
  const { ctx } = surface;
  ctx.save();
  ctx.translate(s.x, s.y);
  const carcass = CARCASSES[e.type];
  if (e.dead && carcass) {
    oval(ctx, 'rgba(80,5,5,0.3)', 0, 0, ...carcass.pool);
    // The pool keeps its axes, while the body is tilted by the angle of the fall, or by 0 where
    // none is recorded.
    oval(ctx, carcass.colour, 0, 0, ...carcass.body, e.death?.fallAngle || 0);
  } else {
    // An animal drawn from the side is mirrored, not turned.
    if (!isSideOn) ctx.rotate(e.facingAngle + Math.PI / 2);
    else if (Math.cos(e.facingAngle) < 0) ctx.scale(-1, 1);
    // The axes are ready by now. For a figure seen from above, the added quarter turn brings its
    // head from -y to +x at heading 0.
    figure(ctx);
  }
  ctx.restore();
}

/** From above, its head toward -y. */
function drawRabbit(ctx: Surface2D): void {
  oval(ctx, SHADOW, 0, 2, 3.5, 1.2);
  for (const side of [-1, 1]) oval(ctx, '#7a6545', 1.5 * side, 1.8, 1.5, 1, 0.3 * side);
  oval(ctx, '#8b7355', 0, 0, 3, 2.2);
  airLight(ctx, 3, 'y');
  oval(ctx, '#a89070', 0, 0.8, 2, 1.2);
  oval(ctx, '#9a8060', 0, -2.5, 1.6, 1.4);
  for (const side of [-1, 1]) {
    oval(ctx, '#8b7355', 0.7 * side, -4.8, 0.6, 1.8, 0.15 * side);
    oval(ctx, '#c4a07a', 0.7 * side, -4.8, 0.25, 1.2, 0.15 * side);
  }
  disc(ctx, '#111', -0.8, -2.8, 0.35);
  disc(ctx, '#6a5540', 0, -3.7, 0.3);
  disc(ctx, '#d8d0c0', 0, 2.2, 0.8);
}

/** From above, its head toward -y. */
function drawSheep(ctx: Surface2D): void {
  oval(ctx, SHADOW, 0, 0.8, 3.8, 5.2);
  // The feet come before the fleece, which hides their inner halves: they reach out to x = 3.3,
  // the body to 3 at its widest.
  for (const x of [-2.5, 2.5]) for (const y of [-2.4, 2.8]) disc(ctx, '#333', x, y, 0.8);
  oval(ctx, '#e0dbd0', 0, 0, 3, 4.5);
  airLight(ctx, 3, 'y', [-5, 5]);
  for (const [x, y, r] of [
    [-1.2, -2.3, 1.4],
    [1.1, -2, 1.4],
    [-0.3, 0.2, 1.6],
    [0.4, 2.5, 1.2],
  ] as const) {
    disc(ctx, '#ece6da', x, y, r);
  }
  for (const side of [-1, 1]) oval(ctx, '#4a4540', 1.6 * side, -4.5, 0.8, 0.4, 0.3 * side);
  oval(ctx, '#3a3530', 0, -4.9, 1.2, 1.4);
  for (const side of [-1, 1]) disc(ctx, '#111', 0.6 * side, -5.2, 0.25);
  disc(ctx, '#2a2520', 0, -6, 0.3);
}

/** From the side, its head toward +x. */
function drawDeer(ctx: Surface2D): void {
  oval(ctx, SHADOW, 0, 7, 6, 1.5);
  oval(ctx, '#a07848', -5.5, -0.8, 0.9, 0.6);
  disc(ctx, '#d8d0c0', -6, -0.6, 0.4);
  // The far pair of legs is darker and drawn before the body, the near pair after it, which gives
  // the side view its depth.
  drawLegs(ctx, '#866030', [3.2, -2.2]);
  oval(ctx, '#a07848', 0, 0, 5.5, 2.5);
  oval(ctx, '#c0a870', 0, 1.2, 4, 1);
  oval(ctx, '#d8d0c0', -4, 0.5, 1.8, 1.5);
  drawLegs(ctx, '#96703c', [2.8, -3.2]);
  shape(ctx, '#a07848', 2.5, -1, 5, -0.5, 6, -3.5, 4, -3.5);
  oval(ctx, '#b08850', 5.5, -4, 2, 1.3, 0.1);
  oval(ctx, '#c0a070', 7, -3.8, 0.9, 0.7);
  disc(ctx, '#1a1a1a', 7.7, -3.9, 0.3);
  disc(ctx, '#1a1a1a', 5.8, -4.4, 0.25);
  oval(ctx, '#9a7848', 4, -4.9, 0.5, 1, -0.5);
  oval(ctx, '#c4a07a', 4, -4.9, 0.2, 0.6, -0.5);
  seg(ctx, '#8a7050', 0.35, 4.6, -5, 3.8, -7.6);
  // The branch starts on the main antler, which passes x = 4.1 at y = -6.6.
  seg(ctx, '#8a7050', 0.35, 4.1, -6.6, 5, -7.8);
}

/** One foreleg and one hind leg; each ends in a hoof. */
function drawLegs(ctx: Surface2D, colour: string, [fore, hind]: readonly [number, number]): void {
  box(ctx, colour, fore, 1.5, 1, 5);
  // The hind leg narrows from 1.6 at the top to 0.8 at the bottom, the width of its hoof.
  shape(ctx, colour, hind, 1.5, hind + 1.6, 1.5, hind + 1, 6.5, hind + 0.2, 6.5);
  box(ctx, '#4a3a20', fore, 6, 1, 0.6);
  box(ctx, '#4a3a20', hind + 0.2, 6, 0.8, 0.6);
}
