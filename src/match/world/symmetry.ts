import type { Point } from './records/geometry';

/** How a mirrored map repeats itself: by a half turn, left to right or top to bottom. */
export type Symmetry = 'rotate' | 'leftright' | 'topbottom';

/** For each start position, the position where its mirror image lies. */
const TWINS: Record<Symmetry, readonly number[]> = {
  rotate: [3, 2, 1, 0, 6, 7, 4, 5],
  leftright: [1, 0, 3, 2, 6, 5, 4, 7],
  topbottom: [2, 3, 0, 1, 4, 7, 6, 5],
};

/** Edge of the Command Center that stands at every start, in tiles. */
const START_SIZE = 3;

/** The symmetry that puts the most rivals and the fewest allies on opposite positions. On a tie, the first one. */
export function chooseSymmetry(seats: readonly { position: number; faction: string }[]): Symmetry {
  let best: Symmetry = 'rotate';
  let bestScore = -Infinity;
  for (const symmetry of ['rotate', 'leftright', 'topbottom'] as const) {
    let score = 0;
    for (const seat of seats) {
      const twin = TWINS[symmetry][seat.position];
      const holder = seats.find((other) => other.position === twin);
      if (twin === seat.position) score -= 3;
      else if (holder) score += holder.faction === seat.faction ? -2 : 2;
    }
    if (score > bestScore) {
      best = symmetry;
      bestScore = score;
    }
  }
  return best;
}

/**
 * Mirrors a square of `width` tiles. `at` is its top-left tile, and the result is the top-left tile of its mirror
 * image.
 */
export function imageOf(symmetry: Symmetry, at: Point, width: number, mapSize: number): Point {
  return {
    x: symmetry === 'topbottom' ? at.x : mapSize - width - at.x,
    y: symmetry === 'leftright' ? at.y : mapSize - width - at.y,
  };
}

/**
 * Where a start position lies on a mirrored map. Of two twins, the one with the lower number stays in its place, and
 * the other one moves to the mirror image of that place.
 */
export function mirroredStart(symmetry: Symmetry, position: number, bases: readonly Point[], mapSize: number): Point {
  const twin = TWINS[symmetry][position];
  if (twin < position) return imageOf(symmetry, bases[twin], START_SIZE, mapSize);
  return { x: bases[position].x, y: bases[position].y };
}
