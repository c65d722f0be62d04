import { issueAttackMove } from '../../src/match/orders/formations';
import { startHeadlessMatch } from '../../src/match/start';
import { perfTimings, stepHeadlessMatch } from '../../src/match/step';
import { makeUnit, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { SLOT_SIDES, T_GRASS, TILE } from '../../src/match/world/match-setup';
import { roll } from '../../src/match/world/random';
import { ground, match } from '../../src/match/world/state';
import { BATTLE_TYPES } from './battle';
import { type Figures, spreadOf } from './figures';

const UNITS = 10_000;
/** The radius of the circle around the map's middle in which the armies fight, in tiles. Each has its own sector. */
const THEATRE = 110;
const WARM_UP_STEPS = 300;
const STEPS = 600;

/** How long a step takes in a war of eight sides, all against all. Dead units are replaced. */
export async function benchWar(): Promise<Figures> {
  hooks.now = () => performance.now();
  const seats = SLOT_SIDES.map(() => ({ type: 'human' as const }));
  startHeadlessMatch({ seed: 5, mapMode: 'plains', mapSize: 'large', seats });
  // No side can win, and no terrain is in the way.
  match.sandboxMode = true;
  ground.tileMap = ground.tileMap!.map(() => T_GRASS);
  const units = Array.from({ length: UNITS }, (_, i) => recruit(i));

  const stepMs: number[] = [];
  for (let step = 0; step < WARM_UP_STEPS + STEPS; step++) {
    for (let i = 0; i < UNITS; i++) if (units[i].dead) units[i] = recruit(i);
    stepHeadlessMatch();
    if (step >= WARM_UP_STEPS) stepMs.push(perfTimings.total);
  }
  const { median, p95, max } = spreadOf(stepMs);
  return { warStepMedianMs: median, warStepP95Ms: p95, warStepMaxMs: max };
}

/** The benchmark's own random numbers: each run is the same, and the match's `random()` isn't affected. */
const dice = { state: 1 };

/** A new unit in its side's sector of the circle, with the order to attack into the next sector. */
function recruit(i: number): Unit {
  const share = (2 * Math.PI) / SLOT_SIDES.length;
  const side = i % SLOT_SIDES.length;
  const angle = (side + roll(dice)) * share;
  const distance = Math.sqrt(roll(dice)) * THEATRE * TILE;
  const type = BATTLE_TYPES[Math.floor(i / SLOT_SIDES.length) % BATTLE_TYPES.length];
  const unit = makeUnit(type, at(angle, distance, Math.cos), at(angle, distance, Math.sin), SLOT_SIDES[side]);
  issueAttackMove([unit], at(angle + share, distance, Math.cos), at(angle + share, distance, Math.sin));
  return unit;
}

/** The x (with `Math.cos`) or y (with `Math.sin`) of a place at this angle and distance from the map's middle. */
function at(angle: number, distance: number, along: (angle: number) => number): number {
  return ground.WORLD_W / 2 + along(angle) * distance;
}
