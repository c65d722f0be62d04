import { getBuildingIncome } from '../../../economy/power';
import { isFinished, isWorking } from '../../../world/building-states';
import type { BuildingType } from '../../../world/buildings';
import type { Building } from '../../../world/entity';
import type { Turn } from '../../turn';
import type { BuildCheck } from './findings';

type CountKey = Extract<keyof BuildCheck, `num${string}`>;

/** The field that counts each type. Types that are missing here aren't counted. */
const COUNT_OF: { readonly [type in BuildingType]?: CountKey } = {
  OIL_DERRICK: 'numDerricks',
  OIL_PLATFORM: 'numPlatforms',
  POWER_PLANT: 'numPP',
  NUCLEAR_PLANT: 'numNuclear',
  BARRACKS: 'numBarracks',
  VEHICLE_FACTORY: 'numFactory',
  AIRFIELD: 'numAirfield',
  NAVAL_DOCK: 'numDock',
  RADAR: 'numRadar',
  MISSILE_LAUNCHER: 'numMissile',
  GUN_TURRET: 'numGunTurrets',
  AA_TURRET: 'numAATurrets',
  SAM_TOWER: 'numSamTowers',
  TESLA_COIL: 'numTeslaCoils',
  BUNKER: 'numBunker',
  MISSILE_SHIELD: 'numMissileShield',
  SHADOW_LAUNCHER: 'numShadowLauncher',
  TACTICAL_LAUNCHER: 'numTactical',
  EXPERIMENTAL_FACTORY: 'numExpFactory',
  ARTILLERY_TOWER: 'numArtTowers',
};

/** Counts the side's buildings, including those that are only paid for: otherwise they would be bought twice. */
export function countBuildings(t: Turn): void {
  const { buildings, economy, check } = t;
  for (const { type, constructing } of buildings) {
    if (constructing) addPending(t, type);
    else count(t, type, 1);
  }
  for (const { type } of economy.placeQueue) addPending(t, type);
  for (const [type, pending] of check.pendingTypes) count(t, type, pending);
}

function addPending({ check }: Turn, type: BuildingType): void {
  check.pendingTypes.set(type, (check.pendingTypes.get(type) ?? 0) + 1);
}

function count({ check }: Turn, type: BuildingType, more: number): void {
  const key = COUNT_OF[type];
  if (key) check[key] += more;
}

/** Whether an upgrade of a building could start now. */
export function isUpgradable(building: Building): boolean {
  return isWorking(building) && !building.repairing;
}

/** The income of a side's finished buildings, oil a second. */
export function incomeOf(buildings: readonly Building[]): number {
  let income = 0;
  for (const building of buildings) if (isFinished(building)) income += getBuildingIncome(building);
  return income;
}
