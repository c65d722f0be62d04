import type { BuildingType } from '../../world/buildings';
import type { Building, Unit } from '../../world/entity';
import { pending } from '../../world/pending';
import type { Personality } from '../../world/personalities';
import type { AIState, Phase, SaveGoal } from '../../world/records/opponents';
import type { UnitType } from '../../world/units';

/** The goals for which spending is frozen, the most urgent first. */
export const AI_SAVE_ORDER: readonly SaveGoal[] = [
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

/** How long a failed search for room at home counts as home being full, in seconds. */
export const AI_HOME_FULL_S = 60;

/** Whether to keep banking for a goal now. */
export function _aiSaveCheck(
  st: AIState,
  now: number,
  goal: SaveGoal,
  amount: number,
  bank: number,
  wanted: boolean,
  holdWhenFull?: boolean,
): boolean {
  return pending('_aiSaveCheck', false);
}

/** Closes a goal that has been bought. */
export function _aiSaveDone(st: AIState, goal: SaveGoal): void {
  pending('_aiSaveDone');
}

/** The oil to keep for the next derrick upgrade; 0 when none is saved for. */
export function _aiDerrickReserve(
  levels: readonly number[],
  phase: Phase,
  maxLevel: number,
  upgradeCosts: readonly number[],
  earlyRush: boolean,
  hasAttacked: boolean,
): number {
  return pending('_aiDerrickReserve', 0);
}

/** The experimental unit to save for next. */
export function _aiExpSaveNext(units: readonly Unit[], factories: readonly Building[], cap?: number): UnitType | null {
  return pending('_aiExpSaveNext', null);
}

/** Extra army room of a rich side whose island is full. */
export function _aiIsleCapExtra(
  pDef: Readonly<Personality>,
  island: boolean,
  richTier: number,
  income: number,
  homeFull: boolean,
  unitsOnMap: number,
  fixedCap: boolean,
): number {
  return pending('_aiIsleCapExtra', 0);
}

/** Remembers where buildings have gone missing since the last build check. */
export function _aiNoteLosses(st: AIState, buildings: readonly Building[], now: number): void {
  pending('_aiNoteLosses');
}

/** Whether a freeze for a goal may begin at this build check. */
export function _aiSaveMayOpen(st: AIState, now: number, goal: SaveGoal): boolean {
  return pending('_aiSaveMayOpen', false);
}

/** Starts the rest after a save and answers the goal that closed, or null when none did. */
export function _aiSaveRestStart(st: AIState, now: number): SaveGoal | null {
  return pending('_aiSaveRestStart', null);
}

/** Whether a unit may be bought without going under the reserve. */
export function _aiUnitAffordable(oil: number, cost: number, reserve: number): boolean {
  return oil - cost >= reserve;
}

/** The highest level to which a profile takes a type of building. */
export function _aiUpgradeCap(pDef: Readonly<Personality>, type: BuildingType, maxLevel: number): number {
  return pending('_aiUpgradeCap', maxLevel);
}

/** How many Experimental Factories a profile may hold, given the general target. */
export function _aiExpFactoryTarget(pDef: Readonly<Personality>, target: number, now: number): number {
  return pending('_aiExpFactoryTarget', target);
}

/** The experimental units of a side, live and queued. */
export function _aiExpUnitCount(units: readonly Unit[], factories: readonly Building[]): number {
  return pending('_aiExpUnitCount', 0);
}

/** The Experimental Factory at which a unit that was saved for can be queued. */
export function _aiExpBuyFactory(factories: readonly Building[]): Building | null {
  return pending('_aiExpBuyFactory', null);
}

/** Whether the home battery found no spot lately. */
export function _aiHomeBatteryRoomless(noRoomAt: ReadonlyMap<string, number>, now: number): boolean {
  return pending('_aiHomeBatteryRoomless', false);
}
