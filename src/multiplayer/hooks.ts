import type { SeatKey, SideKey } from '../match/world/match-setup';
import type { ChatMessage } from './messages';

/*
 * What multiplayer needs from outside. It runs in the page, in tests and beside a match without a page, so it knows
 * neither browser nor Node.
 */

/** Something that runs later. Cancelling it twice, or after it has run, does nothing. */
export interface Timer {
  cancel(): void;
}

/** What a socket reports. If an attempt to connect fails, only `onClose` is called. */
export interface SocketListener {
  onOpen(): void;
  onText(text: string): void;
  onBytes(bytes: Uint8Array): void;
  onClose(code: number, reason: string): void;
}

export interface Socket {
  isOpen(): boolean;
  /** Bytes that wait to be sent. */
  unsentBytes(): number;
  /** Call this only while the socket is open, and don't change the bytes afterwards. */
  send(message: string | Uint8Array<ArrayBuffer>): void;
  /** Closes the connection, then calls `onClose`. */
  close(): void;
  /** Closes the connection without calling the listener any more: for a socket that was given up. */
  drop(code?: number): void;
}

/** The machine itself. Times are in ms. */
interface Machine {
  /** A clock that never jumps, for measuring. */
  now(): number;
  /** The calendar's clock, for moments that outlive a reload of the page. */
  wallClock(): number;
  after(delay: number, run: () => void): Timer;
  every(period: number, run: () => void): Timer;
  openSocket(address: string, listener: SocketListener): Socket;
  /** Requests an address over HTTP and tells whether that succeeded. */
  request(address: string): Promise<boolean>;
  /** Stores a small text until this window closes; it outlives reloads of the page. Null deletes it. */
  keep(key: string, text: string | null): void;
  kept(key: string): string | null;
  /** Writes a line for debugging. */
  log(line: string): void;
}

const NEVER: Timer = { cancel: () => {} };

/** Until the boot fills this in, time stands still and no connection opens. */
export const machine: Machine = {
  now: () => 0,
  wallClock: () => 0,
  after: () => NEVER,
  every: () => NEVER,
  openSocket: () => ({ isOpen: () => false, unsentBytes: () => 0, send: () => {}, close: () => {}, drop: () => {} }),
  request: async () => false,
  keep: () => {},
  kept: () => null,
  log: () => {},
};

/** Where a connection to a relay stands, as the lobby shows it. */
export type ConnectionState = 'connecting' | 'online' | 'failed';

/** The lag readout of the top bar. */
export interface Lag {
  level: 'good' | 'warn' | 'bad';
  /** The round trip in ms; null before the first answer. */
  rtt: number | null;
  title: string;
}

/** What the player sees and hears of multiplayer. An absent function is skipped, as with the match's hooks. */
export const page: Page = {};

interface Page {
  // The menu.
  hideLobby?(): void;
  /** Ends whatever match, start or lobby there is, and opens the main menu. */
  returnToMenu?(): void;
  /** The status line of the menu, of the join panel and of the server list: progress, or why something failed. */
  mpSetLobbyStatus?(text: string, look?: 'green' | 'red'): void;
  /** The name under which the player meets others. */
  getLobbyName?(): string;
  setLobbyName?(name: string): void;
  /** Offers the way back into the match in this room; null takes the offer away. */
  offerRejoin?(code: string | null): void;

  // The lobby.
  /** Takes a guest from the join panel into the lobby. */
  showGuestLobby?(): void;
  mpSetConnState?(state: ConnectionState, detail?: string): void;
  /** The round trip to the relay, in ms. */
  showLobbyPing?(rtt: number): void;
  /** Draws the seats and all that depends on them or on the state of the match, such as START GAME. */
  refreshLobby?(): void;
  /** The line that says why the match can't start, until the lobby is drawn again. */
  showReadyLine?(text: string): void;
  /** Shows the present value of each rule on its button. */
  paintRules?(): void;
  /** Shows the map with its start positions, and generates it again if the rules or the seats need another one. */
  refreshSpawnMarkers?(): void;
  appendLobbyChat?(name: string, text: string): void;
  clearLobbyChat?(): void;

  // The start.
  /** Builds the match from the current settings, behind the loading screen; settles once it can be entered. */
  loadMatch?(): Promise<void>;
  updateLoading?(percent: number, text: string): void;
  musicStartMatch?(): void;
  /** Hides the loading screen and lets the match run. */
  enterMatch?(): void;

  // The match.
  applyPause?(paused: boolean, byLabel?: string): void;
  setPauseByLabel?(text?: string): void;
  setGameSpeed?(speed: number, force: boolean): void;
  /** The top bar's line about who plays. Without `text` it is hidden; without `colour` it has its usual one. */
  showMatchLine?(text: string, colour?: string): void;
  /** Shows a text in that line for a few seconds. */
  mpFlashStatus?(text: string): void;
  /** Null hides the readout. */
  showLag?(lag: Lag | null): void;
  addMinimapPing?(wx: number, wy: number, side: SideKey): void;
  mpChatReceive?(message: ChatMessage): void;
  /** Bakes the picture of the ground again, in slices over the next frames. The match doesn't wait for it. */
  bakeTerrain?(): void;

  // The console.
  dbgApply?(cheat: string, side: SeatKey, argument: unknown): void;
  /** Tells everybody in the match of a cheat. */
  dbgAnnounce?(seat: SeatKey, cheat: string, argument: unknown): void;
  /** The text that announces a cheat; null if this build doesn't know the cheat. */
  dbgCheatText?(seat: SeatKey, cheat: unknown, argument: unknown): string | null;
  logCrash?(type: 'mp_desync', message: string): void;
}
