import { isFinished } from '../../world/building-states';
import { BDEF, type BuildingType } from '../../world/buildings';
import { type Building, type Unit, vanish } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { getOil } from '../../world/oil';
import { UDEF, type UnitType } from '../../world/units';
import { AI_WAVE_COMMIT_MAX, aiWaveEligible } from '../military/wave-orders';
import { notesOn } from '../notes';
import { canAffordUnit, getAllBuildings } from '../own';
import type { Turn } from '../turn';

import { reserves } from './saving';
import { queueUnit } from './unit-orders';
import { aiArmyCap } from './wealth';

/*
 * A side at its army cap trains nothing, yet its income goes on. Some sides spend it on a better army instead of a
 * bigger one: they buy heavy units one by one and dismiss their cheapest idle soldiers to make room.
 */

/** Seconds between two passes. */
const AI_REEQUIP_EVERY = 3;
/** Oil that must be left after a purchase. */
const AI_REEQUIP_BANK = 8000;
/** With this much oil, soldiers of any price may be dismissed; with less oil, only those that cost less than this. */
const AI_REEQUIP_DEEP = 100000;
const AI_REEQUIP_CHEAP = 500;
/** A side counts as being at its cap when at most this many units are missing. */
const AI_REEQUIP_MARGIN = 6;
/** With this much oil, a side re-equips even under attack, and buys several units in a pass: at most this many. */
const AI_REEQUIP_RICH = 40000;
const AI_REEQUIP_MAX_PASSES = 6;
/** The wealth tier adds at most this many swaps to a pass. */
const MAX_TIER_PASSES = 2;
/** Once a side has this many Mega Tanks, it buys no more here: they are too slow for a calm side's attacks. */
const AI_REEQUIP_GUARD_MAX = 8;
/** The most units queued at one factory. */
const QUEUE = 2;

/** What is bought, and its share among these types. */
const AI_REEQUIP_TYPES: readonly (readonly [type: UnitType, share: number])[] = [
  ['HEAVY_TANK', 0.3],
  ['ARTILLERY', 0.2],
  ['SCUD', 0.15],
  ['HIMARS', 0.12],
  ['TESLA_TANK', 0.1],
  ['PRISM_TANK', 0.08],
  ['MEGA_TANK', 0.05],
];
const AI_REEQUIP_CAPS: { readonly [type in UnitType]?: number } = { MEGA_TANK: AI_REEQUIP_GUARD_MAX };
/** Never dismissed: the types that are bought here, and those that no tank replaces. */
const AI_REEQUIP_SET: ReadonlySet<UnitType> = new Set(AI_REEQUIP_TYPES.map(([type]) => type));
const AI_REEQUIP_KEEP: ReadonlySet<UnitType> = new Set<UnitType>([
  'ANTIAIR',
  'ENGINEER',
  'MEDIC',
  'MOBILE_RADAR',
  'SPY_DRONE',
  'SHADOW_DRONE',
]);
const PRODUCERS: readonly BuildingType[] = ['VEHICLE_FACTORY', 'EXPERIMENTAL_FACTORY'];

/** Units by type, live and queued. */
type Owned = Map<UnitType, number>;
type PriceOf = (type: UnitType) => number;

const priceOf: PriceOf = (type) => UDEF[type].cost;

/** Replaces cheap soldiers by better units at the army cap. Called every turn, but acts only every few seconds. */
export function reequip(t: Turn): void {
  const { pDef, units, economy, saving, military } = t;
  economy.reequipTimer += t.dt;
  if (economy.reequipTimer < AI_REEQUIP_EVERY / (economy.calmSurge ? 1 + economy.richTier : 1)) return;
  economy.reequipTimer = 0;
  const cap = aiArmyCap(pDef, economy.richTier, economy.calmArmyOpen, economy.isleCapExtra);
  if (!pDef.reequip || cap === 0 || saving.savingForTech) return;
  if (units.length < cap - AI_REEQUIP_MARGIN) return;
  const bank = freeOil(t);
  if (military.threatLevel > 0 && bank < AI_REEQUIP_RICH) return;

  let held = units.length;
  for (const { dead, trainQueue } of t.buildings) if (!dead) held += trainQueue.length;
  const producers = PRODUCERS.flatMap((type) => getAllBuildings(t, type));
  const owned = countOwned(units, producers, pDef.homeGuard);
  for (let swaps = aiReequipPasses(bank, economy.richTier); swaps > 0; swaps--) {
    const retired = swap(t, producers, owned, held >= cap);
    if (retired === 'none left') return;
    if (!retired) held++;
  }
}

/** The oil that isn't kept for other goals. */
function freeOil(t: Turn): number {
  return getOil(t.side) - reserves(t);
}

/** How many swaps one pass may make. */
export function aiReequipPasses(bank: number, richTier: number): number {
  if (!(bank > 0)) return 0;
  if (bank < AI_REEQUIP_RICH) return 1;
  const doublings = 1 + Math.floor(Math.log2(bank / AI_REEQUIP_RICH));
  return Math.min(AI_REEQUIP_MAX_PASSES, doublings + Math.min(MAX_TIER_PASSES, richTier));
}

/** Counts the army by type, and marks the home guard. */
function countOwned(units: readonly Unit[], producers: readonly Building[], homeGuard?: UnitType): Owned {
  const owned: Owned = new Map();
  for (const unit of units) {
    if (unit.dead) continue;
    addOne(owned, unit.type);
    if (unit.type === homeGuard) notesOn(unit).homeGuard = true;
  }
  for (const { dead, trainQueue } of producers) if (!dead) for (const type of trainQueue) addOne(owned, type);
  return owned;
}

function addOne(owned: Owned, type: UnitType): void {
  owned.set(type, (owned.get(type) ?? 0) + 1);
}

// ---------------------------------------------------------------- one swap

/** Orders one unit; returns the unit dismissed for it, null if none had to go, 'none left' if nothing was ordered. */
function swap(t: Turn, producers: readonly Building[], owned: Owned, isFull: boolean): Unit | null | 'none left' {
  const bank = freeOil(t);
  const type = aiReequipBuy(bank, owned, (candidate) => !!freeProducer(producers, candidate), priceOf);
  const producer = type && freeProducer(producers, type);
  if (!type || !producer) return 'none left';
  const cost = priceOf(type);
  const spared = isFull ? aiReequipRetire(t.units, cost, bank, priceOf, (unit) => isBusy(t, unit)) : null;
  if (isFull && !spared) return 'none left';
  if (!canAffordUnit(t, cost) || !queueUnit(t, producer, type)) return 'none left';
  if (spared) vanish(spared);
  addOne(owned, type);
  hooks.aiLog?.(t.side, `RE-EQUIP ${type}${spared ? ` for ${spared.type}` : ''} (bank ${Math.floor(bank)})`);
  return spared;
}

function freeProducer(producers: readonly Building[], type: UnitType): Building | null {
  const { from } = UDEF[type];
  const isFree = (building: Building) =>
    building.type === from &&
    isFinished(building) &&
    !building.upgrading &&
    (building.powered || !BDEF[building.type].needsPower) &&
    building.trainQueue.length < QUEUE;
  return producers.find(isFree) ?? null;
}

/** The type that is furthest below its share, among those that can be built and leave enough oil. */
export function aiReequipBuy(
  bank: number,
  owned: ReadonlyMap<UnitType, number>,
  canBuild: (type: UnitType) => boolean,
  costOf: PriceOf,
): UnitType | null {
  let pool = 0;
  for (const [type] of AI_REEQUIP_TYPES) pool += owned.get(type) ?? 0;
  let best: UnitType | null = null;
  let widest = Number.NEGATIVE_INFINITY;
  for (const [type, share] of AI_REEQUIP_TYPES) {
    const count = owned.get(type) ?? 0;
    const gap = share - (pool > 0 ? count / pool : 0);
    if (gap <= widest || count >= (AI_REEQUIP_CAPS[type] ?? Number.POSITIVE_INFINITY)) continue;
    const cost = costOf(type);
    if (!(cost > 0) || bank - cost < AI_REEQUIP_BANK || !canBuild(type)) continue;
    best = type;
    widest = gap;
  }
  return best;
}

/** The cheapest idle land unit that can be spared for a purchase of that price. */
function aiReequipRetire(
  units: readonly Unit[],
  buyCost: number,
  bank: number,
  costOf: PriceOf,
  busy: (unit: Unit) => boolean,
): Unit | null {
  const dearest = bank >= AI_REEQUIP_DEEP ? Number.POSITIVE_INFINITY : AI_REEQUIP_CHEAP;
  let cheapest: Unit | null = null;
  let lowest = Number.POSITIVE_INFINITY;
  for (const unit of units) {
    const { type, dead, state } = unit;
    if (dead || state !== 'idle' || UDEF[type].moveType !== 'land') continue;
    if (AI_REEQUIP_KEEP.has(type) || AI_REEQUIP_SET.has(type)) continue;
    const cost = costOf(type);
    if (!(cost > 0) || cost >= dearest || 2 * cost > buyCost || cost >= lowest || busy(unit)) continue;
    cheapest = unit;
    lowest = cost;
  }
  return cheapest;
}

function isBusy({ calm, military }: Turn, unit: Unit): boolean {
  if (notesOn(unit).aiRetreating || !aiWaveEligible(unit) || calm.calmRaid?.ids.includes(unit.id)) return true;
  return (
    notesOn(unit).waveId !== 0 && notesOn(unit).waveId === military.waveId && notesOn(unit).waveAge < AI_WAVE_COMMIT_MAX
  );
}
