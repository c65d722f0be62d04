import { isWorking } from '../../../world/building-states';
import type { Building, Unit } from '../../../world/entity';
import { match } from '../../../world/state';
import type { UnitType } from '../../../world/units';
import type { PlayerComposition } from '../../military/memory';
import { getAllBuildings } from '../../own';
import type { Turn } from '../../turn';
import type { BatteryCount } from '../unit-production/batteries';

/** What one production pass works out once for all its producers. */
export interface ProductionPass {
  t: Turn;
  batteries: Readonly<BatteryCount>;
  enemy: EnemyTraits;

  // The side's working producers, in the order in which they were built.
  barracks: Building[];
  factories: Building[];
  airfields: Building[];
  docks: Building[];
  experimentalFactories: Building[];

  /** The land army of an island side is at its cap, so the oil goes into ships and aircraft. */
  isLandFull: boolean;
  /** Oil that an island side keeps until it has a dock and an airfield. */
  isleReserve: number;
}

/** What the army of the enemy is like, as far as the side has seen it. */
interface EnemyTraits {
  airHeavy: boolean;
  armorHeavy: boolean;
  infSwarm: boolean;
  artyHeavy: boolean;
  turtling: boolean;
  naval: boolean;
}

/** The most land units of an island side. */
const ISLE_LAND = 12;
/** The most land units once water has stopped `CUT_OFF_AFTER` attacks. */
const ISLE_LAND_CUT_OFF = 8;
const CUT_OFF_AFTER = 5;
/** Each tier of wealth allows this many more. */
const ISLE_LAND_PER_TIER = 10;
/** Oil for a dock or an airfield. */
const ISLE_RESERVE = 650;

export function openPass(t: Turn, batteries: Readonly<BatteryCount>): ProductionPass {
  const { phase, pDef, military } = t;
  const barracks = getAllBuildings(t, 'BARRACKS').filter(isWorking);
  const factories = getAllBuildings(t, 'VEHICLE_FACTORY').filter(isWorking);
  const airfields = getAllBuildings(t, 'AIRFIELD').filter(isWorking);
  const docks = getAllBuildings(t, 'NAVAL_DOCK').filter(isWorking);
  const lacksAirfield = airfields.length === 0 && pDef.maxAirfields !== 0;
  const lacksReach = match.islandMaps && phase >= 2 && (docks.length === 0 || lacksAirfield);
  return {
    t,
    batteries,
    enemy: judgeEnemy(military.playerComp),
    barracks,
    factories,
    airfields,
    docks,
    experimentalFactories: getAllBuildings(t, 'EXPERIMENTAL_FACTORY').filter(isWorking),
    isLandFull: match.islandMaps && countLandArmy(t, barracks, factories) >= isleLandCap(t),
    isleReserve: lacksReach ? ISLE_RESERVE : 0,
  };
}

function judgeEnemy(seen: Readonly<PlayerComposition>): EnemyTraits {
  const { infantry, vehicles, heavyVeh, air, artillery, naval, turrets } = seen;
  const total = infantry + vehicles + heavyVeh + air + artillery + naval + 1;
  return {
    airHeavy: air / total > 0.25,
    armorHeavy: heavyVeh / total > 0.15,
    infSwarm: infantry / total > 0.4,
    artyHeavy: artillery / total > 0.1,
    turtling: turrets > 6,
    naval: naval > 0,
  };
}

function countLandArmy({ units }: Turn, barracks: readonly Building[], factories: readonly Building[]): number {
  let count = 0;
  for (const unit of units) if (!unit.dead && unit.def.moveType === 'land') count++;
  for (const { trainQueue } of barracks) count += trainQueue.length;
  for (const { trainQueue } of factories) count += trainQueue.length;
  return count;
}

/** The most land units that an island side may have. */
export function isleLandCap({ military, economy }: Turn): number {
  const base = military.crossWaterSuppressions >= CUT_OFF_AFTER ? ISLE_LAND_CUT_OFF : ISLE_LAND;
  return base + ISLE_LAND_PER_TIER * economy.richTier + economy.isleCapExtra;
}

/** How many units of a type are in a list, including those that died in this frame. */
export function countListed(units: readonly Unit[], type: UnitType): number {
  let count = 0;
  for (const unit of units) if (unit.type === type) count++;
  return count;
}

/** How many living units of a type are in a list. */
export function countLiving(units: readonly Unit[], type: UnitType): number {
  let count = 0;
  for (const unit of units) if (unit.type === type && !unit.dead) count++;
  return count;
}

/** How many units of a type wait in the producers' queues. */
export function countQueued(producers: readonly Building[], type: UnitType): number {
  let count = 0;
  for (const { trainQueue } of producers) for (const queued of trainQueue) if (queued === type) count++;
  return count;
}
