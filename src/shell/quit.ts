import { setTimeout as sleep } from 'node:timers/promises';
import { connectedSockets, stopServer } from './local-relay';

/** The longest that quitting waits for guests to be told. */
const RELAY_QUIT_WAIT_MS = 1000;
const POLL_MS = 20;

let closing: Promise<void> | null = null;

/** Every way out of the game passes here: guests of a match on this machine learn that it is over. */
export function stopRelayBeforeQuit(): Promise<void> {
  closing ??= closeGuests();
  return closing;
}

async function closeGuests(): Promise<void> {
  const sockets = connectedSockets();
  stopServer();
  const deadline = performance.now() + RELAY_QUIT_WAIT_MS;
  while (sockets.some((socket) => !socket.isClosed()) && performance.now() < deadline) await sleep(POLL_MS);
}
