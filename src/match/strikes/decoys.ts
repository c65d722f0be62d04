import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { Missile } from '../world/records/strikes';

/** True when the aircraft's flares or chaff fool the missile this frame. */
export function flareDecoy(m: Missile, plane: Unit): boolean {
  return pending('flareDecoy', false);
}

/** One frame of a fooled missile; true when it has gone off. */
export function flareLureStep(m: Missile, dt: number, onScreen: boolean): boolean {
  return pending('flareLureStep', false);
}

/** Flares left on an aircraft. */
export function flaresLeft(e: Unit): number {
  return pending('flaresLeft', 0);
}

/** Chaff bundles left on an aircraft. */
export function chaffLeft(e: Unit): number {
  return pending('chaffLeft', 0);
}
