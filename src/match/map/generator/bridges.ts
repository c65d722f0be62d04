import { T_BRIDGE, T_GRASS, T_WATER } from '../../world/match-setup';
import { findBodies, LAND } from '../bodies';
import { cheapestWay } from './course';
import { homeTile, imageTile, type MapPlan } from './plan';

/** The longest bridge over a river, and the longest between two bodies of land, in tiles. */
const LONGEST_RIVER_BRIDGE = 14;
const LONGEST_JOINING_BRIDGE = 20;

/** Least distance in tiles between bridges along a river, and between a joining bridge and any other. */
const RIVER_BRIDGE_GAP = 12;
const JOINING_BRIDGE_GAP = 4;

/**
 * At either end of a bridge, the water may reach at most this many tiles farther in one row than in another. Beyond the
 * ends, a bridge needs `BRIDGEHEAD` tiles of grass.
 */
const UNEVEN_BANK = 3;
const BRIDGEHEAD = 3;

/** `joinLand` is called at most this often. Each call joins one body of land, and no map has nearly as many. */
const MOST_ROUNDS = 40;

/** A straight deck, three tiles wide, as the rectangle of its tiles. */
interface Deck {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
  length: number;
}

/** Puts bridges over the given waterways and then joins the land that is still cut off. */
export function bridgeLand(plan: MapPlan, courses: readonly number[][]): void {
  const bridges: Deck[] = [];
  for (const course of courses) bridgeCourse(plan, course, bridges);
  for (let round = 0; round < MOST_ROUNDS; round++) if (!joinLand(plan, bridges)) return;
}

/** Puts bridges over a waterway at regular distances, each at the narrowest good crossing nearby. */
function bridgeCourse(plan: MapPlan, course: readonly number[], bridges: Deck[]): void {
  const step = plan.large ? 34 : 26;
  const slack = Math.floor((2 * step) / 5);
  const { strait } = plan.shape;
  let longest = LONGEST_RIVER_BRIDGE;
  if (strait) longest = plan.large ? strait.longestLargeBridge : strait.longestBridge;
  for (let i = step >> 1; i < course.length; i += step) {
    let best: Deck | null = null;
    let bestScore = Infinity;
    for (let offset = -slack; offset <= slack; offset++) {
      const tile = course[i + offset];
      if (tile === undefined) continue;
      for (const across of [true, false]) {
        const deck = findCrossing(plan, tile, across, longest);
        if (!deck) continue;
        const score = 4 * deck.length + Math.abs(offset);
        if (score >= bestScore || !isApart(deck, bridges, RIVER_BRIDGE_GAP)) continue;
        best = deck;
        bestScore = score;
      }
    }
    if (best) layDeck(plan, best, bridges);
  }
}

/** The deck that crosses the water at this tile; null unless each of its three rows has grass at both ends. */
function findCrossing(plan: MapPlan, tile: number, across: boolean, longest: number): Deck | null {
  const { tiles, size, last } = plan;
  const x = tile % size;
  const y = (tile - x) / size;
  const along = across ? x : y;
  const line = across ? y : x;
  if (line < 1 || line > last - 1) return null;
  const step = across ? 1 : size;
  const sideways = across ? size : 1;
  let start = last;
  let latestStart = 0;
  let end = 0;
  let earliestEnd = last;
  for (let side = -1; side <= 1; side++) {
    const level = tile + side * sideways;
    if (tiles[level] !== T_WATER) return null;
    let from = along;
    let to = along;
    while (from > 0 && tiles[level + (from - 1 - along) * step] === T_WATER && to - from < longest) from--;
    while (to < last && tiles[level + (to + 1 - along) * step] === T_WATER && to - from < longest) to++;
    if (to - from + 1 > longest) return null;
    start = Math.min(start, from);
    latestStart = Math.max(latestStart, from);
    end = Math.max(end, to);
    earliestEnd = Math.min(earliestEnd, to);
  }
  const length = end - start + 1;
  if (length > longest || latestStart - start > UNEVEN_BANK || end - earliestEnd > UNEVEN_BANK) return null;
  if (start < BRIDGEHEAD || end + BRIDGEHEAD > last) return null;
  for (let side = -1; side <= 1; side++) {
    const level = tile + side * sideways;
    for (let beyond = 1; beyond <= BRIDGEHEAD; beyond++) {
      if (tiles[level + (start - beyond - along) * step] !== T_GRASS) return null;
      if (tiles[level + (end + beyond - along) * step] !== T_GRASS) return null;
    }
  }
  return across
    ? { x0: start, y0: line - 1, x1: end, y1: line + 1, length }
    : { x0: line - 1, y0: start, x1: line + 1, y1: end, length };
}

function isApart(deck: Deck, bridges: readonly Deck[], gap: number): boolean {
  for (const other of bridges) {
    const columns = Math.max(0, other.x0 - deck.x1, deck.x0 - other.x1);
    const rows = Math.max(0, other.y0 - deck.y1, deck.y0 - other.y1);
    if (columns < gap && rows < gap) return false;
  }
  return true;
}

function layDeck(plan: MapPlan, deck: Deck, bridges: Deck[]): void {
  const { tiles, size, symmetry, last } = plan;
  for (let y = deck.y0; y <= deck.y1; y++) {
    for (let x = deck.x0; x <= deck.x1; x++) {
      tiles[y * size + x] = T_BRIDGE;
      if (symmetry) tiles[imageTile(plan, y * size + x)] = T_BRIDGE;
    }
  }
  bridges.push(deck);
  if (!symmetry) return;
  const turnX = symmetry !== 'topbottom';
  const turnY = symmetry !== 'leftright';
  bridges.push({
    x0: turnX ? last - deck.x1 : deck.x0,
    x1: turnX ? last - deck.x0 : deck.x1,
    y0: turnY ? last - deck.y1 : deck.y0,
    y1: turnY ? last - deck.y0 : deck.y1,
    length: deck.length,
  });
}

/**
 * Joins a home or a large piece of land to the main land, where the gap is shortest; false when nothing is left to
 * join.
 */
function joinLand(plan: MapPlan, bridges: Deck[]): boolean {
  const { labels, sizes } = findBodies(plan.tiles, plan.size, LAND);
  const homeBodies = new Set(plan.homes.map((home) => labels[homeTile(plan, home)]));
  const main = labels[homeTile(plan, plan.homes[0])];
  const worthwhile = plan.large ? 800 : 300;
  const weights = sizes.map((tiles, body) => {
    if (body === 0 || body === main) return -1;
    if (homeBodies.has(body)) return 0;
    return tiles >= worthwhile ? 8 : -1;
  });
  const deck = findLightestGap(plan, bridges, labels, main, weights);
  if (deck) {
    layDeck(plan, deck, bridges);
    return true;
  }
  const cutOff = plan.homes.find((home) => labels[homeTile(plan, home)] !== main);
  if (!cutOff) return false;
  raiseCauseway(plan, homeTile(plan, plan.homes[0]), homeTile(plan, cutOff));
  return true;
}

/**
 * Finds the shortest bridge from the main land to another body. `weights` holds extra length for each body; -1 leaves
 * it out.
 */
function findLightestGap(
  plan: MapPlan,
  bridges: readonly Deck[],
  labels: Int32Array,
  main: number,
  weights: readonly number[],
): Deck | null {
  if (!weights.some((weight) => weight >= 0)) return null;
  const { size, last } = plan;
  let best: Deck | null = null;
  let bestWeight = Infinity;
  for (const across of [true, false]) {
    const step = across ? 1 : size;
    const sideways = across ? size : 1;
    for (let line = 1; line < last; line++) {
      let shore = -1;
      for (let at = 0; at <= last; at++) {
        const tile = line * sideways + at * step;
        if (labels[tile] === 0) continue;
        const run = at - shore - 1;
        const before = shore;
        shore = at;
        if (before < 0 || run === 0 || run > LONGEST_JOINING_BRIDGE) continue;
        const here = labels[tile];
        const there = labels[line * sideways + before * step];
        if (here === there || (here !== main && there !== main)) continue;
        const extra = weights[here === main ? there : here];
        if (extra < 0 || run + extra >= bestWeight) continue;
        const middle = line * sideways + ((before + at) >> 1) * step;
        const deck = findCrossing(plan, middle, across, LONGEST_JOINING_BRIDGE);
        if (!deck || !isApart(deck, bridges, JOINING_BRIDGE_GAP)) continue;
        best = deck;
        bestWeight = run + extra;
      }
    }
  }
  return best;
}

/** The last resort: a strip of land to a home that no bridge reaches. */
function raiseCauseway(plan: MapPlan, from: number, to: number): void {
  const { tiles, size, last } = plan;
  const prices = new Uint16Array(tiles.length);
  for (let i = 0; i < tiles.length; i++) prices[i] = tiles[i] === T_WATER ? 30 : 1;
  const raise = (tile: number) => {
    if (tiles[tile] === T_WATER) tiles[tile] = T_GRASS;
  };
  for (const middle of cheapestWay(prices, size, from, to)) {
    const mx = middle % size;
    const my = (middle - mx) / size;
    for (let y = Math.max(0, my - 1); y <= Math.min(last, my + 1); y++) {
      for (let x = Math.max(0, mx - 1); x <= Math.min(last, mx + 1); x++) {
        raise(y * size + x);
        if (plan.symmetry) raise(imageTile(plan, y * size + x));
      }
    }
  }
}
