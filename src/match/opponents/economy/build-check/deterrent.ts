import { BDEF, UPGRADE_DATA } from '../../../world/buildings';
import { hooks } from '../../../world/hooks';
import { getOil } from '../../../world/oil';
import type { AITick, DeterrentNeed } from '../../../world/records/opponents';
import { aiCalmNukeTarget } from '../../calm/deterrent';
import { aiMayBuildLauncher } from '../../strikes/doctrine';
import { aiMissileLauncherAllowed, aiNukeAllowed } from '../../strikes/siting';
import { aiDeterrentNeed } from '../budgets';
import type { BuildCheck } from '../build-check';
import { aiSaveDone } from '../saving';
import { startUpgrade } from '../upkeep';
import { isUpgradable } from './census';
import { isStarved } from './power';

/*
 * A side that doesn't strike first keeps a warhead, so that nobody strikes it. It gets there step by step: a launcher,
 * its reach, the warhead.
 */

/** The level of the launcher that each step raises. */
const LEVEL_BEFORE = { DETERRENT_REACH: 1, DETERRENT_NUKE: 2 } as const;

/** The next step toward the deterrent; null when none is wanted or can be taken. */
export function deterrentNeed({ t }: BuildCheck): DeterrentNeed | null {
  const { st, now, pDef } = t;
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
    pDef.calm ? aiCalmNukeTarget(now, st.calmIncome) : 1,
  );
}

/** The level that each launcher of the side will have once everything paid for is done. */
function plannedLevels({ st, h }: AITick): number[] {
  const levels: number[] = [];
  for (const { dead, upgradeLevel, upgrading } of h.getAllBuildings('MISSILE_LAUNCHER')) {
    if (!dead) levels.push(upgradeLevel + (upgrading ? 1 : 0));
  }
  for (const { type } of st.placeQueue) if (type === 'MISSILE_LAUNCHER') levels.push(1);
  return levels;
}

function mayBuild({ now, pDef }: AITick, levels: readonly number[]): boolean {
  return aiMissileLauncherAllowed(now) && aiMayBuildLauncher(levels, pDef.counterBattery ?? false);
}

/** Buys the next step toward the deterrent once the bank covers it, before the defences can spend the oil. */
export function buyDeterrent(check: BuildCheck): void {
  const { t } = check;
  const { st, side, pDef } = t;
  const need = st.detGoal;
  if (!pDef.holdFire || !need || !t.h.canAfford(need.cost)) return;
  if (st.savingForTech && st.freezeGoal !== need.goal) return;
  if (!(need.goal === 'DETERRENT_BUILD' ? buildLauncher(check) : raiseLauncher(t, need))) return;
  aiSaveDone(st, need.goal);
  st.savingForTech = false;
  st.freezeGoal = null;
  hooks.aiLog?.(side, `DETERRENT ${need.goal} bought for ${need.cost} (oil ${Math.floor(getOil(side))})`);
}

function buildLauncher(check: BuildCheck): boolean {
  const { t } = check;
  return !isStarved(check) && mayBuild(t, plannedLevels(t)) && t.h.buildTurret('MISSILE_LAUNCHER');
}

function raiseLauncher(t: AITick, { goal, cost }: DeterrentNeed): boolean {
  if (goal === 'DETERRENT_BUILD') return false;
  const launcher = t.h
    .getAllBuildings('MISSILE_LAUNCHER')
    .find((candidate) => isUpgradable(candidate) && candidate.upgradeLevel === LEVEL_BEFORE[goal]);
  return !!launcher && startUpgrade(t, launcher, cost, launcher.upgradeLevel);
}
