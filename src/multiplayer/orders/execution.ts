import { type Answer, carryOut, type Order } from '../../match/order';
import { hooks } from '../../match/world/hooks';
import type { SeatKey } from '../../match/world/match-setup';
import { controlSideOf } from '../../match/world/seats';
import { match } from '../../match/world/state';
import { machine } from '../hooks';
import { mpSideOut } from '../host/seats';
import { hosting } from '../net';
import type { GuestCommand } from '../records/orders';
import { mpSendAck, type Outcome } from './acknowledgement';
import { mpTellRecipient } from './oil-gifts';
import { isFormation, mpHoldPart } from './parts';
import { isRequest, mpRunRequest } from './requests';
import { withinSight } from './targets';

/** Carries out a guest's command and answers it. An error cancels only this command. */
export function mpRunCmd(wanted: GuestCommand): void {
  const { seat, command, cmdId } = wanted;
  try {
    mpSendAck(seat, cmdId, perform(wanted));
  } catch (error) {
    mpForgetCmd(wanted);
    machine.log(`Dropped malformed CMD ${command.action} from ${seat} - ${(error as Error).message}`);
  }
}

/** The key under which the host remembers an order. It contains the seat, since two guests may use the same number. */
export function mpCmdKey(seat: SeatKey, cmdId: number | null): string {
  return `${seat}:${cmdId}`;
}

/** Forgets an order that wasn't carried out, so that its sender may repeat it and gets a true answer. */
export function mpForgetCmd({ seat, cmdId }: GuestCommand): void {
  hosting.mpProcessedCmds.delete(mpCmdKey(seat, cmdId));
}

/**
 * Forgets a missing player's orders to units. The units were stopped, and must set off again when the guest comes back
 * and repeats its unanswered orders.
 */
export function mpForgetHalted(seat: SeatKey): void {
  for (const [key, known] of hosting.mpProcessedCmds) {
    if (known.seat === seat && known.isForUnits) hosting.mpProcessedCmds.delete(key);
  }
}

/** Carries out an order or a request, and returns what its sender is told. */
function perform({ seat, command, part }: GuestCommand): Outcome {
  if (isRequest(command)) {
    mpRunRequest(command, seat);
    return {};
  }
  if (part && isFormation(command)) {
    mpHoldPart(command, part, seat);
    return {};
  }
  // A new building could bring an eliminated side back into the match.
  if (command.action === 'BUILD' && mpSideOut(seat)) return {};
  const order = withinSight(command, seat);
  if (!order) return {};
  const answer = carryOutFor(seat, order);
  mpTellRecipient(order, answer, seat);
  return outcomeOf(order, answer);
}

/** A co-pilot's orders are for the partner's side, but their notices mustn't appear on the partner's screen. */
function carryOutFor(seat: SeatKey, order: Order): Answer {
  const side = controlSideOf(seat);
  const { showNotification } = hooks;
  if (side === match.localSide) hooks.showNotification = undefined;
  try {
    return carryOut(order, side);
  } finally {
    hooks.showNotification = showNotification;
  }
}

function outcomeOf(order: Order, { refusal, sold, unloaded }: Answer): Outcome {
  if (!refusal?.code) return { sold, unloaded };
  const refusedKey = order.action === 'RESEARCH' ? order.key : undefined;
  return { ...refusal.about, refused: refusal.code, refusedAction: order.action, refusedKey };
}
