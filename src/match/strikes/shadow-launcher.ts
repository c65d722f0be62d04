import type { Building, Unit } from '../world/entity';
import type { SideKey } from '../world/match-setup';
import { pending } from '../world/pending';
import type { StrikeRefusal } from '../world/records/strikes';
import type { LauncherBlock } from './silo';

/** Why a launcher cannot send a drone to the point; null when it can. */
export function _shadowBlock(launcher: Building, wx: number, wy: number): LauncherBlock | null {
  return pending('_shadowBlock', null);
}

/** Why none of the launchers would send a drone; null when one will. Changes nothing. */
export function shadowStrikeRefusal(
  launchers: readonly Building[],
  side: SideKey | null | undefined,
  wx: number,
  wy: number,
): StrikeRefusal | null {
  return pending('shadowStrikeRefusal', null);
}

/** Sends Shadow Drones to the point. */
export function fireShadowDrone(launcherIds: number | readonly number[], wx: number, wy: number): void {
  pending('fireShadowDrone');
}

/** The drone goes off. */
export function shadowDroneDetonate(drone: Unit): void {
  pending('shadowDroneDetonate');
}
