import { CARRIER_DECK } from '../../../match/air/base-frames';
import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { box, disc, line, outline, seg } from '../brush';
import type { Surface2D, UnitLook } from '../types';
import { drawDeck, drawHull, type HullPlan } from './great-hulls';
import { drawStill } from './ship-pictures';

/** The bow is blunt, so that the catapult and the foremost parking places fit on the deck. */
const HULL: HullPlan = { side: [-86, 23, 52, 24], bow: [77, 24, 90, 23, 90] };
const FLIGHT_DECK: HullPlan = { side: [-84, 21, 52, 22], bow: [75.5, 22, 88, 21, 88] };

/** The carrier. The lines on its deck show where aircraft land, park and are launched in the match. */
export function drawUnit_AIRCRAFT_CARRIER(e: Unit, s: Point, look: UnitLook): void {
  drawStill(e, s, look, paintCarrier);
}

function paintCarrier(ctx: Surface2D, { col, lcol }: UnitLook): void {
  drawHull(ctx, HULL, col, lcol, 1.2);
  drawDeck(ctx, FLIGHT_DECK, '#3b4046');
  outline(ctx, 'rgba(10,12,15,0.5)', 0.6);
  drawPlates(ctx, col);
  drawLandingArea(ctx);
  drawCatapult(ctx);
  drawParking(ctx);
  drawIsland(ctx, lcol);
}

/** Seams of the deck, the rubber that landings have left on it, and the striped ramp at its end. */
function drawPlates(ctx: Surface2D, col: string): void {
  for (let x = -68; x <= 60; x += 16) seg(ctx, 'rgba(0,0,0,0.18)', 0.5, x, -20.6, x, 20.6);
  for (const y of [-11, 10.5]) seg(ctx, 'rgba(0,0,0,0.14)', 0.5, -84, y, 74, y);
  for (const [y, length] of RUBBER) seg(ctx, 'rgba(12,13,15,0.24)', 1.3, -80, y, length - 80, y);
  for (let y = -20; y < 20; y += 8) box(ctx, col, -84, y, 2.6, 4);
}

/** For each tyre mark: its distance from the deck's middle line, and its length. */
const RUBBER = [
  [-3.4, 34],
  [-1.8, 26],
  [2, 30],
  [3.6, 38],
] as const;

function drawLandingArea(ctx: Surface2D): void {
  for (const y of [-8, 8]) seg(ctx, 'rgba(255,255,255,0.55)', 0.9, -84, y, -28, y);
  ctx.setLineDash([6, 5]);
  seg(ctx, 'rgba(255,255,255,0.7)', 1, -82, 0, -26, 0);
  ctx.setLineDash([]);
  // The line that leads from the landing area to the catapult.
  line(ctx, 'rgba(232,200,40,0.4)', 0.7, -24, 0, -4, 0, 8, -12);
  for (const x of [-78, -72, -66, -60]) seg(ctx, 'rgba(15,15,15,0.75)', 0.7, x, -7, x, 7);
}

function drawCatapult(ctx: Surface2D): void {
  const { cat0, cat1 } = CARRIER_DECK;
  seg(ctx, 'rgba(0,0,0,0.55)', 2.2, cat0.x, cat0.y, cat1.x, cat1.y);
  seg(ctx, 'rgba(230,230,230,0.55)', 0.6, cat0.x, cat0.y, cat1.x, cat1.y);
  box(ctx, '#d8c020', cat0.x - 2, cat0.y - 1.5, 4, 3);
  box(ctx, 'rgba(120,124,128,0.85)', 12, -17, 2.5, 10);
}

function drawParking(ctx: Surface2D): void {
  ctx.strokeStyle = 'rgba(232,200,40,0.7)';
  ctx.lineWidth = 0.8;
  ctx.beginPath();
  for (const { x, y } of CARRIER_DECK.spots) {
    ctx.moveTo(x - 4, y);
    ctx.lineTo(x + 4, y);
    ctx.moveTo(x + 4, y - 3);
    ctx.lineTo(x + 4, y + 3);
  }
  ctx.stroke();
  for (const [x, y] of [
    [-24, 15],
    [30, -22],
  ] as const) {
    box(ctx, 'rgba(255,255,255,0.07)', x, y, 12, 7);
    ctx.strokeStyle = 'rgba(0,0,0,0.45)';
    ctx.lineWidth = 0.7;
    ctx.strokeRect(x, y, 12, 7);
  }
}

/** The tower on the right side of the deck: bridge, funnel and mast. Its shadow ends at the edge of the deck. */
function drawIsland(ctx: Surface2D, lcol: string): void {
  box(ctx, 'rgba(0,0,0,0.3)', -3, 17, 28, 6.4);
  box(ctx, lcol, -6, 14, 28, 10);
  box(ctx, 'rgba(255,255,255,0.22)', -6, 14, 28, 1.2);
  box(ctx, 'rgba(255,255,255,0.22)', -6, 14, 1.2, 10);
  box(ctx, 'rgba(0,0,0,0.25)', -6, 22.8, 28, 1.2);
  box(ctx, '#4a525c', -4, 16.4, 4.4, 5.2);
  box(ctx, '#15191e', -3.2, 17.2, 2.8, 3.6);
  box(ctx, 'rgba(0,0,0,0.22)', 10.4, 16.2, 10.4, 6.6);
  box(ctx, 'rgba(255,255,255,0.3)', 11, 15.2, 10, 6.4);
  box(ctx, '#1d2630', 13, 15.6, 7, 2.6);
  for (const x of [15, 17.4]) box(ctx, lcol, x, 15.6, 0.5, 2.6);
  box(ctx, '#1d2630', 20, 15.6, 1.4, 5.6);
  disc(ctx, 'rgba(0,0,0,0.25)', 4.4, 19.8, 3);
  disc(ctx, '#8a939c', 5, 19, 3);
  disc(ctx, 'rgba(255,255,255,0.25)', 4.6, 18.4, 1.7);
  seg(ctx, '#e3e9ef', 1, 1, 19, 9, 19);
  disc(ctx, '#eef2f6', 16, 20, 1.2);
}
