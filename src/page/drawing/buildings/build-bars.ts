import { box, write } from '../brush';
import { surface } from '../surface';
import type { Surface2D } from '../types';

interface BuildBarEntry {
  sx: number;
  sy: number;
  W: number;
  H: number;
  prog: number;
  color: string;
  label: string;
  /** The building's opacity. */
  a: number;
}

/** Bars wait here until the buildings are drawn, so that no neighbour covers them. */
const buildBarQueue: BuildBarEntry[] = [];

/** Queues the progress bar of a construction or upgrade; while a picture is baked, draws it at once. */
export function queueBuildBar(
  sx: number,
  sy: number,
  W: number,
  H: number,
  prog: number,
  color: string,
  label: string,
): void {
  const bar = { sx, sy, W, H, prog, color, label, a: surface.ctx.globalAlpha };
  if (surface.isBaking) drawBuildBar(surface.ctx, bar);
  else buildBarQueue.push(bar);
}

/** Drops the bars that a failed frame left over. */
export function clearBuildBars(): void {
  buildBarQueue.length = 0;
}

/** Draws the queued bars over every building drawn so far. */
export function flushBuildBars(): void {
  if (buildBarQueue.length === 0) return;
  const { ctx } = surface;
  const alpha = ctx.globalAlpha;
  for (const bar of buildBarQueue) {
    ctx.globalAlpha = bar.a;
    drawBuildBar(ctx, bar);
  }
  ctx.globalAlpha = alpha;
  buildBarQueue.length = 0;
}

/** Bar and label are no wider than the footprint, so that the labels of neighbouring walls stay apart. */
function drawBuildBar(ctx: Surface2D, { sx, sy, W, H, prog, color, label }: BuildBarEntry): void {
  const x = sx + 4;
  const y = sy + Math.max(17, Math.min(H / 2 + 8, H - 15));
  const width = Math.max(8, W - 8);
  box(ctx, 'rgba(0,0,0,0.5)', x, y, width, 6);
  box(ctx, color, x, y, width * Math.max(0, Math.min(1, prog)), 6);
  write(ctx, label, sx + W / 2, Math.min(sy + H / 2, y - 7), 'bold 10px monospace', '#fff', W - 2);
}
