/*
 * The messages between a client and the relay. Text messages are JSON objects, named by their `type`; snapshot frames
 * are binary. Both sides import this file.
 */

/**
 * The seats of a match; a seat's place in this list is its number in a frame's target. The host always holds the first.
 */
export const SIDE_ORDER = ['player', 'player2', 'player3', 'player4', 'enemy', 'enemy2', 'enemy3', 'enemy4'] as const;
export type Side = (typeof SIDE_ORDER)[number];
export const VALID_SIDES: ReadonlySet<unknown> = new Set(SIDE_ORDER);

/** Any message whose members haven't been checked yet. */
export interface RelayMessage {
  type: string;
  [member: string]: unknown;
}

/** Messages from clients that the relay handles itself. */
interface Requests {
  /** `codeLength` 6 asks for a code of six characters; anything else gets four. */
  CREATE_ROOM: { name: string; codeLength?: number };
  /** The relay passes the guest's `version` on to the host. */
  JOIN_ROOM: { code: string; name: string; version?: string };
  REJOIN_ROOM: { code: string; rejoinToken: string; name?: string };
  /** Of the host's settings, the relay reads only `slots`: the side, type, team, name and lobby id of each slot. */
  START_GAME: { settings?: object | null };
  KICK: { pid: number; reason?: string };
  /** `rtt` is the round trip to the relay in ms. */
  LOBBY_STATUS: { ready: boolean; rtt: number | null };
  CHAT: { text: string; to?: 'team' };
  PING: { n?: number };
  PRESENCE: Presence;
}

/** Messages that the relay itself writes. */
interface Answers {
  /** `frameMask`: the relay understands frames for several seats at once. */
  ROOM_CREATED: { code: string; side: 'player'; rejoinToken: string; frameMask: true };
  JOINED_ROOM: { hostName: string; code: string; rejoinToken: string; pid: number };
  PLAYER_JOINED: { name: string; pid: number; version?: string };
  /** `live`: the seats of all other connected players. Only the host gets it. */
  REJOINED_ROOM: { code: string; side: Side | null; frameMask: true; live?: Side[] };
  PLAYER_RECONNECTED: { name: string; side: Side | null };
  PLAYER_DISCONNECTED: { side: Side | null; name: string };
  /** `remaining` counts everyone still in the room, the host too. */
  PLAYER_LEFT: { name: string; pid?: number; remaining: number; kicked?: true };
  GAME_START: { side: Side; isHost: boolean; settings: object | null; playerNames: string[]; seated: Side[] };
  START_REFUSED: Refusal;
  JOIN_ERROR: Refusal;
  REJOIN_ERROR: Refusal;
  ROOM_CLOSED: Refusal;
  KICKED: Refusal;
  PONG: { n?: number };
  /** `aiOnly`: the line is only meant for the host's computer commanders, so the host's player doesn't see it. */
  CHAT: { name: string; text: string; fromSide: Side | null; team: boolean; aiOnly?: true };
  LOBBY_STATUS: { pid: number; ready: boolean; rtt: number | null };
  /** A point marked on the map by an ally. */
  PING: { wx: number; wy: number; fromSide: Side | null };
  PRESENCE: Presence & { fromSide: Side | null };
}

interface Refusal {
  /** A sentence for the player. */
  reason: string;
}

type Named<Messages> = { [Type in keyof Messages]: { type: Type } & Messages[Type] }[keyof Messages];
export type ToRelay = Named<Requests>;
export type FromRelay = Named<Answers>;

/** Where a partner looks and points, in world pixels. */
export interface Presence {
  /** The pointer. */
  c?: [x: number, y: number];
  /** The pointer is outside the battlefield. */
  off?: true;
  /** The camera's rectangle. */
  v?: [x: number, y: number, width: number, height: number];
  /** Ids of the selected units. */
  s?: number[];
  o?: PresenceOrder;
}

/** A partner's last order. */
export interface PresenceOrder {
  /** The order's kind. */
  k: string;
  x: number;
  y: number;
  /** The target's id. */
  t: number | null;
  /** Ids of the units that carry it out. */
  u: number[];
  /** A point for each of the units: x, y, x, y and so on. */
  p?: number[];
}

/**
 * Messages that players send each other through the relay, and who may send them. The relay adds the sender's side as
 * `fromSide`.
 */
const PEER_TYPES = {
  CMD: 'everyone',
  CMD_ACK: 'host',
  SNAPSHOT: 'host',
  SPAWN_UPDATE: 'host',
  LOBBY_SETTINGS: 'host',
  PAUSE_SYNC: 'host',
  OIL_TRANSFER_NOTIFY: 'host',
  VERSION_CHECK: 'host',
  VERSION_REJECT: 'host',
  GAME_OVER: 'host',
  PING: 'everyone',
  AI_CHAT: 'host',
  SCOREBOARD: 'host',
  CHEAT_NOTICE: 'host',
  SEAT_AI: 'host',
  LOBBY_ROSTER: 'host',
} as const;
export const RELAYABLE: ReadonlySet<string> = new Set(Object.keys(PEER_TYPES));
export const HOST_ONLY: ReadonlySet<string> = new Set(
  Object.entries(PEER_TYPES).flatMap(([type, sender]) => (sender === 'host' ? [type] : [])),
);

/**
 * How a binary snapshot frame begins: three letters, the kind of its target, the target, the length of a JSON header,
 * and that header. The relay doesn't read the rest.
 */
export const FRAME = {
  letters: [0x44, 0x56, 0x53],
  kindAt: 3,
  /** The target is one seat by its number, or `toAll`. */
  oneSeat: 0x31,
  /** The target has a bit for each seat. */
  manySeats: 0x32,
  targetAt: 4,
  toAll: 255,
  /** An unsigned 32-bit number, lowest byte first. */
  headerLengthAt: 5,
  headerAt: 9,
} as const;
/** A frame has to reach even a lagging guest if its header, as compact JSON, holds one of these texts. */
export const MUST_DELIVER = ['"full":true', '"reset":true', '"tileMap":'] as const;

/** How many letters and digits the code of a room has at most. */
export const ROOM_CODE_LENGTH = 6;

/** People in a room, the host included. */
export const MAX_PLAYERS = 8;
export const NAME_MAX_CHARS = 20;
export const VERSION_MAX_CHARS = 40;
export const KICK_REASON_MAX_CHARS = 100;
export const CHAT_MAX_CHARS = 200;
export const PRESENCE_MAX_BYTES = 2048;
export const PRESENCE_MAX_SELECTED = 120;
export const PRESENCE_MAX_ORDERED = 60;
export const MAX_FRAME_BYTES = 4 * 2 ** 20;
export const HOST_MAX_TEXT_BYTES = 2 * 2 ** 20;
/** About twice the largest order that a client sends. */
export const GUEST_MAX_FRAME_BYTES = 64 * 2 ** 10;

/**
 * The codes with which the relay closes a connection. With `evicted`, the reason is the type of the last message. With
 * `replaced`, a newer connection has the seat, so the client must not rejoin: that would close the newer one in turn.
 */
export const CLOSE_CODES = { evicted: 4000, replaced: 4001, tooMany: 1013, abuse: 1008, stopped: 1001 } as const;
/** The reason that comes with `CLOSE_CODES.stopped`. It means that the match is over, since the host has left. */
export const SERVER_STOPPED = 'Server stopped';
/**
 * A client closes its connection with this code if the player leaves for good. After any other code, the player may
 * come back.
 */
export const LEFT_ON_PURPOSE = 4002;

export const ROOM_NOT_FOUND = 'Room not found.';
export const ALREADY_STARTED = 'Game already in progress.';
export const ROOM_FULL = 'Room is full.';
export const TOO_MANY_ATTEMPTS = 'Too many attempts. Wait a minute and try again.';
export const NO_OPEN_SLOT = 'No open slot in this match.';
export const TOO_MANY_CONNECTIONS = 'Too many connections from your network. Try again later.';
export const IDLE_TOO_LONG = 'Disconnected after being idle. Enter the code again to join.';
/** The same answer for an unknown room and an unknown seat, so that it doesn't reveal which codes exist. */
export const REJOIN_GONE = 'That game session is no longer available.';
export const SEAT_TAKEN = 'That seat is already connected.';
export const NOBODY_ELSE = 'Nobody else is in the lobby any more.';
export const TOO_MANY_ROOMS = 'Too many games are open from your network. Close one and try again.';
export const HOST_LEFT = 'The host left the lobby.';
export const LOBBY_EXPIRED = 'The lobby expired.';
export const REMOVED_BY_HOST = 'The host removed you from the lobby.';
