import { pending } from '../../match/world/pending';

/** Opens the relay socket, or reuses the open one, and calls `onOpen` once it is open. */
export function mpConnect(onOpen: () => void, retries = 0): void {
  pending('mpConnect');
}

/** Sends one message when the socket is open. */
export function mpSend(message: { type: string; [field: string]: unknown }): void {
  pending('mpSend');
}

/** Ends the chain of connection attempts without closing the socket. */
export function mpAbortConnect(): void {
  pending('mpAbortConnect');
}

/** Closes the lobby's socket for good, its handlers detached first, so that no late report follows. */
export function closeLobbySocket(): void {
  pending('closeLobbySocket');
}

/** Forgets the last lobby and points the connection back at this machine's own relay. */
export function forgetLobby(): void {
  pending('forgetLobby');
}
