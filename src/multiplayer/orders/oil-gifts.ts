import type { Answer, Order } from '../../match/order';
import { hooks } from '../../match/world/hooks';
import type { SideKey } from '../../match/world/match-setup';
import { controlSideOf, getSlot, ownSeat, partnerSideOf } from '../../match/world/seats';
import { match } from '../../match/world/state';
import { GOOD_NEWS } from '../../match/world/tones';
import { mpSend } from '../line';
import type { Received } from '../messages';
import { cleanName } from '../player-names';

/** On the host: notifies the player who was given oil, and the partner who shares that side. */
export function mpTellRecipient(order: Order, { sent }: Answer, seat: SideKey): void {
  if (order.action !== 'OIL_TRANSFER' || !sent) return;
  const { target } = order;
  const senderName = getSlot(seat)?.name ?? '';
  for (const to of [target, partnerSideOf(target)]) {
    if (to === match.localSide) showGift(senderName, sent);
    else if (to) mpSend({ type: 'OIL_TRANSFER_NOTIFY', from: controlSideOf(seat), to, amount: sent, senderName });
  }
}

export function onOilTransferNotify({ to, amount, senderName }: Received<'OIL_TRANSFER_NOTIFY'>): void {
  if ((to === match.localSide || to === ownSeat()) && Number.isFinite(amount)) showGift(senderName, amount as number);
}

function showGift(senderName: unknown, amount: number): void {
  hooks.showNotification?.(`${cleanName(senderName, 'Ally')} sent you ${amount} oil!`, GOOD_NEWS);
}
