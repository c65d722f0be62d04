import type { Building } from '../../../../match/world/entity';
import type { Surface2D } from '../../types';

/** A hash of the tile's place, so that marks differ from wall to wall and never change. */
export function wallHash({ tx, ty }: Building): number {
  return (Math.imul(tx, 374761393) ^ Math.imul(ty, 668265263)) >>> 0;
}

/** Adds `count` cracks around the tile's middle; the hash keeps them in the same places. */
export function traceCracks(ctx: Surface2D, hash: number, count: number): void {
  for (let i = 0; i < count; i++) {
    const c = Math.imul(hash, Math.imul(i + 1, 7919)) >>> 0;
    const x = 8 + (c & 15);
    const y = 8 + ((c >>> 4) & 15);
    ctx.moveTo(x - 2, y - 3);
    ctx.lineTo(x + 1, y);
    ctx.lineTo(x - 1, y + 2);
    ctx.lineTo(x + 2, y + 4);
  }
}
