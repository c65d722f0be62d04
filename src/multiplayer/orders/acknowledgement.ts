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
 * The host answers every order. One that costs oil, fires what fires once or has something to tell is repeated until
 * then; the others only once the host or this guest is back, who had dropped out meanwhile. The host knows a repeated one
 * by its number.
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
/** The turn of an order that the host has taken may come late. A whole queue of them is asked after in this time. */
const TURN_TIMEOUT_MS = 10_000;
const MAX_RETRIES = 3;
/** The player reads at most so often that his orders wait. */
const WAITS_MS = 5000;

// ---------------------------------------------------------------- the guest waits

/** Waits for the answer to an order that is about to leave. */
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
 * This guest is back, or its host: whatever has no answer may be lost, and goes once more. That can't wait for the first
 * snapshot, or what the player orders until then would be carried out before it.
 */
export function mpSendOrdersAgain(): void {
  for (const order of following.mpPendingAcks.values()) sendAgain(order);
}

/** Sends again what the host hasn't answered in time. */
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
  // The player may have told them something else since.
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

/** The host's answer: the order is settled, and the player hears what became of it. */
export function onCmdAck(message: Received<'CMD_ACK'>): void {
  // A relay may tell everybody.
  if (message.forSide !== ownSeat()) return;
  const cmdId = message.cmdId as number;
  if (message.waits === true) {
    noteReceipt(cmdId);
    return;
  }
  following.mpPendingAcks.delete(cmdId);
  // It was still under way when the match ended.
  if (clock.gameOver) return;
  if (message.refused === 'paused') mpTakeBack(cmdId);
  else mpNoteAnswer(cmdId, momentOf(message), !!(message.refused || message.rejected));
  showAnswer(message);
}

/** When the host dealt with it. One that doesn't say may still have a snapshot under way that it took before. */
function momentOf({ ht }: Received<'CMD_ACK'>): number {
  return number(ht) ? ht : following.mpLatestHt + 2 * net.mpSnapDt * 1000;
}

function noteReceipt(cmdId: number): void {
  const order = following.mpPendingAcks.get(cmdId);
  if (order) Object.assign(order, { isTaken: true, retries: 0, sentAt: machine.now() });
}

// ---------------------------------------------------------------- the host answers

/** What an answer says of what became of the order. */
export type Outcome = Omit<CmdAck, 'cmdId' | 'forSide' | 'ht' | 'waits'>;

/** Answers an order of a guest's, if it has a number, with what came of it. */
export function mpSendAck(seat: SeatKey, cmdId: number | null, outcome: Outcome = {}): void {
  if (cmdId !== null) mpSend({ type: 'CMD_ACK', cmdId, forSide: seat, ht: clock.animTick * 1000, ...outcome });
}

/** Tells a guest that its order has come and waits for its turn; the answer proper follows. */
export function mpSendReceipt(seat: SeatKey, cmdId: number | null): void {
  if (cmdId !== null) mpSend({ type: 'CMD_ACK', cmdId, forSide: seat, waits: true });
}
