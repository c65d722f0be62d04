import { BDEF, UPGRADE_DATA } from '../../../world/buildings';
import { hooks } from '../../../world/hooks';
import { getOil } from '../../../world/oil';
import { aiCalmNukeTarget } from '../../calm/deterrent';
import { canAfford, getAllBuildings } from '../../own';
import { aiMayBuildLauncher } from '../../strikes/doctrine';
import { aiMissileLauncherAllowed, aiNukeAllowed } from '../../strikes/siting';
import type { Turn } from '../../turn';
import { aiDeterrentNeed } from '../budgets';
import type { DeterrentNeed } from '../memory';
import { aiSaveDone } from '../saving';
import { buildTurret } from '../turrets';
import { startUpgrade } from '../upkeep';
import { isUpgradable } from './census';
import { isStarved } from './power';

/*
 * A side that doesn't strike first keeps a warhead to deter its rivals. It gets one in three steps: a launcher, more
 * reach, the warhead.
 */

/** The level that a launcher must have for each step. */
const LEVEL_BEFORE = { DETERRENT_REACH: 1, DETERRENT_NUKE: 2 } as const;

/** The next step toward the deterrent; null when no step is wanted or possible. */
export function deterrentNeed(t: Turn): DeterrentNeed | null {
  const { now, pDef, calm } = t;
  if (!pDef.holdFire || pDef.noMissiles) return null;
  const levels = plannedLevels(t);
  const [reachCost, warheadCost] = UPGRADE_DATA.MISSILE_LAUNCHER?.upgradeCosts ?? [];
  return aiDeterrentNeed(
    levels,
    BDEF.MISSILE_LAUNCHER.cost,
    reachCost,
    warheadCost,
    mayBuild(t, levels),
    aiNukeAllowed(now),
    pDef.calm ? aiCalmNukeTarget(now, calm.calmIncome) : 1,
  );
}

/** The level that each launcher of the side will have once everything paid for is done. */
function plannedLevels(t: Turn): number[] {
  const levels: number[] = [];
  for (const { dead, upgradeLevel, upgrading } of getAllBuildings(t, 'MISSILE_LAUNCHER')) {
    if (!dead) levels.push(upgradeLevel + (upgrading ? 1 : 0));
  }
  for (const { type } of t.economy.placeQueue) if (type === 'MISSILE_LAUNCHER') levels.push(1);
  return levels;
}

function mayBuild({ now, pDef }: Turn, levels: readonly number[]): boolean {
  return aiMissileLauncherAllowed(now) && aiMayBuildLauncher(levels, pDef.counterBattery ?? false);
}

/** Buys the next step toward the deterrent once there is enough oil, before the defences can spend it. */
export function buyDeterrent(t: Turn): void {
  const { side, pDef, saving } = t;
  const need = saving.detGoal;
  if (!pDef.holdFire || !need || !canAfford(t, need.cost)) return;
  if (saving.savingForTech && saving.freezeGoal !== need.goal) return;
  if (!(need.goal === 'DETERRENT_BUILD' ? buildLauncher(t) : raiseLauncher(t, need))) return;
  aiSaveDone(t, need.goal);
  saving.savingForTech = false;
  saving.freezeGoal = null;
  hooks.aiLog?.(side, `DETERRENT ${need.goal} bought for ${need.cost} (oil ${Math.floor(getOil(side))})`);
}

function buildLauncher(t: Turn): boolean {
  return !isStarved(t) && mayBuild(t, plannedLevels(t)) && buildTurret(t, 'MISSILE_LAUNCHER');
}

function raiseLauncher(t: Turn, { goal, cost }: DeterrentNeed): boolean {
  if (goal === 'DETERRENT_BUILD') return false;
  const launcher = getAllBuildings(t, 'MISSILE_LAUNCHER').find(
    (candidate) => isUpgradable(candidate) && candidate.upgradeLevel === LEVEL_BEFORE[goal],
  );
  return !!launcher && startUpgrade(t, launcher, cost, launcher.upgradeLevel);
}
