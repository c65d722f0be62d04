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

/** Carries out what a guest wants, and answers it. Whatever goes wrong costs that order alone. */
export function mpRunCmd(wanted: GuestCommand): void {
  const { seat, command, cmdId } = wanted;
  try {
    mpSendAck(seat, cmdId, perform(wanted));
  } catch (error) {
    mpForgetCmd(wanted);
    machine.log(`Dropped malformed CMD ${command.action} from ${seat} - ${(error as Error).message}`);
  }
}

/** What the host remembers an order by: two guests may use the same number. */
export function mpCmdKey(seat: SeatKey, cmdId: number | null): string {
  return `${seat}:${cmdId}`;
}

/** An order has come to nothing: its sender may repeat it, and is not to hear then that it was carried out. */
export function mpForgetCmd({ seat, cmdId }: GuestCommand): void {
  hosting.mpProcessedCmds.delete(mpCmdKey(seat, cmdId));
}

/**
 * A side's units were stopped, because its player is gone. What they had been told last he may have no answer to, and when
 * he repeats it, they are to set off again.
 */
export function mpForgetHalted(seat: SeatKey): void {
  for (const [key, known] of hosting.mpProcessedCmds) {
    if (known.seat === seat && known.isForUnits) hosting.mpProcessedCmds.delete(key);
  }
}

/** What its sender is to know of it. */
function perform({ seat, command, part }: GuestCommand): Outcome {
  if (isRequest(command)) {
    mpRunRequest(command, seat);
    return {};
  }
  if (part && isFormation(command)) {
    mpHoldPart(command, part, seat);
    return {};
  }
  // One building more could bring back into the match whoever is out of it.
  if (command.action === 'BUILD' && mpSideOut(seat)) return {};
  const order = withinSight(command, seat);
  if (!order) return {};
  const answer = carryOutFor(seat, order);
  mpTellRecipient(order, answer, seat);
  return outcomeOf(order, answer);
}

/** A co-pilot plays its partner's side, but what it is told is not for its partner's screen. */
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
