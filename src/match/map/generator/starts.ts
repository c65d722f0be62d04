import type { Point } from '../../world/records/geometry';
import { imageOf, type Symmetry } from '../../world/symmetry';
import { genStream } from './chance';
import type { PlannedSeat } from './plan';

/** The start positions in a ring round the map, so that neighbours in this list are neighbours on the map. */
export const GEN_RING: readonly number[] = [0, 4, 2, 5, 3, 6, 1, 7];

/** Two starts share one home if the columns plus the rows between them are fewer than this. */
const SAME_HOME_TILES = 8;

/** The middles of the eight island places: a grid of three by three without its centre, in the order of the bases. */
export function islandMiddles(size: number): Point[] {
  const low = Math.floor((27 * size) / 160);
  const high = size - low;
  const middle = size >> 1;
  return [
    { x: low, y: high },
    { x: high, y: high },
    { x: low, y: low },
    { x: high, y: low },
    { x: low, y: middle },
    { x: middle, y: low },
    { x: high, y: middle },
    { x: middle, y: high },
  ];
}

/** The top-left tile of the Command Center in the middle of an island place. */
export function islandStart(place: number, size: number): Point {
  const middle = islandMiddles(size)[place];
  return { x: middle.x - 1, y: middle.y - 1 };
}

/**
 * The island place of each colour. It is the colour's own number, except on team islands, where team-mates are
 * neighbours on the ring.
 */
export function islandPlaces(seats: readonly PlannedSeat[], seed: number, teamIslands: boolean): number[] {
  if (!teamIslands) return [0, 1, 2, 3, 4, 5, 6, 7];
  const places: number[] = new Array(8).fill(-1);
  const stops = ringStops(seats, seed);
  for (const { seat, stop } of stops) places[seat.colorIdx] = GEN_RING[stop % 8];
  const left = GEN_RING.filter((place) => !places.includes(place));
  for (let colour = 0; colour < 8; colour++) if (places[colour] < 0) places[colour] = left.shift() ?? colour;
  return places;
}

/**
 * Spreads the seats evenly along the ring: team by team, those without a team last. Past the ring's end, `stop` goes on
 * with 8, 9 and so on.
 */
export function ringStops(seats: readonly PlannedSeat[], seed: number): { seat: PlannedSeat; stop: number }[] {
  const turn = genStream(seed, 11)(8);
  const teamRank = (seat: PlannedSeat) => (seat.team > 0 ? seat.team : Infinity);
  const inOrder = [...seats].sort((a, b) => {
    if (teamRank(a) !== teamRank(b)) return teamRank(a) < teamRank(b) ? -1 : 1;
    return a.colorIdx - b.colorIdx;
  });
  return inOrder.map((seat, j) => ({ seat, stop: Math.floor((8 * j) / inOrder.length) + turn }));
}

/**
 * The starts; two that are close together count once. On a mirrored map, their mirror images are homes as well: both
 * halves get the same ground and oil.
 */
export function homesOf(starts: readonly Point[], size: number, symmetry: Symmetry | null): Point[] {
  const homes: Point[] = [];
  for (const start of starts) addHome(homes, start);
  if (symmetry) for (const start of starts) addHome(homes, imageOf(symmetry, start, 3, size));
  return homes;
}

function addHome(homes: Point[], start: Point): void {
  if (!homes.some((home) => closeStarts(home, start))) homes.push(start);
}

export function closeStarts(a: Point, b: Point): boolean {
  return Math.abs(a.x - b.x) + Math.abs(a.y - b.y) < SAME_HOME_TILES;
}

/** For every tile the squared distance to the nearest home's middle and the number of that home. */
export function measureHomes(homes: readonly Point[], size: number): { near: Int32Array; own: Uint8Array } {
  const near = new Int32Array(size * size).fill(0x7fffffff);
  const own = new Uint8Array(size * size);
  homes.forEach((home, number) => {
    for (let y = 0, i = 0; y < size; y++) {
      const dy = y - home.y - 1;
      for (let dx = -home.x - 1; dx < size - home.x - 1; dx++, i++) {
        const distance = dx * dx + dy * dy;
        if (distance < near[i]) {
          near[i] = distance;
          own[i] = number;
        }
      }
    }
  });
  return { near, own };
}
