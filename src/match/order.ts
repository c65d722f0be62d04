import { isAirBase, isCarrier } from './air/bases';
import { issueCarpetRuns } from './air/carpet-bombing';
import { carrierLaunchAll, carrierRecallAll } from './air/carrier-deck';
import { airLandAt, airLandNearest, airLaunchMission, airOpSet, airRtb } from './air/missions';
import { selfKillFoot, triggerSelfDestruct } from './combat/self-destruct';
import { setRepairing } from './economy/building-tick';
import { rallyingTypes, setRally } from './economy/production';
import { buyBuilding, buyResearch, buyUpgrade } from './economy/purchases';
import { canSell, doSellBuilding } from './economy/selling';
import { cancelUnit, orderUnit } from './economy/training';
import { setDeployed } from './movement/deploying';
import { ejectGarrison } from './movement/garrison';
import { crossTerrainTarget } from './movement/path/terrain-bodies';
import { holdFire, setDived } from './movement/submarines';
import { thunderhawkUnload } from './movement/unloading';
import { attackGround, attackTogether, hasWayToHit, hasWayToShell, hasWeaponFor, launcherNote } from './orders/attacks';
import { isTransport, isWaiting, sendToBunker, sendToFetch } from './orders/boarding';
import { issueAttackMove, issueMoveFormation, queueWaypoint, setPatrol } from './orders/formations';
import { haltUnit } from './orders/moves';
import { hasWayTo } from './orders/ways';
import { fireShadowDrone } from './strikes/shadow-launcher';
import { fireMissiles } from './strikes/silo';
import { setTacticalAutoTarget, tacticalHasAutoTarget } from './strikes/tactical-auto-target';
import {
  buyTacticalMissile,
  clearTacticalStrikes,
  stockAfterStrike,
  tacticalFireOrQueue,
} from './strikes/tactical-launcher';
import { isUndiscovered } from './vision/queries';
import { BDEF, type BuildingDef, type BuildingType, type LauncherKind } from './world/buildings';
import type { AirBase, Aircraft } from './world/entity';
import {
  type Building,
  type Entity,
  getById,
  getLivingBuilding,
  getLivingUnit,
  isAircraft,
  isSubmarine,
  type Unit,
} from './world/entity';
import type { SeatKey, SideKey } from './world/match-setup';
import { applyOilTransfer, getOil } from './world/oil';
import type { Point } from './world/records/geometry';
import type { GroupOutcome, Refusal, Saying, WaypointLeg } from './world/records/orders';
import type { CargoType } from './world/records/unit-order';
import type { ResearchKey } from './world/research';
import { getActiveSlots } from './world/seats';
import { selection } from './world/state';
import { areAllies } from './world/teams';
import { isInWorld } from './world/tiles';
import { REFUSED } from './world/tones';
import { FOOT_SOLDIERS } from './world/type-sets';
import { UDEF, type UnitDef, type UnitType } from './world/units';

/*
 * Everything that a player can tell a side to do, at this machine or at another. An order is plain data and names units
 * and buildings by id, so that it can be sent to the host as it is. Computer opponents give no orders: they call the
 * same functions as `DEEDS` below.
 */

// ---------------------------------------------------------------- what can be ordered

interface ToUnits {
  /** The units that are to obey. */
  unitIds: readonly number[];
}
interface ToLaunchers {
  launcherIds: readonly number[];
}
interface ToBuilding {
  buildingId: number;
}
/** A place in the world, in world pixels. */
interface At {
  wx: number;
  wy: number;
}

interface OrderFields {
  /** With `attackMove`, the units fight what they meet on the way. */
  MOVE: ToUnits & At & { attackMove?: boolean };
  ATTACK: ToUnits & { targetId: number };
  ATTACK_GROUND: ToUnits & At;
  STOP: ToUnits;
  HOLD: ToUnits;
  PATROL_SET: ToUnits & At;
  /** With `atk`, the way to the waypoint is drawn as an attack. */
  WAYPOINT: ToUnits & At & ({ wpType: 'move'; atk?: boolean } | { wpType: 'attack'; targetId: number });
  GARRISON: ToBuilding & ToUnits;
  EJECT: ToBuilding;
  THAWK_LOAD: ToUnits & { hawkId: number; loadType: CargoType };
  THAWK_UNLOAD: { hawkId: number };
  // The next four orders name the state that is wanted, so an order that arrives twice does no harm.
  SUB_DIVE: ToUnits & { dive: boolean };
  ZEUS_HOLD: ToUnits & { hold: boolean };
  SCUD_DEPLOY: ToUnits & { deploy: boolean };
  RADAR_DEPLOY: ToUnits & { deploy: boolean };
  SELF_DESTRUCT: ToUnits;
  KILL_UNITS: ToUnits;

  /** The building's top-left tile. */
  BUILD: { btype: BuildingType; tx: number; ty: number };
  TRAIN: ToBuilding & { utype: UnitType };
  /** `idx` is the unit's place in the queue, as the player saw it. */
  CANCEL_TRAIN: ToBuilding & { utype: UnitType; idx: number };
  RESEARCH: ToBuilding & { key: ResearchKey };
  UPGRADE: ToBuilding;
  REPAIR: ToBuilding & { stop: boolean };
  SELL: ToBuilding;
  /** New units follow `path` or, without it, go to the point (`x`, `y`). Null clears the rally. */
  SET_RALLY: ToBuilding & { x: number | null; y: number | null; path?: readonly Readonly<Point>[] };
  OIL_TRANSFER: { amount: number; target: SeatKey };

  BUY_MISSILE: ToLaunchers;
  MISSILE: ToLaunchers & At;
  SHADOW_DRONE: ToLaunchers & At;
  /** Launchers in `preferIds` fire before the others. */
  TACTICAL: ToLaunchers & At & { targetId?: number; preferIds?: readonly number[] };
  TL_AUTO: ToLaunchers & { on: boolean };

  /** The middle of the run and its heading in radians. */
  CARPET_BOMB: ToUnits & { cx: number; cy: number; ang: number };
  AIR_LAUNCH: ToUnits & { baseId: number; wps: readonly Readonly<Point>[]; patrol: boolean };
  AIR_RTB: ToUnits;
  /** Without `baseId`, each aircraft lands at the nearest base that takes it. */
  AIR_LAND: ToUnits & { baseId?: number };
  /** The base's aircraft that the player has picked for a mission. The base's Air Operation doesn't launch them. */
  AIR_PICK: ToUnits & { baseId: number };
  /** Null for `x` or `y` clears the base's Air Operation. */
  SET_AIR_OP: { baseId: number; x: number | null; y: number | null };
  CARRIER_LAUNCH: { carrierId: number };
  /** Without `unitIds`, recalls all of the carrier's aircraft. */
  CARRIER_RECALL: { carrierId: number } & Partial<ToUnits>;
}

type Action = keyof OrderFields;

/** An order of the kind `A`; without `A`, any order. */
export type Order<A extends Action = Action> = { [K in A]: { action: K } & OrderFields[K] }[A];

// ---------------------------------------------------------------- what becomes of it

export interface Answer {
  /** The ids of the units and buildings that obey. A building that was just bought isn't among them. */
  taken: readonly number[];
  /** Why the order was refused or, when only some obeyed, the first refusal. */
  refusal: Refusal | null;
  /** A further message for the player at this machine. */
  note?: Saying;
  /** The launchers have nothing left for another strike. */
  isLast?: boolean;
  /** The oil that a sale brought, and the oil that was sent to another side. */
  sold?: number;
  sent?: number;
  /** How many units got out of the transport. */
  unloaded?: number;
}

/**
 * Carries an order out for a side. The fields' types are trusted, their values aren't: this function and those it calls
 * check, for every player, what the side may command, what it can pay for and where it may go.
 */
export function carryOut(order: Order, side: SideKey): Answer {
  const isOffMap = 'wx' in order && !isInWorld(order.wx, order.wy);
  return isOffMap ? PASSED_OVER : perform(order, side);
}

function perform<A extends Action>(order: Order<A>, side: SideKey): Answer {
  return DEEDS[order.action](order, side);
}

/** The answer to an order that is ignored without a message, such as one to units of another side. */
const PASSED_OVER: Answer = { taken: [], refusal: {} };

const DEEDS: { readonly [A in Action]: (order: Order<A>, side: SideKey) => Answer } = {
  // ------------------------------------------------ units
  MOVE: ({ unitIds, wx, wy, attackMove }, side) => {
    const units = ownUnits(unitIds, side);
    if (attackMove) issueAttackMove(units, wx, wy);
    else issueMoveFormation(units, wx, wy, true);
    return obeyedBy(units);
  },
  ATTACK: ({ unitIds, targetId }, side) => {
    if (!isFoe(targetId, side)) return PASSED_OVER;
    const units = ownUnits(unitIds, side).filter((unit) => !isCarrier(unit));
    attackTogether(units, targetId);
    return { ...obeyedBy(units), note: launcherNote(units, getById(targetId)) };
  },
  ATTACK_GROUND: ({ unitIds, wx, wy }, side) => {
    const outcome = attackGround(ownUnits(unitIds, side), wx, wy);
    return { ...answerOf(outcome), note: launcherNote(outcome.taken) };
  },
  STOP: ({ unitIds }, side) =>
    tell(own(unitIds, side), (one) => (one.isBuilding ? clearTacticalStrikes(one) : haltUnit(one, false))),
  HOLD: ({ unitIds }, side) => tell(ownUnits(unitIds, side), (unit) => haltUnit(unit, true)),
  PATROL_SET: ({ unitIds, wx, wy }, side) => tell(ownUnits(unitIds, side), (unit) => setPatrol(unit, wx, wy)),
  WAYPOINT: (order, side) => {
    if (order.wpType === 'attack' && !isFoe(order.targetId, side)) return PASSED_OVER;
    const units = ownUnits(order.unitIds, side);
    const note = order.wpType === 'attack' ? launcherNote(units) : undefined;
    return { ...tell(units, (unit) => queueWaypoint(unit, legOf(order))), note };
  },

  // ------------------------------------------------ postures and last orders
  SUB_DIVE: ({ unitIds, dive }, side) =>
    tell(ownUnits(unitIds, side).filter(isSubmarine), (boat) => setDived(boat, dive)),
  ZEUS_HOLD: ({ unitIds, hold }, side) =>
    tell(ownUnits(unitIds, side, 'zeusSub').filter(isSubmarine), (boat) => holdFire(boat, hold)),
  SCUD_DEPLOY: ({ unitIds, deploy }, side) =>
    tell(ownUnits(unitIds, side, 'deployable'), (launcher) => setDeployed(launcher, deploy)),
  RADAR_DEPLOY: ({ unitIds, deploy }, side) =>
    tell(ownUnits(unitIds, side, 'mobileRadar'), (radar) => setDeployed(radar, deploy)),
  SELF_DESTRUCT: ({ unitIds }, side) =>
    tell(ownUnits(unitIds, side, 'robotDog').filter(isOutside), triggerSelfDestruct),
  KILL_UNITS: ({ unitIds }, side) => tell(ownUnits(unitIds, side).filter(isFootSoldier), selfKillFoot),

  // ------------------------------------------------ bunkers and transports
  GARRISON: ({ buildingId, unitIds }, side) => {
    const bunker = friendlyBunker(buildingId, side);
    if (!bunker) return PASSED_OVER;
    const soldiers = ownUnits(unitIds, side).filter((unit) => !crossTerrainTarget(unit, bunker.x, bunker.y));
    return obeyedBy(sendToBunker(soldiers, bunker));
  },
  // From an ally's bunker, only the side's own soldiers come out.
  EJECT: ({ buildingId }, side) => {
    const bunker = friendlyBunker(buildingId, side);
    if (!bunker) return PASSED_OVER;
    ejectGarrison(bunker, false, bunker.side === side ? null : side);
    return obeyedBy([bunker]);
  },
  THAWK_LOAD: ({ hawkId, unitIds, loadType }, side) => {
    const [transport] = ownUnits([hawkId], side).filter(isTransport);
    return transport ? obeyedBy(sendToFetch(transport, ownUnits(unitIds, side), loadType)) : PASSED_OVER;
  },
  THAWK_UNLOAD: ({ hawkId }, side) => {
    const [transport] = ownUnits([hawkId], side).filter(isTransport);
    if (!transport?.cargo?.length) return PASSED_OVER;
    const unloaded = thunderhawkUnload(transport);
    return unloaded > 0 ? { ...obeyedBy([transport]), unloaded } : { taken: [], refusal: { code: 'nowhere' } };
  },

  // ------------------------------------------------ the economy
  BUILD: ({ btype, tx, ty }, side) => ({ taken: [], refusal: buyBuilding(btype, tx, ty, side) }),
  TRAIN: ({ buildingId, utype }, side) => ask(own([buildingId], side), (producer) => orderUnit(producer, utype)),
  CANCEL_TRAIN: ({ buildingId, utype, idx }, side) =>
    ask(own([buildingId], side), (producer) => cancelUnit(producer, utype, idx)),
  RESEARCH: ({ buildingId, key }, side) =>
    ask(ownBuildings([buildingId], side, 'researches'), (center) => buyResearch(center, key)),
  UPGRADE: ({ buildingId }, side) => ask(ownBuildings([buildingId], side), buyUpgrade),
  REPAIR: ({ buildingId, stop }, side) =>
    tell(ownBuildings([buildingId], side), (building) => setRepairing(building, !stop)),
  SELL: ({ buildingId }, side) => {
    const [building] = ownBuildings([buildingId], side);
    if (!building || building.type === 'COMMAND_CENTER') return PASSED_OVER;
    if (!canSell(building)) return { taken: [], refusal: { code: 'busy' } };
    return { ...obeyedBy([building]), sold: doSellBuilding(building) };
  },
  SET_RALLY: (order, side) => {
    const legs = rallyLegs(order);
    if (!legs) return PASSED_OVER;
    const factories = ownBuildings([order.buildingId], side);
    return { ...tell(factories, (factory) => setRally(factory, legs)), note: rallyNote(factories[0], legs.at(-1)) };
  },
  OIL_TRANSFER: ({ amount, target }, side) => {
    const asked = Math.floor(amount);
    if (!(asked > 0) || target === side || !getActiveSlots().some((slot) => slot.side === target)) return PASSED_OVER;
    const sent = Math.min(asked, Math.floor(getOil(side)));
    if (!applyOilTransfer(side, target, sent)) return { taken: [], refusal: { code: 'oil' } };
    return { taken: [], refusal: sent < asked ? { code: 'partial', about: { refusedAmount: sent } } : null, sent };
  },

  // ------------------------------------------------ strikes
  BUY_MISSILE: ({ launcherIds }, side) => answerOf(buyTacticalMissile(ownLaunchers(launcherIds, side, 'tactical'))),
  MISSILE: (order, side) => strike(order, side, 'silo', fireMissiles),
  SHADOW_DRONE: (order, side) => strike(order, side, 'drone', fireShadowDrone),
  TACTICAL: ({ launcherIds, wx, wy, targetId, preferIds }, side) => {
    const launchers = ownLaunchers(launcherIds, side, 'tactical');
    const { taker, refusal } = tacticalFireOrQueue(launchers, wx, wy, targetId, preferIds);
    return taker ? { ...obeyedBy([taker]), ...stockAfterStrike(launchers) } : { taken: [], refusal };
  },
  TL_AUTO: ({ launcherIds, on }, side) =>
    tell(ownBuildings(launcherIds, side).filter(tacticalHasAutoTarget), (one) => setTacticalAutoTarget(one, on)),

  // ------------------------------------------------ aircraft
  CARPET_BOMB: ({ unitIds, cx, cy, ang }, side) =>
    answerOf(issueCarpetRuns(ownUnits(unitIds, side, 'carpetBomb').filter(isAircraft), cx, cy, ang)),
  AIR_LAUNCH: ({ baseId, unitIds, wps, patrol }, side) => {
    const [base] = ownAirBases(baseId, side);
    return base
      ? obeyedBy(airLaunchMission(base, ownUnits(unitIds, side).filter(isAircraft), wps, patrol))
      : PASSED_OVER;
  },
  AIR_RTB: ({ unitIds }, side) => ask(ownFliers(unitIds, side), airRtb),
  AIR_LAND: ({ unitIds, baseId }, side) => {
    const named = getById(baseId);
    if (named && ownAirBases(named.id, side).length === 0) return PASSED_OVER;
    return ask(ownFliers(unitIds, side), (jet) => (named ? airLandAt(jet, named) : airLandNearest(jet)));
  },
  AIR_PICK: ({ baseId, unitIds }, side) => {
    const [base] = ownAirBases(baseId, side);
    if (!base) return PASSED_OVER;
    selection.airPick.set(base.id, new Set(unitIds));
    return { taken: unitIds, refusal: null };
  },
  SET_AIR_OP: ({ baseId, x, y }, side) => tell(ownAirBases(baseId, side), (base) => airOpSet(base, x, y)),
  CARRIER_LAUNCH: ({ carrierId }, side) => tell(ownAirBases(carrierId, side), carrierLaunchAll),
  CARRIER_RECALL: ({ carrierId, unitIds }, side) => {
    if (!unitIds) return tell(ownAirBases(carrierId, side), carrierRecallAll);
    return tell(
      ownFliers(unitIds, side).filter((jet) => jet.homeBaseId === carrierId),
      airRtb,
    );
  },
};

// ---------------------------------------------------------------- who has a way

/** Whether a unit can get to where its order sends it. Orders that aren't listed aren't checked here. */
const WAYS: { readonly [A in Action]?: (unit: Unit, order: Order<A>) => boolean } = {
  MOVE: (unit, order) => hasWayTo(unit, placeOf(order)),
  PATROL_SET: (unit, order) => hasWayTo(unit, placeOf(order), PATROL_TILES),
  WAYPOINT: (unit, order) => {
    // A unit that is in a transport or bunker, or about to board one, begins the leg where it gets out. That place
    // isn't known yet.
    if (unit.state === 'garrisoned' || unit.order.garrisonTarget !== null || isWaiting(unit)) return true;
    return order.wpType === 'attack' ? getsAt(unit, order) : hasWayTo(unit, placeOf(order));
  },
  ATTACK: getsAt,
  ATTACK_GROUND: (unit, order) => hasWayToShell(unit, placeOf(order)),
};

/** A patrol has to get at least this many tiles away, or it would seem to stand still. */
const PATROL_TILES = 3;

/** The order for only those units that have a way to carry it out; null when no unit is left. */
export function forThoseWithAWay(order: Order): Order | null {
  if (order.action === 'SET_RALLY') return hasRallyWay(order) ? order : null;
  const hasWay = WAYS[order.action] as ((unit: Unit, order: Order) => boolean) | undefined;
  if (!hasWay || !('unitIds' in order) || !order.unitIds) return order;
  const unitIds = order.unitIds.filter((id) => {
    const unit = getLivingUnit(id);
    return !unit || hasWay(unit, order);
  });
  return unitIds.length > 0 || order.unitIds.length === 0 ? { ...order, unitIds } : null;
}

function getsAt(unit: Unit, { targetId }: { targetId: number }): boolean {
  const target = getById(targetId);
  return !target || target.dead || (hasWeaponFor(unit, target) && hasWayToHit(unit, target));
}

function hasRallyWay({ buildingId, x, y }: Order<'SET_RALLY'>): boolean {
  const factory = getLivingBuilding(buildingId);
  return !factory || x === null || y === null || rallyingTypes(factory, { x, y }).length > 0;
}

/** Tells the player which of a factory's unit types can reach its rally point, unless all can. */
function rallyNote(factory?: Building, at?: Readonly<Point>): Saying | undefined {
  if (!factory || !at || isUndiscovered(at.x, at.y)) return undefined;
  const going = rallyingTypes(factory, at);
  if (going.length === BDEF[factory.type].canTrain?.length) return undefined;
  const names = going.map((type) => UDEF[type].name).join(', ');
  return { text: `${BDEF[factory.type].name}: only ${names} can go there`, color: REFUSED };
}

function placeOf({ wx, wy }: At): Point {
  return { x: wx, y: wy };
}

// ---------------------------------------------------------------- answers

function obeyedBy(group: readonly Entity[], refusal: Refusal | null = null): Answer {
  return group.length > 0 || refusal ? { taken: group.map(({ id }) => id), refusal } : PASSED_OVER;
}

function answerOf({ taken, refusal }: GroupOutcome<Entity>): Answer {
  return obeyedBy(taken, refusal);
}

/** Gives an order that can't be refused. */
function tell<T extends Entity>(group: readonly T[], give: (one: T) => void): Answer {
  for (const one of group) give(one);
  return obeyedBy(group);
}

/** Gives an order that each unit or building may refuse; the answer has the first refusal. */
function ask<T extends Entity>(group: readonly T[], give: (one: T) => Refusal | null): Answer {
  const refusals = group.map(give);
  const taken = group.filter((_, i) => refusals[i] === null);
  return obeyedBy(taken, refusals.find((refusal) => refusal !== null) ?? null);
}

/** Orders the launchers of one kind to fire at a place; refused when none of them can. */
function strike(
  { launcherIds, wx, wy }: ToLaunchers & At,
  side: SideKey,
  kind: LauncherKind,
  fire: (launchers: readonly Building[], wx: number, wy: number) => Refusal | null,
): Answer {
  const launchers = ownLaunchers(launcherIds, side, kind);
  const refusal = fire(launchers, wx, wy);
  return obeyedBy(refusal ? [] : launchers, refusal);
}

// ---------------------------------------------------------------- who is meant

/** The side's living entities among these ids, each once. */
function own(ids: readonly number[], side: SideKey): Entity[] {
  const found: Entity[] = [];
  for (const id of new Set(ids)) {
    const entity = getById(id);
    if (entity && !entity.dead && entity.side === side) found.push(entity);
  }
  return found;
}

/** The side's living units among these ids; with `trait`, only those whose type has it. */
function ownUnits(ids: readonly number[], side: SideKey, trait?: keyof UnitDef): Unit[] {
  return own(ids, side).filter((one) => !one.isBuilding && (!trait || !!one.def[trait])) as Unit[];
}

function ownBuildings(ids: readonly number[], side: SideKey, trait?: keyof BuildingDef): Building[] {
  return own(ids, side).filter((one) => one.isBuilding && (!trait || !!one.def[trait])) as Building[];
}

function ownLaunchers(ids: readonly number[], side: SideKey, kind: LauncherKind): Building[] {
  return ownBuildings(ids, side).filter(({ def }) => def.launcher === kind);
}

function ownAirBases(id: number, side: SideKey): AirBase[] {
  return own([id], side).filter(isAirBase);
}

/** Leaves out parked aircraft, which are home already. */
function ownFliers(ids: readonly number[], side: SideKey): Aircraft[] {
  return ownUnits(ids, side, 'fixedWing')
    .filter(isAircraft)
    .filter((jet) => jet.state !== 'docked');
}

/** A finished bunker that the side's soldiers may use. */
function friendlyBunker(id: number, side: SideKey): Building | null {
  const bunker = getLivingBuilding(id);
  return bunker?.garrisoned && !bunker.constructing && areAllies(bunker.side, side) ? bunker : null;
}

function isFoe(id: number, side: SideKey): boolean {
  const target = getById(id);
  return target !== null && !target.dead && !areAllies(side, target.side);
}

function isFootSoldier({ type }: Unit): boolean {
  return FOOT_SOLDIERS.has(type);
}

function isOutside({ state }: Unit): boolean {
  return state !== 'garrisoned';
}

// ---------------------------------------------------------------- where

function legOf(order: Order<'WAYPOINT'>): WaypointLeg {
  if (order.wpType === 'attack') return { type: 'attack', targetId: order.targetId };
  return { type: 'move', x: order.wx, y: order.wy, atk: order.atk };
}

/** The rally's points that lie on the map; null when none does. An empty list clears the rally. */
function rallyLegs({ x, y, path = [] }: Order<'SET_RALLY'>): readonly Readonly<Point>[] | null {
  if (x === null || y === null) return [];
  const legs = path.filter((leg) => isInWorld(leg.x, leg.y));
  if (legs.length > 0) return legs;
  return isInWorld(x, y) ? [{ x, y }] : null;
}
