/*
 * Sends each kind of remain to its painter. Wrecks receive their position as an argument;
 * everything else is painted around an origin moved to (x, y), between a save and a restore.
 * Opacity is left to the caller.
 */
import { SLOT_COLORS } from '../../../match/world/match-setup';
import type { BodyRemains, GoreRemains, Remains } from '../../../match/world/records/effects';
import type { Point } from '../../../match/world/records/geometry';
import { drawSoldierCorpse } from '../infantry/corpses';
import { drawGorePiece, GORE_SCALE } from '../infantry/gore';
import { drawBastion } from '../rigs/bastion/draw';
import type { Surface2D } from '../types';
import { drawAshPile, drawVehFragment } from './fragments';
import { drawVehicleWreck } from './wrecks';

/** Pieces of bodies are drawn at this share of their height, because the ground is seen a little from the side. */
const GROUND_SQUASH = 0.85;

/**
 * One point reused for every wreck, so its values hold only until the next call.
 */
const wreckPoint: Point = { x: 0, y: 0 };

/** Draws one wreck, body or piece that lies at (x, y) of the surface. */
export function drawRemain(ctx: Surface2D, r: Remains, x: number, y: number): void {
  if (r.kind === 'wreck') {
    wreckPoint.x = x;
    wreckPoint.y = y;
    drawVehicleWreck(ctx, r.e, wreckPoint);
    return;
  }
  ctx.save();
  ctx.translate(x, y);
  switch (r.kind) {
    case 'vpart':
      drawVehFragment(ctx, r, r.fx, r.rot, r.scale ?? 1);
      break;
    case 'ash':
      drawAshPile(ctx, r);
      break;
    case 'bwbody':
      drawBastion(ctx, r.e, SLOT_COLORS[r.ci] ?? SLOT_COLORS[0], 0, false);
      break;
    case 'corpse':
      drawCorpse(ctx, r);
      break;
    case 'part':
      drawGore(ctx, r);
  }
  ctx.restore();
}

function drawCorpse(ctx: Surface2D, { e, ci }: BodyRemains): void {
  if (e.type === 'CIVILIAN') {
    drawSoldierCorpse(ctx, e, '#cccccc', '#e8e8e8');
    return;
  }
  const { col, lcol } = SLOT_COLORS[ci] ?? SLOT_COLORS[0];
  drawSoldierCorpse(ctx, e, col, lcol);
}

function drawGore(ctx: Surface2D, { limbType, rot, flip, ci, seed }: GoreRemains): void {
  // The squash comes before the turn, so it acts along the surface's vertical whatever the piece's
  // angle. The flip comes after it and mirrors the piece along its own axis.
  ctx.scale(1, GROUND_SQUASH);
  ctx.rotate(rot);
  ctx.scale(GORE_SCALE * flip, GORE_SCALE);
  // An unknown colour index gives null here, not the first slot's colours as for bodies.
  drawGorePiece(ctx, limbType ?? 'chunk', SLOT_COLORS[ci] ?? null, seed);
}
