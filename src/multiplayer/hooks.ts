import type { SeatKey, SideKey } from '../match/world/match-setup';
import type { ChatMessage } from './messages';

/*
 * What the multiplayer code needs from outside. This code runs in the page, in tests and in matches without a page, so
 * it uses neither the browser nor Node directly.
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
  /** The number of bytes that wait to be sent. */
  unsentBytes(): number;
  /** Call this only while the socket is open, and don't change the bytes afterwards. */
  send(message: string | Uint8Array<ArrayBuffer>): void;
  /** Closes the connection, then calls `onClose`. */
  close(): void;
  /** Closes the connection without calling the listener any more: for a socket that was given up. */
  drop(code?: number): void;
}

/** Clocks, timers, connections and storage of this machine. Times are in ms. */
interface Machine {
  /** A clock that never jumps, for measuring. */
  now(): number;
  /** The date and time, for moments that must stay valid when the page is reloaded. */
  wallClock(): number;
  after(delay: number, run: () => void): Timer;
  every(period: number, run: () => void): Timer;
  openSocket(address: string, listener: SocketListener): Socket;
  /** Requests an address over HTTP and tells whether that succeeded. */
  request(address: string): Promise<boolean>;
  /** Stores a small text until this window is closed, even if the page is reloaded. Null deletes the text. */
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

/** The state of the connection to the relay, as the lobby shows it. */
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
  /** Leaves the match or the lobby, and opens the main menu. */
  returnToMenu?(): void;
  /** Sets the status line of the menu, the join panel and the server list: progress, or why something failed. */
  mpSetLobbyStatus?(text: string, look?: 'green' | 'red'): void;
  /** The player's name, as the other players see it. */
  getLobbyName?(): string;
  setLobbyName?(name: string): void;
  /** Shows the button REJOIN MATCH for the match in this room; null hides it. */
  offerRejoin?(code: string | null): void;

  // The lobby.
  /** Takes a guest from the join panel into the lobby. */
  showGuestLobby?(): void;
  mpSetConnState?(state: ConnectionState, detail?: string): void;
  /** The round trip to the relay, in ms. */
  showLobbyPing?(rtt: number): void;
  /** Draws the seats and everything that depends on them or on the match's state, such as the button START GAME. */
  refreshLobby?(): void;
  /** Shows why the match can't start. The text stays until the lobby is drawn again. */
  showReadyLine?(text: string): void;
  /** Shows the present value of each rule on its button. */
  paintRules?(): void;
  /** Shows the map with its start positions. Generates a new map first if the rules or the seats need one. */
  refreshSpawnMarkers?(): void;
  appendLobbyChat?(name: string, text: string): void;
  clearLobbyChat?(): void;

  // The start.
  /** Builds the match from the current settings, behind the loading screen. Resolves when the match is ready. */
  loadMatch?(): Promise<void>;
  updateLoading?(percent: number, text: string): void;
  musicStartMatch?(): void;
  /** Hides the loading screen and lets the match run. */
  enterMatch?(): void;

  // The match.
  applyPause?(paused: boolean, byLabel?: string): void;
  setPauseByLabel?(text?: string): void;
  setGameSpeed?(speed: number, force: boolean): void;
  /** Sets the top bar's line about who plays. Without `text`, the line is hidden. */
  showMatchLine?(text: string, colour?: string): void;
  /** Shows a text for a few seconds, in the same line as `showMatchLine`. */
  mpFlashStatus?(text: string): void;
  /** Null hides the readout. */
  showLag?(lag: Lag | null): void;
  addMinimapPing?(wx: number, wy: number, side: SideKey): void;
  mpChatReceive?(message: ChatMessage): void;
  /** Paints the picture of the ground again, while the match goes on. */
  bakeTerrain?(): void;

  // The console.
  dbgApply?(cheat: string, side: SeatKey, argument: unknown): void;
  /** Tells everybody in the match that a cheat was used. */
  dbgAnnounce?(seat: SeatKey, cheat: string, argument: unknown): void;
  /** The text that announces a cheat; null if this build doesn't know the cheat. */
  dbgCheatText?(seat: SeatKey, cheat: unknown, argument: unknown): string | null;
  logCrash?(type: 'mp_desync', message: string): void;
}
