import type { BuildingType } from '../../world/buildings';
import type { Building } from '../../world/entity';
import type { SeatKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { Point } from '../../world/records/geometry';
import type { AIState, AITick, QueuedPlacement } from '../../world/records/opponents';

/** Lets a building that is paid for wait its turn at a spot that is held for it. */
export function _aiQueuePlacement(
  st: AIState,
  side: SeatKey,
  type: BuildingType,
  tx: number,
  ty: number,
  onPlaced?: (building: Building) => void,
): QueuedPlacement {
  return pending('_aiQueuePlacement', { type, side, tx, ty, at: 0, onPlaced: onPlaced ?? null });
}

/** Puts the footprint of a queued building on hold, or takes it off. */
export function _aiHoldFootprint(r: QueuedPlacement, on: boolean): void {
  pending('_aiHoldFootprint');
}

/** The live buildings that stand on the footprint of a queued one. */
export function _aiHeldBlockers(r: QueuedPlacement): Building[] {
  return pending('_aiHeldBlockers', []);
}

/** Places or drops every queued building whose time has come. */
export function _aiReleasePlacements(st: AIState): void {
  pending('_aiReleasePlacements');
}

/** Seconds until the next placement; `rand` is in [0, 1). */
export function _aiPlaceDelay(range: readonly [number, number] | undefined, rand: number): number {
  return pending('_aiPlaceDelay', 0);
}

/** When the next building appears, given when the last one does. */
export function _aiNextPlaceAt(now: number, lastAt: number, delay: number): number {
  return pending('_aiNextPlaceAt', now);
}

/** Whether a calm side has been provoked. */
export function _aiCalmProvoked(st: AIState, now: number): boolean {
  return pending('_aiCalmProvoked', false);
}

/** Shortens every wait in the queue, once, when the side is provoked. */
export function _aiProvokeSpeedup(st: AIState, now: number): void {
  pending('_aiProvokeSpeedup');
}

/** Releases the hold of a queued building and answers what stands on its ground. */
export function _aiFreeHeld(r: QueuedPlacement): Building[] {
  return pending('_aiFreeHeld', []);
}

/** Frees every queued building and empties the queue; refunds nothing. */
export function _aiDropPlacements(st: AIState): void {
  pending('_aiDropPlacements');
}

/** How many buildings of a type wait in the queue. */
export function _aiQueuedCount(st: AIState, type: BuildingType): number {
  return pending('_aiQueuedCount', 0);
}

/** The waiting buildings of some types, at the centres of their footprints in world pixels. */
export function _aiQueuedAt(
  st: AIState,
  types: ReadonlySet<BuildingType> | readonly BuildingType[],
): (Point & { type: BuildingType })[] {
  return pending('_aiQueuedAt', []);
}

/** Notes whether the side is provoked, which doubles its pace of building. Runs every tick. */
export function updateProvocation(t: AITick): void {
  pending('updateProvocation');
}
