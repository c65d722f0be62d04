import { airOpRecallClear } from '../../match/air/missions';
import { buildingRefusal, researchPrice, researchRefusal } from '../../match/economy/purchases';
import { trainingRefusal } from '../../match/economy/training';
import { warnIfEjectBlocked } from '../../match/movement/garrison';
import { type Answer, carryOut, type Order } from '../../match/order';
import { shadowStrikeRefusal } from '../../match/strikes/shadow-launcher';
import { siloStrikeRefusal } from '../../match/strikes/silo';
import { stockAfterStrike, tacticalOutlook } from '../../match/strikes/tactical-launcher';
import { BDEF } from '../../match/world/buildings';
import { type Building, getById, getLivingBuilding } from '../../match/world/entity';
import { spendOil } from '../../match/world/oil';
import type { Refusal } from '../../match/world/records/orders';
import { match } from '../../match/world/state';
import { UDEF } from '../../match/world/units';
import { mpTellRecipient } from './oil-gifts';
import { mpSendCmd } from './sending';

/**
 * Gives an order of the player at this machine. It is carried out where the match runs; a guest sends it there, and sees
 * at once what needs no answer.
 */
export function giveOrder(order: Order): Answer {
  if (!match.isMultiplayer || match.isHost) return carryOutHere(order);
  const answer = doAtOnce(order);
  const { taken, refusal } = answer;
  // What this machine knows to be in vain isn't asked for, and who refuses here isn't named to the host.
  if (refusal && taken.length === 0) return answer;
  mpSendCmd('unitIds' in order && order.unitIds ? { ...order, unitIds: taken } : order);
  return answer;
}

function carryOutHere(order: Order): Answer {
  const answer = carryOut(order, match.localSide);
  mpTellRecipient(order, answer, match.localSide);
  return answer;
}

// ---------------------------------------------------------------- what a guest does before its host answers

function doAtOnce<A extends Order['action']>(order: Order<A>): Answer {
  return AT_ONCE[order.action](order);
}

/** Its own copy of the world shows the order, until the host's next frame says what became of it. */
function onOwnCopy(order: Order): Answer {
  return carryOut(order, match.localSide);
}

/** Only the host can do this. */
function onlyAsk(order: Order): Answer {
  return { taken: ('unitIds' in order && order.unitIds) || [], refusal: null };
}

const AT_ONCE: { readonly [A in Order['action']]: (order: Order<A>) => Answer } = {
  MOVE: onOwnCopy,
  ATTACK: onOwnCopy,
  ATTACK_GROUND: onOwnCopy,
  STOP: onOwnCopy,
  HOLD: onOwnCopy,
  PATROL_SET: onOwnCopy,
  WAYPOINT: onOwnCopy,
  GARRISON: onOwnCopy,
  THAWK_LOAD: onOwnCopy,
  CANCEL_TRAIN: onOwnCopy,
  UPGRADE: onOwnCopy,
  REPAIR: onOwnCopy,
  SET_RALLY: onOwnCopy,
  TL_AUTO: onOwnCopy,
  SET_AIR_OP: onOwnCopy,

  THAWK_UNLOAD: onlyAsk,
  SUB_DIVE: onlyAsk,
  ZEUS_HOLD: onlyAsk,
  SCUD_DEPLOY: onlyAsk,
  RADAR_DEPLOY: onlyAsk,
  SELF_DESTRUCT: onlyAsk,
  KILL_UNITS: onlyAsk,
  SELL: onlyAsk,
  OIL_TRANSFER: onlyAsk,
  BUY_MISSILE: onlyAsk,
  CARPET_BOMB: onlyAsk,
  AIR_LAUNCH: onlyAsk,
  AIR_RTB: onlyAsk,
  AIR_LAND: onlyAsk,
  CARRIER_LAUNCH: onlyAsk,

  // These are paid for at once, so that no oil is promised twice.
  BUILD: ({ btype, tx, ty }) => pay(buildingRefusal(btype, tx, ty, match.localSide), BDEF[btype].cost),
  TRAIN: ({ buildingId, utype }) => {
    const producer = getById(buildingId);
    return pay(producer ? trainingRefusal(producer, utype) : {}, UDEF[utype].cost);
  },
  RESEARCH: ({ buildingId, key }) => {
    const center = getLivingBuilding(buildingId);
    return center ? pay(researchRefusal(center, key), researchPrice(center, key) ?? 0) : pay({}, 0);
  },

  // The host fires, but a launcher that can't says so here.
  MISSILE: ({ launcherIds, wx, wy }) => ({ taken: [], refusal: siloStrikeRefusal(living(launcherIds), wx, wy) }),
  SHADOW_DRONE: ({ launcherIds, wx, wy }) => ({ taken: [], refusal: shadowStrikeRefusal(living(launcherIds), wx, wy) }),
  TACTICAL: ({ launcherIds, wx, wy, preferIds }) => {
    const launchers = living(launcherIds);
    const { taker, refusal } = tacticalOutlook(launchers, wx, wy, preferIds);
    return taker ? { taken: [taker.id], refusal, ...stockAfterStrike(launchers, 1) } : { taken: [], refusal };
  },

  EJECT: (order) => {
    const bunker = getLivingBuilding(order.buildingId);
    if (bunker) warnIfEjectBlocked(bunker, bunker.side === match.localSide ? null : match.localSide);
    return onlyAsk(order);
  },
  // The base's point would show until the next frame arrives.
  CARRIER_RECALL: (order) => {
    const base = getById(order.carrierId);
    if (base) airOpRecallClear(base);
    return onlyAsk(order);
  },
};

function pay(refusal: Refusal | null, price: number): Answer {
  if (!refusal) spendOil(price);
  return { taken: [], refusal };
}

function living(ids: readonly number[]): Building[] {
  return ids.map(getLivingBuilding).filter((building) => building !== null);
}
