import type { Order } from '../../match/order';
import { match } from '../../match/world/state';
import { mpNoteGuestOrder } from '../guest/order-feedback';
import { type CmdMessage, MAX_CMD_UNITS, type SeatRequest } from '../messages';
import { following, net } from '../net';
import { mpAwaitAck } from './acknowledgement';
import { mpLogCmd } from './command-log';
import { mpPacedSend } from './pacer';
import { isFormation, MAX_BATCH_PARTS } from './parts';
import { isRequest } from './requests';

/** On a guest: sends an order to the host; `paid` is the oil already spent on it here. Elsewhere: does nothing. */
export function mpSendCmd(cmd: Order | SeatRequest, paid = 0): void {
  if (!match.isMultiplayer || match.isHost) return;
  mpLogCmd('OUT', cmd);
  for (const message of messagesFor(cmd)) {
    message.cmdId = ++following.mpCmdIdCounter;
    mpNoteGuestOrder(message, paid);
    if (!isRequest(cmd)) mpAwaitAck(message);
    mpPacedSend(message);
  }
}

/** One message, or several if the order names too many units for one. */
function messagesFor(cmd: Order | SeatRequest): CmdMessage[] {
  const unitIds = ('unitIds' in cmd && cmd.unitIds) || [];
  if (unitIds.length <= MAX_CMD_UNITS) return [{ type: 'CMD', ...cmd }];
  const of = Math.ceil(unitIds.length / MAX_CMD_UNITS);
  const batch = isFormation(cmd) && of <= MAX_BATCH_PARTS ? ++net.mpBatchIdCounter : undefined;
  return Array.from({ length: of }, (_, part) => {
    const some = unitIds.slice(part * MAX_CMD_UNITS, (part + 1) * MAX_CMD_UNITS);
    return { type: 'CMD', ...cmd, unitIds: some, ...(batch && { batch, part, of }) };
  });
}
