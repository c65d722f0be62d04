import type { CmdMessage, Received } from '../messages';
import { ORDER, rename } from './names';

/*
 * An order is sent as it is, but `cmdId`, `batch`, `part` and `of` have other names on the wire. An attack also has
 * `unitId`, for machines that use one order for each unit.
 */

export function sentOrder(message: CmdMessage): CmdMessage {
  const order = rename(message, ORDER.sent) as CmdMessage;
  return order.action === 'ATTACK' ? { ...order, unitId: order.unitIds[0] } : order;
}

export function ownOrder(sent: Received<'CMD'>): Received<'CMD'> {
  const order: Received<'CMD'> = rename(sent, ORDER.own);
  const isForOne = order.action === 'ATTACK' && order.unitIds === undefined;
  return isForOne ? { ...order, unitIds: [order.unitId] } : order;
}
