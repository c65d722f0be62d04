import { pending } from '../../match/world/pending';

/** The chat box is open and has the keyboard. */
export function mpChatIsOpen(): boolean {
  return pending('mpChatIsOpen', false);
}

/** There is somebody to write to: only in a running multiplayer match. */
export function mpChatAvailable(): boolean {
  return pending('mpChatAvailable', false);
}

/** Opens the chat box to the player's own team, or to everyone. */
export function mpChatOpen(toAll: boolean): void {
  pending('mpChatOpen');
}

/** Closes the chat box if it is open. */
export function mpChatClose(): void {
  pending('mpChatClose');
}
