import { loadMap, loadScene, saveMap, saveScene } from './files';
import { getServerStatus, startServer, stopServer } from './local-relay';
import { aiLogStart, aiLogStop, aiLogWrite } from './opponent-logs';
import { type BridgeCall, type GameWindow, tellPage } from './window';

type Operation = (win: GameWindow, args: unknown[]) => Promise<unknown>;

/** All that the page can ask of the desktop, except `quit`, which `main.ts` handles. */
const OPERATIONS: Record<string, Operation> = {
  start: async () => {
    await startServer();
    return getServerStatus();
  },
  stop: async () => {
    stopServer();
    return getServerStatus();
  },
  status: async () => getServerStatus(),
  saveMap: (win, [text]) => saveMap(win, text),
  loadMap: (win) => loadMap(win),
  saveScene: (win, [text]) => saveScene(win, text),
  loadScene: (win) => loadScene(win),
  aiLogStart: (_win, [sides]) => aiLogStart(sides),
  aiLogWrite: (_win, [side, line]) => aiLogWrite(side, line),
  aiLogStop: () => aiLogStop(),
};

/** Carries out one call of the page and answers it. */
export async function answerCall(win: GameWindow, { id, operation, args }: BridgeCall): Promise<void> {
  if (!Object.hasOwn(OPERATIONS, operation)) return;
  tellPage(win, { id, answer: await OPERATIONS[operation](win, args) });
}
