import { answerCall } from './bridge';
import { onServerStatus } from './local-relay';
import { stopRelayBeforeQuit } from './quit';
import { takeSingleInstance } from './single-instance';
import { instanceAddress, openProfileFolder } from './system';
import { type BridgeCall, createWindow, type GameWindow, raiseWindow, tellPage } from './window';

/**
 * Opens the game in its own window, and settles when the game is over. If the game is already running, this only brings
 * its window to the front.
 */
export async function playInWindow(browserPath: string, indexHtml: string): Promise<void> {
  let win: GameWindow | null = null;
  const leaving = new AbortController();
  const profileFolder = openProfileFolder(browserPath);
  const instance = await takeSingleInstance(instanceAddress(profileFolder), () => {
    if (win) raiseWindow(win).catch(() => {});
  });
  if (!instance) return;

  const onCall = (caller: GameWindow, call: BridgeCall) => {
    if (call.operation === 'quit') void quit();
    else void answerCall(caller, call);
  };
  onServerStatus((status) => {
    if (win) tellPage(win, { status });
  });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, quit);

  try {
    win = await createWindow({ browserPath, indexHtml, profileFolder, onCall, leaving: leaving.signal });
    await win?.closed;
  } finally {
    // `instance` is closed last: as long as it is open, a new start of the game opens no second window.
    await stopRelayBeforeQuit();
    instance.close();
  }

  async function quit(): Promise<void> {
    await stopRelayBeforeQuit();
    leaving.abort();
  }
}
