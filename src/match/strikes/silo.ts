import type { BuildingType } from '../world/buildings';
import type { Building } from '../world/entity';
import type { SideKey } from '../world/match-setup';
import { pending } from '../world/pending';
import type { Missile, StrikeRefusal } from '../world/records/strikes';

/** What keeps a launcher from firing. */
export type LauncherBlock = 'busy' | 'unpowered' | 'reloading' | 'outOfRange' | 'noAmmo';

/** The live launchers of one type and one side among the ids; the first one decides the side. */
export function _launchersOfType(
  ids: number | readonly number[],
  type: BuildingType,
): { launchers: Building[]; side: SideKey | null } {
  return pending('_launchersOfType', { launchers: [], side: null });
}

/** Why none of the silos would fire at the point; null when one will. Changes nothing. */
export function siloStrikeRefusal(
  silos: readonly Building[],
  side: SideKey | null | undefined,
  wx: number,
  wy: number,
): StrikeRefusal | null {
  return pending('siloStrikeRefusal', null);
}

/** Orders the silos to fire at the point. */
export function fireMissiles(launcherIds: number | readonly number[], wx: number, wy: number): void {
  pending('fireMissiles');
}

/** Launches a silo's pending order once its lid is open. */
export function siloLaunch(silo: Building): void {
  pending('siloLaunch');
}

/** The clamp halves that fall away at a launch. */
export function siloLaunchFx(x: number, y: number, nuke: boolean): void {
  pending('siloLaunchFx');
}

/** The frost on a climbing missile for one step. */
export function siloRiseFrost(m: Missile, dt: number): void {
  pending('siloRiseFrost');
}

/** A Splitter opens into its warheads. */
export function splitterSplit(bus: Missile): void {
  pending('splitterSplit');
}

/** One step of a Splitter's warhead; true when it has arrived. */
export function splitterFly(m: Missile, dt: number, onScreen: boolean): boolean {
  return pending('splitterFly', false);
}

/** The trail of a Splitter's warhead for one step. */
export function splitterTrail(m: Missile, dt: number, onScreen: boolean): void {
  pending('splitterTrail');
}

/** What is seen and heard of a Splitter opening. */
export function splitterSplitFx(x: number, y: number, angle: number): void {
  pending('splitterSplitFx');
}
