import { isWall } from './building-states';
import type { Building } from './entity';
import { type SeatKey, type SideKey, TILE } from './match-setup';
import { field, perSeat, sides } from './state';

/** Every research, in the order of the table below. */
export type ResearchKey =
  | 'buildingArmor'
  | 'infantryArmor'
  | 'vehicleArmor'
  | 'shipArmor'
  | 'aircraftArmor'
  | 'derrickBoost'
  | 'targetingOptics'
  | 'wallMaterial'
  | 'fireControl'
  | 'overclockedPower'
  | 'veteranCore'
  | 'fieldSalvage'
  | 'himarsRange'
  | 'sentinelRange'
  | 'aegisRange'
  | 'aircraftFlares'
  | 'radarRange'
  | 'tacticalRange'
  | 'tacticalDamage'
  | 'samRange'
  | 'sentinelRate'
  | 'sentinelSpeed'
  | 'aegisRate'
  | 'aegisSpeed';

export interface ResearchDef {
  name: string;
  maxLevel: number;
  /** Price of level 1, 2 and so on. */
  costs: readonly number[];
  /** Seconds for one level. */
  time: number;
  category: 'armor' | 'combat' | 'range' | 'economy';
}

/** Researches that are either done or not, and are kept as a flag. */
type ResearchFlag = 'overclockedPower' | 'veteranCore';

export function isResearchFlag(key: string): key is ResearchFlag {
  return key === 'overclockedPower' || key === 'veteranCore';
}

/** What one side has researched: a flag for each `ResearchFlag`, the completed level for every other key. */
export type SideResearch = { [key in ResearchKey]: key extends ResearchFlag ? boolean : number };

/** What a Tech Center can research. The research panel and a side's record use the same order. */
// biome-ignore format: one research a line
export const TECH_RESEARCH: Readonly<Record<ResearchKey, Readonly<ResearchDef>>> = {
  buildingArmor: {
    name: 'Building Armor', maxLevel: 5, costs: [600, 1200, 2400, 8000, 16000], time: 15, category: 'armor',
  },
  infantryArmor: {
    name: 'Infantry Armor', maxLevel: 5, costs: [600, 1200, 2400, 8000, 16000], time: 15, category: 'armor',
  },
  vehicleArmor: {
    name: 'Vehicle Armor', maxLevel: 5, costs: [600, 1200, 2400, 8000, 16000], time: 15, category: 'armor',
  },
  shipArmor: { name: 'Ship Armor', maxLevel: 5, costs: [600, 1200, 2400, 8000, 16000], time: 15, category: 'armor' },
  aircraftArmor: {
    name: 'Aircraft Armor', maxLevel: 5, costs: [600, 1200, 2400, 8000, 16000], time: 15, category: 'armor',
  },
  derrickBoost: { name: 'Derrick Boost', maxLevel: 2, costs: [1500, 3000], time: 20, category: 'economy' },
  targetingOptics: { name: 'Targeting Optics', maxLevel: 3, costs: [800, 1600, 3000], time: 25, category: 'range' },
  wallMaterial: { name: 'Wall Material', maxLevel: 2, costs: [1000, 2500], time: 15, category: 'armor' },
  fireControl: {
    name: 'Fire Control', maxLevel: 5, costs: [1000, 1500, 3000, 10000, 20000], time: 25, category: 'combat',
  },
  overclockedPower: { name: 'Overclocked Power', maxLevel: 1, costs: [4000], time: 40, category: 'economy' },
  veteranCore: { name: 'Veteran Core', maxLevel: 1, costs: [3000], time: 40, category: 'combat' },
  fieldSalvage: { name: 'Field Salvage', maxLevel: 2, costs: [1000, 2000], time: 20, category: 'economy' },
  himarsRange: { name: 'HIMARS Range', maxLevel: 1, costs: [2000], time: 25, category: 'range' },
  sentinelRange: { name: 'Sentinel Range', maxLevel: 1, costs: [2000], time: 25, category: 'range' },
  aegisRange: { name: 'Aegis Range', maxLevel: 1, costs: [2000], time: 25, category: 'range' },
  aircraftFlares: { name: 'Aircraft Flares', maxLevel: 1, costs: [2000], time: 25, category: 'combat' },
  radarRange: { name: 'Radar Range', maxLevel: 1, costs: [1500], time: 25, category: 'range' },
  tacticalRange: { name: 'Tactical Range', maxLevel: 3, costs: [1500, 3000, 5000], time: 25, category: 'range' },
  tacticalDamage: { name: 'Tactical Damage', maxLevel: 2, costs: [2000, 4000], time: 25, category: 'combat' },
  samRange: { name: 'Long Range SAM', maxLevel: 1, costs: [2000], time: 25, category: 'range' },
  sentinelRate: { name: 'Sentinel Launch Rate', maxLevel: 2, costs: [1500, 3000], time: 25, category: 'combat' },
  sentinelSpeed: { name: 'Sentinel Missile Speed', maxLevel: 2, costs: [1500, 3000], time: 25, category: 'combat' },
  aegisRate: { name: 'Aegis Launch Rate', maxLevel: 2, costs: [1500, 3000], time: 25, category: 'combat' },
  aegisSpeed: { name: 'Aegis Missile Speed', maxLevel: 2, costs: [1500, 3000], time: 25, category: 'combat' },
};

type MultiplierTable = { readonly [key in ResearchKey]?: readonly number[] };

// In these three tables, each number is the whole multiplier at its level, not the increase from the level before.
const RESEARCH_RANGE_MULT: MultiplierTable = {
  himarsRange: [1.25],
  samRange: [1.6],
  radarRange: [1.4],
  sentinelRange: [1.25],
  aegisRange: [1.25],
  tacticalRange: [1.1, 1.25, 1.5],
};

const RESEARCH_DAMAGE_MULT: MultiplierTable = { tacticalDamage: [1.1, 1.25] };

/** The rates shorten the gap between two launches, the speeds make the missile faster. */
const RESEARCH_INTERCEPTOR_MULT: MultiplierTable = {
  sentinelRate: [0.75, 0.5],
  aegisRate: [0.75, 0.5],
  sentinelSpeed: [1.25, 1.5],
  aegisSpeed: [1.25, 1.5],
};

/** A wall's hit points are multiplied by this. The first number is for level 0. */
export const WALL_MATERIAL_HP_MULT: readonly number[] = [1, 2, 3.5];

/** Gives every seat the record of a side that has researched nothing. */
export function initTechResearch(): void {
  sides.techResearch = perSeat(() => {
    const levels: Record<string, number | boolean> = {};
    for (const key in TECH_RESEARCH) levels[key] = isResearchFlag(key) ? false : 0;
    return levels as SideResearch;
  });
}

export function researchRangeMult(side: SideKey, key: ResearchKey): number {
  return multiplier(RESEARCH_RANGE_MULT, side, key);
}

export function researchDamageMult(side: SideKey, key: ResearchKey): number {
  return multiplier(RESEARCH_DAMAGE_MULT, side, key);
}

export function researchInterceptorMult(side: SideKey, key: ResearchKey): number {
  return multiplier(RESEARCH_INTERCEPTOR_MULT, side, key);
}

/** A level beyond the end of a table counts as its last entry. */
function multiplier(table: MultiplierTable, side: SideKey, key: ResearchKey): number {
  const entries = table[key];
  const level = Math.floor(Number(researchOf(side)?.[key] ?? 0));
  return entries && level > 0 ? entries[Math.min(level, entries.length) - 1] : 1;
}

/** By how many percent an armour level reduces damage. */
export function researchArmorPct(level: unknown): number {
  const held = heldLevel(level, 5);
  return held <= 3 ? 10 * held : 15 + 5 * held;
}

/** What a Fire Control level adds to the rate of fire, as a fraction. */
export function researchFireRateBonus(level: unknown): number {
  const held = heldLevel(level, 5);
  return held <= 3 ? 0.08 * held : (12 + 4 * held) / 100;
}

/**
 * How many levels of a research a side has completed or ordered, in all its Tech Centers. This is also the index of the
 * next level in `costs`.
 */
export function pendingResearchLevel(
  techCenter: Building,
  key: ResearchKey,
  sideResearch: SideResearch | null | undefined,
): number {
  let level = Number(sideResearch?.[key] ?? 0) + orderedIn(techCenter, key);
  for (const other of field.entities) {
    if (other === techCenter || other.dead || other.side !== techCenter.side) continue;
    if (!other.isBuilding || !other.def.researches) continue;
    level += orderedIn(other, key);
  }
  return level;
}

function orderedIn(techCenter: Building, key: ResearchKey): number {
  let orders = techCenter.researchKey === key ? 1 : 0;
  for (const waiting of techCenter.researchQueue) if (waiting === key) orders++;
  return orders;
}

export function wallMaterialLevel(side: SideKey): number {
  return Math.floor(heldLevel(researchOf(side)?.wallMaterial, 2));
}

/**
 * Sets the maximum hit points of a side's walls by its wall material. With `scaleHp`, their present hit points change
 * in proportion.
 */
export function applyWallMaterial(side: SideKey, scaleHp: boolean): void {
  const strength = WALL_MATERIAL_HP_MULT[wallMaterialLevel(side)];
  for (const wall of field.entities) {
    if (!isWall(wall) || wall.dead || wall.side !== side) continue;
    const maxHp = wall.def.hp * strength;
    if (wall.maxHp === maxHp) continue;
    if (scaleHp) wall.hp *= maxHp / wall.maxHp;
    wall.maxHp = maxHp;
  }
}

/** Updates the vision of a side's living units to its level of Targeting Optics. */
export function applyTargetingOptics(side: SeatKey): void {
  const bonus = sides.techResearch[side].targetingOptics * TILE;
  for (const unit of field.entities) {
    if (unit.isBuilding || unit.dead || unit.side !== side) continue;
    // Only the difference: a submarine's depth changes `vision`, too.
    unit.vision += bonus - unit.visionBonus;
    unit.visionBonus = bonus;
  }
}

function researchOf(side: SideKey): SideResearch | undefined {
  return side === 'neutral' ? undefined : sides.techResearch[side];
}

/** A level as a number from 0 to the highest one; anything that isn't a number counts as 0. */
function heldLevel(level: unknown, highest: number): number {
  return Math.max(0, Math.min(highest, Number(level) || 0));
}
