import { pending } from '../../world/pending';
import type { Point } from '../../world/records/geometry';
import type { AITick, CapCount } from '../../world/records/opponents';

/** The weight of a battery at the vehicle factory. */
export function _aiSentinelWeight(cap: number, have: number | CapCount, threat: boolean): number {
  return pending('_aiSentinelWeight', 0);
}

/** Where the next battery covers most; all places in tiles, `jitter` in [0, 1). */
export function _aiSentinelSpot(
  core: readonly (Point & { v: number })[],
  others: readonly Point[],
  jitter: number,
  walkable: ((x: number, y: number) => boolean) | null,
  avoid: (Point & { r: number }) | null,
): Point | null {
  return pending('_aiSentinelSpot', null);
}

/** Moves and deploys the land missile batteries. Runs every 3 s. */
export function commandBatteries(t: AITick): void {
  pending('commandBatteries');
}
