import { BDEF } from '../../../world/buildings';
import type { Building, Unit } from '../../../world/entity';
import { NEVER } from '../../../world/entity-fields';
import { hooks } from '../../../world/hooks';
import type { AITick, SaveGoal } from '../../../world/records/opponents';
import { match } from '../../../world/state';
import { UDEF, type UnitType } from '../../../world/units';
import { AI_CALM_FLEET_REBUY_S, aiCalmHomeFleetNext, aiZeusDue, type HomeFleetHull } from '../../calm/deterrent';
import { AI_CALM_OPENING_S, aiCalmTacticalTarget } from '../../calm/home-fire';
import { aiMissileThreatRecent } from '../../knowledge/sight';
import { aiB120Count, aiB120Field, aiB120Want } from '../../strategy/carpet-bombers';
import { aiCarrierDock } from '../../strategy/carrier-purchase';
import { aiRapierCount, aiRapierSaveWant } from '../../strategy/fighters';
import { aiB2Count, aiB2Want } from '../../strategy/heavy-bombers';
import type { BuildCheck } from '../build-check';
import { aiCapCount } from '../cap-counts';
import { AI_ZEUS_MIN_WATER, aiZeusDock } from '../docks';
import {
  AI_SAVE_REST,
  aiExpBuyFactory,
  aiExpSaveNext,
  aiHomeBatteryRoomless,
  aiSaveCheck,
  aiSaveRestStart,
  freeze,
  reserves,
} from '../saving';
import { AI_NO_ROOM_S } from '../site-search';
import { armyRoom } from '../unit-production';
import { planCarrier } from '../unit-production/carrier';
import { isFinished } from './census';
import { deterrentNeed } from './deterrent';

/*
 * What costs more than a bank ever holds while every tier spends is banked for, one thing at a time. The first goal in
 * the chain that still needs oil stops the spending of this build check.
 */

/** Something worth banking for. */
interface Save {
  goal: SaveGoal;
  /** In oil. */
  amount: number;
  isWanted: boolean;
  /** Its buyer comes later in the tick, so nobody else may spend the full bank before. */
  isHeldFull: boolean;
}

/** Derricks that a side needs before it thinks of the Zeus, and of anything else that is dear. */
const ZEUS_DERRICKS = 4;
const TECH_DERRICKS = 5;
/** Oil left after the Zeus. */
const ZEUS_CHANGE = 200;
/** Free power that the home battery needs to spare, and ships seen that call for a home fleet. */
const BATTERY_POWER = 2;
const ENEMY_FLEET = 2;
const RICH_INCOME = 200;

/** Decides what the side banks for, and freezes the budgets while it does. */
export function runSaveChain(check: BuildCheck): void {
  const { t } = check;
  const { st, now } = t;
  st.savingForTech = false;
  st.freezeGoal = null;
  noteRest(t);
  const isArmyFull = armyRoom(t) <= 0;
  const saves = [
    zeus(check, isArmyFull),
    carrier(check, isArmyFull),
    experimentalFactory(check),
    homeBattery(check),
    homeFleet(check, isArmyFull),
    rapier(check, isArmyFull),
    experimentalUnit(check, isArmyFull),
    stealthBomber(check, isArmyFull),
    heavyBomber(check, isArmyFull),
    deterrent(check),
  ];
  for (const { goal, amount, isWanted, isHeldFull } of saves) {
    if (!aiSaveCheck(st, now, goal, amount, st.oil, isWanted, isHeldFull)) continue;
    freeze(check);
    break;
  }
  noteRest(t);
  noteAbandoned(t);
}

function hasAttacked({ st, pDef }: AITick): boolean {
  return !pDef.earlyRush || st.hasAttacked;
}

function owns({ units }: AITick, docks: readonly Building[], type: UnitType): boolean {
  return units.some((unit) => unit.type === type && !unit.dead) || docks.some((d) => d.trainQueue.includes(type));
}

// ---------------------------------------------------------------- ships

function zeus(check: BuildCheck, isArmyFull: boolean): Save {
  const { t } = check;
  const { st, now, pDef } = t;
  const docks = t.h.getAllBuildings('NAVAL_DOCK');
  const isFavoured = (pDef.unitWeights.ZEUS_SUB ?? 0) > 0;
  const isReady =
    isFavoured &&
    t.phase === 3 &&
    check.numDerricks >= ZEUS_DERRICKS &&
    hasAttacked(t) &&
    docks.some(isFinished) &&
    !owns(t, docks, 'ZEUS_SUB') &&
    aiZeusDue(pDef, now, t.units.filter(isWarship).length);
  st.zeusFirst = isReady && (st.saveGiveUp.get('ZEUS_SUB') ?? NEVER) <= now;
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

function carrier({ t }: BuildCheck, isArmyFull: boolean): Save {
  const { st } = t;
  const isPlanned = planCarrier(t) === 'save';
  return {
    goal: 'AIRCRAFT_CARRIER',
    amount: isPlanned ? UDEF.AIRCRAFT_CARRIER.cost + reserves(st) : 0,
    isWanted: isPlanned && !st.zeusFirst && !isArmyFull,
    isHeldFull: aiCarrierDock(t.h.getAllBuildings('NAVAL_DOCK')) !== null,
  };
}

/** A calm side keeps a few ships before its coast. */
function homeFleet({ t }: BuildCheck, isArmyFull: boolean): Save {
  const { st } = t;
  const docks = t.h.getAllBuildings('NAVAL_DOCK');
  const next = nextHull(t, docks);
  st.homeFleetNext = next;
  return {
    goal: 'HOME_FLEET',
    amount: next ? UDEF[next].cost : 0,
    isWanted: next !== null && !isArmyFull,
    isHeldFull: aiZeusDock(docks) !== null,
  };
}

function nextHull(t: AITick, docks: readonly Building[]): HomeFleetHull | null {
  const { st, now, pDef, phase } = t;
  const isNeeded = match.islandMaps || st.playerComp.naval >= ENEMY_FLEET;
  if (!pDef.calm || phase < 2 || !isNeeded || !docks.some(isOnOpenWater)) return null;
  const have = { DESTROYER: 0, AEGIS: 0, BATTLESHIP: 0 };
  let hasDropped = false;
  for (const hull of Object.keys(have) as HomeFleetHull[]) {
    const live = t.units.filter(({ type, dead }) => type === hull && !dead).length;
    const count = aiCapCount(st, `hfOwned${hull}`, live, docks, ({ type }) => type === hull);
    have[hull] = count.owned;
    hasDropped ||= count.dropped;
  }
  if (hasDropped || now - st.hfLastBuy < AI_CALM_FLEET_REBUY_S) return null;
  return aiCalmHomeFleetNext(have, st.calmIncome >= RICH_INCOME, aiMissileThreatRecent(st, now));
}

function isOnOpenWater(dock: Building): boolean {
  return isFinished(dock) && (dock.waterBodySize ?? 0) >= AI_ZEUS_MIN_WATER;
}

// ---------------------------------------------------------------- buildings

function experimentalFactory(check: BuildCheck): Save {
  const { t } = check;
  const { cost } = BDEF.EXPERIMENTAL_FACTORY;
  const reserve = t.pDef.techReserve ?? 0;
  const isReady = t.phase === 3 && check.numDerricks >= TECH_DERRICKS && hasAttacked(t);
  const isRoomless = t.now - (t.st.noRoomAt.get('expFactory') ?? NEVER) < AI_NO_ROOM_S;
  return {
    goal: 'EXPERIMENTAL_FACTORY',
    // A reserve below the price would let the side save again and again and never buy.
    amount: Math.max(reserve, cost),
    isWanted: reserve > 0 && isReady && check.numExpFactory === 0 && !isRoomless,
    // The tiers before its buyer would break into a bank that is only just full.
    isHeldFull: t.st.oil < 2 * cost,
  };
}

function homeBattery(check: BuildCheck): Save {
  const { st, now, phase, pDef } = check.t;
  const isWanted =
    !!pDef.calm &&
    !pDef.noMissiles &&
    now >= AI_CALM_OPENING_S &&
    check.aiPowerFree > BATTERY_POWER &&
    check.numTactical < aiCalmTacticalTarget(phase, st.calmIncome) &&
    !aiHomeBatteryRoomless(st.noRoomAt, now);
  return { goal: 'HOME_BATTERY', amount: BDEF.TACTICAL_LAUNCHER.cost, isWanted, isHeldFull: true };
}

function deterrent(check: BuildCheck): Save {
  const need = deterrentNeed(check);
  check.t.st.detGoal = need;
  return { goal: need?.goal ?? 'DETERRENT', amount: need?.cost ?? 0, isWanted: need !== null, isHeldFull: false };
}

// ---------------------------------------------------------------- experimental units and aircraft

function experimentalUnit(check: BuildCheck, isArmyFull: boolean): Save {
  const { t } = check;
  const factories = t.h.getAllBuildings('EXPERIMENTAL_FACTORY');
  const isReady = t.phase === 3 && check.numDerricks >= TECH_DERRICKS && !isArmyFull && aiExpBuyFactory(factories);
  const next = isReady ? aiExpSaveNext(t.units, factories, t.pDef.expUnitCap) : null;
  t.st.expNext = next;
  return {
    goal: 'EXPERIMENTAL_UNIT',
    amount: next ? UDEF[next].cost + reserves(t.st) : 0,
    isWanted: next !== null,
    isHeldFull: true,
  };
}

function rapier({ t }: BuildCheck, isArmyFull: boolean): Save {
  const { st, now, pDef, units } = t;
  const fields = t.h.getAllBuildings('AIRFIELD');
  const isWanted = aiRapierSaveWant(pDef, st.rapierThreat, aiRapierCount(units, fields), now);
  return aircraft(t, 'RAPIER', isWanted && !isArmyFull);
}

function stealthBomber({ t }: BuildCheck, isArmyFull: boolean): Save {
  const { now, phase, pDef, units } = t;
  const owned = aiB120Count(units, t.h.getAllBuildings('AIRFIELD'));
  return aircraft(t, 'STEALTH_BOMBER', phase === 3 && !isArmyFull && aiB120Want(pDef, now, owned) > 0);
}

function heavyBomber({ t }: BuildCheck, isArmyFull: boolean): Save {
  const { now, phase, pDef, units } = t;
  const owned = aiB2Count(units, t.h.getAllBuildings('AIRFIELD'));
  return aircraft(t, 'B2', phase === 3 && !isArmyFull && aiB2Want(pDef, now, owned) > 0);
}

function aircraft(t: AITick, type: 'RAPIER' | 'STEALTH_BOMBER' | 'B2', isWanted: boolean): Save {
  const canTake = aiB120Field(t.h.getAllBuildings('AIRFIELD')) !== null;
  return { goal: type, amount: UDEF[type].cost + reserves(t.st), isWanted: isWanted && canTake, isHeldFull: true };
}

// ---------------------------------------------------------------- log

function noteRest({ st, side, now }: AITick): void {
  const closed = aiSaveRestStart(st, now);
  if (!closed) return;
  hooks.aiLog?.(side, `SAVE REST: ${closed} closed, no new save for ${AI_SAVE_REST} s (oil ${Math.floor(st.oil)})`);
}

function noteAbandoned({ st, side }: AITick): void {
  if (!st.saveAbandoned) return;
  const reason = st.saveAbandonReason ?? 'deadline';
  hooks.aiLog?.(side, `SAVING ABANDONED for ${st.saveAbandoned} — ${reason} (oil ${Math.floor(st.oil)})`);
  st.saveAbandoned = null;
  st.saveAbandonReason = null;
}
