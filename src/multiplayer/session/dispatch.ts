import type { SeatKey } from '../../match/world/match-setup';
import { isSeatKey } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import type { RelayMessage } from '../../relay/protocol';
import { machine } from '../hooks';
import type { MessageType, Received } from '../messages';
import { net, shared } from '../net';
import { onCmdAck } from '../orders/acknowledgement';
import { mpApplyCmd } from '../orders/intake';
import { onOilTransferNotify } from '../orders/oil-gifts';
import { onPauseSync } from '../orders/pause';
import { onPresence } from './co-presence';
import { onPong } from './lag';
import { onLobbySettings, onSpawnUpdate } from './lobby-settings';
import { onGameOver } from './match-end';
import { onAiChat, onChat, onCheatNotice, onPing, onScoreboard } from './match-messages';
import { onRejoinError, onRejoinedRoom } from './reconnection';
import {
  onJoinError,
  onJoinedRoom,
  onLobbyRoster,
  onLobbyStatus,
  onPlayerJoined,
  onPlayerLeft,
  onRoomClosed,
  onRoomCreated,
} from './rooms';
import { mpNoteLoaded } from './staged-start';
import { onGameStart, onStartRefused } from './start-handshake';
import { mpSeatBack, onPlayerDisconnected, onPlayerReconnected, onSeatAi } from './takeover';
import { mpGuestWireOk, mpHearVersion, onVersionCheck, onVersionReject } from './version-gate';

/** Passes every message to the handler of its type, unless its sender isn't allowed to send it now. */
export function onMpMessage(message: RelayMessage): void {
  log(message);
  if (!isKnown(message.type)) return;
  const [isHeard, handle] = DESKS[message.type] as Desk<MessageType>;
  if (isHeard(message)) handle(message);
}

// ---------------------------------------------------------------- who may say it, and when

type Gate = (message: RelayMessage) => boolean;

/** For messages that come from the relay itself, or that change nothing important. */
const always: Gate = () => true;
/** Messages that only the host may send. The relay checks this, too. */
const fromHost: Gate = ({ fromSide }) => !match.isHost && fromSide === 'player';
const inMatch: Gate = (message) => fromHost(message) && match.isMultiplayer;
const toHost: Gate = () => match.isHost;
const fromSeat: Gate = ({ fromSide }) => isSeatKey(fromSide);
/** For `GAME_START`: a match that is loading or running isn't started again. */
const beforeMatch: Gate = () => !clock.gameRunning && ['lobby', 'starting'].includes(match.matchState);

type Desk<Type extends MessageType> = readonly [isHeard: Gate, handle: (message: Received<Type>) => void];

const DESKS: { readonly [Type in MessageType]: Desk<Type> } = {
  ROOM_CREATED: [always, onRoomCreated],
  JOINED_ROOM: [always, onJoinedRoom],
  JOIN_ERROR: [always, onJoinError],
  PLAYER_JOINED: [always, onPlayerJoined],
  PLAYER_LEFT: [always, onPlayerLeft],
  ROOM_CLOSED: [always, onRoomClosed],
  KICKED: [always, onRoomClosed],
  LOBBY_STATUS: [toHost, onLobbyStatus],
  LOBBY_ROSTER: [fromHost, onLobbyRoster],
  LOBBY_SETTINGS: [fromHost, onLobbySettings],
  SPAWN_UPDATE: [fromHost, onSpawnUpdate],
  VERSION_CHECK: [fromHost, onVersionCheck],
  VERSION_REJECT: [fromHost, onVersionReject],
  CHAT: [always, onChat],
  PONG: [always, onPong],

  GAME_START: [beforeMatch, onGameStart],
  START_REFUSED: [always, onStartRefused],
  REJOINED_ROOM: [always, onRejoinedRoom],
  REJOIN_ERROR: [always, onRejoinError],
  PLAYER_DISCONNECTED: [always, onPlayerDisconnected],
  PLAYER_RECONNECTED: [always, onPlayerReconnected],

  CMD: [toHost, onCmd],
  CMD_ACK: [fromHost, onCmdAck],
  PAUSE_SYNC: [inMatch, onPauseSync],
  SCOREBOARD: [fromHost, onScoreboard],
  SEAT_AI: [inMatch, onSeatAi],
  AI_CHAT: [fromHost, onAiChat],
  CHEAT_NOTICE: [fromHost, onCheatNotice],
  OIL_TRANSFER_NOTIFY: [fromHost, onOilTransferNotify],
  GAME_OVER: [inMatch, onGameOver],
  PING: [fromSeat, onPing],
  PRESENCE: [fromSeat, onPresence],
};

function isKnown(type: string): type is MessageType {
  return Object.hasOwn(DESKS, type);
}

/**
 * An error cancels only the order that caused it. In the lobby, a guest has no side yet and may only tell its version.
 */
function onCmd(message: Received<'CMD'>): void {
  try {
    if (isSeatKey(message.fromSide)) hearSeat(message, message.fromSide);
    else if (message.action === 'VERSION_CHECK') mpHearVersion(message, null);
  } catch (error) {
    machine.log(`Dropped malformed CMD from ${message.fromSide} - ${(error as Error).message}`);
  }
}

/** Notes what a guest tells about itself. Its orders count only while it is connected and runs the same version. */
function hearSeat(message: Received<'CMD'>, seat: SeatKey): void {
  const { action } = message;
  // A reloaded page sends no `MATCH_LOADED`, but asks for the world once it has loaded the match.
  if (action === 'MATCH_LOADED' || action === 'RESYNC_REQUEST') mpNoteLoaded(seat);
  // A guest that asks for the world is connected, even if the message about its return was lost.
  if (action === 'RESYNC_REQUEST') mpSeatBack(seat);
  if (shared.mpDisconnectGrace.has(seat)) return;
  if (action === 'VERSION_CHECK') mpHearVersion(message, seat);
  if (mpGuestWireOk(seat)) mpApplyCmd(message, seat);
}

// ---------------------------------------------------------------- the log

/** These arrive so often that they would fill the log. */
const QUIET: ReadonlySet<string> = new Set<MessageType>(['CMD', 'CMD_ACK', 'PONG', 'PRESENCE']);

function log(message: RelayMessage): void {
  if (net.mpVerbose) machine.log(`Received: ${JSON.stringify(message, withoutSecret)}`);
  else if (!QUIET.has(message.type)) machine.log(`Received: ${message.type}`);
}

/** Keeps the rejoin token out of the log: anybody who reads it could take the seat. */
function withoutSecret(key: string, value: unknown): unknown {
  return key === 'rejoinToken' ? '…' : value;
}
