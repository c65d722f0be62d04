import type { Building } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { Point } from '../../world/records/geometry';
import type { AIState } from '../../world/records/opponents';

/** The match seconds before which no launcher is started, none gets a warhead and none a Splitter. */
export const AI_MISSILE_LAUNCHER_EARLIEST = 360;
export const AI_NUKE_EARLIEST = 780;
export const AI_SPLITTER_EARLIEST = 1200;

export function _aiMissileLauncherAllowed(now: number): boolean {
  return now >= AI_MISSILE_LAUNCHER_EARLIEST;
}

export function _aiNukeAllowed(now: number): boolean {
  return now >= AI_NUKE_EARLIEST;
}

export function _aiSplitterAllowed(now: number): boolean {
  return now >= AI_SPLITTER_EARLIEST;
}

/** Where a launcher reaches the enemy from safe ground; all places in tiles, `jitter` in [0, 1). */
export function _aiLauncherSpot(
  home: Point,
  own: readonly Point[],
  foe: readonly Point[],
  reach: number,
  jitter: number,
): Point | null {
  return pending('_aiLauncherSpot', null);
}

/** Whether the side already has a live Missile Launcher, so that none out of reach is added. */
export function _aiLauncherOutOfReachFull(buildings: readonly Building[], side: SideKey): boolean {
  return pending('_aiLauncherOutOfReachFull', false);
}

/** How much enemy missile defence the side knows of. */
export function _aiEnemyMissileDefence(st: AIState, side: SideKey): number {
  return pending('_aiEnemyMissileDefence', 0);
}

/** How many Splitters are wanted, for that many silos with warheads and enemy defences. */
export function _aiSplittersWanted(silos: number, defences: number): number {
  return pending('_aiSplittersWanted', 0);
}
