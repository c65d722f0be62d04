import { isRunning } from '../../world/building-states';
import type { BuildingType } from '../../world/buildings';
import type { Building, Unit } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import type { Personality } from '../../world/personalities';
import type { Point } from '../../world/records/geometry';
import { EXPERIMENTAL_TYPES } from '../../world/type-sets';
import type { UnitType } from '../../world/units';
import type { Phase, Turn } from '../turn';
import { aiFreezeBudgets } from './budgets';
import type { SaveGoal } from './memory';

import { AI_ISLE_CAP_TIER } from './wealth';

/*
 * An opponent that spent all its oil at once could never buy anything expensive, so it saves for one goal at a time. If
 * a goal doesn't come closer, the side gives it up for a while instead of waiting forever.
 */

/** The goals for which spending is frozen, the most urgent first. The deterrent's steps come after all of them. */
const AI_SAVE_ORDER: readonly SaveGoal[] = [
  'ZEUS_SUB',
  'AIRCRAFT_CARRIER',
  'EXPERIMENTAL_FACTORY',
  'HOME_BATTERY',
  'HOME_FLEET',
  'RAPIER',
  'EXPERIMENTAL_UNIT',
  'STEALTH_BOMBER',
  'B2',
];

/** A goal is given up this many seconds after the side began to save for it. */
const AI_SAVE_DEADLINE = 240;
/** A goal is given up when the side's oil hasn't grown within this many seconds. */
const AI_SAVE_STALL = 60;
/** Seconds for which a goal stays given up. */
const AI_SAVE_RETRY = 600;
/**
 * After saving for one goal, a side waits this many seconds before it saves for another, so that training and building
 * get some oil.
 */
export const AI_SAVE_REST = 60;

/** This many buildings lost within this many seconds mean that the base is falling: the side stops saving. */
const OVERRUN_LOSSES = 3;
const OVERRUN_S = 25;

/** Home counts as full for this many seconds after a search found no room there. */
export const AI_HOME_FULL_S = 60;

/** Oil to be left after the upgrade of a derrick or a platform. */
export const AI_DERRICK_UPGRADE_MARGIN = 60;
/**
 * With less oil than this, barracks keep training even if a vehicle factory is idle: a poor side needs an army at once.
 */
export const AI_VEH_RESERVE_REACH = 300;

/** An opponent saves for experimental units until it has this many, live and queued. */
const AI_EXP_SAVE_TARGET = 3;

/** Extra army room on a full island: units for each tier of wealth, income for each further unit, and the maximum. */
const AI_ISLE_CAP_STEP = 15;
const AI_ISLE_CAP_INCOME = 40;
const AI_ISLE_CAP_MAX = 100;
/** No side gets extra room once all sides together have this many units. */
const AI_ISLE_UNIT_BUDGET = 1200;

/** Seconds for which a lost building marks its spot as dangerous, and how many spots are remembered. */
export const AI_HOT_SPOT_S = 180;
const MAX_LOSS_SPOTS = 200;

// ---------------------------------------------------------------- one goal

/**
 * Whether to keep saving for a goal now. Usually the answer is false once there is enough oil, and the goal is bought
 * at once. A goal that is bought only later in the turn sets `holdWhenFull`, so that nothing else spends the oil first.
 */
export function aiSaveCheck(
  t: Turn,
  goal: SaveGoal,
  amount: number,
  bank: number,
  wanted: boolean,
  holdWhenFull = false,
): boolean {
  const { now, saving } = t;
  if (!wanted) {
    closeIfHeld(t, goal);
    return false;
  }
  if (bank >= amount && !holdWhenFull) return false;
  if (now < (saving.saveGiveUp.get(goal) ?? NEVER)) return false;

  // A moment with enough oil doesn't restart the deadline: otherwise it might never be reached.
  const first = saving.saveFirst.get(goal) ?? now;
  const mark = saving.saveMark.get(goal) ?? { at: now, oil: bank };
  const isMarkDue = now - mark.at >= AI_SAVE_STALL;
  const hasStalled = isMarkDue && bank <= mark.oil;
  if (hasStalled || now - first > AI_SAVE_DEADLINE) {
    giveUp(t, goal, hasStalled ? 'reserve not filling' : 'deadline');
    return false;
  }
  saving.saveFirst.set(goal, first);
  saving.saveMark.set(goal, isMarkDue ? { at: now, oil: bank } : mark);
  saving.saveGoal = goal;
  saving.saveAmount = amount;
  return true;
}

function giveUp(t: Turn, goal: SaveGoal, reason: string): void {
  const { now, saving } = t;
  saving.saveGiveUp.set(goal, now + AI_SAVE_RETRY);
  saving.saveAbandoned = goal;
  saving.saveAbandonReason = reason;
  aiSaveDone(t, goal);
}

/** Ends the saving for a goal that was bought or given up. */
export function aiSaveDone(t: Turn, goal: SaveGoal): void {
  stopClock(t, goal);
  closeIfHeld(t, goal);
}

function stopClock({ saving }: Turn, goal: SaveGoal): void {
  saving.saveFirst.delete(goal);
  saving.saveMark.delete(goal);
}

function closeIfHeld({ saving }: Turn, goal: SaveGoal): void {
  if (saving.saveHeld === goal) saving.saveClosed = goal;
}

// ---------------------------------------------------------------- the freeze

/** Freezes this build check's budgets for the goal just confirmed by `aiSaveCheck`, if `aiSaveMayOpen` allows it. */
export function freeze(t: Turn): void {
  const { saving, check } = t;
  const goal = saving.saveGoal;
  if (!goal) return;
  if (!aiSaveMayOpen(t, goal)) {
    // The deadline doesn't run before the saving begins.
    stopClock(t, goal);
    return;
  }
  saving.saveHeld = goal;
  saving.savingForTech = true;
  saving.freezeGoal = goal;
  const budgets = aiFreezeBudgets();
  check.econBudget = budgets.econ;
  check.prodBudget = budgets.prod;
  check.defBudget = budgets.def;
  check.specBudget = budgets.spec;
}

/**
 * Whether a freeze for a goal may begin at this build check. A more urgent goal replaces the one that is saved for. The
 * deterrent's steps replace each other, too: otherwise a step that is no longer needed would block all later ones.
 */
function aiSaveMayOpen(t: Turn, goal: SaveGoal): boolean {
  const { now, saving } = t;
  if (now < saving.saveRestUntil || saving.saveClosed || isOverrun(t)) return false;
  return !saving.saveHeld || aiSaveRank(goal) <= aiSaveRank(saving.saveHeld);
}

function isOverrun({ now, economy }: Turn): boolean {
  return now - (economy.lossSpots.at(-OVERRUN_LOSSES)?.t ?? NEVER) <= OVERRUN_S;
}

/** Goals that aren't in `AI_SAVE_ORDER` rank last. */
function aiSaveRank(goal: SaveGoal): number {
  const rank = AI_SAVE_ORDER.indexOf(goal);
  return rank < 0 ? AI_SAVE_ORDER.length : rank;
}

/** Starts the pause after the saving for a goal has ended; returns that goal, or null if none has ended. */
export function aiSaveRestStart(t: Turn): SaveGoal | null {
  const { now, saving } = t;
  const closed = saving.saveClosed;
  if (!closed) return null;
  saving.saveClosed = null;
  if (saving.saveHeld === closed) saving.saveHeld = null;
  saving.saveRestUntil = now + AI_SAVE_REST;
  for (const goal of saving.saveFirst.keys()) if (canFreeze(goal)) stopClock(t, goal);
  return closed;
}

/** Whether a goal freezes the budgets. Other goals only keep a reserve, even while `AI_SAVE_REST` runs. */
function canFreeze(goal: SaveGoal): boolean {
  return AI_SAVE_ORDER.includes(goal) || goal.startsWith('DETERRENT');
}

// ---------------------------------------------------------------- floors

/** The oil that is kept for other goals when a unit is bought. */
export function reserves(t: Turn): number {
  const { saving } = t;
  return isOverrun(t) ? 0 : saving.derrickReserve + saving.cbReserve + saving.sentReserve + saving.platReserve;
}

/** Whether a unit may be bought without going under the reserve. */
export function aiUnitAffordable(oil: number, cost: number, reserve: number): boolean {
  return oil - cost >= reserve;
}

/** The oil to keep for the next derrick upgrade; 0 when none is saved for. */
export function aiDerrickReserve(
  levels: readonly number[],
  phase: Phase,
  maxLevel: number,
  upgradeCosts: readonly number[],
): number {
  if (phase < 2) return 0;
  let cheapest = Number.POSITIVE_INFINITY;
  for (const level of levels) if (level < maxLevel) cheapest = Math.min(cheapest, upgradeCosts[level - 1]);
  return cheapest === Number.POSITIVE_INFINITY ? 0 : cheapest + AI_DERRICK_UPGRADE_MARGIN;
}

/** The highest level to which a profile takes a type of building. */
export function aiUpgradeCap(pDef: Readonly<Personality>, type: BuildingType, maxLevel: number): number {
  const { upgradeCap } = pDef;
  return Math.min(maxLevel, upgradeCap?.[type] ?? upgradeCap?.all ?? maxLevel);
}

// ---------------------------------------------------------------- experimental weapons

/** How many Experimental Factories a side may have: `target`, within the limits of its profile. */
export function aiExpFactoryTarget(pDef: Readonly<Personality>, target: number, now: number): number {
  const { expFactoryCap = Number.POSITIVE_INFINITY, expFactoryAt = 0 } = pDef;
  return now < expFactoryAt ? 0 : Math.min(target, expFactoryCap);
}

/**
 * The experimental unit to save for next: a Deathray or a Mega Tank, whichever the side has fewer of. No side saves for
 * a Spider.
 */
export function aiExpSaveNext(units: readonly Unit[], factories: readonly Building[], cap?: number): UnitType | null {
  const limit = Math.min(AI_EXP_SAVE_TARGET, cap ?? AI_EXP_SAVE_TARGET);
  if (aiExpUnitCount(units, factories) >= limit) return null;
  const deathrays = countOwned(units, factories, (type) => type === 'DEATHRAY');
  const megaTanks = countOwned(units, factories, (type) => type === 'MEGA_TANK');
  return deathrays <= megaTanks ? 'DEATHRAY' : 'MEGA_TANK';
}

/** The experimental units of a side, live and queued. */
export function aiExpUnitCount(units: readonly Unit[], factories: readonly Building[]): number {
  return countOwned(units, factories, (type) => EXPERIMENTAL_TYPES.has(type));
}

function countOwned(
  units: readonly Unit[],
  factories: readonly Building[],
  isCounted: (type: UnitType) => boolean,
): number {
  let count = 0;
  for (const unit of units) if (!unit.dead && isCounted(unit.type)) count++;
  for (const factory of factories) for (const type of factory.trainQueue) if (isCounted(type)) count++;
  return count;
}

/** An Experimental Factory that can queue the unit that the side saved for. */
export function aiExpBuyFactory(factories: readonly Building[]): Building | null {
  return factories.find(canTakeOrder) ?? null;
}

function canTakeOrder(factory: Building): boolean {
  return isRunning(factory) && factory.trainQueue.length < 2;
}

// ---------------------------------------------------------------- room

/** Whether the last search for the home battery's site failed a short while ago. */
export function aiHomeBatteryRoomless(noRoomAt: ReadonlyMap<string, number>, now: number): boolean {
  return now - (noRoomAt.get('homeBattery') ?? NEVER) < AI_HOME_FULL_S;
}

/**
 * How many units a rich side with a full island may have above its army cap. The number falls as the map fills with
 * units.
 */
export function aiIsleCapExtra(
  pDef: Readonly<Personality>,
  island: boolean,
  richTier: number,
  income: number,
  homeFull: boolean,
  unitsOnMap: number,
): number {
  if (!island || !homeFull || pDef.calm || pDef.staysSmall || richTier < AI_ISLE_CAP_TIER) return 0;
  const fromIncome = Math.floor(Math.max(0, income) / AI_ISLE_CAP_INCOME);
  const wanted = Math.min(AI_ISLE_CAP_MAX, AI_ISLE_CAP_STEP * richTier + fromIncome);
  return Math.max(0, Math.min(wanted, AI_ISLE_UNIT_BUDGET - unitsOnMap));
}

/** Remembers where buildings have been lost since the last build check, so that no new one is put there. */
export function aiNoteLosses({ buildings, now, economy }: Turn): void {
  const before = economy.bldPos;
  const standing = new Map<number, Point>();
  for (const building of buildings) {
    // Walls are also taken down on purpose, when their ring grows.
    if (building.dead || building.type === 'WALL') continue;
    standing.set(building.id, before.get(building.id) ?? { x: building.tx + 0.5, y: building.ty + 0.5 });
  }
  const spots = economy.lossSpots.filter((spot) => now - spot.t <= AI_HOT_SPOT_S);
  for (const [id, { x, y }] of before) if (!standing.has(id)) spots.push({ x, y, t: now });
  economy.bldPos = standing;
  economy.lossSpots = spots.slice(-MAX_LOSS_SPOTS);
}
