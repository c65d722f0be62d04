import type { SeatKey } from '../../match/world/match-setup';
import { ownSeat } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import { REFUSED } from '../../match/world/tones';
import { number } from '../checks';
import { LOST_MS, mpNoteAnswer, mpTakeBack } from '../guest/order-feedback';
import { mpIsCutOff, mpIsStalled } from '../guest/watchdogs';
import { machine } from '../hooks';
import { mpSend } from '../line';
import type { CmdAck, CmdMessage, Received } from '../messages';
import { following, net } from '../net';
import type { PendingAck } from '../records/orders';
import { mpPacedSend } from './pacer';
import { sayOnce, showAnswer } from './refusals';

/*
 * The host answers every order. Until the answer comes, a guest repeats the orders in `REPEATED`, such as those that
 * cost oil or launch something. Other orders are sent again only after a lost connection. The host recognises a
 * repeated order by its number.
 */

const REPEATED: ReadonlySet<CmdMessage['action']> = new Set([
  'BUILD',
  'UPGRADE',
  'SELL',
  'TRAIN',
  'OIL_TRANSFER',
  'RESEARCH',
  'CANCEL_TRAIN',
  'MISSILE',
  'SHADOW_DRONE',
  'TACTICAL',
  'BUY_MISSILE',
  'ATTACK_GROUND',
  'TL_AUTO',
  'AIR_LAUNCH',
  'CARPET_BOMB',
  'AIR_RTB',
  'AIR_LAND',
  'THAWK_UNLOAD',
]);
const ACK_TIMEOUT_MS = 2000;
/**
 * How long to wait for the answer to an order that the host has queued: longer than it takes to repeat all orders of a
 * full queue.
 */
const TURN_TIMEOUT_MS = 10_000;
const MAX_RETRIES = 3;
/** The notice that orders have to wait is shown at most once in this time. */
const WAITS_MS = 5000;

// ---------------------------------------------------------------- the guest waits

/** Waits for the answer to an order that is about to be sent. */
export function mpAwaitAck(message: CmdMessage): void {
  if (mpIsCutOff()) sayOnce('No connection to the host — your orders wait until it is back', REFUSED, WAITS_MS);
  following.mpPendingAcks.set(message.cmdId!, {
    message,
    retries: 0,
    sentAt: Number.POSITIVE_INFINITY,
    held: false,
    isTaken: false,
  });
}

/**
 * Sends all unanswered orders again after this guest or its host has come back, since they may have been lost. This
 * happens before the first snapshot arrives, or the player's newer orders would be carried out first.
 */
export function mpSendOrdersAgain(): void {
  for (const order of following.mpPendingAcks.values()) sendAgain(order);
}

/** Deals with orders that the host hasn't answered in time: sends them again, or gives them up. */
export function mpCheckAckTimeouts(): void {
  if (!match.isMultiplayer || match.isHost) return;
  const isAway = mpIsCutOff() || mpIsStalled();
  for (const order of following.mpPendingAcks.values()) {
    const isLate = machine.now() - order.sentAt > patienceFor(order);
    if (isAway) order.held ||= isLate;
    else if (order.held) sendAgain(order);
    else if (isLate) retry(order);
  }
}

function patienceFor({ message, isTaken }: PendingAck): number {
  if (isTaken) return TURN_TIMEOUT_MS;
  return REPEATED.has(message.action) ? ACK_TIMEOUT_MS : LOST_MS;
}

function sendAgain(order: PendingAck): void {
  order.held = false;
  order.sentAt = Number.POSITIVE_INFINITY;
  mpPacedSend(order.message);
}

function retry(order: PendingAck): void {
  const { action, cmdId } = order.message;
  // Not sent again, since the player may have given the same units another order meanwhile.
  if (!REPEATED.has(action)) {
    following.mpPendingAcks.delete(cmdId!);
    return;
  }
  if (order.retries === MAX_RETRIES) {
    machine.log(`Command ${action} dropped after ${MAX_RETRIES} retries`);
    following.mpPendingAcks.delete(cmdId!);
    return;
  }
  order.retries++;
  machine.log(`Retrying command ${action} attempt ${order.retries}`);
  sendAgain(order);
}

/**
 * Takes in the host's answer to an order, and tells the player the result unless the order still waits for its turn.
 */
export function onCmdAck(message: Received<'CMD_ACK'>): void {
  // Some relays send an answer to every guest.
  if (message.forSide !== ownSeat()) return;
  const cmdId = message.cmdId as number;
  if (message.waits === true) {
    noteReceipt(cmdId);
    return;
  }
  following.mpPendingAcks.delete(cmdId);
  // Results that arrive after the end of the match aren't shown.
  if (clock.gameOver) return;
  if (message.refused === 'paused') mpTakeBack(cmdId);
  else mpNoteAnswer(cmdId, momentOf(message), !!(message.refused || message.rejected));
  showAnswer(message);
}

/**
 * When the host dealt with the order. If the answer doesn't say, this assumes two snapshots from now, since snapshots
 * from before the order may still arrive.
 */
function momentOf({ ht }: Received<'CMD_ACK'>): number {
  return number(ht) ? ht : following.mpLatestHt + 2 * net.mpSnapDt * 1000;
}

function noteReceipt(cmdId: number): void {
  const order = following.mpPendingAcks.get(cmdId);
  if (order) Object.assign(order, { isTaken: true, retries: 0, sentAt: machine.now() });
}

// ---------------------------------------------------------------- the host answers

/** The part of an answer that tells what became of the order. */
export type Outcome = Omit<CmdAck, 'cmdId' | 'forSide' | 'ht' | 'waits'>;

/** Tells a guest the outcome of its order, if the order has a number. */
export function mpSendAck(seat: SeatKey, cmdId: number | null, outcome: Outcome = {}): void {
  if (cmdId !== null) mpSend({ type: 'CMD_ACK', cmdId, forSide: seat, ht: clock.animTick * 1000, ...outcome });
}

/** Tells a guest that its order has arrived and waits for its turn. The outcome follows later. */
export function mpSendReceipt(seat: SeatKey, cmdId: number | null): void {
  if (cmdId !== null) mpSend({ type: 'CMD_ACK', cmdId, forSide: seat, waits: true });
}
