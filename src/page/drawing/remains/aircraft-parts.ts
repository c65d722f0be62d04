/*
 * Paints the loose pieces that break off aircraft, each as a few flat shapes around the current
 * origin. The exported function applies the aircraft's enlargement, offers the piece to the rig
 * painters, and then falls back to a table of painters keyed by piece id, with the shard for
 * unknown ids. Painters take their tints from the owner's slot colours. Several of them move, turn
 * or flip the surface and leave styles set without restoring anything, so the caller has to save
 * and restore around the call.
 */
import type { SlotColor } from '../../../match/world/match-setup';
import type { UnitType } from '../../../match/world/units';
import { box, disc, oval, seg, shape } from '../brush';
import { drawRigPiece } from '../rigs/pieces';
import type { Surface2D } from '../types';
import { litLip, STUB, tornEdge, tornWire } from './piece-marks';

type PiecePainter = (ctx: Surface2D, sc: SlotColor) => void;

/**
 * `mirrored` runs while this table is being built, which works because function declarations are
 * hoisted. Written as a `const` further down, it would throw on load.
 */
const AC_PART_ART: Readonly<Record<string, PiecePainter>> = {
  shard: drawAirPart_shard,
  stubwing: drawAirPart_stubwing,
  pylon: drawAirPart_pylon,
  enginepod: drawAirPart_enginepod,
  solarwing: drawAirPart_solarwing,
  thrusterpod: drawAirPart_thrusterpod,
  chingun: drawAirPart_chingun,
  rotorquad: drawAirPart_rotorquad,
  awwingR: drawAirPart_awwing,
  awwingL: mirrored(drawAirPart_awwing),
  awdome: drawAirPart_awdome,
  awtail: drawAirPart_awtail,
  sbwing: drawAirPart_sbwing,
  sbnacelle: drawAirPart_sbnacelle,
  sbfin: drawAirPart_sbfin,
  sbtail: drawAirPart_sbtail,
};

/** Aircraft whose art is enlarged by this factor. Their pieces need the same factor. */
const AC_PART_SCALE: { readonly [type in UnitType]?: number } = { DEATHRAY: 1.4 };

/**
 * A piece that broke off an aircraft, around the current origin. An unknown piece is drawn as a torn bit of the
 * aircraft's skin.
 */
export function drawAirPartArt(ctx: Surface2D, partId: string, acType: UnitType, sc: SlotColor): void {
  const scale = AC_PART_SCALE[acType];
  // The factor stays on the surface for whichever painter follows, so a DEATHRAY piece 10 units
  // wide comes out 14 wide. Types without an entry give undefined and keep their size.
  if (scale) ctx.scale(scale, scale);
  // A true result ends the call, so the table below serves only the pieces that the rig painters
  // turn down.
  if (drawRigPiece(ctx, acType, partId, sc)) return;
  // The own-key test keeps an id such as `toString` from finding an inherited function and calling
  // it as a painter.
  if (Object.hasOwn(AC_PART_ART, partId)) AC_PART_ART[partId](ctx, sc);
  else drawAirPart_shard(ctx, sc);
}

function mirrored(painter: PiecePainter): PiecePainter {
  return (ctx, sc) => {
    // The flip has to come before the painter's own turn and shift, so that these are mirrored too
    // and the piece stays around the origin.
    ctx.scale(-1, 1);
    painter(ctx, sc);
  };
}

// ---------------------------------------------------------------- of several types

function drawAirPart_shard(ctx: Surface2D, { col, dcol }: SlotColor): void {
  shape(ctx, col, -4.7, -2.4, -1.2, -4, 3.2, -3.4, 4.8, -0.6, 3.6, 1.6, 2.2, 1, 1, 3.6, -0.8, 2, -2.4, 4, -4, 1.6);
  shape(ctx, 'rgba(255,255,255,0.18)', -4.7, -2.4, -1.2, -4, 3.2, -3.4, 3.6, -2.5, -1.1, -3, -4.6, -1.4);
  shape(ctx, dcol, -2.9, -0.6, 2.8, -1.2, 2.9, -0.2, -2.7, 0.5);
  // These seven points repeat the lower part of the outline above; a change to one list needs the
  // same change in the other.
  tornEdge(ctx, 4.8, -0.6, 3.6, 1.6, 2.2, 1, 1, 3.6, -0.8, 2, -2.4, 4, -4, 1.6);
}

/** A short wing with the torn wire that led to its weapons. */
function drawAirPart_stubwing(ctx: Surface2D): void {
  shape(ctx, '#6a7078', -7, -2, 5.6, -0.9, 7, 1.2, 5.8, 2, -7, 1.8);
  shape(ctx, 'rgba(255,255,255,0.2)', -7, -2, 5.6, -0.9, 6.2, 0, -7, -1);
  box(ctx, 'rgba(0,0,0,0.3)', -1, -1.4, 0.5, 3.3);
  shape(ctx, '#26282b', -7, -2, -5.6, -1.9, -6.2, -0.4, -5.3, 0.6, -6, 1.8, -7, 1.8);
  tornWire(ctx, -6.4, 1.2, -8, 2.6, -7.2, 4.2);
}

/** A weapon pylon whose ammunition still glows. */
function drawAirPart_pylon(ctx: Surface2D, { glowRgba }: SlotColor): void {
  box(ctx, '#2c3036', -2.5, -2.5, 5, 5);
  litLip(ctx, -2.5, -2.5, 5, 0.8);
  // `glowRgba` is an unfinished colour that still needs its alpha and closing bracket, unlike
  // `rgbBr` and `rgbSat`, which go inside a complete `rgba()`.
  box(ctx, `${glowRgba}0.35)`, 1.1, -2.5, 1.4, 5);
  box(ctx, 'rgba(0,0,0,0.5)', -2.5, -0.2, 5, 0.5);
}

function drawAirPart_enginepod(ctx: Surface2D): void {
  oval(ctx, '#17191c', 0, 0, 2, 4.5);
  oval(ctx, 'rgba(255,255,255,0.14)', -0.8, 0, 0.5, 3.2);
  ctx.strokeStyle = '#7b828a';
  ctx.lineWidth = 0.7;
  ctx.beginPath();
  ctx.ellipse(0, -3.1, 1.3, 0.8, 0, 0, 2 * Math.PI);
  ctx.stroke();
  shape(ctx, 'rgba(20,22,25,0.7)', -0.9, -1.4, 3.4, -0.9, 3, 1.2, -0.9, 1.6);
}

/** A solar wing whose cells no longer shine. */
function drawAirPart_solarwing(ctx: Surface2D): void {
  shape(ctx, '#17305c', -10, -4, 8.4, -3.2, 10, 0.6, 8.6, 4, -10, 4);
  for (let x = -6.5; x < 8; x += 2.9) seg(ctx, '#3d639e', 0.6, x, -3.8, x, 3.9);
  litLip(ctx, -9.6, -3.8, 18, 0.9);
  shape(ctx, '#0b1526', -10, -4, -8, -3.9, -9, -1.6, -7.7, 0.3, -8.8, 2, -7.9, 4, -10, 4);
}

/** A thruster without thrust or glow. */
function drawAirPart_thrusterpod(ctx: Surface2D): void {
  shape(ctx, '#2d3238', -5, 0, -2.9, -4, 2.9, -4, 5, 0, 2.9, 4, -2.9, 4);
  ctx.strokeStyle = '#59616b';
  ctx.lineWidth = 0.7;
  // Strokes the outline that `shape` left as the current path, so no other path may be started in
  // between.
  ctx.stroke();
  litLip(ctx, -2.8, -3.8, 5.6, 0.9);
  disc(ctx, '#0e1013', 0, 0, 3);
  disc(ctx, '#1d2126', 0, 0, 1.5);
}

function drawAirPart_chingun(ctx: Surface2D, { dcol }: SlotColor): void {
  box(ctx, dcol, -4.5, -1.5, 9, 3);
  litLip(ctx, -4.5, -1.5, 9, 0.8);
  box(ctx, '#0d0f11', 3.6, -0.8, 0.9, 1.6);
  disc(ctx, '#25282c', -3.6, 0.2, 2.1);
  disc(ctx, STUB, -3.6, 0.2, 0.9);
}

/** A rotor arm whose rotor has stopped. */
function drawAirPart_rotorquad(ctx: Surface2D, { lcol, rgbBr, rgbSat }: SlotColor): void {
  disc(ctx, `rgba(${rgbSat},0.4)`, 1.6, 0, 3);
  box(ctx, lcol, -3.4, -0.6, 5.5, 1.2);
  seg(ctx, `rgba(${rgbBr},0.6)`, 1, -0.4, -2, 3.6, 2);
  disc(ctx, '#24272b', -3.2, 0, 1.2);
}

// ---------------------------------------------------------------- AWACS
// These pieces have the coordinates of the whole aircraft, so they are moved to the origin first.

const AWACS_SKIN = '#b7bcc2';
const AWACS_DARK = '#8a9198';

function drawAirPart_awwing(ctx: Surface2D, { acol }: SlotColor): void {
  // Because the turn comes before the shift, point (22, 5), near the middle of the wing, lands on
  // the origin and the wing turns around it.
  ctx.rotate(0.55);
  ctx.translate(-22, -5);
  // Each y is the wing's leading edge at that x: at x = 14 the edge from (4.6, -8) to (40, 15)
  // lies at about -1.9. The engines therefore jut out 4.5 in front, and the wing, painted
  // afterwards, hides the rest.
  for (const [x, y] of [
    [14, -1.9],
    [27, 6.6],
  ] as const) {
    box(ctx, AWACS_DARK, x - 2.3, y - 4.5, 4.6, 13);
    box(ctx, '#22262a', x - 2.3, y - 4.5, 4.6, 1.8);
    box(ctx, 'rgba(255,255,255,0.14)', x - 2.1, y - 2.7, 1.4, 11.2);
  }
  shape(ctx, AWACS_SKIN, 4.6, -8, 40, 15, 40, 19.5, 4.6, 11);
  shape(ctx, 'rgba(255,255,255,0.2)', 4.6, -8, 40, 15, 40, 16.2, 4.6, -6);
  seg(ctx, '#00000042', 0.6, 6, 9.4, 39, 18.4);
  box(ctx, acol, 38, 15.4, 2, 4);
  shape(ctx, '#2b2e32', 4.6, -8, 7, -6.4, 5.8, -2.6, 7.6, 1.5, 5.9, 5.4, 7.2, 11.6, 4.6, 11);
}

function drawAirPart_awdome(ctx: Surface2D, { lcol }: SlotColor): void {
  // The struts come first so that the dome covers them, except for their lower ends: they reach y
  // = 12.5, while the dome ends at 11.
  for (const x of [-4.6, 2.4]) box(ctx, '#4d545b', x, -6, 2.2, 18.5);
  disc(ctx, '#d5d9dd', 0, 0, 11);
  ctx.strokeStyle = '#6f777e';
  ctx.lineWidth = 1;
  // Outlines the dome by means of the path that `disc` left behind.
  ctx.stroke();
  box(ctx, '#f7f9fb', -10.4, -2.5, 20.8, 5);
  box(ctx, '#2d3238', -10.4, -2.5, 20.8, 1.1);
  ctx.strokeStyle = lcol;
  ctx.lineWidth = 1.1;
  ctx.beginPath();
  ctx.arc(0, 0, 9.6, 0, 2 * Math.PI);
  ctx.stroke();
  disc(ctx, '#5c636a', 0, 0, 1.8);
}

function drawAirPart_awtail(ctx: Surface2D, { lcol, acol }: SlotColor): void {
  ctx.translate(0, -31);
  shape(ctx, AWACS_DARK, 0, 28.2, 2, 29, 17, 36, 17, 39.5, 2, 35.5, -2, 35.5, -17, 39.5, -17, 36, -2, 29);
  shape(ctx, 'rgba(255,255,255,0.16)', 2, 29, 17, 36, 17, 37, 2, 30.6, -2, 30.6, -17, 37, -17, 36, -2, 29);
  drawFin(ctx, '#71787f', 19, 38.5, lcol, acol);
}

// ---------------------------------------------------------------- Stealth Bomber

const STEALTH_SKIN = '#2b2e33';
const STEALTH_DARK = '#1c1e23';

function drawAirPart_sbwing(ctx: Surface2D, { acol }: SlotColor): void {
  ctx.rotate(0.98);
  // The wing spans -3 to 28 and -4.7 to 6.6, so this puts its middle on the origin.
  ctx.translate(-12.5, -1);
  shape(ctx, STEALTH_SKIN, -3, -4.7, 28, -1.8, 27.4, 2.6, -2, 6.6);
  shape(ctx, 'rgba(255,255,255,0.12)', -3, -3.6, 28, -0.9, 27.8, 0.2, -3, -1.6);
  seg(ctx, '#101215', 1.2, -3, -4.7, 28, -1.8);
  box(ctx, acol, 24.4, -2.1, 2.2, 4.7);
  shape(ctx, '#0d0e10', -3, -4.7, -0.6, -4.4, -1.8, -1.6, 0, 0.8, -1.4, 3.4, 0, 6.3, -2, 6.6);
}

function drawAirPart_sbnacelle(ctx: Surface2D): void {
  ctx.translate(-9, -10.5);
  shape(ctx, STEALTH_SKIN, 5.4, 1, 12.6, 1, 12.8, 20, 5.6, 20);
  box(ctx, 'rgba(255,255,255,0.12)', 5.6, 3.2, 1.2, 15);
  box(ctx, '#0c0d10', 5.6, 1, 6.8, 2.2);
  seg(ctx, 'rgba(0,0,0,0.5)', 0.6, 9, 3.5, 9, 20);
  for (const x of [7.2, 10.8]) box(ctx, '#08090a', x - 1.4, 18, 2.8, 2.4);
}

function drawAirPart_sbfin(ctx: Surface2D, { lcol, acol }: SlotColor): void {
  ctx.translate(0, -20.5);
  drawFin(ctx, STEALTH_SKIN, 12, 29.5, lcol, acol);
}

function drawAirPart_sbtail(ctx: Surface2D): void {
  ctx.translate(0, -26.5);
  // The right half runs from the front out to the tip and back. The left half repeats it with
  // negated x in reverse order, which keeps the outline from crossing itself.
  const half = [1.8, 21.5, 14, 28.6, 13, 31.2, 1.6, 27.5];
  shape(ctx, STEALTH_DARK, ...half, -1.6, 27.5, -13, 31.2, -14, 28.6, -1.8, 21.5);
  seg(ctx, 'rgba(255,255,255,0.16)', 0.8, 1.8, 22, 13.6, 28.9);
  seg(ctx, 'rgba(255,255,255,0.16)', 0.8, -1.8, 22, -13.6, 28.9);
}

/** A tail fin that lies flat, with its rudder's stripe and the tail light. */
function drawFin(ctx: Surface2D, skin: string, from: number, to: number, stripe: string, light: string): void {
  box(ctx, skin, -1.3, from, 2.6, to - from);
  // The stripe starts 6 behind the front and stops 1.5 before the end. From 19 to 38.5 it covers
  // 25 to 37, and the light sits at 37.5 to 38.7. A fin must be longer than 7.5 to have a stripe
  // at all.
  box(ctx, stripe, -0.5, from + 6, 1, to - from - 7.5);
  box(ctx, light, -0.7, to - 1, 1.4, 1.2);
}
