/*
 * Draws each school as a handful of translucent fish whose places follow from the match clock and
 * from hashes of the school's tile, so no fish has stored state. The loop moves a school's centre
 * and drops schools that can't be seen, then each fish is painted around that centre in screen
 * coordinates.
 */
import { isInView } from '../../../match/world/camera';
import { FOG_HIDDEN } from '../../../match/world/match-setup';
import type { FishSchool } from '../../../match/world/records/ground';
import { clock, ground, view } from '../../../match/world/state';
import { subTorpedoWaterAt } from '../../../match/world/tiles';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { nHash } from './noise';
import { sightAt } from './sight';
import { captureTransform, resetTransform } from './transform';

/** A school swims this far along its heading, then starts over, px. */
const SWIM = 1200;
const FISH_MARGIN = 100;

/** Up to this zoom, the light on a fish's back would be thinner than a pixel, so it isn't drawn. */
const GLINT_ZOOM = 0.5;

/** Draws the schools of fish under water. */
export function drawOceanLife(): void {
  const { ctx } = surface;
  if (ground.fishSchools.length === 0) return;
  captureTransform(ctx);
  for (const school of ground.fishSchools) {
    // Runs from -600 to 600 px, so a school passes its own position halfway: at speed 20 and time
    // 30, drift is 300 - 600 = -300.
    const drift = ((clock.gameTime * school.speed * 0.5) % SWIM) - SWIM / 2;
    const x = school.x + Math.cos(school.dir) * drift;
    const y = school.y + Math.sin(school.dir) * drift * 0.3;
    // Only the centre is tested, so a whole school vanishes at once where its path leaves suitable
    // water, and returns beyond.
    if (!subTorpedoWaterAt(x, y) || !isInView(x, y, FISH_MARGIN)) continue;
    if (sightAt(x, y) === FOG_HIDDEN) continue;
    ctx.save();
    for (let f = 0; f < school.count; f++) drawFish(ctx, school, f, x - view.camX, y - view.camY);
    ctx.restore();
    ctx.globalAlpha = 1;
  }
}

function drawFish(ctx: Surface2D, { tx, ty, count, dir }: FishSchool, f: number, cx: number, cy: number): void {
  const t = clock.gameTime;
  const spread = count > 6 ? 40 : 28;
  const x = cx + (nHash(f + tx, f) - 0.5) * spread;
  // The hashes keep a fish's place in the school steady between frames; only the sine term bobs
  // it, by up to 3.5 px.
  const y = cy + (nHash(f, f + ty) - 0.5) * spread * 0.7 + 3.5 * Math.sin(0.4 * t + 2.2 * f);
  const length = 3 + 2 * nHash(2 * f, tx);
  const height = 1.1 + 0.4 * nHash(3 * f, ty);
  const wag = 0.9 * Math.sin(2.5 * t + 1.8 * f + tx);
  const flex = 0.04 * Math.sin(1.75 * t + 2.2 * f);
  const shimmer = 0.5 + 0.15 * Math.sin(1.25 * t + 3.1 * f);
  // Without this, each fish would inherit the shift and turn of the one before.
  resetTransform(ctx);
  ctx.translate(x, y);
  ctx.rotate(dir + flex);
  fillEllipse(ctx, 0.75, 0.75, length, height, '#041020', 0.18);
  // Shimmer stays within 0.35 and 0.65, so the body's alpha runs from 0.14 to 0.26.
  fillEllipse(ctx, 0, 0, length, height, '#8ab4cc', 0.4 * shimmer);
  if (view.camZoom > GLINT_ZOOM)
    fillEllipse(ctx, 0, 0.2 * height, 0.8 * length, 0.4 * height, '#b8dce8', 0.25 * shimmer);
  ctx.fillStyle = '#5a8ea8';
  ctx.globalAlpha = 0.35;
  ctx.beginPath();
  // Only the two rear corners wag; the tip stays inside the body.
  addTriangle(ctx, -length + 0.5, 0, -length - 2, -1.5 + wag, -length - 2, 1.5 + wag);
  addTriangle(ctx, 0.2 * length, -height, -0.1 * length, -height - 1.1, -0.35 * length, -height);
  ctx.fill();
}

function fillEllipse(ctx: Surface2D, x: number, y: number, rx: number, ry: number, fill: string, alpha: number): void {
  ctx.globalAlpha = alpha;
  ctx.fillStyle = fill;
  ctx.beginPath();
  ctx.ellipse(x, y, rx, ry, 0, 0, 2 * Math.PI);
  ctx.fill();
}

/**
 * Needs a path begun by the caller, who also fills it.
 */
function addTriangle(ctx: Surface2D, x0: number, y0: number, x1: number, y1: number, x2: number, y2: number): void {
  ctx.moveTo(x0, y0);
  ctx.lineTo(x1, y1);
  ctx.lineTo(x2, y2);
  ctx.closePath();
}
