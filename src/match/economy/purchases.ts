import { isWorking } from '../world/building-states';
import { BDEF, type BuildingType, UPGRADE_DATA } from '../world/buildings';
import { type Building, beginConstruction, makeBuilding } from '../world/entity';
import type { SideKey } from '../world/match-setup';
import { getOil, payOil } from '../world/oil';
import type { Refusal } from '../world/records/orders';
import { pendingResearchLevel, type ResearchKey, TECH_RESEARCH } from '../world/research';
import { field, sides } from '../world/state';
import { statsBuildingPlaced } from '../world/statistics';
import { areAllies } from '../world/teams';
import { BAD_NEWS, IMPOSSIBLE, MISSING } from '../world/tones';
import { canPlaceBuildingForSide, extractorInReach, placementRefusalText, type ReasonRecord } from './placement';

/*
 * Buying buildings, their upgrades and research. Everything is paid for at once. The `buy…` functions return null if
 * that worked, else the reason for the refusal.
 */

// ---------------------------------------------------------------- buildings

/** Pays for a building and begins it with its top-left tile at (tx, ty). */
export function buyBuilding(type: BuildingType, tx: number, ty: number, side: SideKey): Refusal | null {
  const refusal = buildingRefusal(type, tx, ty, side);
  if (refusal) return refusal;
  payOil(side, BDEF[type].cost);
  startBuilding(type, tx, ty, side);
  return null;
}

/** Why the side can't begin that building there now; null when it can. */
export function buildingRefusal(type: BuildingType, tx: number, ty: number, side: SideKey): Refusal | null {
  const { cost } = BDEF[type];
  // Only the Command Center has no price: a side starts with it and can't buy another.
  if (cost === 0) return {};
  if (getOil(side) < cost) return { code: 'oil', text: placementRefusalText('cost', type), color: IMPOSSIBLE };
  if (!Number.isInteger(tx) || !Number.isInteger(ty)) return {};
  const why: ReasonRecord = {};
  if (canPlaceBuildingForSide(type, tx, ty, side, false, null, why)) return null;
  const isOthersDoing = why.reason === 'enemy' || why.reason === 'occupied';
  // If the site is also too far away, the player is told that instead. Otherwise he could find hidden buildings by
  // trying to build all over the map.
  const reason = (isOthersDoing && distanceRefusal(type, tx, ty, side)) || why.reason;
  const about = { refusedReason: reason, refusedType: type };
  return { code: 'place', about, text: placementRefusalText(reason, type), color: IMPOSSIBLE };
}

/** Why the side couldn't build there even if no building were in the way or too close; undefined if it could. */
function distanceRefusal(type: BuildingType, tx: number, ty: number, side: SideKey): ReasonRecord['reason'] {
  const { onOil, onSeaOil } = BDEF[type];
  if (onOil || onSeaOil) return extractorInReach(type, tx, ty, side) ? undefined : 'reach';
  const near = field.entities.filter((one): one is Building => one.isBuilding && areAllies(one.side, side));
  const why: ReasonRecord = {};
  canPlaceBuildingForSide(type, tx, ty, side, false, { blockers: [], near }, why);
  return why.reason;
}

/** Starts the construction of a building that has been paid for. */
export function startBuilding(type: BuildingType, tx: number, ty: number, side: SideKey): Building {
  const building = makeBuilding(type, tx, ty, side);
  beginConstruction(building);
  statsBuildingPlaced(side);
  return building;
}

// ---------------------------------------------------------------- levels of buildings

/** Begins a building's next level. */
export function buyUpgrade(building: Building): Refusal | null {
  const refusal = upgradeRefusal(building);
  if (refusal) return refusal;
  payOil(building.side, upgradePrice(building)!);
  building.upgrading = true;
  building.upgradeTimer = 0;
  building.pendingUpgradeLevel = building.upgradeLevel + 1;
  return null;
}

function upgradeRefusal(building: Building): Refusal | null {
  if (!UPGRADE_DATA[building.type]) return {};
  if (building.upgrading || building.constructing) return { code: 'busy' };
  const price = upgradePrice(building);
  if (price === null) return { code: 'max' };
  if (getOil(building.side) >= price) return null;
  return { code: 'oil', text: 'Not enough oil to upgrade', color: BAD_NEWS };
}

/** The building can be upgraded as soon as its owner can pay. */
export function canUpgrade(building: Building): boolean {
  return isWorking(building) && upgradePrice(building) !== null;
}

/** The price of the next level; null at the highest level. */
export function upgradePrice({ type, upgradeLevel }: Building): number | null {
  const upgrades = UPGRADE_DATA[type];
  return upgrades && upgradeLevel < upgrades.maxLevel ? upgrades.upgradeCosts[upgradeLevel - 1] : null;
}

// ---------------------------------------------------------------- research

/** Orders the next level of a research. It starts once the Tech Center has finished everything ordered before. */
export function buyResearch(center: Building, key: ResearchKey): Refusal | null {
  const refusal = researchRefusal(center, key);
  if (refusal) return refusal;
  payOil(center.side, researchPrice(center, key)!);
  if (center.researchKey) {
    center.researchQueue.push(key);
  } else {
    center.researchKey = key;
    center.researchTimer = 0;
  }
  return null;
}

/** Why the Tech Center can't research that now; null when it can. */
function researchRefusal(center: Building, key: ResearchKey): Refusal | null {
  const { name } = TECH_RESEARCH[key];
  const color = MISSING;
  if (center.constructing) return { code: 'busy', text: 'The Tech Center is still being built', color };
  if (!center.powered) return { code: 'power', text: `${name} needs power`, color };
  const price = researchPrice(center, key);
  if (price === null) return { code: 'max' };
  return getOil(center.side) < price ? { code: 'oil', text: `Not enough oil for ${name}`, color } : null;
}

/** The price of the next level that the side neither has nor has ordered; null if there is no such level. */
function researchPrice(center: Building, key: ResearchKey): number | null {
  const { side } = center;
  const level = pendingResearchLevel(center, key, side === 'neutral' ? null : sides.techResearch[side]);
  return TECH_RESEARCH[key].costs[level] ?? null;
}
