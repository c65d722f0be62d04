import { T_GRASS, T_WATER } from '../../world/match-setup';
import { isqrt } from './chance';
import { genNoise } from './noise';
import { imageTile, type MapPlan } from './plan';

/**
 * Ground within the first distance of a home is always dry. Within the second, it rises toward the home. In squared
 * tiles.
 */
const HOME_DRY = 14 * 14;
const HOME_RISE = 28 * 28;

/** The score of ground that never becomes water: it is above every threshold. */
const ALWAYS_DRY = 16384;

/** Makes the ocean, the seas and the lakes of a land mode: the lowest ground becomes water. */
export function layLand(plan: MapPlan): void {
  const { size, large, shape, near, tiles } = plan;
  const heights = evenNoise(plan, large ? Math.floor((7 * shape.cell) / 5) : shape.cell, 1);
  const coasts = evenNoise(plan, large ? 34 : 24, 2);
  const scores = new Uint16Array(size * size);
  const counts = new Int32Array(ALWAYS_DRY + 1);
  let free = 0;
  for (let y = 0, i = 0; y < size; y++) {
    for (let x = 0; x < size; x++, i++) {
      const open = isOpenWater(plan, x, y, (coasts[i] - 2048) >> 2);
      let score = open ? 0 : heights[i] + 4096;
      if (near[i] < HOME_DRY) score = ALWAYS_DRY;
      else if (near[i] < HOME_RISE) score += 130 * (28 - isqrt(near[i]));
      scores[i] = score;
      if (open || near[i] < HOME_DRY) continue;
      free++;
      counts[score]++;
    }
  }
  const threshold = lowestScoreCovering(counts, Math.floor((free * shape.share) / 1000));
  for (let i = 0; i < scores.length; i++) tiles[i] = scores[i] <= threshold ? T_WATER : T_GRASS;
}

/**
 * The noise for a map. On a mirrored map, each tile gets the mean of its own value and that of its mirror image, so
 * both halves are alike.
 */
function evenNoise(plan: MapPlan, cell: number, salt: number): Uint16Array {
  const noise = genNoise(plan.size, plan.seed, cell, salt, 4);
  if (!plan.symmetry) return noise;
  const even = new Uint16Array(noise.length);
  for (let i = 0; i < noise.length; i++) even[i] = (noise[i] + noise[imageTile(plan, i)]) >> 1;
  return even;
}

/** Whether the ocean round the map or the sea in its middle covers a tile; distances are in sixteenths of a tile. */
function isOpenWater(plan: MapPlan, x: number, y: number, ripple: number): boolean {
  const { shape, size, middle, last, large } = plan;
  if (shape.coast > 0) {
    const width = shape.coast + (large ? 7 : 0);
    const corner = 2 * width;
    const ax = Math.min(x, last - x);
    const ay = Math.min(y, last - y);
    let inland = 16 * Math.min(ax, ay);
    if (ax < corner && ay < corner) {
      inland = 16 * corner - isqrt(256 * ((corner - ax) * (corner - ax) + (corner - ay) * (corner - ay)));
    }
    if (inland + ripple < 16 * width) return true;
  }
  if (shape.sea > 0) {
    const radius = Math.floor((shape.sea * size) / 160);
    const fromMiddle = isqrt(256 * ((x - middle) * (x - middle) + (y - middle) * (y - middle)));
    if (fromMiddle + ripple < 16 * radius) return true;
  }
  return false;
}

function lowestScoreCovering(counts: Int32Array, wanted: number): number {
  let score = 0;
  let covered = counts[0];
  while (covered < wanted) covered += counts[++score];
  return score;
}
