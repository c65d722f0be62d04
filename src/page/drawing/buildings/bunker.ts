/*
 * Paints a bunker in layers, each covering the one before: sandbags, dark slits along the four
 * sides and a stripe, then soldiers, their number and hit flashes. Everything is placed relative
 * to the footprint. An empty bunker stops after the stripe, so the number and the flashes appear
 * only with someone inside.
 */
import type { Building } from '../../../match/world/entity';
import { TAU } from '../../../match/world/numbers';
import { clock } from '../../../match/world/state';
import { artRand } from '../art-noise';
import { box, disc, fillDisc, seg } from '../brush';
import { surface } from '../surface';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';

/** A hit is visible for this many seconds. */
const FLASH_TIME = 0.3;

/** Sandbags around a dugout; the soldiers inside can be seen. */
export function drawBuilding_BUNKER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C }: BuildingLook,
): void {
  const { ctx } = surface;
  const inside = e.garrisoned?.length ?? 0;
  const cx = sx + W / 2;
  const cy = sy + H / 2;
  drawSandbags(ctx, sx, sy, W, H);
  ctx.fillStyle = '#222';
  for (const x of [cx - 8, cx + 3]) for (const y of [sy + 2, sy + H - 5]) ctx.fillRect(x, y, 5, 3);
  for (const y of [cy - 4, cy + 1]) for (const x of [sx + 2, sx + W - 5]) ctx.fillRect(x, y, 3, 5);
  ctx.fillStyle = C.acc;
  ctx.fillRect(cx - 3, sy + 3, 6, 2);
  if (inside === 0) return;
  // The row shrinks to fit: with W = 40 and four inside, the spacing is 5 and the soldiers stand
  // at -7.5, -2.5, 2.5 and 7.5 from the middle. The return above keeps the divisor from being
  // zero.
  const spacing = Math.min(10, (W - 20) / inside);
  for (let g = 0; g < inside; g++) {
    drawSoldier(ctx, cx + (g - (inside - 1) / 2) * spacing, cy + 1, g < inside / 2 ? -1 : 1, C);
  }
  disc(ctx, 'rgba(0,0,0,0.6)', sx + W - 6, sy + 6, 7);
  ctx.font = 'bold 8px sans-serif';
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.fillStyle = '#fff';
  ctx.fillText(String(inside), sx + W - 6, sy + 6);
  if (clock.animTick - e.lastHitTime < FLASH_TIME) drawHits(ctx, e, cx, cy, W, H);
}

function drawSandbags(ctx: Surface2D, sx: number, sy: number, W: number, H: number): void {
  ctx.fillStyle = '#8b7b55';
  ctx.beginPath();
  ctx.roundRect(sx + 2, sy + 2, W - 4, H - 4, 4);
  ctx.fill();
  box(ctx, '#5a4a30', sx + 8, sy + 8, W - 16, H - 16);
  ctx.fillStyle = '#9b8b60';
  // The shorter side sets the radius, so the bags form a circle even on an oblong footprint.
  const reach = Math.min(W, H) / 2 - 3;
  for (let i = 0; i < 8; i++) {
    const angle = (i * TAU) / 8;
    fillDisc(ctx, sx + W / 2 + Math.cos(angle) * reach, sy + H / 2 + Math.sin(angle) * reach, 3.5);
  }
  ctx.strokeStyle = '#6a5a3a';
  ctx.lineWidth = 0.8;
  ctx.beginPath();
  for (const row of [4, 7, 10]) {
    for (const y of [sy + row, sy + H - row]) {
      ctx.moveTo(sx + 4, y);
      ctx.lineTo(sx + W - 4, y);
    }
  }
  ctx.stroke();
}

function drawSoldier(ctx: Surface2D, x: number, y: number, facing: -1 | 1, C: BuildingPalette): void {
  box(ctx, C.mid, x - 2, y - 1, 4, 5);
  disc(ctx, C.acc, x, y - 3, 2.5);
  disc(ctx, '#ddb899', x, y - 2, 1);
  // The sign of facing mirrors the gun; its far end is 2 px higher.
  seg(ctx, '#777', 1.2, x + 2 * facing, y, x + 7 * facing, y - 2);
}

function drawHits(ctx: Surface2D, e: Building, cx: number, cy: number, W: number, H: number): void {
  // The seed changes with each sixtieth of game time, which makes the flashes jump about.
  const rand = artRand(e.id, Math.floor(60 * clock.gameTime));
  ctx.fillStyle = 'rgba(255,200,50,0.5)';
  for (let i = 0; i < 2; i++) {
    const x = cx + (rand() - 0.5) * 0.6 * W;
    fillDisc(ctx, x, cy + (rand() - 0.5) * 0.6 * H, 3);
  }
}
