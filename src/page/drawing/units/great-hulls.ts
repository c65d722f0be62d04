import { box, disc, outline, oval, seg } from '../brush';
import type { Surface2D } from '../types';
import { DECK_SHADE, wet } from './escorts';
import { airLight } from './light';

/* Hulls and decks of the largest ships, with the bow toward +x. */

/** One half of an outline: its corners from the stern to where the bow begins, then the curve to the tip. */
export interface HullPlan {
  side: readonly number[];
  bow: readonly [x1: number, y1: number, x2: number, y2: number, tip: number];
}

function traceHull(ctx: Surface2D, { side, bow }: HullPlan): void {
  const [x1, y1, x2, y2, tip] = bow;
  const last = side.length - 2;
  ctx.beginPath();
  for (let i = 0; i <= last; i += 2) ctx.lineTo(side[i], -side[i + 1]);
  ctx.bezierCurveTo(x1, -y1, x2, -y2, tip, 0);
  ctx.bezierCurveTo(x2, y2, x1, y1, side[last], side[last + 1]);
  for (let i = last; i >= 0; i -= 2) ctx.lineTo(side[i], side[i + 1]);
  ctx.closePath();
}

/** The hull in the water, with light on its left side. */
export function drawHull(ctx: Surface2D, plan: HullPlan, paint: string, edge: string, width: number): void {
  traceHull(ctx, plan);
  ctx.fillStyle = paint;
  wet(ctx);
  ctx.fill();
  lightHull(ctx, plan);
  outline(ctx, edge, width);
}

export function drawDeck(ctx: Surface2D, plan: HullPlan, paint: string): void {
  traceHull(ctx, plan);
  ctx.fillStyle = paint;
  ctx.fill();
}

/** Lights a hull or deck, whose outline must be the current path. */
export function lightHull(ctx: Surface2D, { side, bow }: HullPlan): void {
  airLight(ctx, side[side.length - 1], 'x', [side[0], bow[4]]);
}

/** The gear on a warship's foredeck: the breakwater, and the anchors' wells with their chains. */
export function drawForecastleGear(ctx: Surface2D, from: number, tip: number, well: number, wellY: number): void {
  seg(ctx, 'rgba(255,255,255,0.14)', 0.6, from + 2, 0, tip, 0);
  seg(ctx, 'rgba(0,0,0,0.22)', 0.7, from, -wellY - 5, from, wellY + 5);
  for (const side of [-1, 1]) {
    seg(ctx, 'rgba(20,24,30,0.55)', 0.8, well, wellY * side, well + 9, 2.2 * side);
    disc(ctx, 'rgba(0,0,0,0.4)', well, wellY * side, 1.6);
  }
}

/** The ship's boats, one on each side. */
export function drawBoats(ctx: Surface2D, x: number, y: number): void {
  for (const side of [-1, 1]) {
    oval(ctx, DECK_SHADE, x - 0.8, y * side + 1, 5, 1.9);
    oval(ctx, '#dfe4ea', x, y * side, 5, 1.9);
    oval(ctx, '#8b5a33', x, y * side, 3.9, 1.1);
    for (const dx of [-1.8, 1.4]) box(ctx, '#dfe4ea', x + dx, y * side - 1.1, 0.7, 2.2);
  }
}

/** The raised bridge deck with its row of forward windows. */
export function drawBridge(ctx: Surface2D, x: number, half: number, depth: number, glass: number): void {
  box(ctx, DECK_SHADE, x - 0.8, 1 - half, depth, 2 * half);
  box(ctx, '#5580aa', x, -half, depth, 2 * half);
  const front = x + depth - 0.5;
  const pane = (2 * half - 1) / 5;
  box(ctx, 'rgba(150,220,255,0.7)', front, 0.5 - half, glass, 2 * half - 1);
  for (let i = 1; i < 5; i++) box(ctx, '#33495f', front, 0.5 - half + i * pane - 0.2, glass, 0.4);
}
