import { generateMap } from '../../src/match/map/generator/generate';
import { astar } from '../../src/match/movement/path/search';
import { MAP_MODES, T_WATER, TILE } from '../../src/match/world/match-setup';
import { roll } from '../../src/match/world/random';
import type { Tile } from '../../src/match/world/records/geometry';
import type { Path } from '../../src/match/world/records/orders';
import { ground, match } from '../../src/match/world/state';
import { type Figures, race, round } from './figures';

/*
 * Compares our path search with `fast-astar`, the fastest of three packages that were tried on the paths below. It uses
 * WebAssembly, and took a fifth of the time of `ngraph.path` and less than a fiftieth of the time of `pathfinding`,
 * which needs a new copy of the map for every search.
 */
const WINNER = 'fast-astar';

const MAP_SIZE = 320;
const MAP_SEED = 1;
const PATHS = 1000;
const LONGEST = 75;
const ROUNDS = 9;

/** Milliseconds for the thousand paths, and the memory that each step of a search takes. */
export async function benchPaths(): Promise<Figures> {
  ground.MAP_W = ground.MAP_H = MAP_SIZE;
  ground.WORLD_W = ground.WORLD_H = MAP_SIZE * TILE;

  // A map of every kind: some favour one search, some the other.
  const modes = Object.keys(MAP_MODES) as (keyof typeof MAP_MODES)[];
  const usualMode = match.mapMode;
  let ours = 0;
  let peer = 0;
  let chosen = 0;
  for (const [i, mode] of modes.entries()) {
    match.mapMode = mode;
    generateMap(MAP_SEED);
    ground.buildingGrid = new Uint8Array(MAP_SIZE * MAP_SIZE);
    const findPeer = await startPeer();
    const trips = await chooseTrips(findPeer, Math.round((PATHS * (i + 1)) / modes.length) - chosen);
    chosen += trips.length;
    ours += await timeRounds(trips, find);
    peer += await timeRounds(trips, findPeer);
  }
  match.mapMode = usualMode;
  return { paths: race(ours, peer, WINNER), pathBytesPerStep: round(measureMemory()) };
}

interface Trip {
  start: Tile;
  goal: Tile;
}

type PeerSearch = (start: Tile, goal: Tile) => Promise<[number, number][] | null>;

function find(start: Tile, goal: Tile): Path {
  return astar(start.tx, start.ty, goal.tx, goal.ty, 'land', 'player');
}

/** Sets the package up with the same map. */
async function startPeer(): Promise<PeerSearch> {
  const { log } = console;
  console.log = () => {}; // The package prints a greeting when it is loaded.
  try {
    const { Grid, Astar } = (await import('fast-astar')) as unknown as PeerModule;
    const grid = new Grid({ col: MAP_SIZE, row: MAP_SIZE });
    for (let ty = 0; ty < MAP_SIZE; ty++) {
      for (let tx = 0; tx < MAP_SIZE; tx++) if (!isLand(tx, ty)) grid.setWalkAt(tx, ty, false);
    }
    const search = new Astar(grid, { prefer: 'wasm' });
    await search.search([0, 0], [1, 1]);
    return (start, goal) => search.search([start.tx, start.ty], [goal.tx, goal.ty]);
  } finally {
    console.log = log;
  }
}

interface PeerModule {
  Grid: new (size: { col: number; row: number }) => { setWalkAt(x: number, y: number, open: boolean): void };
  Astar: new (
    grid: object,
    options: { prefer: string },
  ) => { search(start: [number, number], goal: [number, number]): Promise<[number, number][] | null> };
}

/** Random trips for which both searches find equally short paths: the package may cut corners where units get stuck. */
async function chooseTrips(findPeer: PeerSearch, count: number): Promise<Trip[]> {
  const trips: Trip[] = [];
  const dice = { state: 1 };
  const draw = (below: number) => Math.floor(roll(dice) * below);
  while (trips.length < count) {
    const start = { tx: draw(MAP_SIZE), ty: draw(MAP_SIZE) };
    const goal = { tx: start.tx + draw(2 * LONGEST) - LONGEST, ty: start.ty + draw(2 * LONGEST) - LONGEST };
    if (!isLand(start.tx, start.ty) || !isLand(goal.tx, goal.ty)) continue;
    const path = find(start, goal);
    if (path.length === 0 || path.length > LONGEST || path.partial) continue;
    const steps = path.map(({ x, y }): [number, number] => [Math.floor(x / TILE), Math.floor(y / TILE)]);
    const peerSteps = await findPeer(start, goal);
    if (!peerSteps) continue;
    const difference = costOf([[start.tx, start.ty], ...steps]) - costOf(peerSteps);
    if (Math.abs(difference) < 0.001) trips.push({ start, goal });
  }
  return trips;
}

function isLand(tx: number, ty: number): boolean {
  if (tx < 0 || ty < 0 || tx >= MAP_SIZE || ty >= MAP_SIZE) return false;
  return ground.tileMap?.[ty * MAP_SIZE + tx] !== T_WATER;
}

function costOf(steps: [number, number][]): number {
  let cost = 0;
  for (let i = 1; i < steps.length; i++) {
    const isDiagonal = steps[i][0] !== steps[i - 1][0] && steps[i][1] !== steps[i - 1][1];
    cost += isDiagonal ? 1.41 : 1;
  }
  return cost;
}

/** The bytes that each step of a search allocates. The goal is walled in, so that every search runs to its limit. */
function measureMemory(): number {
  const built = ground.buildingGrid;
  const middle = MAP_SIZE / 2;
  ground.tileMap = new Uint8Array(MAP_SIZE * MAP_SIZE);
  for (let d = -1; d <= 1; d++) {
    for (let e = -1; e <= 1; e++) if (built && (d || e)) built[(middle + d) * MAP_SIZE + middle + e] = 1;
  }
  const search = () => astar(middle - 20, middle, middle, middle, 'land', 'player').iters ?? 0;
  search();
  const before = process.memoryUsage().heapUsed;
  let steps = 0;
  for (let i = 0; i < 100; i++) steps += search();
  return Math.max(0, process.memoryUsage().heapUsed - before) / steps;
}

/** The median of several rounds with the same search, so that the caches aren't full of the other search's data. */
async function timeRounds(trips: Trip[], search: (start: Tile, goal: Tile) => unknown): Promise<number> {
  const rounds: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const from = performance.now();
    for (const { start, goal } of trips) {
      const answer = search(start, goal);
      if (answer instanceof Promise) await answer;
    }
    rounds.push(performance.now() - from);
  }
  return rounds.sort((a, b) => a - b)[ROUNDS >> 1];
}
