import { carrierCanQueue } from '../../air/wing-places';
import { isFinished, isWell, isWorking } from '../../world/building-states';
import type { Building, Entity, Unit } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import type { Personality } from '../../world/personalities';
import { match } from '../../world/state';
import { areAllies } from '../../world/teams';
import { UDEF, type UnitType } from '../../world/units';
import { aiCapCount, type CapCount } from '../economy/cap-counts';
import type { Turn } from '../turn';

/*
 * An aircraft carrier costs as much as an army. A side thinks of buying one only late in the match, with enough income
 * and open water. It saves for a carrier that it needs. Otherwise it buys one only when it is rich.
 */

// ---------------------------------------------------------------- when

/** The match second from which a personality considers a carrier; Infinity is never. */
export function aiCarrierRollAt({ carrierEarliest }: Readonly<Personality>, rand: () => number): number {
  if (!carrierEarliest) return Number.POSITIVE_INFINITY;
  const [earliest, latest] = carrierEarliest;
  return earliest + (latest - earliest) * rand();
}

/**
 * Calls `aiCarrierRollAt` again when an evolving opponent changes its personality. The result is never earlier than a
 * finite `prev`.
 */
export function aiCarrierReroll(prev: number, pDef: Readonly<Personality>, rand: () => number): number {
  const next = aiCarrierRollAt(pDef, rand);
  return Number.isFinite(prev) ? Math.max(prev, next) : next;
}

// ---------------------------------------------------------------- whether

/** A side needs a carrier when it has lately seen at least this many enemy ships. */
const AI_CARRIER_NAVY = 3;
/** To buy a carrier, a side needs at least this many oil extractors and a dock on at least this many tiles of water. */
const AI_CARRIER_MIN_DERRICKS = 4;
const AI_CARRIER_MIN_WATER = 200;
/** This much oil must remain after buying a carrier that isn't needed. */
const AI_CARRIER_RICH_SPARE = 1500;

/** What to do about a carrier now. `derricks` counts finished extractors, `seen` holds enemy units seen lately. */
export function aiCarrierPlan(
  t: Turn,
  derricks: number,
  docks: readonly Building[],
  seen: readonly Unit[],
  reserve: number,
): 'none' | 'save' | 'buy' {
  const { pDef, now, phase, side, units, economy, military } = t;
  const cap = pDef.carrierCap ?? 0;
  if (cap <= 0 || now < economy.carrierAt) return 'none';
  const { owned, dropped } = aiCarrierCount(t, docks);
  // For one frame, a carrier that has just been finished is counted nowhere. Later calls in this frame must know that.
  if (dropped) economy.carrierDipAt = now;
  if (economy.carrierDipAt === now || owned >= cap) return 'none';
  const carriers = units.filter((unit) => !unit.dead && aiIsCarrierUnit(unit));
  // The next carrier is planned only when the last one has a full deck.
  if (owned > carriers.length || carriers.some((carrier) => carrierCanQueue(carrier))) return 'none';
  const canBear = phase === 3 && derricks >= AI_CARRIER_MIN_DERRICKS && aiCarrierWater(docks) >= AI_CARRIER_MIN_WATER;
  if (!canBear) return 'none';
  const change = t.oil - reserve - UDEF.AIRCRAFT_CARRIER.cost;
  const { ships, carriers: flattops } = aiCarrierEnemyNavy(side, seen);
  const isNeeded = aiCarrierNeeded(match.islandMaps, ships, flattops, military.crossWaterSuppressions);
  if (isNeeded) return change >= 0 ? 'buy' : 'save';
  return change >= AI_CARRIER_RICH_SPARE ? 'buy' : 'none';
}

/** Whether the side has a use for a carrier; `crossWater` counts the waves that water has held back. */
function aiCarrierNeeded(islandMaps: boolean, enemyShips: number, enemyCarriers: number, crossWater: number): boolean {
  return islandMaps || enemyShips >= AI_CARRIER_NAVY || enemyCarriers > 0 || crossWater > 0;
}

/** The most water that a working dock reaches, in tiles. */
function aiCarrierWater(docks: readonly Building[]): number {
  let most = 0;
  for (const dock of docks) if (isWorking(dock)) most = Math.max(most, dock.waterBodySize ?? 0);
  return most;
}

/** The ships and carriers among some enemy units. */
export function aiCarrierEnemyNavy(side: SideKey, list: readonly Unit[]): { ships: number; carriers: number } {
  const navy = { ships: 0, carriers: 0 };
  for (const unit of list) {
    if (unit.dead || unit.moveType !== 'sea' || areAllies(side, unit.side)) continue;
    navy.ships++;
    if (aiIsCarrierUnit(unit)) navy.carriers++;
  }
  return navy;
}

export function aiIsCarrierUnit(u: { type: UnitType }): boolean {
  return UDEF[u.type].carrier !== undefined;
}

/** Counts the living carriers and those queued at the docks. */
export function aiCarrierCount(t: Turn, docks: readonly Building[]): CapCount {
  const live = t.units.filter((unit) => !unit.dead && aiIsCarrierUnit(unit)).length;
  return aiCapCount(t, 'carrierOwnedLast', live, docks, aiIsCarrierUnit);
}

/** The finished derricks and platforms in a list. */
export function aiCarrierOilCount(buildings: readonly Building[]): number {
  return buildings.filter((building) => isWell(building) && isFinished(building)).length;
}

// ---------------------------------------------------------------- where

/** A dock with this many orders in its queue takes no carrier. */
const DOCK_QUEUE = 3;

/** The working dock that can take an order for a carrier; of several, the one on the most water. */
export function aiCarrierDock(docks: readonly Building[]): Building | null {
  let best: Building | null = null;
  let most = AI_CARRIER_MIN_WATER - 1;
  for (const dock of docks) {
    const water = dock.waterBodySize ?? 0;
    if (water <= most || !isWorking(dock) || !dock.powered || dock.trainQueue.length >= DOCK_QUEUE) continue;
    best = dock;
    most = water;
  }
  return best;
}

/** Orders one fighter for each carrier that has room and builds none yet; returns how many were ordered. */
export function aiCarrierFill(
  carriers: readonly Unit[],
  canQueue: (carrier: Unit) => boolean,
  afford: (cost: number) => boolean,
  cost: number,
  queue: (carrier: Entity) => boolean,
): number {
  let queued = 0;
  for (const carrier of carriers) {
    if (carrier.dead || carrier.trainQueue.length > 0 || !canQueue(carrier) || !afford(cost)) continue;
    if (queue(carrier)) queued++;
  }
  return queued;
}
