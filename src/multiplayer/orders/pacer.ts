import { machine } from '../hooks';
import { mpSend } from '../line';
import type { CmdMessage } from '../messages';
import { following, net } from '../net';
import { sentOrder } from '../wire/orders';

/**
 * Orders are sent this many ms apart on average. The relay drops what one guest sends beyond 120 messages a second, and
 * a wall takes one order per tile.
 */
const LINE_MS = 20;
/** Orders may be sent this many ms ahead of that pace, so up to 50 can be sent at once. */
const AHEAD_MS = 1000;

/**
 * Sends an order as soon as the relay's limit on messages allows, after those that already wait. Most orders overtake
 * the waiting `BUILD` orders of a long wall, since a player under attack can't wait for the wall. A request to pause
 * doesn't overtake them, or the rest of the wall would be refused.
 */
export function mpPacedSend(message: CmdMessage): void {
  const { mpCmdPaceQueue: queue } = following;
  const canWait = message.action === 'BUILD' || message.action === 'PAUSE_TOGGLE';
  const wall = canWait ? -1 : queue.findIndex(({ action }) => action === 'BUILD');
  queue.splice(wall < 0 ? queue.length : wall, 0, message);
  sendWhatMay();
}

function sendWhatMay(): void {
  const { mpCmdPaceQueue: queue } = following;
  const now = machine.now();
  net.mpCmdPaceTimer?.cancel();
  while (queue.length > 0) {
    const takenUntil = Math.max(following.mpCmdPaceAt, now) + LINE_MS;
    const wait = takenUntil - now - AHEAD_MS;
    if (wait > 0) {
      net.mpCmdPaceTimer = machine.after(wait, sendWhatMay);
      return;
    }
    following.mpCmdPaceAt = takenUntil;
    send(queue.shift()!);
  }
}

/** Starts the wait for an answer. */
function send(message: CmdMessage): void {
  const number = message.cmdId ?? 0;
  for (const order of [following.mpPendingAcks.get(number), following.mpOrders.get(number)]) {
    if (order) order.sentAt = machine.now();
  }
  mpSend(sentOrder(message));
}

/** Forgets the orders that still wait to be sent. */
export function mpPaceReset(): void {
  net.mpCmdPaceTimer?.cancel();
  following.mpCmdPaceQueue = [];
  following.mpCmdPaceAt = 0;
}
