import { buildingRefusal } from '../../match/economy/purchases';
import { warnIfEjectBlocked } from '../../match/movement/garrison';
import { type Answer, carryOut, forThoseWithAWay, type Order } from '../../match/order';
import { hasWeaponFor } from '../../match/orders/attacks';
import { shoreTowards } from '../../match/orders/ways';
import { shadowStrikeRefusal } from '../../match/strikes/shadow-launcher';
import { siloStrikeRefusal } from '../../match/strikes/silo';
import { queueTacticalStrike, stockAfterStrike, tacticalOutlook } from '../../match/strikes/tactical-launcher';
import { isUndiscovered } from '../../match/vision/queries';
import { BDEF } from '../../match/world/buildings';
import { type Building, getById, getLivingBuilding, getLivingUnit } from '../../match/world/entity';
import { getOil, spendOil } from '../../match/world/oil';
import { peaceStrikeRefusal } from '../../match/world/peace';
import type { Point } from '../../match/world/records/geometry';
import type { Refusal } from '../../match/world/records/orders';
import { match } from '../../match/world/state';
import { REFUSED } from '../../match/world/tones';
import { mpTellRecipient } from './oil-gifts';
import { mpSendCmd } from './sending';

/**
 * Gives an order of the player at this machine. A guest sends it to the host, and shows at once whatever needs no
 * answer.
 */
export function giveOrder(wanted: Order): Answer {
  const answers = splitUp(wanted).map(give);
  if (answers.length < 2) return answers[0] ?? { taken: [], refusal: whyNobody(wanted) };
  return {
    taken: answers.flatMap(({ taken }) => taken),
    refusal: answers.find(({ refusal }) => refusal)?.refusal ?? null,
  };
}

function give(order: Order): Answer {
  if (!match.isMultiplayer || match.isHost) return carryOutHere(order);
  const purse = getOil(match.localSide);
  const answer = doAtOnce(order);
  const { taken, refusal } = answer;
  // An order that fails here isn't sent to the host, nor are the ids of units that can't obey.
  if (refusal && taken.length === 0) return answer;
  const asked = 'unitIds' in order && order.unitIds ? { ...order, unitIds: taken } : order;
  mpSendCmd(asked, purse - getOil(match.localSide));
  return answer;
}

/**
 * Leaves out the units that have no way to the order's place. If the place is undiscovered, this would reveal its
 * ground. So these units then get an order to go as far as the shore, and `SET_RALLY` and `ATTACK_GROUND` orders are
 * given anyway.
 */
function splitUp(wanted: Order): Order[] {
  const order = forThoseWithAWay(wanted);
  const orders = order ? [order] : [];
  const place = placeOf(wanted);
  if (!place || !isUndiscovered(place.x, place.y)) return orders;
  if (!('wx' in wanted) || !('unitIds' in wanted) || wanted.action === 'ATTACK_GROUND') return [order ?? wanted];
  const sent = new Set(order && 'unitIds' in order ? order.unitIds : []);
  const units = wanted.unitIds.map(getLivingUnit).filter((unit) => unit !== null);
  const left = units.filter(({ id }) => !sent.has(id));
  for (const kind of new Set(left.map(({ moveType }) => moveType))) {
    const group = left.filter(({ moveType }) => moveType === kind);
    const shore = group.reduce<Point | null>((found, unit) => found ?? shoreTowards(unit, place), null);
    const unitIds = group.map(({ id }) => id);
    const toShore = shore && forThoseWithAWay({ ...wanted, unitIds, wx: shore.x, wy: shore.y });
    if (toShore) orders.push(toShore);
  }
  return orders;
}

function placeOf(order: Order): Point | null {
  if ('wx' in order) return { x: order.wx, y: order.wy };
  return order.action === 'SET_RALLY' && order.x !== null && order.y !== null ? { x: order.x, y: order.y } : null;
}

function whyNobody(order: Order): Refusal {
  const place = placeOf(order) ?? ('targetId' in order ? getById(order.targetId) : null);
  const border = place && peaceStrikeRefusal(match.localSide, place.x, place.y);
  return { text: border ?? lackOfWeapons(order) ?? 'No way there', color: REFUSED };
}

/** What to tell the player if no unit has a weapon for the target; null if that isn't the reason. */
function lackOfWeapons(order: Order): string | null {
  const target = 'targetId' in order ? getById(order.targetId) : null;
  if (!target || !('unitIds' in order) || !order.unitIds) return null;
  const units = order.unitIds.map(getLivingUnit).filter((unit) => unit !== null);
  if (units.some((unit) => hasWeaponFor(unit, target))) return null;
  const boat = units.find((unit) => unit.def.subDive && hasWeaponFor(unit, target, !unit.subSurfaced));
  if (boat) return `${boat.def.name}: ${boat.subSurfaced ? 'dive' : 'surface'} before attacking that`;
  return `${units[0].def.name} cannot attack that`;
}

function carryOutHere(order: Order): Answer {
  const answer = carryOut(order, match.localSide);
  mpTellRecipient(order, answer, match.localSide);
  return answer;
}

// ---------------------------------------------------------------- what a guest does before its host answers

/** Shows the order's effect here until a snapshot shows the outcome: see `guest/order-feedback`. */
function doAtOnce<A extends Order['action']>(order: Order<A>): Answer {
  return MEANWHILE[order.action](order);
}

/** For orders that only the host can carry out. */
function onlyAsk(order: Order): Answer {
  return { taken: ('unitIds' in order && order.unitIds) || [], refusal: null };
}

/** Carries the order out here, too. Not for orders that create, fire or blow up something: it would happen twice. */
function likeTheHost(order: Order): Answer {
  return carryOut(order, match.localSide);
}

/** What a guest does for each kind of order before the host has answered. */
const MEANWHILE: { readonly [A in Order['action']]: (order: Order<A>) => Answer } = {
  MOVE: likeTheHost,
  ATTACK: likeTheHost,
  ATTACK_GROUND: likeTheHost,
  STOP: likeTheHost,
  HOLD: likeTheHost,
  PATROL_SET: likeTheHost,
  WAYPOINT: likeTheHost,
  GARRISON: likeTheHost,
  THAWK_LOAD: likeTheHost,
  SUB_DIVE: likeTheHost,
  ZEUS_HOLD: likeTheHost,
  SCUD_DEPLOY: likeTheHost,
  RADAR_DEPLOY: likeTheHost,
  TRAIN: likeTheHost,
  CANCEL_TRAIN: likeTheHost,
  RESEARCH: likeTheHost,
  UPGRADE: likeTheHost,
  REPAIR: likeTheHost,
  SET_RALLY: likeTheHost,
  BUY_MISSILE: likeTheHost,
  TL_AUTO: likeTheHost,
  CARPET_BOMB: likeTheHost,
  AIR_LAUNCH: likeTheHost,
  AIR_RTB: likeTheHost,
  AIR_LAND: likeTheHost,
  AIR_PICK: likeTheHost,
  SET_AIR_OP: likeTheHost,
  CARRIER_LAUNCH: likeTheHost,
  CARRIER_RECALL: likeTheHost,

  // The effects of these orders come with a snapshot.
  THAWK_UNLOAD: onlyAsk,
  SELF_DESTRUCT: onlyAsk,
  KILL_UNITS: onlyAsk,
  SELL: onlyAsk,
  EJECT: (order) => {
    const bunker = getLivingBuilding(order.buildingId);
    if (bunker) warnIfEjectBlocked(bunker, bunker.side === match.localSide ? null : match.localSide);
    return onlyAsk(order);
  },
  BUILD: ({ btype, tx, ty }) => pay(BDEF[btype].cost, buildingRefusal(btype, tx, ty, match.localSide)),
  OIL_TRANSFER: ({ amount }) => pay(Math.min(amount, getOil(match.localSide))),

  // Only the host fires, but a refusal is shown here at once.
  MISSILE: ({ launcherIds, wx, wy }) => ({ taken: [], refusal: siloStrikeRefusal(living(launcherIds), wx, wy) }),
  SHADOW_DRONE: ({ launcherIds, wx, wy }) => ({ taken: [], refusal: shadowStrikeRefusal(living(launcherIds), wx, wy) }),
  TACTICAL: ({ launcherIds, wx, wy, targetId, preferIds }) => {
    const launchers = living(launcherIds);
    const { taker, refusal } = tacticalOutlook(launchers, wx, wy, preferIds);
    if (!taker) return { taken: [], refusal };
    queueTacticalStrike(taker, wx, wy, targetId);
    return { taken: [taker.id], refusal, ...stockAfterStrike(launchers) };
  },
};

function pay(price: number, refusal: Refusal | null = null): Answer {
  if (!refusal) spendOil(price);
  return { taken: [], refusal };
}

function living(ids: readonly number[]): Building[] {
  return ids.map(getLivingBuilding).filter((building) => building !== null);
}
