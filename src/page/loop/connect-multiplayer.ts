import { machine, page, type Socket, type SocketListener, type Timer } from '../../multiplayer/hooks';
import { lobby } from '../../multiplayer/net';
import { closeLobbySocket, mpGiveUpLine } from '../../multiplayer/session/connection';
import { dbgAnnounce, dbgApply, dbgCheatText } from '../diagnostics/cheats';
import { logCrash } from '../diagnostics/crash-log';
import { prerenderTerrain } from '../drawing/terrain/bake';
import { mpChatReceive } from '../hud/chat-box';
import { mpFlashStatus, showLag, showMatchLine } from '../hud/connection-readouts';
import { addMinimapPing } from '../input/minimap';
import { getLobbyName, setLobbyName } from '../menus/commander';
import { updateLoading } from '../menus/loading';
import { appendLobbyChat, clearLobbyChat } from '../menus/lobby/chat';
import { mpSetConnState, showGuestLobby, showLobbyPing, showReadyLine } from '../menus/lobby/screen';
import { mpSetLobbyStatus } from '../menus/lobby/status';
import { hideLobby } from '../menus/main-menu';
import { refreshSpawnMarkers } from '../menus/map-preview';
import { offerRejoin } from '../menus/menu-page';
import { setPauseByLabel } from '../menus/pause-faces';
import { applyPause } from '../menus/pause-menu';
import { paintRules } from '../menus/rule-buttons';
import { renderSlotConfig } from '../menus/slot-table';
import { musicStartMatch } from '../sound/music';
import { setGameSpeed } from '../ui/game-speed';
import { returnToMenu } from './leaving';
import { enterMatch, loadMatch } from './match-start';

/**
 * Gives the multiplayer code the browser's clocks, sockets and storage, and the functions by which it changes the page.
 */
export function connectMultiplayer(): void {
  Object.assign(machine, {
    now: () => performance.now(),
    wallClock: () => Date.now(),
    after,
    every,
    openSocket,
    request,
    keep,
    kept,
    log: (line) => console.log(`[MP] ${line}`),
  } satisfies typeof machine);

  Object.assign(page, {
    hideLobby,
    returnToMenu,
    mpSetLobbyStatus,
    getLobbyName,
    setLobbyName,
    offerRejoin,

    showGuestLobby,
    mpSetConnState,
    showLobbyPing,
    showReadyLine,
    refreshLobby: renderSlotConfig,
    paintRules,
    refreshSpawnMarkers,
    appendLobbyChat,
    clearLobbyChat,

    loadMatch,
    updateLoading,
    musicStartMatch,
    enterMatch,

    applyPause,
    setPauseByLabel,
    setGameSpeed,
    showMatchLine,
    mpFlashStatus,
    showLag,
    addMinimapPing,
    mpChatReceive,
    bakeTerrain: () => void prerenderTerrain(() => {}),

    dbgApply,
    dbgAnnounce,
    dbgCheatText,
    logCrash,
  } satisfies Required<typeof page>);

  window.addEventListener('pagehide', onPageLeft);
}

/**
 * When the window closes, the connection ends for good, so that a host's guests needn't wait for it. But after a click
 * on Back, the browser may keep the page and show it again later. The page then needs its seat, so its connection is
 * only interrupted.
 */
function onPageLeft({ persisted }: PageTransitionEvent): void {
  if (persisted && lobby.mpRoomCode) mpGiveUpLine();
  else closeLobbySocket();
}

function after(delay: number, run: () => void): Timer {
  const id = setTimeout(run, delay);
  return { cancel: () => clearTimeout(id) };
}

function every(period: number, run: () => void): Timer {
  const id = setInterval(run, period);
  return { cancel: () => clearInterval(id) };
}

function openSocket(address: string, listener: SocketListener): Socket {
  let socket: WebSocket;
  try {
    socket = new WebSocket(address);
  } catch {
    return refusedSocket(listener);
  }
  socket.binaryType = 'arraybuffer';
  socket.onopen = () => listener.onOpen();
  socket.onmessage = ({ data }) => {
    if (typeof data === 'string') listener.onText(data);
    else listener.onBytes(new Uint8Array(data));
  };
  socket.onclose = ({ code, reason }) => listener.onClose(code, reason);
  return {
    isOpen: () => socket.readyState === WebSocket.OPEN,
    unsentBytes: () => socket.bufferedAmount,
    send: (message) => socket.send(message),
    close: () => socket.close(),
    drop: (code) => {
      socket.onopen = socket.onmessage = socket.onclose = null;
      socket.close(code);
    },
  };
}

/** The code that browsers report when a socket closes without ever having been open. */
const NO_CONNECTION = 1006;

/** An address that the browser refuses to try is treated like one that doesn't answer. */
function refusedSocket({ onClose }: SocketListener): Socket {
  const answer = after(0, () => onClose(NO_CONNECTION, ''));
  return { isOpen: () => false, unsentBytes: () => 0, send: () => {}, close: () => {}, drop: answer.cancel };
}

async function request(address: string): Promise<boolean> {
  try {
    // A cached answer wouldn't tell whether the server is there now.
    return (await fetch(address, { cache: 'no-store' })).ok;
  } catch {
    return false;
  }
}

function keep(key: string, text: string | null): void {
  try {
    if (text === null) sessionStorage.removeItem(key);
    else sessionStorage.setItem(key, text);
  } catch {
    // Without the store, only rejoining after a reload fails.
  }
}

function kept(key: string): string | null {
  try {
    return sessionStorage.getItem(key);
  } catch {
    return null;
  }
}
