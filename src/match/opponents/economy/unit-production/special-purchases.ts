import type { Building } from '../../../world/entity';
import { pending } from '../../../world/pending';
import type { AITick, CapCount } from '../../../world/records/opponents';

/*
 * Units that cost too much to be left to the weighted picks, or that the side has banked for.
 */

/** The side's missile defence batteries, as the rest of a production pass needs to know them. */
export interface BatteryCount {
  /** How many it may have. */
  cap: number;
  count: CapCount;
  /** Enemy missiles, drones or launchers were seen lately. */
  threat: boolean;
}

const NO_BATTERIES: Readonly<BatteryCount> = {
  cap: 0,
  count: { owned: 0, dropped: false, have: () => 0, record() {} },
  threat: false,
};

/** Buys the batteries that the base lacks. `onlyBatteries`: the army is full, and nothing else may be ordered. */
export function buyBatteries(t: AITick, onlyBatteries: boolean): Readonly<BatteryCount> {
  return pending('buyBatteries', NO_BATTERIES);
}

/** Buys an aircraft carrier when its time has come. */
export function buyCarrier(t: AITick): void {
  pending('buyCarrier');
}

/** Buys the unit for which the bank is frozen once it covers the price, which ends the freeze. */
export function buySavedUnits(t: AITick): void {
  pending('buySavedUnits');
}

/** Buys the great bombers and interceptors that the side's doctrine wants, at its working airfields. */
export function buyDoctrineAircraft(t: AITick, airfields: readonly Building[]): void {
  pending('buyDoctrineAircraft');
}

/** Orders a fighter for every carrier with room in its wing. */
export function fillAirWings(t: AITick): void {
  pending('fillAirWings');
}
