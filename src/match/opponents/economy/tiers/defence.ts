import { BDEF, type BuildingType } from '../../../world/buildings';
import { hooks } from '../../../world/hooks';
import { getOil } from '../../../world/oil';
import type { OilSkips } from '../../../world/records/opponents';
import { match } from '../../../world/state';
import { UDEF, type UnitType } from '../../../world/units';
import { aiGarrisonDefSlots, aiGarrisonShort, aiGarrisonWant } from '../../calm/camps';
import { aiMayBuildLauncher } from '../../strikes/doctrine';
import { aiMissileLauncherAllowed } from '../../strikes/siting';
import { aiAffordableSlots } from '../budgets';
import type { BuildCheck } from '../build-check';
import { front, rear } from '../build-check/base-points';
import { incomeOf, isFinished } from '../build-check/census';
import { isStarved } from '../build-check/power';
import { execQueue, type QueueItem } from '../build-check/spending';
import { isleLandCap } from '../counter-weights/pass';
import { aiWallStep } from '../wall-upkeep';
import { answerLaunchers } from './shields';

/** How many there are and should be, and from which phase on. */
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

/** Enemy aircraft seen that make a threat. */
const AIR_THREAT = 3;
/** Failed launcher orders in a row after which the side pauses, and for how many seconds. */
const MAX_LAUNCHER_FAILS = 3;
const LAUNCHER_PAUSE_S = 60;
/** What a turtling strategy adds outside the budget, and the free power it leaves alone. */
const TURTLE_TYPES: readonly DefenceType[] = ['GUN_TURRET', 'TESLA_COIL', 'AA_TURRET'];
const TURTLE_POWER = 3;

/** No wall is ordered while the last placement is further off: a ring would hold up all that is ordered after it. */
const WALLS_WAIT_S = 3;

/** Units that don't hold the home of a calm side. */
const NO_GARRISON: ReadonlySet<UnitType> = new Set<UnitType>([
  'ENGINEER',
  'MEDIC',
  'SCOUT',
  'SPY_DRONE',
  'MOBILE_RADAR',
]);
const GROUND_DEFENCES: readonly BuildingType[] = ['GUN_TURRET', 'TESLA_COIL', 'BUNKER'];
/** Ground defences that have to stand before soldiers take precedence over more of them. */
const MIN_GROUND_DEFENCES = 4;
const GARRISON_LOG_S = 30;

/** Buys defences, radar, shields and launchers: the third tier. What it leaves over goes into the walls. */
export function runDefenceTier(check: BuildCheck): void {
  const { st, side, h, now, phase, pDef } = check.t;
  const alreadyQueued = st.placeQueue.length;
  const levels = launcherLevels(check);
  const mayOrderLauncher = isLauncherOrderOpen(check, levels);

  let queue = listDefences(check, mayOrderLauncher && hasProduction(check));
  answerLaunchers(check, queue, levels);
  if (isLacking(check, 'BUNKER')) queue.push(item(check, 'BUNKER'));
  addTurtleTurrets(check);

  const spill = spillOver(check);
  const allowed = allowance(check, spill);
  if (isStarved(check)) queue = queue.filter(({ type }) => !BDEF[type].needsPower);
  execQueue(check, queue, allowed);
  const mayBuildWalls = st.placeQueue.length - alreadyQueued < allowed && st.placeClock - now < WALLS_WAIT_S;
  aiWallStep(st, side, pDef, phase, h.spend, h.canAfford, mayBuildWalls);
  logBudget(check, allowed, spill);
  if (mayOrderLauncher) insistOnLauncher(check);
}

// ---------------------------------------------------------------- what is wanted

function launcherLevels(check: BuildCheck): number[] {
  const launchers = check.t.h.getAllBuildings('MISSILE_LAUNCHER');
  return launchers.filter(isFinished).map(({ upgradeLevel }) => upgradeLevel);
}

function isLauncherOrderOpen(check: BuildCheck, levels: readonly number[]): boolean {
  const { st, now, pDef } = check.t;
  const isAllowed = aiMissileLauncherAllowed(now) && aiMayBuildLauncher(levels, pDef.counterBattery ?? false);
  return isAllowed && now >= st.mlCooldownUntil;
}

/** A launcher is no substitute for an army. */
function hasProduction(check: BuildCheck): boolean {
  return check.numFactory > 0 || check.numAirfield > 0 || check.numBarracks >= 2;
}

function listDefences(check: BuildCheck, mayOrderLauncher: boolean): QueueItem[] {
  const { st, directive, phase } = check.t;
  const isTecher = st.personality === 'techer';
  const isRaidedByAir = check.aaPress > 0;
  const isAirThreat = isRaidedByAir || st.playerAirCount > AIR_THREAT;
  const order: DefenceType[] = [];
  if (mayOrderLauncher && phase >= 2 && (isTecher || directive?.strategy === 'missile_blitz')) {
    order.push('MISSILE_LAUNCHER');
  }
  order.push('RADAR');
  if (isAirThreat) order.push('AA_TURRET');
  if (isRaidedByAir) order.push('SAM_TOWER');
  order.push('GUN_TURRET', 'TESLA_COIL');
  if (!isAirThreat) order.push('AA_TURRET');
  order.push('ARTILLERY_TOWER');
  if (!isRaidedByAir) order.push('SAM_TOWER');
  if (mayOrderLauncher && !isTecher) order.push('MISSILE_LAUNCHER');
  return order.filter((type) => isLacking(check, type)).map((type) => item(check, type));
}

function isLacking(check: BuildCheck, type: DefenceType): boolean {
  const { have, want, from } = PLANS[type];
  return check[have] < check[want] && check.t.phase >= from;
}

// ---------------------------------------------------------------- how it is bought

function item(check: BuildCheck, type: DefenceType): QueueItem {
  const order = ORDERS[type] ?? (() => check.t.h.buildTurret(type));
  return { type, cost: BDEF[type].cost, fn: () => order(check) };
}

/** The types that don't simply go where the base needs a turret next. */
const ORDERS: { readonly [type in DefenceType]?: (check: BuildCheck) => boolean } = {
  RADAR: (check) => check.t.h.build('RADAR', ...rear(check, 3, 10)),
  BUNKER: (check) => {
    const { h, pDef } = check.t;
    const spot = pDef.perimeterDefense ? h.shellSpot('BUNKER') : null;
    const [tx, ty] = spot ? [spot.x, spot.y] : front(check, 7, 10);
    return h.build('BUNKER', tx, ty);
  },
  MISSILE_LAUNCHER: (check) => {
    const { h, st } = check.t;
    const isOrdered = h.buildTurret('MISSILE_LAUNCHER');
    st.mlFailCount = isOrdered ? 0 : st.mlFailCount + 1;
    return isOrdered;
  },
};

function addTurtleTurrets(check: BuildCheck): void {
  const { st, h, directive } = check.t;
  if (st.savingForTech || directive?.strategy !== 'defensive_turtle' || check.aiPowerFree < TURTLE_POWER) return;
  for (const type of TURTLE_TYPES) {
    if (isLacking(check, type) && h.canAfford(BDEF[type].cost + st.cbReserve)) h.buildTurret(type);
  }
}

// ---------------------------------------------------------------- how much of it

/** What the first two tiers left over goes into defences, as far as the profile cares for them. */
function spillOver(check: BuildCheck): number {
  if (check.needMorePower) return 0;
  const unspent = check.econBudget - check.econSpent + check.prodBudget - check.prodSpent;
  return Math.min(unspent, Math.max(1, Math.round(check.defBudget * check.t.pDef.defMult)));
}

function allowance(check: BuildCheck, spill: number): number {
  const { st, side, now, pDef } = check.t;
  st.garShort = garrisonShort(check);
  const reserve = st.cbReserve + st.sentReserve + st.platReserve;
  const oil = getOil(side) - reserve;
  const turretCost = BDEF.GUN_TURRET.cost;
  if (st.savingForTech || (reserve > 0 && oil < turretCost)) return 0;
  const slots = aiAffordableSlots(check.defBudget + spill, oil, turretCost);
  return aiGarrisonDefSlots(slots, st.garShort, aiGarrisonWant(pDef, now));
}

/** How many fighters a calm side lacks at home, once it can train them and the first turrets stand. */
function garrisonShort(check: BuildCheck): number {
  const { st, side, h, now, pDef, units } = check.t;
  if (!pDef.homeGarrison) return 0;
  const canTrain =
    h.getAllBuildings('BARRACKS').some(isFinished) || h.getAllBuildings('VEHICLE_FACTORY').some(isFinished);
  if (!canTrain || countGroundDefences(check) < MIN_GROUND_DEFENCES) return 0;
  let landUnits = 0;
  let fighters = 0;
  for (const { type, dead } of units) {
    if (dead || UDEF[type].moveType !== 'land') continue;
    landUnits++;
    if (!NO_GARRISON.has(type)) fighters++;
  }
  // An island trains only so many: whoever waited there for more would never build a turret again.
  const room = match.islandMaps ? Math.max(0, isleLandCap(check.t) - landUnits) : Number.POSITIVE_INFINITY;
  const short = Math.min(room, aiGarrisonShort(pDef, now, fighters));
  if (short > 0 && now - st.garLogAt >= GARRISON_LOG_S) {
    st.garLogAt = now;
    hooks.aiLog?.(side, `GARRISON short by ${short} (${fighters} fighters) -- the wall waits its turn`);
  }
  return short;
}

function countGroundDefences(check: BuildCheck): number {
  let count = 0;
  for (const type of GROUND_DEFENCES) for (const { dead } of check.t.h.getAllBuildings(type)) if (!dead) count++;
  return count;
}

// ---------------------------------------------------------------- log

function logBudget(check: BuildCheck, allowed: number, spill: number): void {
  if (!hooks.aiLog) return;
  const { st, side, buildings } = check.t;
  const parts = [
    `BUDGET: econ=${check.econSpent}/${check.econBudget}`,
    `prod=${check.prodSpent}/${check.prodBudget}`,
    `def=${allowed}/${check.defBudget + spill}(+${spill} overflow)`,
    `oil=${Math.floor(getOil(side))}`,
    `income=${incomeOf(buildings)}/s`,
    `power=${check.aiPowerFree}/${check.aiPowerMax}`,
  ];
  if (st.savingForMissile) parts.push('SAVING_FOR_MISSILE');
  if (check.econSpent === 0 && check.econBudget > 0) {
    const skipped = describeSkips(st.derrickSkips);
    const skippedAtSea = describeSkips(st.platformSkips);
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
function insistOnLauncher(check: BuildCheck): void {
  const { st, side, h, now, phase } = check.t;
  if (!isLacking(check, 'MISSILE_LAUNCHER') || phase < 2 || st.savingForTech || isStarved(check)) return;
  if (!h.canAfford(BDEF.MISSILE_LAUNCHER.cost)) return;
  if (item(check, 'MISSILE_LAUNCHER').fn() || st.mlFailCount < MAX_LAUNCHER_FAILS) return;
  st.mlCooldownUntil = now + LAUNCHER_PAUSE_S;
  const fails = st.mlFailCount;
  hooks.aiLog?.(side, `MISSILE_LAUNCHER deferred — failed ${fails} times, retry in ${LAUNCHER_PAUSE_S}s`);
  st.mlFailCount = 0;
}
