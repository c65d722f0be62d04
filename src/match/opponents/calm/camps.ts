import { pending } from '../../world/pending';
import type { Personality } from '../../world/personalities';
import type { AITick } from '../../world/records/opponents';

/** The home-garrison floor at match time `now`; 0 for a profile without a garrison. */
export function _aiGarrisonWant(pDef: Readonly<Personality>, now: number): number {
  return pending('_aiGarrisonWant', 0);
}

/** How many fighters short of the floor the side is. */
export function _aiGarrisonShort(pDef: Readonly<Personality>, now: number, fighters: number): number {
  return pending('_aiGarrisonShort', 0);
}

/** The defence slots that a garrison shortfall leaves to the build check. */
export function _aiGarrisonDefSlots(slots: number, short: number, want: number): number {
  return pending('_aiGarrisonDefSlots', slots);
}

/** Sends idle units to the camps around the base. Runs every 20 s for a calm opponent that knows a threat bearing. */
export function orderCamps(t: AITick): void {
  pending('orderCamps');
}
