import { isFinished } from '../../../world/building-states';
import { BDEF, type BuildingType } from '../../../world/buildings';
import { hooks } from '../../../world/hooks';
import { getOil } from '../../../world/oil';
import { match } from '../../../world/state';
import { UDEF, type UnitType } from '../../../world/units';
import { aiGarrisonDefSlots, aiGarrisonShort, aiGarrisonWant } from '../../calm/camps';
import { canAfford, getAllBuildings } from '../../own';
import { aiMayBuildLauncher } from '../../strikes/doctrine';
import { aiMissileLauncherAllowed } from '../../strikes/siting';
import type { Turn } from '../../turn';
import { aiAffordableSlots } from '../budgets';
import { front, rear } from '../build-check/base-points';
import { incomeOf } from '../build-check/census';
import { isStarved } from '../build-check/power';
import { execQueue, type QueueItem } from '../build-check/spending';
import { build } from '../build-orders';
import { isleLandCap } from '../counter-weights/pass';
import type { OilSkips } from '../memory';
import { buildTurret } from '../turrets';
import { shellSpot } from '../turrets/shell';
import { aiWallStep } from '../wall-upkeep';
import { answerLaunchers } from './shields';

/** For each type: the fields that hold how many there are and should be, and the phase from which it is built. */
const PLANS = {
  RADAR: { have: 'numRadar', want: 'radarTarget', from: 1 },
  GUN_TURRET: { have: 'numGunTurrets', want: 'gunTarget', from: 1 },
  AA_TURRET: { have: 'numAATurrets', want: 'aaTarget', from: 1 },
  TESLA_COIL: { have: 'numTeslaCoils', want: 'teslaTarget', from: 1 },
  ARTILLERY_TOWER: { have: 'numArtTowers', want: 'artTowerTarget', from: 2 },
  SAM_TOWER: { have: 'numSamTowers', want: 'samTarget', from: 2 },
  BUNKER: { have: 'numBunker', want: 'bunkerTarget', from: 2 },
  MISSILE_LAUNCHER: { have: 'numMissile', want: 'missileTarget', from: 1 },
} as const;
type DefenceType = keyof typeof PLANS;

/** More enemy aircraft than this are a threat. */
const AIR_THREAT = 3;
/** After this many failed launcher orders in a row, the side waits for this many seconds. */
const MAX_LAUNCHER_FAILS = 3;
const LAUNCHER_PAUSE_S = 60;
/** What the strategy `defensive_turtle` adds outside the budget, and the free power that this needs. */
const TURTLE_TYPES: readonly DefenceType[] = ['GUN_TURRET', 'TESLA_COIL', 'AA_TURRET'];
const TURTLE_POWER = 3;

/**
 * Walls delay the buildings that are ordered after them. So they are ordered only if the last queued building is due
 * within this many seconds.
 */
const WALLS_WAIT_S = 3;

/** Units that don't count for the home garrison of a calm side. */
const NO_GARRISON: ReadonlySet<UnitType> = new Set<UnitType>([
  'ENGINEER',
  'MEDIC',
  'SCOUT',
  'SPY_DRONE',
  'MOBILE_RADAR',
]);
const GROUND_DEFENCES: readonly BuildingType[] = ['GUN_TURRET', 'TESLA_COIL', 'BUNKER'];
/** With fewer ground defences than this, defences come before the soldiers of the garrison. */
const MIN_GROUND_DEFENCES = 4;
const GARRISON_LOG_S = 30;

/** The third tier: buys defences, radar, shields and launchers. Walls get what is left of its budget. */
export function runDefenceTier(t: Turn): void {
  const { now, economy } = t;
  const alreadyQueued = economy.placeQueue.length;
  const levels = launcherLevels(t);
  const mayOrderLauncher = isLauncherOrderOpen(t, levels);

  let queue = listDefences(t, mayOrderLauncher && hasProduction(t));
  answerLaunchers(t, queue, levels);
  if (isLacking(t, 'BUNKER')) queue.push(item(t, 'BUNKER'));
  addTurtleTurrets(t);

  const spill = spillOver(t);
  const allowed = allowance(t, spill);
  if (isStarved(t)) queue = queue.filter(({ type }) => !BDEF[type].needsPower);
  execQueue(t, queue, allowed);
  const mayBuildWalls = economy.placeQueue.length - alreadyQueued < allowed && economy.placeClock - now < WALLS_WAIT_S;
  aiWallStep(t, mayBuildWalls);
  logBudget(t, allowed, spill);
  if (mayOrderLauncher) insistOnLauncher(t);
}

// ---------------------------------------------------------------- what is wanted

function launcherLevels(t: Turn): number[] {
  const launchers = getAllBuildings(t, 'MISSILE_LAUNCHER');
  return launchers.filter(isFinished).map(({ upgradeLevel }) => upgradeLevel);
}

function isLauncherOrderOpen({ now, pDef, economy }: Turn, levels: readonly number[]): boolean {
  const isAllowed = aiMissileLauncherAllowed(now) && aiMayBuildLauncher(levels, pDef.counterBattery ?? false);
  return isAllowed && now >= economy.mlCooldownUntil;
}

/** Launchers are put into the queue only when the side can train an army. */
function hasProduction({ check }: Turn): boolean {
  return check.numFactory > 0 || check.numAirfield > 0 || check.numBarracks >= 2;
}

function listDefences(t: Turn, mayOrderLauncher: boolean): QueueItem[] {
  const { directive, phase, check, military } = t;
  const { techFirst } = t.pDef;
  const isRaidedByAir = check.aaPress > 0;
  const isAirThreat = isRaidedByAir || military.playerAirCount > AIR_THREAT;
  const order: DefenceType[] = [];
  if (mayOrderLauncher && phase >= 2 && (techFirst || directive?.strategy === 'missile_blitz')) {
    order.push('MISSILE_LAUNCHER');
  }
  order.push('RADAR');
  if (isAirThreat) order.push('AA_TURRET');
  if (isRaidedByAir) order.push('SAM_TOWER');
  order.push('GUN_TURRET', 'TESLA_COIL');
  if (!isAirThreat) order.push('AA_TURRET');
  order.push('ARTILLERY_TOWER');
  if (!isRaidedByAir) order.push('SAM_TOWER');
  if (mayOrderLauncher && !techFirst) order.push('MISSILE_LAUNCHER');
  return order.filter((type) => isLacking(t, type)).map((type) => item(t, type));
}

function isLacking(t: Turn, type: DefenceType): boolean {
  const { check } = t;
  const { have, want, from } = PLANS[type];
  return check[have] < check[want] && t.phase >= from;
}

// ---------------------------------------------------------------- how it is bought

function item(t: Turn, type: DefenceType): QueueItem {
  const order = ORDERS[type] ?? (() => buildTurret(t, type));
  return { type, cost: BDEF[type].cost, fn: () => order(t) };
}

/** The types that need more than a call of `buildTurret`. */
const ORDERS: { readonly [type in DefenceType]?: (t: Turn) => boolean } = {
  RADAR: (t) => build(t, 'RADAR', ...rear(t, 3, 10)),
  BUNKER: (t) => {
    const spot = t.pDef.perimeterDefense ? shellSpot(t, 'BUNKER') : null;
    const [tx, ty] = spot ? [spot.x, spot.y] : front(t, 7, 10);
    return build(t, 'BUNKER', tx, ty);
  },
  MISSILE_LAUNCHER: (t) => {
    const isOrdered = buildTurret(t, 'MISSILE_LAUNCHER');
    t.economy.mlFailCount = isOrdered ? 0 : t.economy.mlFailCount + 1;
    return isOrdered;
  },
};

function addTurtleTurrets(t: Turn): void {
  const { directive, saving, check } = t;
  if (saving.savingForTech || directive?.strategy !== 'defensive_turtle' || check.aiPowerFree < TURTLE_POWER) return;
  for (const type of TURTLE_TYPES) {
    if (isLacking(t, type) && canAfford(t, BDEF[type].cost + saving.cbReserve)) buildTurret(t, type);
  }
}

// ---------------------------------------------------------------- how much of it

/** Defences get the budget that the first two tiers left over; `defMult` limits how much of it. */
function spillOver(t: Turn): number {
  const { check } = t;
  if (check.needMorePower) return 0;
  const unspent = check.econBudget - check.econSpent + check.prodBudget - check.prodSpent;
  return Math.min(unspent, Math.max(1, Math.round(check.defBudget * t.pDef.defMult)));
}

function allowance(t: Turn, spill: number): number {
  const { side, now, pDef, economy, saving, check } = t;
  economy.garShort = garrisonShort(t);
  const reserve = saving.cbReserve + saving.sentReserve + saving.platReserve;
  const oil = getOil(side) - reserve;
  const turretCost = BDEF.GUN_TURRET.cost;
  if (saving.savingForTech || (reserve > 0 && oil < turretCost)) return 0;
  const slots = aiAffordableSlots(check.defBudget + spill, oil, turretCost);
  return aiGarrisonDefSlots(slots, economy.garShort, aiGarrisonWant(pDef, now));
}

/** How many fighting land units a calm side lacks at home; 0 until it can train them and has some ground defences. */
function garrisonShort(t: Turn): number {
  const { side, now, pDef, units, economy } = t;
  if (!pDef.homeGarrison) return 0;
  const canTrain =
    getAllBuildings(t, 'BARRACKS').some(isFinished) || getAllBuildings(t, 'VEHICLE_FACTORY').some(isFinished);
  if (!canTrain || countGroundDefences(t) < MIN_GROUND_DEFENCES) return 0;
  let landUnits = 0;
  let fighters = 0;
  for (const { type, dead } of units) {
    if (dead || UDEF[type].moveType !== 'land') continue;
    landUnits++;
    if (!NO_GARRISON.has(type)) fighters++;
  }
  // An island side's land army has a cap. If the side waited for more units than that, it would never build a turret
  // again.
  const room = match.islandMaps ? Math.max(0, isleLandCap(t) - landUnits) : Number.POSITIVE_INFINITY;
  const short = Math.min(room, aiGarrisonShort(pDef, now, fighters));
  if (short > 0 && now - economy.garLogAt >= GARRISON_LOG_S) {
    economy.garLogAt = now;
    hooks.aiLog?.(side, `GARRISON short by ${short} (${fighters} fighters) -- the wall waits its turn`);
  }
  return short;
}

function countGroundDefences(t: Turn): number {
  let count = 0;
  for (const type of GROUND_DEFENCES) for (const { dead } of getAllBuildings(t, type)) if (!dead) count++;
  return count;
}

// ---------------------------------------------------------------- log

function logBudget({ side, buildings, check, saving, economy }: Turn, allowed: number, spill: number): void {
  if (!hooks.aiLog) return;
  const parts = [
    `BUDGET: econ=${check.econSpent}/${check.econBudget}`,
    `prod=${check.prodSpent}/${check.prodBudget}`,
    `def=${allowed}/${check.defBudget + spill}(+${spill} overflow)`,
    `oil=${Math.floor(getOil(side))}`,
    `income=${incomeOf(buildings)}/s`,
    `power=${check.aiPowerFree}/${check.aiPowerMax}`,
  ];
  if (saving.savingForMissile) parts.push('SAVING_FOR_MISSILE');
  if (check.econSpent === 0 && check.econBudget > 0) {
    const skipped = describeSkips(economy.derrickSkips);
    const skippedAtSea = describeSkips(economy.platformSkips);
    if (skipped) parts.push(`econSkip=${skipped}`);
    if (skippedAtSea) parts.push(`seaSkip=${skippedAtSea}`);
  }
  hooks.aiLog(side, parts.join(' '));
}

function describeSkips(skips: Readonly<OilSkips>): string {
  const reasons = ['claimed', 'far', 'hostile', 'paused'] as const;
  return reasons
    .filter((reason) => skips[reason] > 0)
    .map((reason) => `${reason}:${skips[reason]}`)
    .join(',');
}

// ---------------------------------------------------------------- one more launcher

/** Turrets come before launchers in the queue, so a side that can pay for a launcher orders it here at the latest. */
function insistOnLauncher(t: Turn): void {
  const { side, now, phase, saving, economy } = t;
  if (!isLacking(t, 'MISSILE_LAUNCHER') || phase < 2 || saving.savingForTech || isStarved(t)) return;
  if (!canAfford(t, BDEF.MISSILE_LAUNCHER.cost)) return;
  if (item(t, 'MISSILE_LAUNCHER').fn() || economy.mlFailCount < MAX_LAUNCHER_FAILS) return;
  economy.mlCooldownUntil = now + LAUNCHER_PAUSE_S;
  const fails = economy.mlFailCount;
  hooks.aiLog?.(side, `MISSILE_LAUNCHER deferred — failed ${fails} times, retry in ${LAUNCHER_PAUSE_S}s`);
  economy.mlFailCount = 0;
}
