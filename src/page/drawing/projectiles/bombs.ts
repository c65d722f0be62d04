import type { Bomb } from '../../../match/world/records/strikes';
import { field, view } from '../../../match/world/state';
import { box, disc, oval, seg, shape } from '../brush';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { isProjectileSeen } from './draw';

export function drawBombs(): void {
  const { ctx } = surface;
  for (const bomb of field.bombs) {
    if (!isProjectileSeen(bomb.x, bomb.y, bomb.side)) continue;
    const t = Math.min(1, bomb.life / bomb.travel);
    const x = bomb.x - view.camX;
    const y = bomb.y - view.camY;
    ctx.save();
    if (bomb.moab) drawMoabFall(bomb, x, y);
    else if (bomb.torpedoBomb) drawTorpedo(ctx, x, y, 1.5 + 3 * t);
    else drawPlainBomb(ctx, bomb, x, y, t);
    ctx.restore();
  }
}

function drawTorpedo(ctx: Surface2D, x: number, y: number, s: number): void {
  ctx.translate(x, y);
  oval(ctx, '#2b3128', 0, 0, s, 0.4 * s);
  shape(ctx, '#1c211a', 0.75 * s, -0.28 * s, 1.3 * s, 0, 0.75 * s, 0.28 * s);
}

/** The bomb grows as it nears the ground; its shadow lies where it will land. */
function drawPlainBomb(ctx: Surface2D, bomb: Bomb, x: number, y: number, t: number): void {
  ctx.globalAlpha = 0.18 + 0.25 * t;
  oval(ctx, '#000', bomb.tx - view.camX, bomb.ty - view.camY, 6 + 18 * t, 3 + 9 * t);
  ctx.globalAlpha = 1;
  const s = 2 + 5 * t;
  ctx.translate(x, y);
  ctx.rotate(headingOf(bomb));
  oval(ctx, '#3a3d40', 0, 0, s, 0.45 * s);
  shape(ctx, '#26282a', s, -0.45 * s, 1.6 * s, 0, s, 0.45 * s);
  for (const side of [-1, 1]) shape(ctx, '#2e3133', -s, 0, -0.4 * s, 0.9 * s * side, -0.3 * s, 0);
}

function headingOf(bomb: Bomb): number {
  return Math.atan2(bomb.ty - bomb.startY, bomb.tx - bomb.startX);
}

// ---------------------------------------------------------------- the great bomb

/**
 * Seconds until the bomb is fully visible, seconds until its parachute begins to open, and how long the opening takes.
 */
const FADE_IN = 0.2;
const CHUTE_AT = 0.25;
const CHUTE_OPENS = 0.3;

/** The great bomb with its parachute, at a point of the playfield. */
function drawMoabFall(b: Bomb, sx: number, sy: number): void {
  const { ctx } = surface;
  const height = Math.max(0, 1 - b.life / b.travel);
  const low = 1 - height;
  const length = 11 + 5 * low;
  const width = 2.6 + 1.1 * low;
  const shown = Math.min(1, b.life / FADE_IN);
  const heading = headingOf(b);
  ctx.save();
  ctx.globalAlpha = (0.18 + 0.3 * low) * shown;
  oval(ctx, '#000', sx + 16 * height, sy + 22 * height, 0.55 * length, 0.9 * width, heading);
  ctx.translate(sx, sy);
  ctx.rotate(heading);
  if (b.life > FADE_IN) drawChute(ctx, -0.5 * length, Math.min(1, Math.max(0, (b.life - CHUTE_AT) / CHUTE_OPENS)));
  ctx.globalAlpha = shown;
  drawMoabBody(ctx, length, width);
  ctx.restore();
}

const SECTORS = 8;

/** The orange and white parachute behind the tail; `open` runs from 0 to 1. */
function drawChute(ctx: Surface2D, tail: number, open: number): void {
  const x = tail - (6 + 4 * open);
  const radius = 2 + 6 * open;
  ctx.globalAlpha = 0.7;
  for (const k of [-1, -0.4, 0.4, 1]) seg(ctx, '#d8d6cc', 0.6, tail, 0, x + 0.2 * radius, k * 0.8 * radius);
  if (open === 0) return;
  ctx.globalAlpha = 0.95;
  for (let i = 0; i < SECTORS; i++) {
    ctx.fillStyle = i % 2 === 0 ? '#e8742a' : '#f4f1e8';
    ctx.beginPath();
    ctx.moveTo(x, 0);
    ctx.arc(x, 0, radius, (i * 2 * Math.PI) / SECTORS, ((i + 1) * 2 * Math.PI) / SECTORS);
    ctx.fill();
  }
  ctx.globalAlpha = 0.25;
  disc(ctx, '#000', x, 0, 0.25 * radius);
}

function drawMoabBody(ctx: Surface2D, length: number, width: number): void {
  oval(ctx, '#5d6540', 0, 0, 0.5 * length, 0.5 * width);
  oval(ctx, '#8b9466', 0.08 * length, -0.12 * width, 0.36 * length, 0.22 * width);
  box(ctx, '#2c2f1e', 0.34 * length - 0.025 * length, -0.5 * width, 0.05 * length, width);
  for (const at of [-0.42, -0.52]) seg(ctx, '#33371f', 0.9, at * length, -1.1 * width, at * length, 1.1 * width);
}
