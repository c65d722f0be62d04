import { random } from '../../../world/random';
import { UDEF, type UnitType } from '../../../world/units';
import { isSeaWar } from '../../military/gather';
import { canAfford } from '../../own';
import type { Turn } from '../../turn';
import { aiExpUnitCount } from '../saving';
import { order } from './choice';
import { countListed, countQueued, type ProductionPass } from './pass';

/** The most units queued at one factory, and the seconds of play before the first order. */
const QUEUE = 2;
const FROM_S = 60;
/** The side wants one of each of these before it picks at random. */
const ONE_OF_EACH = ['DEATHRAY', 'MEGA_TANK', 'SPIDER_ARTILLERY'] as const;
/** With more oil than this, the more expensive types are considered. */
const SPIDER_BANK = 3000;
const MEGA_TANK_BANK = 2000;

export function trainExperimentals(pass: ProductionPass): void {
  const { t, experimentalFactories } = pass;
  const missing = ONE_OF_EACH.filter(
    (type) => countListed(t.units, type) + countQueued(experimentalFactories, type) === 0,
  );
  for (const factory of experimentalFactories) {
    if (hasEnoughExperimentals(pass)) return;
    if (factory.trainQueue.length >= QUEUE || t.phaseTimer < FROM_S) continue;
    const first = missing.find((type) => canAfford(t, UDEF[type].cost));
    order(t, factory, first ?? drawExperimental(t, pass.enemy.turtling));
  }
}

export function hasEnoughExperimentals({ t, experimentalFactories }: ProductionPass): boolean {
  const { expUnitCap } = t.pDef;
  return expUnitCap !== undefined && aiExpUnitCount(t.units, experimentalFactories) >= expUnitCap;
}

function drawExperimental(t: Turn, isEnemyTurtling: boolean): UnitType {
  // Only a Deathray gets across the water by itself.
  if (isSeaWar(t)) return 'DEATHRAY';
  // The Spider's long range is best against enemies that hide behind their turrets.
  if (t.oil > SPIDER_BANK && ((isEnemyTurtling && random() < 0.5) || random() < 0.3)) return 'SPIDER_ARTILLERY';
  return t.oil > MEGA_TANK_BANK && random() < 0.4 ? 'MEGA_TANK' : 'DEATHRAY';
}
