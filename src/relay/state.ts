import type { Bucket, ByteBudget, Window } from './budgets';
import type { Limits } from './limits';
import type { Side } from './protocol';

/** Enough for a line with eight names. */
const LOG_LINE_MAX_CHARS = 300;

/** The parts of a WebSocket that the relay uses. The sockets of the package `ws` have them. */
export interface RelaySocket {
  /** 1 while open. */
  readonly readyState: number;
  /** Bytes that are still waiting to be sent. */
  readonly bufferedAmount: number;
  /** Sends a text or a binary message; `written` is called when it has left. */
  send(message: string | Uint8Array, written?: () => void): void;
  close(code?: number, reason?: string): void;
  /** Ends the connection at once, without a closing message. */
  terminate(): void;
  ping(): void;
  /** `pause` stops reading until `resume` is called. Meanwhile, messages wait at their sender. */
  pause(): void;
  resume(): void;
  on(event: 'message', listener: (message: Uint8Array, isBinary: boolean) => void): unknown;
  on(event: 'ping' | 'pong', listener: () => void): unknown;
  on(event: 'close', listener: (code: number) => void): unknown;
  on(event: 'error', listener: (error: Error) => void): unknown;
}

/** One relay: its rooms, its connections and its counters. */
export interface Relay {
  /** By code, in the order in which they were made. */
  rooms: Map<string, Room>;
  connections: Set<Connection>;
  limits: Limits;
  /** By `addressKey`. Local addresses aren't counted. */
  addresses: Map<string, Address>;
  onEvent: (line: string) => void;
  onChange: () => void;
  /** At least the sum of all send buffers, whose real sizes are read only now and then. */
  bufferedBound: number;
  bufferedReadAt: number;
  /** When the connections were last checked for half-sent messages. */
  intakeReadAt: number;
  totalConnections: number;
  totalRooms: number;
  messagesRelayed: number;
  framesSkipped: number;
  recipientsDropped: number;
}

/** What the relay counts for all connections of one public address together, closed ones included. */
export interface Address {
  /** Open now. */
  connections: number;
  arrivals: Bucket;
  joinFails: Window;
  textBytes: Bucket;
  complaints: Bucket;
}

export interface Room {
  code: string;
  /** The host of a lobby stands first. */
  players: Connection[];
  started: boolean;
  createdAt: number;
  /** By secret token. In a match, a seat outlives its connection. */
  seats: Map<string, Seat>;
  /** The `addressKey` of the player who made the room; null for a local address. */
  ownerAddress: string | null;
  /** The last lobby id given out. */
  lastPid: number;
  /** Filled when the match starts; 0 means no team. */
  teams: Map<Side, number>;
  /** Teams that hold a computer commander. */
  aiTeams: Set<number>;
  /** When a started room became empty; null while players are in it. */
  emptyAt: number | null;
}

export interface Seat {
  /** Null for a guest until the match starts. */
  side: Side | null;
  name: string;
  /** How often the player may still take the seat back. */
  returns: Bucket;
}

/** One client, from its arrival until its socket has closed. */
export interface Connection {
  socket: RelaySocket;
  /** The key under which the client's address is counted; null for a local address. */
  addressKey: string | null;
  connectedAt: number;
  /** Whether the client has answered the last ping. */
  isAlive: boolean;

  name: string;
  /** The room that the client has entered. A client never enters a second one, even after the first is closed. */
  room: Room | null;
  side: Side | null;
  /** A guest's lobby id, with which the host refers to the guest. */
  pid: number | null;
  seatToken: string | null;
  /** Removed by the relay: its messages are ignored, and other players aren't told when it closes. */
  isEvicted: boolean;
  /** Cut off because it broke a limit. */
  isAbusive: boolean;

  /** How many frames were handed to the socket, how many of them it has sent, and when each was handed over. */
  framesHanded: number;
  framesWritten: number;
  frameTimes: number[];
  onFrameWritten: () => void;
  /** Snapshot frames skipped in a row because the client lags. */
  skips: number;
  /** The client's lag has been logged. */
  isBehind: boolean;
  /** Disconnected because too many bytes waited for it. */
  isLost: boolean;

  guestBytes: ByteBudget;
  hostTextBytes: ByteBudget;
  hostFrameBytes: Bucket;
  /** Counts of the current second: `messages`, and `frames`, which also include pings. */
  messages: Window;
  frames: Window;
  joinFails: Window;
  chat: Bucket;
  lobbyStatus: Bucket;
  presence: Bucket;
  complaints: Bucket;
  /** The last chat line was dropped for coming too fast. Only the first of several in a row is logged. */
  chatsTooMuch: boolean;
  /** How many bytes had arrived when the last message was complete. */
  bytesAtLastMessage: number;
  bytesRead: () => number;
}

export function isOpen(connection: Connection): boolean {
  return connection.socket.readyState === 1;
}

/** The room that a connection is in; null if the room is closed, even if a new room has its code by now. */
export function roomOf(relay: Relay, connection: Connection): Room | null {
  const { room } = connection;
  return room && relay.rooms.get(room.code) === room ? room : null;
}

export function isHost(connection: Connection): boolean {
  return connection.side === 'player';
}

/** How the log names a connection. */
export function describe(connection: Connection): string {
  return `${connection.name} (${connection.side ?? 'no seat'})`;
}

/** Writes a line to the log. Names and reasons come from outside: they mustn't forge a line or fill the disk. */
export function log(relay: Relay, line: string): void {
  relay.onEvent(line.replace(/\p{Cc}/gu, ' ').slice(0, LOG_LINE_MAX_CHARS));
}

/** A text that a client has sent; empty if it was something else. */
export function asText(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
