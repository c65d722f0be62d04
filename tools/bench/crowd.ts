import { issueMove } from '../../src/match/orders/moves';
import { startHeadlessMatch } from '../../src/match/start';
import { perfTimings, stepHeadlessMatch } from '../../src/match/step';
import { makeUnit, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { TILE } from '../../src/match/world/match-setup';
import { roll } from '../../src/match/world/random';
import { ground, match } from '../../src/match/world/state';
import { isWalkable } from '../../src/match/world/tiles';
import { type Figures, spreadOf } from './figures';

const TYPES = ['TANK', 'INFANTRY', 'ROCKET_LAUNCHER', 'HEAVY_TANK', 'SCOUT'] as const;
/** A unit is sent up to this far in x and in y: a screen or two, as a player would send it. */
const MARCH_TILES = 40;
const WARM_UP_STEPS = 300;
const STEPS = 600;

/** How long a step takes with `count` units, half of which are always moving. */
export async function benchCrowd(count: number): Promise<Figures> {
  hooks.now = () => performance.now();
  // A single human side: no opponent thinks and nothing fights, so that only movement is measured.
  startHeadlessMatch({ seed: 5, mapMode: 'classic', mapSize: 'large', seats: [{ type: 'human' }] });
  // Without sandbox mode, the only side would win at once.
  match.sandboxMode = true;
  const units = Array.from({ length: count }, (_, i) => placeUnit(TYPES[i % TYPES.length]));
  const stepMs: number[] = [];
  for (let step = 0; step < WARM_UP_STEPS + STEPS; step++) {
    for (let i = 0; i < count; i += 2) if (units[i].state === 'idle') march(units[i]);
    stepHeadlessMatch();
    if (step >= WARM_UP_STEPS) stepMs.push(perfTimings.total);
  }
  const { median, p95, max } = spreadOf(stepMs);
  const name = `crowd${count}Step`;
  return { [`${name}MedianMs`]: median, [`${name}P95Ms`]: p95, [`${name}MaxMs`]: max };
}

function placeUnit(type: (typeof TYPES)[number]): Unit {
  const { x, y } = findLand(0, 0, ground.MAP_W, ground.MAP_H);
  return makeUnit(type, x, y, 'player');
}

function march(unit: Unit): void {
  const { x, y } = findLand(unit.x / TILE - MARCH_TILES, unit.y / TILE - MARCH_TILES, 2 * MARCH_TILES, 2 * MARCH_TILES);
  issueMove(unit, x, y);
}

/** The benchmark's own random numbers: each run is the same, and the match's `random()` isn't affected. */
const dice = { state: 1 };

/** Returns a random walkable place, in px. The part of the map in which it lies is given in tiles. */
function findLand(left: number, top: number, width: number, height: number): { x: number; y: number } {
  for (;;) {
    const tx = Math.floor(left + roll(dice) * width);
    const ty = Math.floor(top + roll(dice) * height);
    if (isWalkable(tx, ty, 'land')) return { x: (tx + 0.5) * TILE, y: (ty + 0.5) * TILE };
  }
}
