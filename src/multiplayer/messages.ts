import type { Order } from '../match/order';
import type { MapModeKey, MapSize, SeatKey, SideKey } from '../match/world/match-setup';
import type { MapRecipe } from '../match/world/records/ground';
import type { Refusal, RefusalCode } from '../match/world/records/orders';
import type { ResearchKey } from '../match/world/research';
import type { Slot } from '../match/world/seats';
import type { sbRowsToWire } from '../match/world/standings';
import type { VictoryCondition } from '../match/world/state';
import type { GameStats } from '../match/world/statistics';
import type { Unchecked } from '../match/world/unchecked';
import type { FromRelay, ToRelay } from '../relay/protocol';

export { CHAT_MAX_CHARS, ROOM_CODE_LENGTH } from '../relay/protocol';

/*
 * The text messages that the players of a room send each other. The relay's own messages are in `relay/protocol`.
 * Snapshots are sent as bytes: see `wire`. After a release, any change to the messages here needs a new
 * `MP_WIRE_VERSION`.
 */

/** All settings of the match. The host sends them to the guests in the lobby, and again with `START_GAME`. */
export interface LobbySettings {
  slots: SentSlot[];
  startingOil: number;
  victoryCondition: VictoryCondition;
  mapSize: MapSize;
  mapMode: MapModeKey;
  /** `mapMode` decides `moreOcean`, `islandMaps` and `noRivers`. */
  moreOcean: boolean;
  islandMaps: boolean;
  noRivers: boolean;
  oilRich: boolean;
  doubleIncome: boolean;
  /** Minutes. */
  peaceTime: number;
  mapSeed: number;
  /** The map that the host has loaded; null when the map is generated from `mapSeed`. */
  loadedMap: MapPayload | null;
  allowCheats: boolean;
  sharedControl: boolean;
  /** The start position of each slot, by the slot's index. */
  spawnAssignments: Record<number, number>;
  /** Absent in `START_GAME`: by then everybody has a position. */
  randomSpawns?: boolean;
}

type SentSlot = Pick<Slot, 'side' | 'type' | 'team' | 'colorIdx' | 'name' | 'personality' | 'coOf'> & {
  /** The lobby id of the guest in this slot. */
  pid: number | null;
};

export interface MapPayload {
  name: string;
  width: number;
  height: number;
  /** Base64 of the tile bytes, row by row. */
  tileData: string;
  recipe?: MapRecipe;
}

/** Whether somebody in the lobby is ready, and their round trip to the relay in ms. */
export interface SeatStatus {
  ready: boolean;
  rtt: number | null;
}

interface PeerMessages {
  // The lobby.
  LOBBY_SETTINGS: { settings: LobbySettings };
  SPAWN_UPDATE: { assignments: LobbySettings['spawnAssignments'] };
  LOBBY_ROSTER: { seats: (SeatStatus & { pid: number })[]; hostRtt: number | null };
  VERSION_CHECK: { version: string; wire: number };
  /** Without `wire`, only guests whose version isn't `hostVersion` are rejected. */
  VERSION_REJECT: { hostVersion: string; version?: string; wire?: number };

  // The match.
  /** The last four members below have other names on the wire: see `wire/orders`. */
  CMD: (Order | SeatRequest | SeatNotice) & {
    /** Only in an attack order: the first of its units. */
    unitId?: number;
    /** The order's number. The answer to the order repeats it. */
    cmdId?: number;
    /** With too many units for one message, `MOVE` and `ATTACK_GROUND` are sent in `of` parts with the same `batch`. */
    batch?: number;
    part?: number;
    of?: number;
  };
  CMD_ACK: CmdAck;
  /** `bySide` is the side that asked for the pause, `by` the name of its player. */
  PAUSE_SYNC: { paused: boolean; bySide?: SideKey; by?: string };
  /** During the match, guests know only their own team's oil, so the result brings everybody's. */
  GAME_OVER: { winTeam: string | null; gameStats: GameStats; slotOil: Record<SeatKey, number> };
  /** `rtt` is the host's own round trip to the relay, in ms; `fps` are its frames per second. */
  SCOREBOARD: { rows: ReturnType<typeof sbRowsToWire>; rtt?: number; fps?: number };
  SEAT_AI: { side: SeatKey; ai: boolean };
  AI_CHAT: { side: SeatKey; text: string; team?: true };
  CHEAT_NOTICE: { side: SeatKey; cheat: string; arg: unknown };
  OIL_TRANSFER_NOTIFY: { from: SideKey; to: SeatKey; amount: number; senderName: string };
  /** A point marked on the map for the allies. */
  PING: { wx: number; wy: number };
}

/** The most ids that a list in an order may hold. An order to more units is sent in several messages. */
export const MAX_CMD_UNITS = 400;

/** What a guest asks the host for, apart from orders. */
export type SeatRequest =
  /** Asks for the whole world; with `needMap` false, without the terrain. */
  | { action: 'RESYNC_REQUEST'; needMap?: boolean }
  | { action: 'PAUSE_TOGGLE'; paused: boolean }
  | { action: 'DEBUG'; cheat: string; arg: unknown };

/** What a guest may send for the match: an order, or a request to the host. */
export type Command = Order | SeatRequest;

/** What a guest tells the host about itself. */
type SeatNotice =
  /** `pid` is the sender's own lobby id. */
  { action: 'VERSION_CHECK'; version: string; wire: number; pid: number | null } | { action: 'MATCH_LOADED' };

/** The host's answer to an order. */
export type CmdAck = Refusal['about'] & {
  cmdId: number;
  /** The seat that sent the order. */
  forSide: SeatKey;
  /** When the host handled the order, on the host's clock in ms. Only later snapshots show the outcome. */
  ht?: number;
  /** The order has arrived and waits for its turn; the real answer follows. */
  waits?: true;
  /** The host didn't carry the order out, because the seat had sent too many. */
  rejected?: 'rate';
  /** Why the order, or a part of it, wasn't carried out. */
  refused?: RefusalCode;
  refusedAction?: (Order | SeatRequest)['action'];
  refusedKey?: ResearchKey;
  /** The oil that the player got for a sale. */
  sold?: number;
  /** How many units have left a transport. */
  unloaded?: number;
};

type Named<Messages> = { [Type in keyof Messages]: { type: Type } & Messages[Type] }[keyof Messages];
type PeerMessage = Named<PeerMessages>;

/** Every text message that this machine may send. */
export type Message = ToRelay | PeerMessage;
export type CmdMessage = Extract<Message, { type: 'CMD' }>;

type Arriving = FromRelay | PeerMessage;
export type MessageType = Arriving['type'];

/** A message as it arrives. Check each member before use, except `fromSide` and `fromPid`: the relay sets these. */
export type Received<Type extends MessageType> = Unchecked<
  Extract<Arriving, { type: Type }> & { fromSide: SeatKey | null; fromPid: number | null }
>;
export type ChatMessage = Received<'CHAT'>;
