import { TILE } from '../../../match/world/match-setup';
import { view } from '../../../match/world/state';
import type { Surface2D } from '../types';

/**
 * A sheet is a picture laid over the view, and `shows` tells on which tiles it isn't empty: row by row, from (x0, y0)
 * on.
 */
interface TileMask {
  x0: number;
  y0: number;
  columns: number;
  shows: Uint8Array;
}

/** Neighbouring rectangles overlap by this many pixels, so that no gap shows between them. */
const OVERLAP = 1;

/**
 * Clips to the tiles on which a sheet shows anything. Most of a sheet is empty, and drawing the empty part takes as
 * long as the rest, because the sheet is smoothed.
 */
export function clipToShown(ctx: Surface2D, { x0, y0, columns, shows }: TileMask): void {
  ctx.beginPath();
  for (let start = 0; start < shows.length; start += columns) {
    const y = (y0 + start / columns) * TILE - view.camY;
    for (let i = start; i < start + columns; i++) {
      if (!shows[i]) continue;
      const first = i;
      while (i < start + columns && shows[i]) i++;
      const x = (x0 + first - start) * TILE - view.camX;
      ctx.rect(x, y, (i - first) * TILE + OVERLAP, TILE + OVERLAP);
    }
  }
  ctx.clip();
}
