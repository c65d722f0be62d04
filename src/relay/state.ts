import type { Bucket, ByteBudget, Window } from './budgets';
import type { Limits } from './limits';
import type { Side } from './protocol';

/** Enough for a line with eight names. */
const LOG_LINE_MAX_CHARS = 300;

/** What the relay needs of a connection. A socket of the package `ws` is one. */
export interface RelaySocket {
  /** 1 while open. */
  readonly readyState: number;
  /** Bytes that the other end has not taken yet. */
  readonly bufferedAmount: number;
  /** Sends a text or a binary message; `written` is called when it has left. */
  send(message: string | Uint8Array, written?: () => void): void;
  close(code?: number, reason?: string): void;
  /** Ends the connection at once, without a closing message. */
  terminate(): void;
  ping(): void;
  /** `pause` stops reading and `resume` goes on; meanwhile, messages wait at their sender. */
  pause(): void;
  resume(): void;
  on(event: 'message', listener: (message: Uint8Array, isBinary: boolean) => void): unknown;
  on(event: 'ping' | 'pong', listener: () => void): unknown;
  on(event: 'close', listener: (code: number) => void): unknown;
  on(event: 'error', listener: (error: Error) => void): unknown;
}

/** One relay: its rooms, its connections and what they have cost so far. */
export interface Relay {
  /** By code, in the order in which they were made. */
  rooms: Map<string, Room>;
  connections: Set<Connection>;
  limits: Limits;
  /** By key; local addresses are not counted. */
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
  /** By secret token; a seat outlives its connection. */
  seats: Map<string, Seat>;
  /** The address key of who made it. */
  ownerAddress: string | null;
  /** The last lobby id given out. */
  lastPid: number;
  /** Filled when the match starts; 0 means no team. */
  teams: Map<Side, number>;
  /** Teams that hold a computer commander. */
  aiTeams: Set<number>;
  /** Since when a started room has waited for somebody to come back. */
  emptyAt: number | null;
}

export interface Seat {
  /** None until the match starts. */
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
  /** The room that the client entered; it never enters a second one, even when the first is gone. */
  room: Room | null;
  side: Side | null;
  /** The number by which the host names a lobby guest. */
  pid: number | null;
  seatToken: string | null;
  /** Thrown out: whatever it still says is ignored, and nobody is told that it leaves. */
  isEvicted: boolean;
  /** Cut off for what it sent. */
  isAbusive: boolean;

  /** Frames handed to the socket, those of them that have left, and when each was handed over. */
  framesHanded: number;
  framesWritten: number;
  frameTimes: number[];
  onFrameWritten: () => void;
  /** Snapshot frames skipped in a row because the client lags. */
  skips: number;
  /** The client's lag has been logged. */
  isBehind: boolean;
  /** Too far behind: it gets nothing more. */
  isLost: boolean;

  guestBytes: ByteBudget;
  hostTextBytes: ByteBudget;
  hostFrameBytes: Bucket;
  /** Counts of the current second: messages, and all WebSocket frames, pings included. */
  messages: Window;
  frames: Window;
  joinFails: Window;
  chat: Bucket;
  lobbyStatus: Bucket;
  presence: Bucket;
  complaints: Bucket;
  /** A dropped chat line has been logged. */
  chatsTooMuch: boolean;
  /** The bytes that had arrived when the last message was complete. */
  bytesAtLastMessage: number;
  bytesRead: () => number;
}

export function isOpen(connection: Connection): boolean {
  return connection.socket.readyState === 1;
}

/** The room that a connection is in; null if it is gone, though its code may belong to a new room by now. */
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

/** A text that a client sent, or nothing when it sent something else. */
export function asText(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
