import type { Message } from './messages';
import { net } from './net';

/** Sends a message if the socket is open. Otherwise the message is lost, and this returns false. */
export function mpSend(message: Message): boolean {
  if (!net.mpWs?.isOpen()) return false;
  net.mpWs.send(JSON.stringify(message));
  return true;
}
