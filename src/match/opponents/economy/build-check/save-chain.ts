import { isFinished } from '../../../world/building-states';
import { BDEF } from '../../../world/buildings';
import type { Building, Unit } from '../../../world/entity';
import { NEVER } from '../../../world/entity-fields';
import { hooks } from '../../../world/hooks';
import { match } from '../../../world/state';
import { UDEF, type UnitType } from '../../../world/units';
import { AI_CALM_FLEET_REBUY_S, aiCalmHomeFleetNext, aiZeusDue, type HomeFleetHull } from '../../calm/deterrent';
import { AI_CALM_OPENING_S, aiCalmTacticalTarget } from '../../calm/home-fire';
import { aiMissileThreatRecent } from '../../knowledge/sight';
import { getAllBuildings } from '../../own';
import { aiB120Count, aiB120Field, aiB120Want } from '../../strategy/carpet-bombers';
import { aiCarrierDock } from '../../strategy/carrier-purchase';
import { aiRapierCount, aiRapierSaveWant } from '../../strategy/fighters';
import { aiB2Count, aiB2Want } from '../../strategy/heavy-bombers';
import type { Turn } from '../../turn';
import { aiCapCount } from '../cap-counts';
import { AI_ZEUS_MIN_WATER } from '../dock-waters';
import { aiZeusDock } from '../docks';
import type { SaveGoal } from '../memory';
import {
  AI_SAVE_REST,
  aiExpBuyFactory,
  aiExpFactoryTarget,
  aiExpSaveNext,
  aiHomeBatteryRoomless,
  aiSaveCheck,
  aiSaveRestStart,
  freeze,
  reserves,
} from '../saving';
import { AI_NO_ROOM_S } from '../site-search';
import { armyRoom } from '../unit-orders';
import { planCarrier } from '../unit-production/carrier';
import { deterrentNeed } from './deterrent';

/*
 * While every tier spends, there is never enough oil for expensive things. So a side saves for one thing at a time: the
 * first goal that lacks oil stops all spending but the economy's.
 */

/** Something worth saving for. */
interface Save {
  goal: SaveGoal;
  /** In oil. */
  amount: number;
  isWanted: boolean;
  /** The purchase comes later in the turn, so the oil is held back until then, even when there is enough. */
  isHeldFull: boolean;
}

/** Derricks that a side needs before it saves for a Zeus, and for experimental weapons. */
export const ZEUS_DERRICKS = 4;
const TECH_DERRICKS = 5;
/** Oil to be left after the purchase of a Zeus. */
const ZEUS_CHANGE = 200;
/** A home battery is wanted only with more free power than this. */
const BATTERY_POWER = 2;
/** On land maps, a home fleet is wanted once the enemy has this many ships. */
const ENEMY_FLEET = 2;
/** With this income, in oil a second, the home fleet gets larger. */
const RICH_INCOME = 200;

/** Decides what the side saves for, and freezes the budgets while it saves. */
export function runSaveChain(t: Turn): void {
  const { saving } = t;
  saving.savingForTech = false;
  saving.freezeGoal = null;
  noteRest(t);
  const isArmyFull = armyRoom(t) <= 0;
  const saves = [
    zeus(t, isArmyFull),
    carrier(t, isArmyFull),
    experimentalFactory(t),
    homeBattery(t),
    homeFleet(t, isArmyFull),
    rapier(t, isArmyFull),
    experimentalUnit(t, isArmyFull),
    stealthBomber(t, isArmyFull),
    heavyBomber(t, isArmyFull),
    deterrent(t),
  ];
  for (const { goal, amount, isWanted, isHeldFull } of saves) {
    if (!aiSaveCheck(t, goal, amount, t.oil, isWanted, isHeldFull)) continue;
    freeze(t);
    break;
  }
  noteRest(t);
  noteAbandoned(t);
}

function hasAttacked({ pDef, military }: Turn): boolean {
  return !pDef.earlyRush || military.hasAttacked;
}

function owns({ units }: Turn, docks: readonly Building[], type: UnitType): boolean {
  return units.some((unit) => unit.type === type && !unit.dead) || docks.some((d) => d.trainQueue.includes(type));
}

// ---------------------------------------------------------------- ships

function zeus(t: Turn, isArmyFull: boolean): Save {
  const { now, pDef, saving } = t;
  const docks = getAllBuildings(t, 'NAVAL_DOCK');
  const isFavoured = (pDef.unitWeights.ZEUS_SUB ?? 0) > 0;
  const isReady =
    isFavoured &&
    t.phase === 3 &&
    t.check.numDerricks >= ZEUS_DERRICKS &&
    hasAttacked(t) &&
    docks.some(isFinished) &&
    !owns(t, docks, 'ZEUS_SUB') &&
    aiZeusDue(pDef, now, t.units.filter(isWarship).length);
  saving.zeusFirst = isReady && (saving.saveGiveUp.get('ZEUS_SUB') ?? NEVER) <= now;
  return {
    goal: 'ZEUS_SUB',
    amount: isFavoured ? UDEF.ZEUS_SUB.cost + ZEUS_CHANGE : 0,
    isWanted: isReady && !isArmyFull,
    isHeldFull: aiZeusDock(docks) !== null,
  };
}

function isWarship({ dead, type }: Unit): boolean {
  return !dead && UDEF[type].moveType === 'sea' && type !== 'ZEUS_SUB';
}

function carrier(t: Turn, isArmyFull: boolean): Save {
  const { saving } = t;
  const plan = planCarrier(t);
  // Once the oil is enough, the plan is to buy. The saving isn't over until a dock has the order.
  const isPlanned = plan === 'save' || (plan === 'buy' && saving.saveHeld === 'AIRCRAFT_CARRIER');
  return {
    goal: 'AIRCRAFT_CARRIER',
    amount: isPlanned ? UDEF.AIRCRAFT_CARRIER.cost + reserves(t) : 0,
    isWanted: isPlanned && !saving.zeusFirst && !isArmyFull,
    isHeldFull: aiCarrierDock(getAllBuildings(t, 'NAVAL_DOCK')) !== null,
  };
}

/** A calm side keeps a few ships near its coast. */
function homeFleet(t: Turn, isArmyFull: boolean): Save {
  const docks = getAllBuildings(t, 'NAVAL_DOCK');
  const next = nextHull(t, docks);
  t.saving.homeFleetNext = next;
  return {
    goal: 'HOME_FLEET',
    amount: next ? UDEF[next].cost : 0,
    isWanted: next !== null && !isArmyFull,
    isHeldFull: aiZeusDock(docks) !== null,
  };
}

function nextHull(t: Turn, docks: readonly Building[]): HomeFleetHull | null {
  const { now, pDef, phase, military, economy, calm } = t;
  const isNeeded = match.islandMaps || military.playerComp.naval >= ENEMY_FLEET;
  if (!pDef.calm || phase < 2 || !isNeeded || !docks.some(isOnOpenWater)) return null;
  const have = { DESTROYER: 0, AEGIS: 0, BATTLESHIP: 0 };
  let hasDropped = false;
  for (const hull of Object.keys(have) as HomeFleetHull[]) {
    const live = t.units.filter(({ type, dead }) => type === hull && !dead).length;
    const count = aiCapCount(t, `hfOwned${hull}`, live, docks, ({ type }) => type === hull);
    have[hull] = count.owned;
    hasDropped ||= count.dropped;
  }
  if (hasDropped || now - economy.hfLastBuy < AI_CALM_FLEET_REBUY_S) return null;
  return aiCalmHomeFleetNext(have, calm.calmIncome >= RICH_INCOME, aiMissileThreatRecent(t));
}

function isOnOpenWater(dock: Building): boolean {
  return isFinished(dock) && (dock.waterBodySize ?? 0) >= AI_ZEUS_MIN_WATER;
}

// ---------------------------------------------------------------- buildings

function experimentalFactory(t: Turn): Save {
  const { check, economy } = t;
  const { cost } = BDEF.EXPERIMENTAL_FACTORY;
  const reserve = t.pDef.techReserve ?? 0;
  const isReady = t.phase === 3 && check.numDerricks >= TECH_DERRICKS && hasAttacked(t);
  const isRoomless = t.now - (economy.noRoomAt.get('expFactory') ?? NEVER) < AI_NO_ROOM_S;
  return {
    goal: 'EXPERIMENTAL_FACTORY',
    // A reserve below the price would let the side save again and again and never buy.
    amount: Math.max(reserve, cost),
    isWanted: reserve > 0 && isReady && check.numExpFactory < aiExpFactoryTarget(t.pDef, 1, t.now) && !isRoomless,
    // With less oil than twice the price, the tiers that run earlier would spend what this purchase needs.
    isHeldFull: t.oil < 2 * cost,
  };
}

function homeBattery({ now, phase, pDef, check, calm, economy }: Turn): Save {
  const isWanted =
    !!pDef.calm &&
    !pDef.noMissiles &&
    now >= AI_CALM_OPENING_S &&
    check.aiPowerFree > BATTERY_POWER &&
    check.numTactical < aiCalmTacticalTarget(phase, calm.calmIncome) &&
    !aiHomeBatteryRoomless(economy.noRoomAt, now);
  return { goal: 'HOME_BATTERY', amount: BDEF.TACTICAL_LAUNCHER.cost, isWanted, isHeldFull: true };
}

function deterrent(t: Turn): Save {
  const need = deterrentNeed(t);
  t.saving.detGoal = need;
  return { goal: need?.goal ?? 'DETERRENT', amount: need?.cost ?? 0, isWanted: need !== null, isHeldFull: false };
}

// ---------------------------------------------------------------- experimental units and aircraft

function experimentalUnit(t: Turn, isArmyFull: boolean): Save {
  const factories = getAllBuildings(t, 'EXPERIMENTAL_FACTORY');
  const isReady = t.phase === 3 && t.check.numDerricks >= TECH_DERRICKS && !isArmyFull && aiExpBuyFactory(factories);
  const next = isReady ? aiExpSaveNext(t.units, factories, t.pDef.expUnitCap) : null;
  t.saving.expNext = next;
  return {
    goal: 'EXPERIMENTAL_UNIT',
    amount: next ? UDEF[next].cost + reserves(t) : 0,
    isWanted: next !== null,
    isHeldFull: true,
  };
}

function rapier(t: Turn, isArmyFull: boolean): Save {
  const { now, pDef, units, knowledge } = t;
  const fields = getAllBuildings(t, 'AIRFIELD');
  const isWanted = aiRapierSaveWant(pDef, knowledge.rapierThreat, aiRapierCount(units, fields), now);
  return aircraft(t, 'RAPIER', isWanted && !isArmyFull);
}

function stealthBomber(t: Turn, isArmyFull: boolean): Save {
  const { now, phase, pDef, units } = t;
  const owned = aiB120Count(units, getAllBuildings(t, 'AIRFIELD'));
  return aircraft(t, 'STEALTH_BOMBER', phase === 3 && !isArmyFull && aiB120Want(pDef, now, owned) > 0);
}

function heavyBomber(t: Turn, isArmyFull: boolean): Save {
  const { now, phase, pDef, units } = t;
  const owned = aiB2Count(units, getAllBuildings(t, 'AIRFIELD'));
  return aircraft(t, 'B2', phase === 3 && !isArmyFull && aiB2Want(pDef, now, owned) > 0);
}

function aircraft(t: Turn, type: 'RAPIER' | 'STEALTH_BOMBER' | 'B2', isWanted: boolean): Save {
  const canTake = aiB120Field(getAllBuildings(t, 'AIRFIELD')) !== null;
  return { goal: type, amount: UDEF[type].cost + reserves(t), isWanted: isWanted && canTake, isHeldFull: true };
}

// ---------------------------------------------------------------- log

function noteRest(t: Turn): void {
  const closed = aiSaveRestStart(t);
  if (!closed) return;
  hooks.aiLog?.(t.side, `SAVE REST: ${closed} closed, no new save for ${AI_SAVE_REST} s (oil ${Math.floor(t.oil)})`);
}

function noteAbandoned(t: Turn): void {
  const { side, saving } = t;
  if (!saving.saveAbandoned) return;
  const reason = saving.saveAbandonReason ?? 'deadline';
  hooks.aiLog?.(side, `SAVING ABANDONED for ${saving.saveAbandoned} — ${reason} (oil ${Math.floor(t.oil)})`);
  saving.saveAbandoned = null;
  saving.saveAbandonReason = null;
}
