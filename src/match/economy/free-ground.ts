import type { Tile } from '../world/records/geometry';
import { isWalkable } from '../world/tiles';
import type { MoveType } from '../world/units';

/** The first tile to stand on, on the square rings around a tile; each ring is read row by row from the top. */
export function nearestFreeTile(cx: number, cy: number, maxRadius: number, moveType: MoveType): Tile | null {
  for (let r = 0; r <= maxRadius; r++) {
    for (let ty = cy - r; ty <= cy + r; ty++) {
      // Between the ring's top and bottom row only its two outer columns belong to it.
      const step = Math.abs(ty - cy) === r ? 1 : 2 * r;
      for (let tx = cx - r; tx <= cx + r; tx += step) {
        if (isWalkable(tx, ty, moveType)) return { tx, ty };
      }
    }
  }
  return null;
}
