import { BDEF, SILO_REACH_LEVEL, UPGRADE_DATA } from '../../../world/buildings';
import { getOil } from '../../../world/oil';
import { frame } from '../../../world/state';
import { areAllies } from '../../../world/teams';
import { aiCalmShieldLate } from '../../calm/deterrent';
import { aiCanTarget } from '../../knowledge/sight';
import { getAllBuildings } from '../../own';
import {
  AI_CALM_SHIELD_CAP,
  AI_SHIELD_CAP,
  AI_SHIELD_HIT_CAP,
  aiCounterBatteryNeed,
  aiShieldsWanted,
} from '../../strikes/doctrine';
import type { Turn } from '../../turn';
import { isUpgradable } from '../build-check/census';
import { isStarved } from '../build-check/power';
import type { QueueItem } from '../build-check/spending';
import { aiSaveCheck, aiSaveDone } from '../saving';
import { buildTurret } from '../turrets';
import { startUpgrade } from '../upkeep';

/** For this many seconds after a missile strike the side adds shields, and for this many they come first. */
const HIT_MEMORY_S = 120;
const HIT_ALARM_S = 60;
/** Shields that the side adds after a missile strike. */
const SHIELDS_AFTER_HIT = 2;

/** Plans shields against enemy launchers and saves oil for the next shield or launcher upgrade. */
export function answerLaunchers(t: Turn, queue: QueueItem[], launcherLevels: readonly number[]): void {
  const { check, military, saving } = t;
  const isWary = !!(t.pDef.counterBattery || t.pDef.calm);
  const enemyLaunchers = isWary ? countKnownLaunchers(t) : 0;
  setShieldTarget(t, isWary, enemyLaunchers);
  if (check.numMissileShield < check.shieldTarget && t.phase >= 2) {
    const isUrgent = t.now - military.hitByMissile < HIT_ALARM_S || (t.pDef.calm && enemyLaunchers > 0);
    if (isUrgent) queue.unshift(shieldItem(t));
    else queue.push(shieldItem(t));
  }
  saving.cbReserve = 0;
  if (isWary && t.phase >= 2 && !saving.savingForTech) counterBatteries(t, queue, enemyLaunchers, launcherLevels);
}

function countKnownLaunchers(t: Turn): number {
  let count = 0;
  for (const building of frame.frameBuildings) {
    if (building.type !== 'MISSILE_LAUNCHER' && building.type !== 'TACTICAL_LAUNCHER') continue;
    if (!building.dead && !areAllies(t.side, building.side) && aiCanTarget(t, building)) count++;
  }
  return count;
}

function setShieldTarget({ now, pDef, check, military }: Turn, isWary: boolean, enemyLaunchers: number): void {
  let target = check.shieldTarget;
  if (isWary) target = aiShieldsWanted(target, enemyLaunchers);
  if (now - military.hitByMissile < HIT_MEMORY_S) target = Math.max(target, check.numMissileShield + SHIELDS_AFTER_HIT);
  if (pDef.counterBattery) target = Math.min(target, AI_SHIELD_CAP);
  else if (pDef.calm) target = Math.max(Math.min(target, AI_CALM_SHIELD_CAP), aiCalmShieldLate(now));
  else target = Math.min(target, AI_SHIELD_HIT_CAP);
  check.shieldTarget = target;
}

function shieldItem(t: Turn): QueueItem {
  return { type: 'MISSILE_SHIELD', cost: BDEF.MISSILE_SHIELD.cost, fn: () => buildTurret(t, 'MISSILE_SHIELD') };
}

/** Buys the next shield, or an upgrade that lets a launcher reach farther. Saves the oil until the side can pay. */
function counterBatteries(
  t: Turn,
  queue: QueueItem[],
  enemyLaunchers: number,
  launcherLevels: readonly number[],
): void {
  const { side, pDef, check, saving } = t;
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
    if (!aiSaveCheck(t, 'COUNTER_BATTERY', need.cost, bank, true)) return;
    saving.cbReserve = need.cost;
    saving.cbGoal = need.goal;
  } else if (need.goal === 'MISSILE_SHIELD' ? buyShield(t, queue) : extendReach(t, need.cost)) {
    aiSaveDone(t, 'COUNTER_BATTERY');
  }
}

function buyShield(t: Turn, queue: QueueItem[]): boolean {
  if (isStarved(t) || !buildTurret(t, 'MISSILE_SHIELD')) return false;
  const planned = queue.findIndex(({ type }) => type === 'MISSILE_SHIELD');
  if (planned >= 0) queue.splice(planned, 1);
  return true;
}

function extendReach(t: Turn, cost: number): boolean {
  const launchers = getAllBuildings(t, 'MISSILE_LAUNCHER');
  const launcher = launchers.find((candidate) => isUpgradable(candidate) && candidate.upgradeLevel < SILO_REACH_LEVEL);
  return !!launcher && startUpgrade(t, launcher, cost, launcher.upgradeLevel);
}
