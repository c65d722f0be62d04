import { setTimeout as sleep } from 'node:timers/promises';
import { connectedSockets, stopServer } from './local-relay';

/** Quitting waits at most this long for guests to be told. */
const RELAY_QUIT_WAIT_MS = 1000;
const POLL_MS = 20;

let closing: Promise<void> | null = null;

/** Called before the game quits in any way, so that guests of a match on this machine learn that it is over. */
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
