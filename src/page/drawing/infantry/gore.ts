/*
 * Draws torn-off body parts and lost gear, each as a small figure around its own origin.
 * `drawGore` turns an effect's position, height and spin into a transform and resolves the team
 * colours; `drawGorePiece` then picks the painter by the name of the piece. The painters know
 * nothing of flight or scale, so they also work under a transform that another caller has set.
 */
import { SLOT_COLORS, type SlotColor } from '../../../match/world/match-setup';
import type { Effect } from '../../../match/world/records/effects';
import { box, disc, oval } from '../brush';
import { gfxLine, gfxRR } from '../buildings/primitives';
import { bwDrawPiece } from '../rigs/bastion/draw';
import type { Surface2D } from '../types';
import { SOL_P } from './constants';
import { corpseStump, drawDroppedHelmet, drawDroppedRifle } from './corpses';

/** Body parts are drawn a little enlarged, so that a leg can be told from an arm. */
export const GORE_SCALE = 1.15;

/** Draws a body part in flight, with its shadow on the ground. The higher it flies, the larger it looks. */
export function drawGore(ctx: Surface2D, ef: Effect, sx: number, sy: number): void {
  const height = ef.sz || 0;
  if (height > 1) {
    // The shadow shrinks and pales with height: 0.5 at a height of 85, and no less than 0.3 from
    // 119 upwards.
    const k = Math.max(0.3, 1 - height / 170);
    ctx.globalAlpha = 1;
    oval(ctx, `rgba(0,0,0,${0.28 * k})`, sx, sy + 1, 3.6 * k, 1.6 * k);
  }
  // Set before `save`, so the context still has full opacity after this function returns.
  ctx.globalAlpha = 1;
  ctx.save();
  // Height is shown at half size: a piece at height 60 appears 30 px above its shadow's place.
  ctx.translate(sx, sy - 0.5 * height);
  // A given `goreRot`, even 0, fixes the angle. Otherwise the piece spins with its age, and the
  // seed sets the starting angle.
  ctx.rotate(ef.goreRot ?? ef.age * (ef.spinRate ?? 7) + (ef.seed || 0));
  const scale = GORE_SCALE * (1 + height / 420);
  // `limbFlip` affects only the x axis, so -1 mirrors the piece without changing its size.
  ctx.scale(scale * (ef.limbFlip ?? 1), scale);
  drawGorePiece(ctx, ef.limbType ?? 'chunk', SLOT_COLORS[ef.teamColorIdx ?? 0] ?? null, ef.seed || 0);
  ctx.restore();
}

type PiecePainter = (ctx: Surface2D, col: string, lcol: string) => void;

/**
 * Painters that need no team colours may take fewer parameters.
 */
const PIECES: Readonly<Record<string, PiecePainter>> = {
  torso: drawTorso,
  pelvis: drawPelvis,
  arm: drawArm,
  leg: drawLeg,
  head: drawHead,
  helmet: (ctx, _col, lcol) => drawDroppedHelmet(ctx, lcol),
  gear: drawDroppedRifle,
};

/** One piece around the current origin. */
export function drawGorePiece(ctx: Surface2D, kind: string, sc: SlotColor | null, seed: number): void {
  if (kind.startsWith('bw:')) {
    // Without a slot colour, a 'bw:' piece is not drawn at all, whereas the other kinds fall back
    // to greys.
    if (sc) bwDrawPiece(ctx, kind, sc);
    return;
  }
  // The own-property check keeps a name such as 'toString' from finding an inherited function;
  // unknown names become a chunk.
  const painter = Object.hasOwn(PIECES, kind) ? PIECES[kind] : null;
  if (painter) painter(ctx, sc?.col ?? '#555', sc?.lcol ?? '#888');
  else drawChunk(ctx, seed);
}

/** Where a body was torn in two. */
function drawWound(ctx: Surface2D, x: number, half: number): void {
  oval(ctx, '#470707', x, 0, 1.4, half);
  for (const y of [-0.5 * half, 0.1, 0.55 * half]) disc(ctx, '#9a1616', x + 0.2, y, 0.85);
}

/**
 * The head end is at +x. The waist wound is at -x here and at +x on the pelvis, so the two halves
 * match.
 */
function drawTorso(ctx: Surface2D, col: string, lcol: string): void {
  gfxRR(ctx, -3.6, -3, 7.2, 6, 1.4, SOL_P.cloth);
  gfxRR(ctx, -2.2, -2.6, 4.8, 5.2, 1.1, col);
  box(ctx, lcol, 1.6, -2.6, 0.9, 5.2);
  drawWound(ctx, -3.6, 2.8);
  corpseStump(ctx, 3.9, 0, 1.1, false);
}

function drawPelvis(ctx: Surface2D): void {
  gfxLine(ctx, -1, -1.4, -4, -1.8, SOL_P.clothD, 2.7);
  gfxLine(ctx, -1, 1.4, -4, 1.8, SOL_P.cloth, 2.7);
  gfxRR(ctx, -2, -2.6, 4.6, 5.2, 1.3, SOL_P.clothD);
  drawWound(ctx, 2.5, 2.3);
  corpseStump(ctx, -4.4, -1.8, 1.1, false);
  corpseStump(ctx, -4.4, 1.8, 1.1, false);
}

function drawArm(ctx: Surface2D, col: string, lcol: string): void {
  gfxLine(ctx, -3.4, 0, 0, 0.8, SOL_P.cloth, 2.5);
  gfxLine(ctx, 0, 0.8, 2.8, -0.8, SOL_P.cloth, 2.2);
  gfxLine(ctx, 2.8, -0.8, 3.8, -1.4, SOL_P.glove, 2.3);
  gfxRR(ctx, -2.5, -0.9, 1.9, 2, 0.4, col);
  gfxRR(ctx, -2.2, -0.6, 1.3, 1.4, 0.3, lcol);
  // Painted last, the stump covers the round end of the sleeve.
  corpseStump(ctx, -3.7, 0, 1.1, false);
}

function drawLeg(ctx: Surface2D): void {
  gfxLine(ctx, -4.2, 0, 0, 1, SOL_P.clothD, 3);
  gfxLine(ctx, 0, 1, 3.8, -0.6, SOL_P.clothD, 2.7);
  gfxLine(ctx, 3.8, -0.6, 4.8, -1.6, SOL_P.boot, 2.9);
  corpseStump(ctx, -4.6, 0, 1.35, true);
}

function drawHead(ctx: Surface2D, _col: string, lcol: string): void {
  corpseStump(ctx, -1.9, 0, 1, false);
  disc(ctx, SOL_P.skin, 0, 0, 2);
  // The crown is at +x, the face looks down.
  ctx.fillStyle = SOL_P.helm;
  ctx.beginPath();
  // The arc runs over the top of the head, and `closePath` cuts it off with a slanting chord,
  // leaving the face and the eye below free.
  ctx.arc(0.4, -0.3, 2.4, 0.9 * Math.PI, 2.25 * Math.PI);
  ctx.closePath();
  ctx.fill();
  box(ctx, lcol, 0.3, -2.5, 0.9, 3);
  disc(ctx, '#20211c', -0.3, 1.1, 0.35);
}

function drawChunk(ctx: Surface2D, seed: number): void {
  const spread = 7 * seed;
  // The fraction of 7 × seed gives a radius from 1.1 to just under 2.1: seed 0.35 gives 2.45,
  // hence 1.55. The same seed gives the same size in every frame, so a chunk doesn't flicker.
  const r = 1.1 + spread - Math.floor(spread);
  disc(ctx, '#470707', 0, 0, r + 0.5);
  disc(ctx, '#8d1313', 0, 0, r);
  disc(ctx, '#a61c1c', 0.7 * r, -0.4 * r, 0.6 * r);
}
