import { BDEF, UPGRADE_DATA } from '../../../world/buildings';
import { getOil } from '../../../world/oil';
import type { AITick } from '../../../world/records/opponents';
import { frame } from '../../../world/state';
import { areAllies } from '../../../world/teams';
import { aiCalmShieldLate } from '../../calm/deterrent';
import { aiCanTarget } from '../../knowledge/sight';
import {
  AI_CALM_SHIELD_CAP,
  AI_SHIELD_CAP,
  AI_SHIELD_HIT_CAP,
  aiCounterBatteryNeed,
  aiShieldsWanted,
} from '../../strikes/doctrine';
import type { BuildCheck } from '../build-check';
import { isUpgradable } from '../build-check/census';
import { isStarved } from '../build-check/power';
import type { QueueItem } from '../build-check/spending';
import { aiSaveCheck, aiSaveDone } from '../saving';
import { startUpgrade } from '../upkeep';

/** Seconds after a missile strike in which the side adds shields, and in which they come before everything else. */
const HIT_MEMORY_S = 120;
const HIT_ALARM_S = 60;
/** Shields it adds then. */
const SHIELDS_AFTER_HIT = 2;
/** The level at which a launcher reaches the enemy's. */
const REACH_LEVEL = 2;

/** Plans shields against enemy launchers and keeps the oil for the next answer to them. */
export function answerLaunchers(check: BuildCheck, queue: QueueItem[], launcherLevels: readonly number[]): void {
  const { t } = check;
  const isWary = !!(t.pDef.counterBattery || t.pDef.calm);
  const enemyLaunchers = isWary ? countKnownLaunchers(t) : 0;
  setShieldTarget(check, isWary, enemyLaunchers);
  if (check.numMissileShield < check.shieldTarget && t.phase >= 2) {
    const isUrgent = t.now - t.st.hitByMissile < HIT_ALARM_S || (t.pDef.calm && enemyLaunchers > 0);
    if (isUrgent) queue.unshift(shieldItem(check));
    else queue.push(shieldItem(check));
  }
  t.st.cbReserve = 0;
  if (isWary && t.phase >= 2 && !t.st.savingForTech) counterBatteries(check, queue, enemyLaunchers, launcherLevels);
}

function countKnownLaunchers(t: AITick): number {
  let count = 0;
  for (const building of frame.frameBuildings) {
    if (building.type !== 'MISSILE_LAUNCHER' && building.type !== 'TACTICAL_LAUNCHER') continue;
    if (!building.dead && !areAllies(t.side, building.side) && aiCanTarget(t.st, t.side, building)) count++;
  }
  return count;
}

function setShieldTarget(check: BuildCheck, isWary: boolean, enemyLaunchers: number): void {
  const { st, now, pDef } = check.t;
  let target = check.shieldTarget;
  if (isWary) target = aiShieldsWanted(target, enemyLaunchers);
  if (now - st.hitByMissile < HIT_MEMORY_S) target = Math.max(target, check.numMissileShield + SHIELDS_AFTER_HIT);
  if (pDef.counterBattery) target = Math.min(target, AI_SHIELD_CAP);
  else if (pDef.calm) target = Math.max(Math.min(target, AI_CALM_SHIELD_CAP), aiCalmShieldLate(now));
  else target = Math.min(target, AI_SHIELD_HIT_CAP);
  check.shieldTarget = target;
}

function shieldItem(check: BuildCheck): QueueItem {
  const { h } = check.t;
  return { type: 'MISSILE_SHIELD', cost: BDEF.MISSILE_SHIELD.cost, fn: () => h.buildTurret('MISSILE_SHIELD') };
}

/** Buys the next shield or a launcher's reach as soon as the bank covers it, and leaves nobody else the oil before. */
function counterBatteries(
  check: BuildCheck,
  queue: QueueItem[],
  enemyLaunchers: number,
  launcherLevels: readonly number[],
): void {
  const { st, now, side, pDef } = check.t;
  const need = aiCounterBatteryNeed(
    check.numMissileShield,
    check.shieldTarget,
    enemyLaunchers,
    pDef.counterBattery ? launcherLevels : [],
    BDEF.MISSILE_SHIELD.cost,
    UPGRADE_DATA.MISSILE_LAUNCHER?.upgradeCosts[0] ?? 0,
  );
  if (!need) return;
  const bank = getOil(side);
  if (bank < need.cost) {
    if (!aiSaveCheck(st, now, 'COUNTER_BATTERY', need.cost, bank, true)) return;
    st.cbReserve = need.cost;
    st.cbGoal = need.goal;
  } else if (need.goal === 'MISSILE_SHIELD' ? buyShield(check, queue) : extendReach(check.t, need.cost)) {
    aiSaveDone(st, 'COUNTER_BATTERY');
  }
}

function buyShield(check: BuildCheck, queue: QueueItem[]): boolean {
  if (isStarved(check) || !check.t.h.buildTurret('MISSILE_SHIELD')) return false;
  const planned = queue.findIndex(({ type }) => type === 'MISSILE_SHIELD');
  if (planned >= 0) queue.splice(planned, 1);
  return true;
}

function extendReach(t: AITick, cost: number): boolean {
  const launchers = t.h.getAllBuildings('MISSILE_LAUNCHER');
  const launcher = launchers.find((candidate) => isUpgradable(candidate) && candidate.upgradeLevel < REACH_LEVEL);
  return !!launcher && startUpgrade(t, launcher, cost, launcher.upgradeLevel);
}
