import type { SeatKey } from '../../match/world/match-setup';
import { ownSeat } from '../../match/world/seats';
import { match } from '../../match/world/state';
import { machine } from '../hooks';
import type { CmdAck, Received } from '../messages';
import { following, lobby, net } from '../net';
import { mpSend } from '../session/connection';
import { type CmdMessage, mpPacedSend } from './pacer';
import { showAnswer } from './refusals';

/*
 * An order that costs oil, fires what fires once or has something to tell is answered by the host. Its sender repeats it
 * until then, and the host knows a repeated one by its number.
 */

/** An order that the host hasn't answered yet. */
export interface PendingAck {
  message: CmdMessage;
  /** How often it was sent again. */
  retries: number;
  /** When it last left, in ms; Infinity while it waits for the line. */
  sentAt: number;
  /** This guest is off its seat: the order waits for its return. */
  held: boolean;
}

const ANSWERED: ReadonlySet<CmdMessage['action']> = new Set([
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
const MAX_RETRIES = 3;

// ---------------------------------------------------------------- the guest waits

/** Numbers an order that is answered, and waits for that. */
export function mpAwaitAck(message: CmdMessage): void {
  if (!ANSWERED.has(message.action)) return;
  message.cmdId = ++following.mpCmdIdCounter;
  following.mpPendingAcks.set(message.cmdId, {
    message,
    retries: 0,
    sentAt: Number.POSITIVE_INFINITY,
    held: false,
  });
}

/** Sends again what the host hasn't answered in time. */
export function mpCheckAckTimeouts(): void {
  if (!match.isMultiplayer || match.isHost) return;
  // What is sent now would be lost, and what was sent last may be.
  const isAway = !net.mpWs?.isOpen() || lobby.mpRejoinDeadline > 0;
  for (const order of following.mpPendingAcks.values()) {
    if (isAway) order.held = true;
    else if (order.held) sendAgain(order);
    else if (machine.now() - order.sentAt > ACK_TIMEOUT_MS) retry(order);
  }
}

function sendAgain(order: PendingAck): void {
  order.held = false;
  order.sentAt = Number.POSITIVE_INFINITY;
  mpPacedSend(order.message);
}

function retry(order: PendingAck): void {
  const { action, cmdId } = order.message;
  if (order.retries === MAX_RETRIES) {
    machine.log(`No answer to ${action}, which was sent ${MAX_RETRIES + 1} times`);
    following.mpPendingAcks.delete(cmdId!);
    return;
  }
  order.retries++;
  machine.log(`Sending ${action} again, attempt ${order.retries}`);
  sendAgain(order);
}

/** The host's answer: the order is settled, and the player hears what became of it. */
export function onCmdAck(message: Received<'CMD_ACK'>): void {
  // A relay may tell everybody.
  if (message.forSide !== ownSeat()) return;
  following.mpPendingAcks.delete(message.cmdId as number);
  showAnswer(message);
}

// ---------------------------------------------------------------- the host answers

/** Answers an order of a guest's, if it has a number; `about` is what came of it. */
export function mpSendAck(seat: SeatKey, cmdId: number | null, about: Omit<CmdAck, 'cmdId' | 'forSide'> = {}): void {
  if (cmdId !== null) mpSend({ type: 'CMD_ACK', cmdId, forSide: seat, ...about });
}
