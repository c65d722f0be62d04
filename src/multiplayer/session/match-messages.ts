import { pending } from '../../match/world/pending';

/** Sends a map ping to the allies in the room. */
export function mpSendPing(wx: number, wy: number): void {
  pending('mpSendPing');
}

/** Adds the owner of a pause to a message that is about to say so, and gives the same message back. */
export function mpTagPause<Message extends { type: string }>(m: Message): Message {
  return pending('mpTagPause', m);
}
