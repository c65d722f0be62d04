import { T_GRASS, T_WATER } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { genStream, isqrt } from './chance';
import { genNoise } from './noise';
import type { MapPlan } from './plan';
import { GEN_RING, islandMiddles, ringStops } from './starts';

/**
 * Land must be this much nearer to its own island than to the next one, in sixteenths of a tile. This leaves a strait.
 */
const STRAIT = 80;

/** The height at an island's planned shore, and the greatest height. */
const SHORE = 512;
const PEAK = 2048;

/** No land within this many tiles of the map's edge. */
const RIM = 3;

/** The share of the open sea that an archipelago's islets cover. */
const ISLET_PERCENT = 26;

/** A strip of land that joins two neighbouring island places. */
interface Arc {
  from: Point;
  to: Point;
  group: number;
}

/**
 * Makes islands at nine places; places that are joined form a group. Each group grows outward until it has its share of
 * land, so all home islands have the same size, however the noise shapes their shores.
 */
export function layIslands(plan: MapPlan): void {
  const { size, large, near, tiles } = plan;
  const radius = Math.floor(((plan.archipelago ? 18 : 21) * size) / 160);
  const middles = [...islandMiddles(size), { x: plan.middle, y: plan.middle }];
  const { groups, arcs, ends } = joinTeams(plan, middles);
  const areas = dueAreas(plan, groups, ends, Math.floor((314 * radius * radius) / 100));
  const shores = genNoise(size, plan.seed, large ? 30 : 18, 2, 4);
  const roughness = large ? 5 : 8;

  const heights = new Int16Array(size * size).fill(-1);
  const groupOf = new Int8Array(size * size).fill(-1);
  const counts = middles.map(() => new Int32Array(PEAK + 1));
  const best = { value: 0, group: 0, other: 0 };
  for (let y = RIM; y <= plan.last - RIM; y++) {
    for (let x = RIM; x <= plan.last - RIM; x++) {
      const i = y * size + x;
      findNearest(best, x, y, middles, groups, arcs, radius);
      const rough = Math.floor((shores[i] - 2048) / roughness);
      const height = Math.floor((best.value + 16 * radius + rough) / 2) + SHORE;
      heights[i] = near[i] < 196 ? PEAK : Math.max(0, Math.min(PEAK, height));
      if (best.value - best.other < STRAIT) continue;
      groupOf[i] = best.group;
      counts[best.group][heights[i]]++;
    }
  }
  const cuts = areas.map((area, group) => (area > 0 ? findCut(counts[group], area, SHORE - 3 * radius) : PEAK + 1));
  for (let i = 0; i < tiles.length; i++) {
    tiles[i] = groupOf[i] >= 0 && heights[i] >= cuts[groupOf[i]] ? T_GRASS : T_WATER;
  }
  if (plan.archipelago) scatterIslets(plan, heights, Math.min(...cuts) - 56);
}

/** Joins the islands of neighbouring team-mates by strips of land. */
function joinTeams(plan: MapPlan, middles: readonly Point[]): { groups: number[]; arcs: Arc[]; ends: Set<number> } {
  const groups = middles.map((_, number) => number);
  const ends = new Set(plan.seats.map((seat) => plan.places[seat.colorIdx]));
  const arcs: Arc[] = [];
  const stops = plan.teamIslands ? ringStops(plan.seats, plan.seed) : [];
  for (let j = 1; j < stops.length; j++) {
    const before = stops[j - 1];
    if (before.seat.team <= 0 || before.seat.team !== stops[j].seat.team) continue;
    for (let stop = before.stop; stop < stops[j].stop; stop++) {
      const from = GEN_RING[stop % 8];
      const to = GEN_RING[(stop + 1) % 8];
      const joined = groups[to];
      for (let i = 0; i < groups.length; i++) if (groups[i] === joined) groups[i] = groups[from];
      ends.add(from).add(to);
      arcs.push({ from: middles[from], to: middles[to], group: from });
    }
  }
  for (const arc of arcs) arc.group = groups[arc.group];
  return { groups, arcs, ends };
}

/** How many tiles of land each group should get. */
function dueAreas(plan: MapPlan, groups: readonly number[], homes: ReadonlySet<number>, homeArea: number): number[] {
  const draw = genStream(plan.seed, 12);
  const areas = groups.map(() => 0);
  groups.forEach((group, place) => {
    const extra = draw(30);
    let percent = 50 + extra;
    if (place === 8) percent = plan.archipelago ? 20 : 36;
    else if (homes.has(place)) percent = 100;
    areas[group] += Math.floor((homeArea * percent) / 100);
  });
  return areas;
}

/**
 * Fills `best` with the nearest group, its distance and the distance of the next group. Distances are negative and in
 * sixteenths of a tile.
 */
function findNearest(
  best: { value: number; group: number; other: number },
  x: number,
  y: number,
  middles: readonly Point[],
  groups: readonly number[],
  arcs: readonly Arc[],
  radius: number,
): void {
  let first = Infinity;
  let second = Infinity;
  best.group = -1;
  for (let place = 0; place < middles.length; place++) {
    const dx = x - middles[place].x;
    const dy = y - middles[place].y;
    const distance = dx * dx + dy * dy;
    if (distance < first) {
      if (groups[place] !== best.group) second = first;
      first = distance;
      best.group = groups[place];
    } else if (distance < second && groups[place] !== best.group) second = distance;
  }
  best.value = -isqrt(256 * first);
  best.other = second === Infinity ? -Infinity : -isqrt(256 * second);
  for (const arc of arcs) {
    const value = nearnessToArc(x, y, arc, radius);
    if (value > best.value) {
      if (arc.group !== best.group) best.other = best.value;
      best.value = value;
      best.group = arc.group;
    } else if (value > best.other && arc.group !== best.group) best.other = value;
  }
}

/**
 * The negative distance to an arc, in sixteenths of a tile. A quarter of `radius` is added to the distance, which makes
 * arcs narrower than islands.
 */
function nearnessToArc(x: number, y: number, arc: Arc, radius: number): number {
  const dx = arc.to.x - arc.from.x;
  const dy = arc.to.y - arc.from.y;
  const length = dx * dx + dy * dy;
  const along = Math.max(0, Math.min(length, (x - arc.from.x) * dx + (y - arc.from.y) * dy));
  const share = Math.floor((64 * along) / length);
  const ex = 64 * (x - arc.from.x) - share * dx;
  const ey = 64 * (y - arc.from.y) - share * dy;
  return -4 * radius - (isqrt(ex * ex + ey * ey) >> 2);
}

/** The height from which ground becomes land, so that the group gets its area. */
function findCut(counts: Int32Array, area: number, lowest: number): number {
  let cut = PEAK;
  let land = counts[cut];
  while (land < area && cut > lowest) land += counts[--cut];
  return cut;
}

/** Small islands in the open sea, where the noise is highest. */
function scatterIslets(plan: MapPlan, heights: Int16Array, below: number): void {
  const noise = genNoise(plan.size, plan.seed, plan.large ? 18 : 12, 1, 3);
  const counts = new Int32Array(4096);
  let open = 0;
  for (let i = 0; i < heights.length; i++) {
    if (heights[i] < 0 || heights[i] >= below) continue;
    open++;
    counts[noise[i]]++;
  }
  const wanted = Math.floor((ISLET_PERCENT * open) / 100);
  if (wanted === 0) return;
  let lowest = 4095;
  let covered = counts[lowest];
  while (covered < wanted) covered += counts[--lowest];
  for (let i = 0; i < heights.length; i++) {
    if (heights[i] >= 0 && heights[i] < below && noise[i] >= lowest) plan.tiles[i] = T_GRASS;
  }
}
