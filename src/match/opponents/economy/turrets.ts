import type { BuildingType } from '../../world/buildings';
import { pending } from '../../world/pending';
import type { Point } from '../../world/records/geometry';
import type { AIBinding, AIState, ShellSpot } from '../../world/records/opponents';

/** Pays for a defence where the base needs it next. */
export function buildTurret(ai: AIBinding, type: BuildingType): boolean {
  return pending('buildTurret', false);
}

/** Where the shell around the base wants a ground defence next. */
export function shellSpot(ai: AIBinding, type: BuildingType): ShellSpot | null {
  return pending('shellSpot', null);
}

/** The weakest sector of a shell: all places in tiles, `jitter` in [0, 1). */
export function _aiShellSpot(
  cx: number,
  cy: number,
  core: readonly Point[],
  guards: readonly (Point & { r: number })[],
  threat: number | null,
  want: { front: number; flank: number },
  range: number,
  jitter: number,
  bounds?: { w: number; h: number },
): ShellSpot | null {
  return pending('_aiShellSpot', null);
}

/** The indices of every land tile near water. */
export function _getCoastalTiles(): ReadonlySet<number> {
  return pending('_getCoastalTiles', new Set());
}

/** The damage aircraft have done to the base lately. */
export function _aiAirPressAt(st: AIState, now: number): number {
  return pending('_aiAirPressAt', 0);
}

/** Adds damage done by an aircraft. */
export function _aiAirPressAdd(st: AIState, now: number, amount: number): void {
  pending('_aiAirPressAdd');
}

/** How many more anti-air sites a pressure asks for. */
export function _aiAirPressSites(pressure: number): number {
  return pending('_aiAirPressSites', 0);
}

/** Whether a derrick with that history of guards may be guarded again. */
export function _aiGuardAllowed(log: readonly number[] | undefined, now: number): boolean {
  return pending('_aiGuardAllowed', false);
}
