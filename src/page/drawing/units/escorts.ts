/*
 * Draws the cruiser, the destroyer and the patrol boat, and supplies deck helpers that the larger
 * hulls use too. Each ship hands a painter to drawStill; the painters here don't read the clock,
 * so what turns or glows is drawn afterwards, inside enterShip's transform. The patrol boat has no
 * such parts and only chooses between two painters. Painters work from the water up, and several
 * steps act on the current path, so the hull's outline must stay current until its shading and
 * edge are done.
 */
import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { UDEF } from '../../../match/world/units';
import { box, disc, outline, oval, seg, shape } from '../brush';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { drawSpentInterceptors, paintInterceptorCells } from './interceptor-cells';
import { airLight } from './light';
import { drawStill, enterShip } from './ship-pictures';

/* The ships are drawn with the bow toward +x. The guns are fixed to the hull. */

/**
 * Darkens the water around the hull, whose outline is the current path. Without this the ship seems to lie on top of
 * the sea.
 */
export function wet(ctx: Surface2D): void {
  // The stroke is centred on the outline, so 2 of its 4 px fall inside the hull. Callers therefore
  // fill the same path again afterwards, which needs the path and the fill colour to be still in
  // place.
  outline(ctx, 'rgba(2,14,26,0.32)', 4);
}

/** A block standing on the deck, with its shadow beside it. */
export function block(ctx: Surface2D, paint: string, x: number, y: number, w: number, h: number): void {
  // The shadow goes first, shifted 0.8 astern and 1 toward +y, so that the block covers all but a
  // thin edge of it.
  box(ctx, DECK_SHADE, x - 0.8, y + 1, w, h);
  box(ctx, paint, x, y, w, h);
}

export const DECK_SHADE = 'rgba(0,0,0,0.26)';

/** Where the plates of the open deck meet. */
export function drawDeckSeams(ctx: Surface2D, at: readonly number[], half: number): void {
  for (const x of at) seg(ctx, 'rgba(0,0,0,0.16)', 0.6, x, -half, x, half);
}

/** A bar that turns about its hub. */
function drawRadar(ctx: Surface2D, x: number, half: number, rate: number, paint: string, hub: number): void {
  const angle = rate * clock.gameTime;
  // `half` reaches from the hub to each end, so the bar is twice as long: 6.4 for the cruiser's
  // 3.2.
  const dx = Math.cos(angle) * half;
  const dy = Math.sin(angle) * half;
  seg(ctx, paint, 1.15, x - dx, -dy, x + dx, dy);
  disc(ctx, '#667', x, 0, hub);
}

// ---------------------------------------------------------------- the air-defence cruiser

/** The air-defence cruiser; its launcher shows which cells are loaded. */
export function drawUnit_AEGIS(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  drawStill(e, s, look, paintCruiser);
  ctx.save();
  enterShip(ctx, e, s);
  for (let face = 0; face < 4; face++) drawGlint(ctx, face);
  drawRadar(ctx, 1.5, 3.2, 1.9, '#dde3ea', 1.1);
  // Takes the same interceptor definition as paintCruiser does for the cells, so that the marks
  // and the painted cells share one layout.
  drawSpentInterceptors(ctx, e, UDEF.AEGIS.interceptors!, look.lcol);
  ctx.restore();
}

function paintCruiser(ctx: Surface2D, { col, lcol, acol }: UnitLook): void {
  const hull = [32, 0, 21, -8.5, 6, -11, -25, -11, -30, -8.5, -30, 8.5, -25, 11, 6, 11, 21, 8.5] as const;
  shape(ctx, col, ...hull);
  wet(ctx);
  ctx.fill();
  outline(ctx, lcol, 1);
  // The numbers repeat the hull's outline: half-width 11, stern at -30, bow at 32. Change them
  // together, and keep this before the next shape, which replaces the path.
  airLight(ctx, 11, 'x', [-30, 32]);
  for (const [side, paint] of [
    [-1, 'rgba(255,255,255,0.10)'],
    [1, 'rgba(0,0,0,0.16)'],
  ] as const) {
    seg(ctx, paint, 0.7, 29, 0, 19, 6.5 * side);
    seg(ctx, paint, 0.7, 19, 6.5 * side, -27, 8.5 * side);
  }
  shape(ctx, lcol, 27, 0, 19, -6, 13, -6.5, 13, 6.5, 19, 6);
  shape(ctx, '#8d949d', 22.5, -1.2, 21, -2.6, 17.4, -2.6, 16, -1.2, 16, 1.2, 17.4, 2.6, 21, 2.6, 22.5, 1.2);
  seg(ctx, '#555', 1.3, 22, 0, 28, 0);
  // The deckhouse's own outline from the next line, moved about 1 astern and 1 toward +y. A change
  // to one needs the same change to the other.
  shape(ctx, DECK_SHADE, 11, -3, 7, -6.4, -7, -6.4, -10, -3.4, -10, 5.6, -7, 8.6, 7, 8.6, 11, 5.1);
  shape(ctx, acol, 12, -4, 8, -7.5, -6, -7.5, -9, -4.5, -9, 4.5, -6, 7.5, 8, 7.5, 12, 4);
  outline(ctx, 'rgba(0,0,0,0.25)', 0.6);
  airLight(ctx, 7.5, 'x', [-9, 12]);
  for (let face = 0; face < 4; face++) drawArrayFace(ctx, face);
  shape(ctx, '#8a929c', 5, 0, 1.5, -2.6, -2, 0, 1.5, 2.6);
  seg(ctx, '#b9c1ca', 0.8, -2, 0, 5, 0);
  seg(ctx, '#b9c1ca', 0.8, 1.5, -4, 1.5, 4);
  box(ctx, '#4a4f57', -14.2, -2.2, 2.8, 4.4);
  box(ctx, '#2b2f35', -13.6, -1.4, 1.6, 2.8);
  for (const y of [-7.4, 7.4]) {
    disc(ctx, '#dfe5ec', -11.4, y, 1.8);
    disc(ctx, 'rgba(0,0,0,0.18)', -11.2, y + 0.3, 1.2);
  }
  box(ctx, '#454b53', -28, -6.9, 14.5, 13.8);
  box(ctx, 'rgba(255,255,255,0.07)', -28, -6.9, 14.5, 1.2);
  box(ctx, 'rgba(0,0,0,0.20)', -28, 5.7, 14.5, 1.2);
  ctx.strokeStyle = 'rgba(230,196,70,0.55)';
  ctx.lineWidth = 0.7;
  ctx.strokeRect(-28, -6.9, 14.5, 13.8);
  box(ctx, 'rgba(0,0,0,0.22)', -30, -8, 1.4, 16);
  paintInterceptorCells(ctx, UDEF.AEGIS.interceptors!, lcol);
}

/** Moves to one of the four radar panels on the slanted corners of the deckhouse. */
function enterArrayFace(ctx: Surface2D, face: number): void {
  // Faces 0 and 1 are fore, 2 and 3 aft; even ones lie toward -y. The turn makes local +x point
  // outward: face 3 moves to (-6.55, 5.3) and turns 135°, so it looks astern and toward +y. The
  // transform stays changed, so callers save and restore around this.
  const isFore = face < 2;
  const side = face % 2 === 0 ? -1 : 1;
  ctx.translate(isFore ? 9.55 : -6.55, side * (isFore ? 5.05 : 5.3));
  ctx.rotate((side * Math.PI * (isFore ? 1 : 3)) / 4);
}

function drawArrayFace(ctx: Surface2D, face: number): void {
  ctx.save();
  enterArrayFace(ctx, face);
  shape(ctx, '#1b2c44', -1, -2.4, 1, -2.4, 1.6, -1.6, 1.6, 1.6, 1, 2.4, -1, 2.4, -1.6, 1.6, -1.6, -1.6);
  outline(ctx, '#4f86c6', 0.5);
  ctx.restore();
}

/** A light that runs from one radar panel to the next. */
function drawGlint(ctx: Surface2D, face: number): void {
  ctx.save();
  enterArrayFace(ctx, face);
  // Each face runs a quarter of a cycle behind the one before. A cycle takes about 2.9 s; face 0
  // peaks at 0.25 + 0.35 = 0.6 after about 0.7 s, face 1 another 0.7 s later. While the sine is
  // negative the opacity rests at 0.25.
  const glint = 0.25 + 0.35 * Math.max(0, Math.sin(2.2 * clock.gameTime - (face * Math.PI) / 2));
  box(ctx, `rgba(130,210,255,${glint})`, -0.6, -1.6, 1.2, 3.2);
  ctx.restore();
}

// ---------------------------------------------------------------- the destroyer

export function drawUnit_DESTROYER(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  drawStill(e, s, look, paintDestroyer);
  ctx.save();
  enterShip(ctx, e, s);
  drawRadar(ctx, 3, 3.4, 1.6, '#cfd6df', 1.3);
  ctx.restore();
}

function paintDestroyer(ctx: Surface2D, { col, lcol, acol }: UnitLook): void {
  fillCurvedHull(ctx, col, 28, 8, -20, -28, 11);
  wet(ctx);
  ctx.fill();
  outline(ctx, lcol, 1);
  airLight(ctx, 12, 'x', [-28, 28]);
  box(ctx, 'rgba(0,0,0,0.18)', -26, -2, 52, 4);
  shape(ctx, lcol, 22, 0, 14, -8, 2, -8, 2, 8, 14, 8);
  airLight(ctx, 9, 'x', [2, 22]);
  drawDeckSeams(ctx, [-11.5, -14, -22.6], 9.6);
  disc(ctx, DECK_SHADE, 13.2, 1, 5.2);
  // The barrels start at the turret's centre and the turret is drawn over them, so only the part
  // from about x = 19 to 25 shows.
  for (const y of [-1.5, 1.5]) seg(ctx, '#555', 2.5, 14, y, 25, y);
  disc(ctx, '#888', 14, 0, 5);
  disc(ctx, 'rgba(255,255,255,0.18)', 13.2, -1, 3.2);
  for (const side of [-1, 1]) {
    // A box is placed by its corner, so the two sides need different values: -13 to -10 and 10 to
    // 13 mirror each other, with the discs centred at 11.5.
    box(ctx, '#555', -3, side < 0 ? -13 : 10, 8, 3);
    for (const x of [-3, 4]) disc(ctx, '#333', x, 11.5 * side, 1.3);
  }
  block(ctx, acol, -8, -6, 14, 12);
  box(ctx, 'rgba(255,255,255,0.13)', -8, -6, 14, 3.4);
  box(ctx, 'rgba(0,0,0,0.22)', -8, 3, 14, 3);
  box(ctx, lcol, -6, -7, 10, 4);
  box(ctx, DECK_SHADE, -6, -3, 10, 0.8);
  for (let pane = 0; pane < 4; pane++) box(ctx, '#1b2c44', 4.6, -4.8 + 2.5 * pane, 1, 1.8);
  oval(ctx, '#555', -2, 0, 3, 4);
  oval(ctx, '#333', -2, 0, 2, 3);
  seg(ctx, '#9aa2ad', 1.1, 0.5, 0, 5.5, 0);
  for (const [x, half] of [
    [1.5, 3.2],
    [3.5, 2.3],
    [5.2, 1.4],
  ] as const) {
    seg(ctx, '#8a919b', 0.9, x, -half, x, half);
  }
  disc(ctx, DECK_SHADE, -18.8, 1, 4.2);
  seg(ctx, '#444', 2, -18, 0, -27, 0);
  disc(ctx, '#777', -18, 0, 4);
  disc(ctx, 'rgba(255,255,255,0.18)', -18.7, -0.8, 2.5);
  box(ctx, '#444', -27, -5, 5, 3);
  box(ctx, '#444', -27, 2, 5, 3);
}

/** A curved bow, parallel sides and a rounded stern. */
function fillCurvedHull(
  ctx: Surface2D,
  paint: string,
  bow: number,
  full: number,
  taper: number,
  stern: number,
  half: number,
): void {
  ctx.fillStyle = paint;
  ctx.beginPath();
  ctx.moveTo(bow, 0);
  // The control point lies 45% of the way from `full` to the bow, at full beam: for the destroyer
  // 8 + 0.45 * 20 = 17. The curve thus meets the straight side without a kink but leaves a pointed
  // tip. The arguments must fall in the order bow, full, taper, stern.
  ctx.quadraticCurveTo(full + 0.45 * (bow - full), -half, full, -half);
  ctx.lineTo(taper, -half);
  ctx.quadraticCurveTo(stern, -half, stern, 0);
  ctx.quadraticCurveTo(stern, half, taper, half);
  ctx.lineTo(full, half);
  ctx.quadraticCurveTo(full + 0.45 * (bow - full), half, bow, 0);
  ctx.closePath();
  // The path stays current after the fill, and the callers' wet, second fill, outline and airLight
  // build on it.
  ctx.fill();
}

// ---------------------------------------------------------------- the patrol boat

/** The patrol boat. */
export function drawUnit_PT_BOAT(e: Unit, s: Point, look: UnitLook): void {
  drawStill(e, s, look, look.moving ? paintRunningBoat : paintPatrolBoat);
}

function paintRunningBoat(ctx: Surface2D, look: UnitLook): void {
  paintPatrolBoat(ctx, look);
  // Both ovals reach from x = -22 to the stern at -18. They overlap between y = -2 and 2, so the
  // middle comes out darker.
  for (const y of [-3, 3]) oval(ctx, 'rgba(120,100,60,0.4)', -20, y, 2, 5);
}

function paintPatrolBoat(ctx: Surface2D, { col, lcol, acol }: UnitLook): void {
  fillCurvedHull(ctx, col, 18, 4, -12, -18, 7);
  wet(ctx);
  ctx.fill();
  outline(ctx, lcol, 1);
  airLight(ctx, 7, 'x', [-18, 18]);
  seg(ctx, 'rgba(0,0,0,0.2)', 0.8, 16, 0, -16, 0);
  drawDeckSeams(ctx, [-7.2, -11], 6);
  disc(ctx, DECK_SHADE, 9.5, 0.8, 3.1);
  disc(ctx, '#888', 10, 0, 3);
  disc(ctx, 'rgba(255,255,255,0.2)', 9.5, -0.6, 1.8);
  // Drawn after its turret, unlike the destroyer's barrels, so it's visible from the centre on and
  // ends 1 px beyond the bow at 18.
  seg(ctx, '#bbb', 1.5, 10, 0, 19, 0);
  for (const side of [-1, 1]) {
    box(ctx, '#555', -1, side < 0 ? -9 : 6, 8, 3);
    for (const x of [-1, 6]) disc(ctx, '#333', x, 7.5 * side, 1.4);
  }
  block(ctx, acol, -5, -4, 7, 8);
  box(ctx, 'rgba(255,255,255,0.13)', -5, -4, 7, 2.4);
  box(ctx, 'rgba(0,0,0,0.22)', -5, 2, 7, 2);
  box(ctx, 'rgba(150,220,255,0.5)', -4, -3, 5, 4);
  // These are top edges of blocks 4 high, which gives -5 to -1 and 1 to 5, even about the centre
  // line.
  for (const y of [-5, 1]) {
    block(ctx, '#444', -16, y, 4, 4);
    box(ctx, 'rgba(255,255,255,0.18)', -16, y, 4, 0.9);
  }
}
