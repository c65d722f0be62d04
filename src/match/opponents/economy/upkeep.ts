import { setRepairing } from '../../economy/building-tick';
import { buyUpgrade } from '../../economy/purchases';
import { isFinished, isWell } from '../../world/building-states';
import {
  type BuildingType,
  SILO_SPLITTER_LEVEL,
  SILO_WARHEAD_LEVEL,
  UPGRADE_DATA,
  type UpgradeDef,
} from '../../world/buildings';
import type { Building } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { getOil } from '../../world/oil';
import { aiCalmNukeCapped } from '../calm/deterrent';
import { canAfford, getAllBuildings } from '../own';
import { aiEnemyMissileDefence, aiNukeAllowed, aiSplitterAllowed, aiSplittersWanted } from '../strikes/siting';
import type { Phase, Turn } from '../turn';
import { isUpgradable } from './build-check/census';
import { AI_DERRICK_UPGRADE_MARGIN, aiUpgradeCap } from './saving';

/** Buildings below this share of their health are repaired while the side has more oil than this. */
const REPAIR_BELOW = 0.85;
const REPAIR_BANK = 200;

/** The oil needed to upgrade an extractor from level 1, and from level 2. Some sides invest sooner. */
const EXTRACTOR_FLOORS = [400, 600] as const;
const ECONOMIST_FLOORS = [250, 400] as const;

/** The phase from which, and the oil above which, the power plants are upgraded. */
const PLANTS: readonly { type: BuildingType; phase: Phase; bank: number }[] = [
  { type: 'POWER_PLANT', phase: 2, bank: 800 },
  { type: 'NUCLEAR_PLANT', phase: 3, bank: 1500 },
];
const PLANT_LEVELS = 3;

/** With more oil than this, a side that puts technology first upgrades its launchers before the repairs. */
const LAUNCHER_BANK = 500;
/** When a side that puts technology first buys a warhead, and when all others do. */
const EARLY_NUKE = { phase: 2, bank: 2000 };
const NUKE = { phase: 3, bank: 5000 };
const AI_SPLITTER_OIL = 9000;

/** The order of upgrades, and the oil needed for each type; `upgradeBank` decides for types without an amount here. */
const UPGRADE_ORDER: readonly BuildingType[] = [
  'OIL_DERRICK',
  'OIL_PLATFORM',
  'RADAR',
  'GUN_TURRET',
  'AA_TURRET',
  'TESLA_COIL',
  'SAM_TOWER',
  'ARTILLERY_TOWER',
  'MISSILE_SHIELD',
  'MISSILE_LAUNCHER',
];
const UPGRADE_BANKS: { readonly [type in BuildingType]?: number } = {
  RADAR: 400,
  GUN_TURRET: 500,
  AA_TURRET: 500,
  TESLA_COIL: 500,
  SAM_TOWER: 500,
  ARTILLERY_TOWER: 500,
  MISSILE_SHIELD: 500,
};
const OTHER_UPGRADE_BANK = 800;
/** Types that are upgraded in a step of their own, or never. */
const NOT_IN_ORDER: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'POWER_PLANT',
  'NUCLEAR_PLANT',
  'TACTICAL_LAUNCHER',
]);

/**
 * Repairs what is damaged and upgrades what is worth it. Runs right after a build check. Upgrades that pay for
 * themselves come first; repairs go on even while the side saves.
 */
export function repairAndUpgrade(t: Turn): void {
  const isFrozen = t.saving.savingForTech;
  if (!isFrozen) {
    upgradeExtractors(t);
    upgradePlants(t);
    if (t.pDef.techFirst) upgradeLaunchersFirst(t);
  }
  startRepairs(t);
  if (!isFrozen) upgradeTheRest(t);
}

// ---------------------------------------------------------------- oil, power and launchers

function upgradeExtractors(t: Turn): void {
  const isEconomist = t.pDef.techFirst || t.pDef.calm;
  const floors = isEconomist ? ECONOMIST_FLOORS : EXTRACTOR_FLOORS;
  for (const building of t.buildings) {
    if (building.type !== 'OIL_DERRICK' && building.type !== 'OIL_PLATFORM') continue;
    if (isUpgradable(building) && t.oil > (floors[building.upgradeLevel - 1] ?? Number.POSITIVE_INFINITY)) {
      upgradeIfPaid(t, building);
    }
  }
}

function upgradePlants(t: Turn): void {
  for (const { type, phase, bank } of PLANTS) {
    if (t.phase < phase) continue;
    for (const plant of getAllBuildings(t, type)) {
      if (isUpgradable(plant) && plant.upgradeLevel < PLANT_LEVELS && t.oil > bank) upgradeIfPaid(t, plant);
    }
  }
}

function upgradeLaunchersFirst(t: Turn): void {
  if (t.phase < 2) return;
  for (const launcher of getAllBuildings(t, 'MISSILE_LAUNCHER')) {
    const { upgradeLevel } = launcher;
    if (!isUpgradable(launcher) || upgradeLevel >= SILO_WARHEAD_LEVEL || t.oil <= LAUNCHER_BANK) continue;
    if (upgradeLevel + 1 < SILO_WARHEAD_LEVEL || aiNukeAllowed(t.now)) upgradeIfPaid(t, launcher);
  }
}

// ---------------------------------------------------------------- repairs

function startRepairs(t: Turn): void {
  if (t.oil <= REPAIR_BANK) return;
  for (const building of t.buildings) {
    if (isFinished(building) && building.hp < REPAIR_BELOW * building.maxHp) setRepairing(building, true);
  }
}

// ---------------------------------------------------------------- everything else, in order

function upgradeTheRest(t: Turn): void {
  const splitters = makeSplitterQuota(t);
  for (const type of upgradeOrder(t)) {
    const upgrades = UPGRADE_DATA[type];
    if (!upgrades) continue;
    for (const building of getAllBuildings(t, type)) {
      if (!isUpgradable(building) || building.upgradeLevel >= upgrades.maxLevel) continue;
      if (type === 'MISSILE_LAUNCHER' && building.upgradeLevel >= SILO_WARHEAD_LEVEL)
        buySplitter(t, building, splitters);
      else if (isWorthUpgrade(t, building, upgrades)) upgradeIfPaid(t, building);
    }
  }
}

function upgradeOrder({ pDef }: Turn): readonly BuildingType[] {
  const unlisted = (Object.keys(UPGRADE_DATA) as BuildingType[]).filter(
    (type) => !UPGRADE_ORDER.includes(type) && !NOT_IN_ORDER.has(type),
  );
  const order = [...UPGRADE_ORDER, ...unlisted];
  // Counter-batteries must outrange the enemy's launchers before anything else gets better.
  return pDef.counterBattery ? ['MISSILE_LAUNCHER', ...order.filter((type) => type !== 'MISSILE_LAUNCHER')] : order;
}

function isWorthUpgrade(t: Turn, building: Building, upgrades: Readonly<UpgradeDef>): boolean {
  if (t.phase < 2 || t.oil < upgradeBank(t, building, upgrades)) return false;
  return (
    building.type !== 'MISSILE_LAUNCHER' || building.upgradeLevel < SILO_WARHEAD_LEVEL - 1 || isNukeDue(t, building)
  );
}

function upgradeBank({ pDef }: Turn, building: Building, upgrades: Readonly<UpgradeDef>): number {
  const { type, upgradeLevel } = building;
  const isFirstReach = type === 'MISSILE_LAUNCHER' && upgradeLevel === 1 && pDef.counterBattery;
  if (isWell(building) || isFirstReach) return upgrades.upgradeCosts[upgradeLevel - 1] + AI_DERRICK_UPGRADE_MARGIN;
  return UPGRADE_BANKS[type] ?? OTHER_UPGRADE_BANK;
}

function isNukeDue(t: Turn, launcher: Building): boolean {
  const { now, phase, pDef } = t;
  const { phase: from, bank } = pDef.techFirst ? EARLY_NUKE : NUKE;
  if (!aiNukeAllowed(now) || phase < from || t.oil < bank) return false;
  if (!pDef.calm) return true;
  const others = getAllBuildings(t, 'MISSILE_LAUNCHER').filter((other) => other !== launcher && !other.dead);
  return !aiCalmNukeCapped(others);
}

// ---------------------------------------------------------------- Splitters

interface SplitterQuota {
  held: number;
  wanted: number;
}

/** Returns a function that counts, at its first call, the Splitters that the side holds and wants. */
function makeSplitterQuota(t: Turn): () => SplitterQuota {
  let quota: SplitterQuota | null = null;
  return () => {
    if (quota) return quota;
    const silos = getAllBuildings(t, 'MISSILE_LAUNCHER').filter((b) => !b.dead && b.upgradeLevel >= SILO_WARHEAD_LEVEL);
    const held = silos.filter((b) => b.upgradeLevel >= SILO_SPLITTER_LEVEL || b.upgrading).length;
    quota = { held, wanted: aiSplittersWanted(silos.length, aiEnemyMissileDefence(t)) };
    return quota;
  };
}

/** Only a warhead that splits gets through missile defence. */
function buySplitter(t: Turn, launcher: Building, splitters: () => SplitterQuota): void {
  if (!aiSplitterAllowed(t.now) || t.phase < 3 || t.oil < AI_SPLITTER_OIL) return;
  const quota = splitters();
  if (quota.held < quota.wanted && upgradeIfPaid(t, launcher)) quota.held++;
}

// ---------------------------------------------------------------- the gate

function upgradeIfPaid(t: Turn, building: Building): boolean {
  const { upgradeLevel } = building;
  const cost = UPGRADE_DATA[building.type]?.upgradeCosts[upgradeLevel - 1];
  return cost !== undefined && canAfford(t, cost) && startUpgrade(t, building, cost, upgradeLevel);
}

/**
 * Every pass starts its upgrades here. Returns false when the upgrade isn't possible or the profile doesn't allow the
 * next level. The caller checks the oil.
 */
export function startUpgrade(t: Turn, building: Building, cost: number, level: number): boolean {
  const { type } = building;
  const next = level + 1;
  const upgrades = UPGRADE_DATA[type];
  if (upgrades && next > aiUpgradeCap(t.pDef, type, upgrades.maxLevel)) return false;
  if (buyUpgrade(building)) return false;
  t.oil = getOil(t.side);
  const bank = Math.floor(getOil(t.side));
  hooks.aiLog?.(t.side, `UPGRADE: ${type} Lv${level}→Lv${next}${nameOf(type, next)} cost=${cost} oil=${bank}`);
  return true;
}

function nameOf(type: BuildingType, level: number): string {
  if (type !== 'MISSILE_LAUNCHER' || level < SILO_WARHEAD_LEVEL) return '';
  return level >= SILO_SPLITTER_LEVEL ? ' (SPLITTER)' : ' (NUKE)';
}
