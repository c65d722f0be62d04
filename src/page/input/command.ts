import type { Answer, Order } from '../../match/order';
import { hooks } from '../../match/world/hooks';
import type { Saying } from '../../match/world/records/orders';
import { clock } from '../../match/world/state';
import { giveOrder } from '../../multiplayer/orders/giving';

/** Gives an order for the player, and shows the refusal or the note in the answer. */
export function command(order: Order, durationMs?: number): Answer {
  const answer = giveOrder(order);
  tell(answer.refusal, durationMs);
  tell(answer.note, durationMs);
  clock.uiDirty = true;
  return answer;
}

/** Shows an answer's message, if it has one. */
export function tell(said: Partial<Saying> | null | undefined, durationMs?: number): void {
  if (said?.text) hooks.showNotification?.(said.text, said.color, durationMs);
}
