import { T_GRASS, T_WATER } from '../../world/match-setup';
import { type Draw, genHash, genStream, isqrt } from './chance';
import { cheapestWay } from './course';
import { genNoise } from './noise';
import { imageTile, type MapPlan, squaredDistance } from './plan';
import { GEN_RING } from './starts';

/** No water is dug this close to the middle of a home, in squared tiles. */
const HOME_CLEAR = 13 * 13;

/**
 * Within the first distance of a home, waterways cost `BARRED_PRICE` more, within the second `WIDE_PRICE`. In squared
 * tiles.
 */
const HOME_BARRED = 19 * 19;
const HOME_WIDE = 25 * 25;

/** Extra prices that keep waterways away from homes. `BARRED_PRICE` also keeps those of a mirrored map in one half. */
const BARRED_PRICE = 400;
const WIDE_PRICE = 24;

/**
 * If the first course of a strait avoids the middle of the map, tiles near the edge get this much more expensive, and a
 * new course is chosen.
 */
const OUTER_RING_PRICE = 60;

/** The width of a river changes between these values, which are squared radii in tiles. */
const RIVER_WIDTHS = [2, 4, 4, 5];

/** Digs the rivers, straits and inlets of a land mode; returns the courses that bridges should cross. */
export function digWaterways(plan: MapPlan): number[][] {
  const draw = genStream(plan.seed, 21);
  const first = draw(4 * plan.last);
  const courses = digRivers(plan, draw, first);
  if (plan.shape.strait) courses.push(...digStrait(plan, draw));
  if (plan.shape.inlets) courses.push(...digInlets(plan, draw));
  return courses;
}

function digRivers(plan: MapPlan, draw: Draw, first: number): number[][] {
  const { shape, size, last, large } = plan;
  const courses: number[][] = [];
  const rivers = large ? Math.floor((3 * shape.rivers) / 2) : shape.rivers;
  for (let river = 0; river < rivers; river++) {
    const prices = coursePrices(plan, 30 + river, false);
    const wanted = first + Math.floor((4 * last * river) / (2 * rivers)) + draw(size >> 3);
    let source = settle(plan, wanted, size >> 2);
    let mouth = plan.middle * size + plan.middle;
    if (plan.symmetry) {
      const along = draw(last);
      source = settle(plan, plan.symmetry === 'leftright' ? 4 * last - along : along, size >> 3);
    } else {
      const across = source + 2 * last + draw(size >> 1) - (size >> 2);
      mouth = rimTile(plan, settle(plan, across, size >> 2));
    }
    const course = cheapestWay(prices, size, rimTile(plan, source), mouth);
    dig(plan, course, (n) => RIVER_WIDTHS[genHash(n >> 4, river, plan.seed ^ 78) & 3]);
    courses.push(course);
  }
  return courses;
}

/** Digs a wide strait from edge to edge of the map. Both ends lie well away from the homes. */
function digStrait(plan: MapPlan, draw: Draw): number[][] {
  const { size, last, shape, seed } = plan;
  if (!shape.strait) return [];
  const openings: { at: number; room: number }[] = [];
  for (let at = 0; at < 2 * last; at += 4) {
    openings.push({ at, room: Math.min(roomAt(plan, at), roomAt(plan, at + 2 * last)) });
  }
  const widest = Math.max(...openings.map((opening) => opening.room));
  const good = openings.filter((opening) => opening.room >= widest - 3);
  const { at } = good[draw(good.length)];
  const prices = coursePrices(plan, 40, true);
  let course = cheapestWay(prices, size, rimTile(plan, at), rimTile(plan, at + 2 * last));
  if (!crossesMiddle(plan, course)) {
    chargeOuterRing(plan, prices);
    course = cheapestWay(prices, size, rimTile(plan, at), rimTile(plan, at + 2 * last));
  }
  const width = plan.large ? shape.strait.largeWidth : shape.strait.width;
  dig(plan, course, (n) => {
    const radius = width - 1 + (genHash(n >> 4, 0, seed ^ 79) % 3);
    return radius * radius;
  });
  if (!shape.strait.neck) return [course];
  const neck = course[course.length >> 1];
  forDisc(plan, neck, (width + 4) * (width + 4), (tile) => {
    plan.tiles[tile] = T_GRASS;
  });
  return [];
}

/**
 * Whether a strait comes near the middle of the map. Otherwise it would only cut off a corner or run around all homes.
 */
function crossesMiddle(plan: MapPlan, course: readonly number[]): boolean {
  const centre = plan.middle * plan.size + plan.middle;
  return course.some((tile) => 16 * squaredDistance(plan.size, tile, centre) < plan.size * plan.size);
}

/**
 * Raises the prices near the map's edge, so that a strait goes through the middle instead of running around the homes.
 */
function chargeOuterRing(plan: MapPlan, prices: Uint16Array): void {
  const { size, last } = plan;
  const depth = Math.floor(size / 5);
  for (let y = 0, i = 0; y < size; y++) {
    for (let x = 0; x < size; x++, i++) {
      if (Math.min(x, y, last - x, last - y) < depth) prices[i] += OUTER_RING_PRICE;
    }
  }
}

/** Eight inlets reach from the coast toward the middle, one between each two neighbouring starts. */
function digInlets(plan: MapPlan, draw: Draw): number[][] {
  const courses: number[][] = [];
  const { size, middle, last } = plan;
  const width = plan.large ? 8 : 5;
  for (let inlet = 0; inlet < 8; inlet++) {
    const a = plan.bases[GEN_RING[inlet]];
    const b = plan.bases[GEN_RING[(inlet + 1) % 8]];
    const x = ((a.x + b.x) >> 1) + 1;
    const y = ((a.y + b.y) >> 1) + 1;
    const dx = x - middle;
    const dy = y - middle;
    const percent = 25 + draw(40);
    const sideways = Math.abs(dx) > Math.abs(dy);
    const coast = sideways ? y * size + (dx > 0 ? last : 0) : (dy > 0 ? last : 0) * size + x;
    const headX = x - Math.floor((dx * percent) / 100);
    const headY = y - Math.floor((dy * percent) / 100);
    const course = cheapestWay(coursePrices(plan, 50 + inlet, false), size, coast, headY * size + headX);
    dig(plan, course, (n) => {
      const radius = width - Math.floor((n * (width - 1)) / course.length);
      return radius * radius;
    });
    courses.push(course);
  }
  return courses;
}

/**
 * The price of each tile for a waterway. Tiles where a random noise has a middle value are cheap, which makes waterways
 * wind. Existing water is cheap, too, but less so on ocean maps.
 */
function coursePrices(plan: MapPlan, salt: number, strait: boolean): Uint16Array {
  const { size, near, tiles, symmetry, middle } = plan;
  const folds = genNoise(size, plan.seed, plan.large ? 31 : 22, salt, 3);
  const waterPrice = plan.ocean ? 24 : 3;
  const prices = new Uint16Array(size * size);
  for (let y = 0, i = 0; y < size; y++) {
    for (let x = 0; x < size; x++, i++) {
      let price = tiles[i] === T_WATER ? waterPrice : 2 + (Math.abs(folds[i] - 2048) >> 5);
      if (strait) price = (price >> 1) + 6;
      if (near[i] < HOME_BARRED) price += BARRED_PRICE;
      else if (near[i] < HOME_WIDE) price += WIDE_PRICE;
      if (symmetry && (symmetry === 'leftright' ? x : y) > middle) price += BARRED_PRICE;
      prices[i] = price;
    }
  }
  return prices;
}

function dig(plan: MapPlan, course: readonly number[], squaredRadius: (n: number) => number): void {
  const put = (tile: number) => {
    if (plan.near[tile] >= HOME_CLEAR) plan.tiles[tile] = T_WATER;
  };
  course.forEach((middle, n) => {
    forDisc(plan, middle, squaredRadius(n), (tile) => {
      put(tile);
      if (plan.symmetry) put(imageTile(plan, tile));
    });
  });
}

function forDisc(plan: MapPlan, middle: number, squaredRadius: number, visit: (tile: number) => void): void {
  const { size, last } = plan;
  const reach = isqrt(squaredRadius);
  const mx = middle % size;
  const my = (middle - mx) / size;
  for (let y = Math.max(0, my - reach); y <= Math.min(last, my + reach); y++) {
    for (let x = Math.max(0, mx - reach); x <= Math.min(last, mx + reach); x++) {
      if ((x - mx) * (x - mx) + (y - my) * (y - my) <= squaredRadius) visit(y * size + x);
    }
  }
}

/** The tile at a position along the rim, clockwise from the top-left corner. */
function rimTile(plan: MapPlan, position: number): number {
  const { last, size } = plan;
  const p = ((position % (4 * last)) + 4 * last) % (4 * last);
  if (p < last) return p;
  if (p < 2 * last) return (p - last) * size + last;
  if (p < 3 * last) return last * size + 3 * last - p;
  return (4 * last - p) * size;
}

/** The distance between a rim position and the nearest home, at most 36 tiles. */
function roomAt(plan: MapPlan, position: number): number {
  return Math.min(36, isqrt(plan.near[rimTile(plan, position)]));
}

/** The rim position near the wanted one that is farthest from all homes. */
function settle(plan: MapPlan, wanted: number, span: number): number {
  let best = wanted;
  let bestScore = -Infinity;
  for (let offset = -span; offset <= span; offset += 4) {
    const score = 4 * roomAt(plan, wanted + offset) - (Math.abs(offset) >> 1);
    if (score <= bestScore) continue;
    best = wanted + offset;
    bestScore = score;
  }
  return best;
}
