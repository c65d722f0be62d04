import { settleRecoil } from '../combat/recoil';
import { fxSpawnInView } from '../effects/in-view';
import { spawnEffect } from '../effects/pool';
import { SILO_DOOR_OPEN, siloLaunch } from '../strikes/silo';
import { updateTacticalAutoTarget } from '../strikes/tactical-auto-target';
import { updateTacticalStrikeQueue } from '../strikes/tactical-launcher';
import { invalidateRadarCache } from '../vision/fog';
import { isPumping } from '../world/building-states';
import { BDEF, buildingMaxAmmo, UPGRADE_DATA } from '../world/buildings';
import { BUILD_START_HP_FRAC, type Building } from '../world/entity';
import { hooks } from '../world/hooks';
import type { SeatKey } from '../world/match-setup';
import { getOil, payOil, setOil } from '../world/oil';
import { cosmeticRandom } from '../world/random';
import {
  applyTargetingOptics,
  applyWallMaterial,
  isResearchFlag,
  type ResearchKey,
  TECH_RESEARCH,
} from '../world/research';
import { getSlot } from '../world/seats';
import { clock, frame, match, sides } from '../world/state';
import { safeStats } from '../world/statistics';
import { BAD_NEWS, GOOD_NEWS, NEWS } from '../world/tones';
import { buildingDoorTick, siloDoorTick } from './doors';
import { getBuildingIncome } from './power';
import { trainUnits } from './production';

/** Hit points that a repairing building regains a second. */
const REPAIR_HP_PER_SEC = 15;
/** Oil paid for each hit point. */
const REPAIR_OIL_PER_HP = 0.5;
/** Oil a second while a building is being repaired. */
export const REPAIR_PRICE = REPAIR_HP_PER_SEC * REPAIR_OIL_PER_HP;
/** Repairs are paid for and done in steps of this many seconds. */
const REPAIR_STEP = 0.25;

/**
 * A building smokes below the first share of its hit points. Below the second share it also burns: each puff of smoke
 * then has this chance to come with fire.
 */
const SMOKES_BELOW = 0.4;
const BURNS_BELOW = 0.15;
const FIRE_CHANCE = 0.4;

/** Default seconds to add one piece of free ammunition, and to build one missile. */
const DEFAULT_RELOAD = 8;
const DEFAULT_ASSEMBLY = 6;

/**
 * One step of every living building. A building that is completed here counts as finished at once, but gets its power
 * only after this step.
 */
export function updateBuildings(dt: number): void {
  for (const building of frame.frameBuildings) {
    smoke(building, dt);
    pumpOil(building, dt);
    construct(building, dt);
    upgrade(building, dt);
    research(building, dt);
    restock(building, dt);
    assembleMissiles(building, dt);
    if (building.def.launcher === 'tactical') {
      updateTacticalStrikeQueue(building);
      updateTacticalAutoTarget(building);
    }
    buildingDoorTick(building, dt);
    settleRecoil(building, dt);
    moveSiloLid(building, dt);
    trainUnits(building, dt);
    repair(building, dt);
  }
}

/** The worse the damage, the more often the building smokes. The timer runs even while the building is out of view. */
export function smoke(building: Building, dt: number): void {
  const health = building.hp / building.maxHp;
  if (building.constructing || health >= SMOKES_BELOW) return;
  building.chimneyTimer += dt;
  const severity = 1 - health / SMOKES_BELOW;
  if (building.chimneyTimer < 0.4 - 0.25 * severity) return;
  building.chimneyTimer = 0;
  const { x, y, w, h } = building;
  if (!fxSpawnInView(x, y)) return;
  const dx = (cosmeticRandom() - 0.5) * w;
  const dy = (cosmeticRandom() - 0.5) * h * 0.5;
  spawnEffect('bldgsmoke', x + dx, y + dy - 0.3 * h);
  if (health < BURNS_BELOW && cosmeticRandom() < FIRE_CHANCE) {
    spawnEffect('fire', x + 0.6 * dx, y + 0.6 * dy - 0.2 * h);
  }
}

/** Only human players are paid here; computer opponents add up their income themselves. */
function pumpOil(building: Building, dt: number): void {
  const { side } = building;
  if (!isPumping(building) || side === 'neutral' || getSlot(side)?.type !== 'human') return;
  const earned = getBuildingIncome(building) * dt;
  setOil(side, getOil(side) + earned);
  safeStats(side).totalOilEarned += earned;
}

/** The hit points grow with the building. Damage during construction isn't repaired by this. */
function construct(building: Building, dt: number): void {
  if (!building.constructing) return;
  const { constructTime, maxHp } = building;
  const worked = Math.min(dt, Math.max(0, constructTime - building.constructProgress));
  if (constructTime > 0 && building.hp < maxHp) {
    building.hp = Math.min(maxHp, building.hp + (maxHp * (1 - BUILD_START_HP_FRAC) * worked) / constructTime);
  }
  building.constructProgress += dt;
  if (building.constructProgress < constructTime) return;
  building.constructing = false;
  building.constructProgress = constructTime;
  // The sum of many small gains may end just below the full value. Then the building would seem to need a repair.
  if (maxHp - building.hp < 0.01) building.hp = maxHp;
  invalidateRadarCache();
  announceBuilt(building);
}

export function announceBuilt(building: Building): void {
  if (!isLocal(building)) return;
  hooks.showNotification?.(`${BDEF[building.type].name} complete!`, GOOD_NEWS);
  hooks.playUI?.('complete');
}

/** The new level only takes effect when the upgrade is complete. */
function upgrade(building: Building, dt: number): void {
  const levels = building.upgrading && UPGRADE_DATA[building.type];
  if (!levels) return;
  building.upgradeTimer += dt;
  if (building.upgradeTimer < levels.upgradeTime) return;
  building.upgrading = false;
  building.upgradeTimer = 0;
  if (building.pendingUpgradeLevel) building.upgradeLevel = building.pendingUpgradeLevel;
  building.pendingUpgradeLevel = 0;
  if (building.side !== 'neutral') safeStats(building.side).upgradesDone++;
  invalidateRadarCache();
  clock.uiDirty = true;
  announceUpgrade(building);
}

export function announceUpgrade(building: Building): void {
  if (!isLocal(building)) return;
  hooks.showNotification?.(`${levelName(building)} upgraded to Lv.${building.upgradeLevel}!`, NEWS);
  hooks.playUI?.('complete');
}

/** A silo is named after what it launches. */
function levelName({ def, upgradeLevel }: Building): string {
  if (def.launcher !== 'silo' || upgradeLevel < 3) return def.name;
  return upgradeLevel === 3 ? 'Nuke Launcher' : 'Splitter Launcher';
}

// ---------------------------------------------------------------- research

function research(building: Building, dt: number): void {
  const { side } = building;
  if (!building.def.researches || building.constructing || !building.powered || side === 'neutral') return;
  if (!building.researchKey) startNextResearch(building);
  const key = building.researchKey;
  if (!key) return;
  building.researchTimer += dt;
  if (building.researchTimer < TECH_RESEARCH[key].time) return;
  // The next research starts before anything else, so that the research console never shows an idle Tech Center.
  startNextResearch(building);
  safeStats(side).researchDone++;
  const level = learn(side, key);
  applyToWhatStands(side, key);
  clock.uiDirty = true;
  if (isLocal(building)) announceResearch(key, level);
}

function startNextResearch(building: Building): void {
  building.researchKey = building.researchQueue.shift() ?? null;
  building.researchTimer = 0;
}

/** Level 0 stands for research without levels. */
export function announceResearch(key: ResearchKey, level: number): void {
  hooks.showNotification?.(`${TECH_RESEARCH[key].name}${level ? ` Lv.${level}` : ''} researched!`, NEWS);
  hooks.playResearchComplete?.();
}

/** Returns the new level; 0 for research without levels. */
function learn(side: SeatKey, key: ResearchKey): number {
  const known = sides.techResearch[side];
  if (isResearchFlag(key)) {
    known[key] = true;
    return 0;
  }
  known[key] = Math.min(TECH_RESEARCH[key].maxLevel, known[key] + 1);
  return known[key];
}

/**
 * Most research has an effect only where other code looks it up. These three kinds also change what is already on the
 * map.
 */
function applyToWhatStands(side: SeatKey, key: ResearchKey): void {
  if (key === 'radarRange') invalidateRadarCache();
  if (key === 'wallMaterial') applyWallMaterial(side, true);
  if (key === 'targetingOptics') applyTargetingOptics(side);
}

// ---------------------------------------------------------------- magazines and the silo

/** Reloads ammunition that costs nothing, one piece after the other. */
function restock(building: Building, dt: number): void {
  const { maxAmmo, paidAmmo, ammoReloadTime = DEFAULT_RELOAD } = building.def;
  if (!maxAmmo || paidAmmo || building.constructing || building.upgrading || !building.powered) return;
  const ammo = building.ammo ?? 0;
  if (ammo >= buildingMaxAmmo(building)) return;
  building.ammoReloadTimer += dt;
  if (building.ammoReloadTimer < ammoReloadTime) return;
  building.ammo = ammo + 1;
  building.ammoReloadTimer -= ammoReloadTime;
}

/** Builds missiles that were paid for. Without power the work pauses, but no progress is lost. */
function assembleMissiles(building: Building, dt: number): void {
  const { paidAmmo, missileBuildTime = DEFAULT_ASSEMBLY } = building.def;
  if (!paidAmmo || building.constructing || building.upgrading) return;
  if (building.ammoQueue <= 0) {
    building.ammoReloadTimer = 0;
    return;
  }
  if (!building.powered) return;
  building.ammoReloadTimer += dt;
  if (building.ammoReloadTimer < missileBuildTime) return;
  building.ammoReloadTimer -= missileBuildTime;
  building.ammoQueue--;
  building.ammo = (building.ammo ?? 0) + 1;
  if (isLocal(building)) hooks.playUI?.('unitready');
}

/** Moves a silo's lid. The missile that was ordered leaves as soon as the lid is open. */
function moveSiloLid(building: Building, dt: number): void {
  if (building.def.launcher !== 'silo' || building.siloDoorT === undefined) return;
  siloDoorTick(building, dt);
  // One long step may run through the whole cycle of the lid and reset `siloDoorT`. The lid was then open in between.
  const isOpen = building.siloDoorT === undefined || building.siloDoorT >= SILO_DOOR_OPEN;
  if (building.siloOrder && isOpen) siloLaunch(building);
}

// ---------------------------------------------------------------- repair

/** Begins or ends a repair. Ending it drops the current step, which isn't paid for yet. */
export function setRepairing(building: Building, repairing: boolean): void {
  building.repairing = repairing;
  if (!repairing) building.repairTimer = 0;
}

function repair(building: Building, dt: number): void {
  if (!building.repairing || building.constructing) return;
  if (building.hp >= building.maxHp) {
    building.repairing = false;
    return;
  }
  building.repairTimer += dt;
  if (building.repairTimer < REPAIR_STEP) return;
  building.repairTimer -= REPAIR_STEP;
  payAndMend(building);
}

/** The last step costs as much as the others, even if only a few hit points are missing. */
function payAndMend(building: Building): void {
  const { side } = building;
  const healed = REPAIR_HP_PER_SEC * REPAIR_STEP;
  const price = healed * REPAIR_OIL_PER_HP;
  if (getOil(side) < price) {
    building.repairing = false;
    if (isLocal(building)) announceRepairEnd(false);
    return;
  }
  payOil(side, price);
  building.hp = Math.min(building.maxHp, building.hp + healed);
  building.repairing = building.hp < building.maxHp;
  if (!isLocal(building)) return;
  // The panel isn't redrawn for the repairs of other sides: computer opponents repair all the time.
  clock.uiDirty = true;
  if (!building.repairing) announceRepairEnd(true);
}

/** Tells the player that a repair is done, or that there isn't enough oil to continue. */
export function announceRepairEnd(isDone: boolean): void {
  if (isDone) hooks.showNotification?.('Repair complete', GOOD_NEWS);
  else hooks.showNotification?.('Not enough oil to repair', BAD_NEWS);
}

function isLocal(building: Building): boolean {
  return building.side === match.localSide;
}
