import { BDEF } from '../../../world/buildings';
import { match } from '../../../world/state';
import { canAfford } from '../../own';
import type { Turn } from '../../turn';

import { hasPowerForMore } from '../build-check/power';
import { execQueue, type QueueItem, rearItem } from '../build-check/spending';
import { aiExpFactoryTarget } from '../saving';

type ProductionType = keyof typeof PLANS;

/** The order of purchases on land maps, and among islands, where ships and aircraft matter most. */
const LAND_ORDER: readonly ProductionType[] = ['BARRACKS', 'VEHICLE_FACTORY', 'AIRFIELD', 'NAVAL_DOCK'];
const ISLE_ORDER: readonly ProductionType[] = ['NAVAL_DOCK', 'AIRFIELD', 'BARRACKS', 'VEHICLE_FACTORY'];

/**
 * For each type: the fields that hold how many there are and should be. `site` is the distance behind the base and the
 * random spread, in tiles.
 */
const PLANS = {
  BARRACKS: { have: 'numBarracks', want: 'barracksTarget', site: [5, 10] },
  VEHICLE_FACTORY: { have: 'numFactory', want: 'factoryTarget', site: [5, 10] },
  AIRFIELD: { have: 'numAirfield', want: 'airfieldTarget', site: [9, 10] },
  NAVAL_DOCK: { have: 'numDock', want: 'dockTarget', site: [12, 8] },
} as const;

/** Seconds of play before the first factory on land: soldiers come first. */
const FACTORY_FROM_S = 25;
/** Seconds of play before the first Experimental Factory, for a side that puts technology first and for any other. */
const EXP_FROM_TECH_S = 30;
const EXP_FROM_S = 45;
/** The most Experimental Factories that wealth adds. */
const MAX_RICH_EXP = 3;

/** The second tier: buys the buildings that train the army. */
export function runProductionTier(t: Turn): void {
  const { check } = t;
  const queue: QueueItem[] = [];
  for (const type of match.islandMaps ? ISLE_ORDER : LAND_ORDER) if (isWanted(t, type)) queue.push(item(t, type));
  if (!match.islandMaps) climbTechLadder(t);
  check.prodSpent = execQueue(t, queue, check.prodBudget);
}

function isWanted(t: Turn, type: ProductionType): boolean {
  const { check } = t;
  const { have, want } = PLANS[type];
  if (check[have] >= check[want]) return false;
  if (type === 'BARRACKS') return true;
  const isEarly = type === 'VEHICLE_FACTORY' && !match.islandMaps && t.phaseTimer <= FACTORY_FROM_S;
  return !isEarly && hasPowerForMore(t);
}

function item(t: Turn, type: ProductionType): QueueItem {
  const [d, spread] = PLANS[type].site;
  return rearItem(t, type, d, spread);
}

/** A side must not get stuck on barracks: its first factory and its first airfield come whatever the budget says. */
function climbTechLadder(t: Turn): void {
  const { check } = t;
  if (!hasPowerForMore(t)) return;
  if (check.numBarracks >= 2 && check.numFactory === 0) force(t, 'VEHICLE_FACTORY');
  if (check.numFactory > 0 && check.numAirfield === 0 && t.phase >= 2) force(t, 'AIRFIELD');
}

function force(t: Turn, type: ProductionType): void {
  if (canAfford(t, BDEF[type].cost)) item(t, type).fn();
}

// ---------------------------------------------------------------- the Experimental Factory

/** Buys an Experimental Factory outside the budgets of the tiers. */
export function buyExperimentalFactory(t: Turn): void {
  const { now, phase, directive, saving, check, economy } = t;
  const isTechSide = t.pDef.techFirst === true || directive?.strategy === 'tech_rush';
  const isBankFree = !saving.savingForTech || saving.freezeGoal === 'EXPERIMENTAL_FACTORY';
  if (
    isBankFree &&
    (hasPowerForMore(t) || isTechSide) &&
    check.numExpFactory < experimentalTarget(t, isTechSide) &&
    phase >= 2 &&
    t.phaseTimer > (isTechSide ? EXP_FROM_TECH_S : EXP_FROM_S) &&
    canAfford(t, BDEF.EXPERIMENTAL_FACTORY.cost)
  ) {
    const isOrdered = rearItem(t, 'EXPERIMENTAL_FACTORY', 7, 10).fn();
    if (!isOrdered) economy.noRoomAt.set('expFactory', now);
  }
}

function experimentalTarget({ now, phase, pDef, directive, economy }: Turn, isTechSide: boolean): number {
  let target = isTechSide ? 2 : phase - 1;
  target = Math.max(target, directive?.buildOverrides.EXPERIMENTAL_FACTORY ?? 0);
  if (phase === 3) target += Math.min(MAX_RICH_EXP, economy.richTier);
  return aiExpFactoryTarget(pDef, target, now);
}
