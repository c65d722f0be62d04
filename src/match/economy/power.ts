import { BDEF, type BuildingType, UPGRADE_DATA } from '../world/buildings';
import type { Building } from '../world/entity';
import type { SeatKey } from '../world/match-setup';
import { getActiveSlots } from '../world/seats';
import { frame, match, sides } from '../world/state';

/** Overclocked Power multiplies what a plant supplies by this. */
const OVERCLOCK_FACTOR = 1.4;
/** What each level of Derrick Boost adds to a derrick's income, as a share of it. */
const DERRICK_BOOST_STEP = 0.25;

/**
 * Decides for every active side which buildings have power. `updateBuildings` runs before this and uses the result of
 * the last frame. All other code that needs to know whether a building has power runs later.
 */
export function updatePower(): void {
  for (const slot of getActiveSlots()) {
    updatePowerForSide(slot.side);
    if (slot.side === match.localSide) showBalance();
  }
}

/** Adds up the local side's power for a guest's top bar. The host decides which buildings have power. */
export function countLocalPower(): void {
  if (match.localSide === 'neutral') return;
  addUp(frame.frameSideBuildings[match.localSide]);
  showBalance();
}

/** How much power a side's buildings supply and use, as its player would see it. All calls return the same record. */
export function powerOf(side: SeatKey): Readonly<Pick<typeof balance, 'supply' | 'draw'>> {
  addUp(frame.frameSideBuildings[side]);
  return balance;
}

function showBalance(): void {
  sides.powerMax = balance.supply;
  sides.powerUsed = balance.draw;
}

/**
 * The sums for the side that `addUp` counted last. All sides share one record, since this runs for every side in every
 * frame.
 */
const balance = {
  supply: 0,
  /** What the side uses, as the player sees it. */
  draw: 0,
  /** What all buildings that stop without power need together. */
  demand: 0,
};

/** Decides which finished buildings of a side have power. Buildings under construction neither get nor need power. */
function updatePowerForSide(side: SeatKey): void {
  const buildings = frame.frameSideBuildings[side] ?? [];
  addUp(buildings);
  const isShort = balance.supply < balance.demand && !match.sandboxMode;
  for (const building of buildings) {
    if (building.constructing) continue;
    if (isShort && building.def.needsPower) consumers.push(building);
    else building.powered = true;
  }
  if (isShort) shareOut(balance.supply);
}

function addUp(buildings: readonly Building[]): void {
  balance.supply = 0;
  balance.draw = 0;
  balance.demand = 0;
  for (const building of buildings) {
    if (building.constructing) continue;
    if (building.def.needsPower) balance.demand += drawOf(building);
    // The Command Center runs on its own generator.
    if (building.type === 'COMMAND_CENTER') continue;
    const power = getBuildingPower(building);
    if (power > 0) balance.supply += power;
    else balance.draw -= power;
  }
}

const consumers: Building[] = [];

/**
 * Shares out the power when there isn't enough. Urgent buildings come first. A building that needs more than the
 * remaining power is skipped.
 */
function shareOut(supply: number): void {
  consumers.sort(byUrgency);
  let left = supply;
  for (const building of consumers) {
    const draw = drawOf(building);
    building.powered = draw <= left;
    if (building.powered) left -= draw;
  }
  consumers.length = 0;
}

/**
 * Among equally urgent buildings, the oldest comes first. Otherwise, the power could jump to another building whenever
 * the order of the list changes.
 */
function byUrgency(a: Building, b: Building): number {
  return powerTier(a.type) - powerTier(b.type) || a.id - b.id;
}

function drawOf(building: Building): number {
  return Math.abs(building.def.power) || 1;
}

// ---------------------------------------------------------------- who is lit first

const DEFENCE = 0;
const PRODUCTION = 1;
const THE_REST = 2;

let powerTierCache: Map<BuildingType, number> | null = null;

/**
 * How urgently a type needs power; 0 is the most urgent. This follows from the type's definition, so new types need no
 * entry.
 */
function powerTier(type: BuildingType): number {
  powerTierCache ??= sortIntoTiers();
  return powerTierCache.get(type) ?? THE_REST;
}

function sortIntoTiers(): Map<BuildingType, number> {
  const tiers = new Map<BuildingType, number>();
  for (const type of Object.keys(BDEF) as BuildingType[]) {
    const { attackType, manualOnly, maxAmmo, range, attack, canTrain } = BDEF[type];
    const shoots = attackType !== 'none';
    const intercepts = !shoots && !!maxAmmo && !!range && !attack;
    if ((shoots && !manualOnly) || intercepts) tiers.set(type, DEFENCE);
    else if (shoots || canTrain) tiers.set(type, PRODUCTION);
    else tiers.set(type, THE_REST);
  }
  return tiers;
}

// ---------------------------------------------------------------- rates of one building

/** The building's power at its level: above 0 it supplies, below 0 it draws. */
export function getBuildingPower(e: Building): number {
  const power = UPGRADE_DATA[e.type]?.power?.[e.upgradeLevel - 1] ?? e.def.power;
  return power > 0 && researchOf(e)?.overclockedPower ? Math.round(power * OVERCLOCK_FACTOR) : power;
}

/** The building's income at its level, oil a second. */
export function getBuildingIncome(e: Building): number {
  let income = UPGRADE_DATA[e.type]?.income?.[e.upgradeLevel - 1] ?? e.def.income ?? 0;
  const boost = e.def.onOil ? (researchOf(e)?.derrickBoost ?? 0) : 0;
  if (boost > 0) income = Math.round(income * (1 + DERRICK_BOOST_STEP * boost));
  return match.doubleIncome ? income * 2 : income;
}

function researchOf(e: Building) {
  return e.side === 'neutral' ? undefined : sides.techResearch[e.side];
}
