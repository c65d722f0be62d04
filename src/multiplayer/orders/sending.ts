import { pending } from '../../match/world/pending';

/** One order on its way to the host: what to do, and the fields that this kind of order needs. */
interface OrderMessage {
  action: string;
  unitIds?: number[];
  [field: string]: unknown;
}

/** Sends an order to the host. Does nothing unless this machine is a guest. */
export function mpSendCmd(cmd: OrderMessage): void {
  pending('mpSendCmd');
}

/** Empties the order pacer and refills its tokens. */
export function mpPaceReset(): void {
  pending('mpPaceReset');
}
