import { TILE } from '../../../match/world/match-setup';
import { view } from '../../../match/world/state';
import type { Surface2D } from '../types';

/** The tiles on which a sheet over the view isn't empty, row by row from (x0, y0) on. */
interface TileMask {
  x0: number;
  y0: number;
  columns: number;
  shows: Uint8Array;
}

/** Neighbours overlap, so that no joint shows between them. */
const OVERLAP = 1;

/**
 * Clips to the tiles on which a sheet shows anything. A smoothed sheet costs as much where it is empty, which is most
 * of the view.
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
