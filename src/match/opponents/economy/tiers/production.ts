import { BDEF } from '../../../world/buildings';
import { match } from '../../../world/state';
import type { BuildCheck } from '../build-check';
import { hasPowerForMore } from '../build-check/power';
import { execQueue, type QueueItem, rearItem } from '../build-check/spending';
import { aiExpFactoryTarget } from '../saving';

type ProductionType = keyof typeof PLANS;

/** What comes first where. Islands are fought over with ships and aircraft. */
const LAND_ORDER: readonly ProductionType[] = ['BARRACKS', 'VEHICLE_FACTORY', 'AIRFIELD', 'NAVAL_DOCK'];
const ISLE_ORDER: readonly ProductionType[] = ['NAVAL_DOCK', 'AIRFIELD', 'BARRACKS', 'VEHICLE_FACTORY'];

/** How many there are and should be, and how far behind the base and how scattered they go, in tiles. */
const PLANS = {
  BARRACKS: { have: 'numBarracks', want: 'barracksTarget', site: [5, 10] },
  VEHICLE_FACTORY: { have: 'numFactory', want: 'factoryTarget', site: [5, 10] },
  AIRFIELD: { have: 'numAirfield', want: 'airfieldTarget', site: [9, 10] },
  NAVAL_DOCK: { have: 'numDock', want: 'dockTarget', site: [12, 8] },
} as const;

/** Seconds of play before the first factory on land: soldiers come first. */
const FACTORY_FROM_S = 25;
/** The same for the Experimental Factory, of a side bent on technology and of any other. */
const EXP_FROM_TECH_S = 30;
const EXP_FROM_S = 45;
/** The most Experimental Factories that wealth adds. */
const MAX_RICH_EXP = 3;

/** Buys what trains the army: the second tier. */
export function runProductionTier(check: BuildCheck): void {
  const queue: QueueItem[] = [];
  for (const type of match.islandMaps ? ISLE_ORDER : LAND_ORDER)
    if (isWanted(check, type)) queue.push(item(check, type));
  if (!match.islandMaps) climbTechLadder(check);
  check.prodSpent = execQueue(check, queue, check.prodBudget);
}

function isWanted(check: BuildCheck, type: ProductionType): boolean {
  const { have, want } = PLANS[type];
  if (check[have] >= check[want]) return false;
  if (type === 'BARRACKS') return true;
  const isEarly = type === 'VEHICLE_FACTORY' && !match.islandMaps && check.t.st.phaseTimer <= FACTORY_FROM_S;
  return !isEarly && hasPowerForMore(check);
}

function item(check: BuildCheck, type: ProductionType): QueueItem {
  const [d, spread] = PLANS[type].site;
  return rearItem(check, type, d, spread);
}

/** A side must not get stuck on barracks: its first factory and its first airfield come whatever the budget says. */
function climbTechLadder(check: BuildCheck): void {
  if (!hasPowerForMore(check)) return;
  if (check.numBarracks >= 2 && check.numFactory === 0) force(check, 'VEHICLE_FACTORY');
  if (check.numFactory > 0 && check.numAirfield === 0 && check.t.phase >= 2) force(check, 'AIRFIELD');
}

function force(check: BuildCheck, type: ProductionType): void {
  if (check.t.h.canAfford(BDEF[type].cost)) item(check, type).fn();
}

// ---------------------------------------------------------------- the Experimental Factory

/** Buys an Experimental Factory outside the budgets, which its price would always exceed. */
export function buyExperimentalFactory(check: BuildCheck): void {
  const { st, h, now, phase, directive } = check.t;
  const isTechSide = st.personality === 'techer' || directive?.strategy === 'tech_rush';
  const isBankFree = !st.savingForTech || st.freezeGoal === 'EXPERIMENTAL_FACTORY';
  if (
    isBankFree &&
    (hasPowerForMore(check) || isTechSide) &&
    check.numExpFactory < experimentalTarget(check, isTechSide) &&
    phase >= 2 &&
    st.phaseTimer > (isTechSide ? EXP_FROM_TECH_S : EXP_FROM_S) &&
    h.canAfford(BDEF.EXPERIMENTAL_FACTORY.cost)
  ) {
    const isOrdered = rearItem(check, 'EXPERIMENTAL_FACTORY', 7, 10).fn();
    if (!isOrdered) st.noRoomAt.set('expFactory', now);
  }
}

function experimentalTarget(check: BuildCheck, isTechSide: boolean): number {
  const { st, now, phase, pDef, directive } = check.t;
  let target = isTechSide ? 2 : phase - 1;
  target = Math.max(target, directive?.buildOverrides.EXPERIMENTAL_FACTORY ?? 0);
  if (phase === 3) target += Math.min(MAX_RICH_EXP, st.richTier);
  return aiExpFactoryTarget(pDef, target, now);
}
