import type { Building } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { Point } from '../../world/records/geometry';

/** The most missile shields a counter-battery profile, any other one and a calm one keep. */
export const AI_SHIELD_CAP = 16;
export const AI_SHIELD_HIT_CAP = 6;
export const AI_CALM_SHIELD_CAP = 8;

/** The shields wanted, given the build check's own target and the enemy launchers known. */
export function _aiShieldsWanted(base: number, enemyLaunchers: number): number {
  return pending('_aiShieldsWanted', base);
}

/** The tile where a shield covers most power plants; all places in tiles, `jitter` in [0, 1). */
export function _aiShieldSpot(plants: readonly Point[], shields: readonly Point[], jitter: number): Point | null {
  return pending('_aiShieldSpot', null);
}

/** Whether a new Missile Launcher may be started, given the levels of those the side has. */
export function _aiMayBuildLauncher(levels: readonly number[], counterBattery: boolean): boolean {
  return pending('_aiMayBuildLauncher', true);
}

/** What the side needs next against enemy launchers. */
export function _aiCounterBatteryNeed(
  shields: number,
  shieldsWanted: number,
  enemyLaunchers: number,
  launcherLevels: readonly number[],
  shieldCost: number,
  upgradeCost: number,
): { goal: 'MISSILE_SHIELD' | 'MISSILE_LAUNCHER'; cost: number } | null {
  return pending('_aiCounterBatteryNeed', null);
}

/** Whether a blast would hit the side's friends. */
export function _aiBlastHitsFriends(side: SideKey, x: number, y: number, r: number): boolean {
  return pending('_aiBlastHitsFriends', false);
}

/** Every live building, in the order of the entity list. */
export function _aiBuildingsInEntityOrder(): Building[] {
  return pending('_aiBuildingsInEntityOrder', []);
}
