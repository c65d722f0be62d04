import type { Order } from '../../match/order';
import { clock } from '../../match/world/state';
import type { SeatRequest } from '../messages';
import { net } from '../net';
import type { CmdLogEntry } from '../records/orders';

const KEPT = 100;

/** Notes an order that was sent or received. */
export function mpLogCmd(direction: CmdLogEntry['dir'], order: Order | SeatRequest): void {
  net.mpCmdLog.push({ t: Math.round(clock.gameTime * 10) / 10, dir: direction, act: order.action, d: whomOf(order) });
  if (net.mpCmdLog.length > KEPT) net.mpCmdLog.shift();
}

function whomOf(order: Order | SeatRequest): number | '' {
  if ('buildingId' in order) return order.buildingId;
  return ('unitIds' in order && order.unitIds?.[0]) || '';
}

/** The last orders, one per line, for debugging. */
export function mpGetCmdLog(): string {
  return net.mpCmdLog.map(({ t, dir, act, d }) => `[${t}s ${dir}] ${act} ${d}`).join('\n');
}
