import { issueMove } from '../../src/match/orders/moves';
import { startHeadlessMatch } from '../../src/match/start';
import { perfTimings, stepHeadlessMatch } from '../../src/match/step';
import { makeUnit, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { T_GRASS, TILE } from '../../src/match/world/match-setup';
import { roll } from '../../src/match/world/random';
import { ground, match } from '../../src/match/world/state';
import { type Figures, spreadOf } from './figures';

const ARMY = 300;
export const BATTLE_TYPES = [
  'TANK',
  'INFANTRY',
  'ROCKET_LAUNCHER',
  'HEAVY_TANK',
  'ARTILLERY',
  'SCOUT',
  'GRENADIER',
  'MORTAR',
  'MEDIC',
  'ENGINEER',
  'TESLA_TANK',
  'PRISM_TANK',
] as const;
/** In tiles: half the length of the front, and the depth of the area behind it where an army's units appear. */
const FRONT = 25;
const DEPTH = 12;
const WARM_UP_STEPS = 900;
const STEPS = 1800;

/** What combat and projectiles cost per step while 600 mixed land units fight. Dead units are replaced. */
export async function benchBattle(): Promise<Figures> {
  hooks.now = () => performance.now();
  startHeadlessMatch({ seed: 5, mapMode: 'plains', mapSize: 'large', seats: [{ type: 'human' }, { type: 'human' }] });
  // No side can win, and no terrain is in the way.
  match.sandboxMode = true;
  ground.tileMap = ground.tileMap!.map(() => T_GRASS);
  const armies = ([-1, 1] as const).map((hand) => Array.from({ length: ARMY }, (_, i) => recruit(i, hand)));

  const fightingMs: number[] = [];
  for (let step = 0; step < WARM_UP_STEPS + STEPS; step++) {
    reinforce(armies[0], -1);
    reinforce(armies[1], 1);
    stepHeadlessMatch();
    const { combat, missiles, bombs, shells } = perfTimings;
    if (step >= WARM_UP_STEPS) fightingMs.push(combat + missiles + bombs + shells);
  }
  const { median, p95, max } = spreadOf(fightingMs);
  return { battleStepMedianMs: median, battleStepP95Ms: p95, battleStepMaxMs: max };
}

function reinforce(army: Unit[], hand: -1 | 1): void {
  for (let i = 0; i < army.length; i++) if (army[i].dead) army[i] = recruit(i, hand);
}

/** The benchmark's own random numbers: each run is the same, and the match's `random()` isn't affected. */
const dice = { state: 1 };

/** A new unit on its side of the front, with the order to move to the line between the armies. */
function recruit(i: number, hand: -1 | 1): Unit {
  const x = ground.WORLD_W / 2 + hand * (4 + roll(dice) * DEPTH) * TILE;
  const y = ground.WORLD_H / 2 + (2 * roll(dice) - 1) * FRONT * TILE;
  const unit = makeUnit(BATTLE_TYPES[i % BATTLE_TYPES.length], x, y, hand < 0 ? 'player' : 'player2');
  issueMove(unit, ground.WORLD_W / 2, y);
  return unit;
}
