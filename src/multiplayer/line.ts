import type { Message } from './messages';
import { net } from './net';

/** Sends one message when the socket is open; otherwise it is lost, and the answer is false. */
export function mpSend(message: Message): boolean {
  if (!net.mpWs?.isOpen()) return false;
  net.mpWs.send(JSON.stringify(message));
  return true;
}
