import { makeBucket, take } from './budgets';
import { broadcast, wsSend } from './delivery';
import { evictSocket } from './evictions';
import { complain, joinThrottled, noteJoinFail, RETURNS } from './limits';
import { secretBytes } from './platform';
import {
  ALREADY_STARTED,
  CLOSE_CODES,
  KICK_REASON_MAX_CHARS,
  MAX_PLAYERS,
  NAME_MAX_CHARS,
  REJOIN_GONE,
  REMOVED_BY_HOST,
  type RelayMessage,
  ROOM_CODE_LENGTH,
  ROOM_FULL,
  ROOM_NOT_FOUND,
  SEAT_TAKEN,
  type Side,
  TOO_MANY_ATTEMPTS,
  TOO_MANY_ROOMS,
  VERSION_MAX_CHARS,
} from './protocol';
import {
  asText,
  type Connection,
  describe,
  isHost,
  isOpen,
  log,
  type Relay,
  type Room,
  roomOf,
  type Seat,
} from './state';

/** The length of a room's code for clients that don't ask for six characters. */
const LEGACY_ROOM_CODE_LENGTH = 4;
/** Letters and digits that are easy to tell apart. */
const ROOM_CODE_CHARS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
const SEAT_TOKEN_BYTES = 24;
/** How long a started room waits for somebody to come back. */
export const STARTED_ROOM_GRACE_MS = 120_000;
export const DEFAULT_NAME = 'Commander';

/** Makes a room with the sender as its host. */
export function createRoom(relay: Relay, host: Connection, message: RelayMessage): void {
  if (host.room) return;
  const ownRooms = host.addressKey === null ? 0 : countRoomsOf(relay, host.addressKey);
  if (ownRooms >= relay.limits.maxRoomsPerIp) {
    complain(relay, host, `refused CREATE_ROOM: ${ownRooms} rooms already open from one address`);
    wsSend(relay, host, { type: 'ROOM_CLOSED', reason: TOO_MANY_ROOMS });
    return;
  }
  const room: Room = {
    code: generateCode(relay, message.codeLength === ROOM_CODE_LENGTH ? ROOM_CODE_LENGTH : LEGACY_ROOM_CODE_LENGTH),
    players: [],
    started: false,
    createdAt: Date.now(),
    seats: new Map(),
    ownerAddress: host.addressKey,
    lastPid: 0,
    teams: new Map(),
    aiTeams: new Set(),
    emptyAt: null,
  };
  host.name = playerName(message.name);
  host.side = 'player';
  const rejoinToken = enter(host, room);
  relay.rooms.set(room.code, room);
  relay.totalRooms++;
  wsSend(relay, host, { type: 'ROOM_CREATED', code: room.code, side: 'player', rejoinToken, frameMask: true });
  log(relay, `Room [${room.code}] created by ${host.name}`);
  relay.onChange();
}

/** Lets a guest into a lobby. The guest gets a side when the match starts. */
export function joinRoom(relay: Relay, guest: Connection, message: RelayMessage): void {
  if (guest.room) return;
  const room = findLobby(relay, guest, message.code);
  if (typeof room === 'string') {
    wsSend(relay, guest, { type: 'JOIN_ERROR', reason: room });
    return;
  }
  const [host] = room.players;
  guest.name = playerName(message.name);
  guest.pid = ++room.lastPid;
  const rejoinToken = enter(guest, room);
  const { name, pid } = guest;
  const version = typeof message.version === 'string' ? message.version.slice(0, VERSION_MAX_CHARS) : undefined;
  wsSend(relay, host, { type: 'PLAYER_JOINED', name, pid, version });
  wsSend(relay, guest, { type: 'JOINED_ROOM', hostName: host.name, code: room.code, rejoinToken, pid });
  const place = `player ${room.players.length}/${MAX_PLAYERS}`;
  log(relay, `Room [${room.code}] — ${name} joined lobby (${place}). Waiting for host to start.`);
  relay.onChange();
}

/** The lobby with this code, or the reason why the guest can't join it. */
function findLobby(relay: Relay, guest: Connection, code: unknown): Room | string {
  if (joinThrottled(relay, guest)) return TOO_MANY_ATTEMPTS;
  const room = relay.rooms.get(roomCode(code));
  if (room && !room.started && room.players.length < MAX_PLAYERS) return room;
  noteJoinFail(relay, guest);
  if (!room) return ROOM_NOT_FOUND;
  return room.started ? ALREADY_STARTED : ROOM_FULL;
}

/**
 * Gives the old seat back to a player whose connection was lost. Only the seat's secret token proves who the player is.
 */
export function rejoinRoom(relay: Relay, player: Connection, message: RelayMessage): void {
  if (player.room) return;
  const token = asText(message.rejoinToken);
  const found = findSeat(relay, player, message.code, token);
  if (typeof found === 'string') {
    wsSend(relay, player, { type: 'REJOIN_ERROR', reason: found });
    return;
  }
  const { room, seat } = found;
  const stale = room.players.filter((other) => isOpen(other) && other.seatToken === token);
  seat.name = playerName(message.name, seat.name);
  player.name = seat.name;
  player.side = seat.side;
  player.seatToken = token;
  player.pid = stale.find((other) => other.pid !== null)?.pid ?? null;
  player.room = room;
  room.emptyAt = null;
  room.players = room.players.filter((other) => !stale.includes(other));
  if (isHost(player)) room.players.unshift(player);
  else room.players.push(player);
  welcomeBack(relay, room, player);
  for (const old of stale) {
    log(relay, `Room [${room.code}] — replacing ${old.name}'s half-open previous connection`);
    old.isEvicted = true;
    old.socket.close(CLOSE_CODES.replaced, 'REPLACED');
  }
}

/** The seat with this token, or the reason why the player can't have it. */
function findSeat(relay: Relay, player: Connection, code: unknown, token: string): { room: Room; seat: Seat } | string {
  if (joinThrottled(relay, player)) return TOO_MANY_ATTEMPTS;
  const room = relay.rooms.get(roomCode(code));
  const seat = room?.seats.get(token);
  if (!room || !seat) {
    noteJoinFail(relay, player);
    return REJOIN_GONE;
  }
  if (seat.side === null && room.started) return ALREADY_STARTED;
  if (seat.side !== null && isHeldByAnother(room, seat.side, token)) return SEAT_TAKEN;
  return take(seat.returns, RETURNS, Date.now()) ? { room, seat } : TOO_MANY_ATTEMPTS;
}

function isHeldByAnother(room: Room, side: Side, token: string): boolean {
  return room.players.some((other) => isOpen(other) && other.side === side && other.seatToken !== token);
}

function welcomeBack(relay: Relay, room: Room, player: Connection): void {
  const { name, side } = player;
  const connected = room.players.filter((other) => other !== player && isOpen(other));
  const live = isHost(player) ? connected.flatMap((other) => other.side ?? []) : undefined;
  wsSend(relay, player, { type: 'REJOINED_ROOM', code: room.code, side, frameMask: true, live });
  broadcast(relay, room, { type: 'PLAYER_RECONNECTED', name, side }, player);
  if (!room.players.some(isHost)) tellOfLostHost(relay, room, player);
  log(relay, `${name} rejoined room [${room.code}] as ${side}`);
}

/** Tells a guest who has rejoined that the host is gone: the guest may have been away when the host left. */
function tellOfLostHost(relay: Relay, room: Room, guest: Connection): void {
  for (const { side, name } of room.seats.values()) {
    if (side === 'player') wsSend(relay, guest, { type: 'PLAYER_DISCONNECTED', side, name });
  }
}

/** Removes the guest with the lobby id that the host has sent. */
export function kick(relay: Relay, host: Connection, message: RelayMessage): void {
  const room = roomOf(relay, host);
  if (!room || room.started) return;
  if (!isHost(host)) {
    complain(relay, host, `refused KICK from ${describe(host)} -- host only`);
    return;
  }
  const guest = room.players.find((player) => !isHost(player) && player.pid !== null && player.pid === message.pid);
  if (!guest) return;
  removeFromLobby(room, guest);
  const reason = asText(message.reason).slice(0, KICK_REASON_MAX_CHARS).trim() || REMOVED_BY_HOST;
  evictSocket(relay, guest, { type: 'KICKED', reason });
  const { name, pid } = guest;
  wsSend(relay, host, { type: 'PLAYER_LEFT', name, pid: pid!, remaining: room.players.length, kicked: true });
  log(relay, `Room [${room.code}] — host removed ${name} from the lobby`);
  relay.onChange();
}

/** Removes a guest from a lobby together with the seat: only a match keeps seats for players who are away. */
export function removeFromLobby(room: Room, guest: Connection): void {
  room.players = room.players.filter((player) => player !== guest);
  room.seats.delete(guest.seatToken!);
}

/**
 * Keeps an empty match for a while, so that its players can come back. If too many are kept, the one that has been
 * empty longest ends.
 */
export function holdEmptyRoom(relay: Relay, room: Room, now: number): void {
  if (room.emptyAt !== null) return;
  room.emptyAt = now;
  log(relay, `Room [${room.code}] is empty — held ${STARTED_ROOM_GRACE_MS / 1000} s for a rejoin`);
  const others = [...relay.rooms.values()].filter((other) => other !== room && other.emptyAt !== null);
  if (others.length < relay.limits.maxEmptyRooms || others.length === 0) return;
  const longest = others.reduce((first, next) => (next.emptyAt! < first.emptyAt! ? next : first));
  relay.rooms.delete(longest.code);
  log(relay, `Room [${longest.code}] closed: too many empty rooms held`);
}

/** Puts a newcomer into a room, and returns the secret token of the new seat. */
function enter(player: Connection, room: Room): string {
  const token = makeSeatToken();
  const seat: Seat = { side: player.side, name: player.name, returns: makeBucket(RETURNS, Date.now()) };
  room.seats.set(token, seat);
  room.players.push(player);
  player.room = room;
  player.seatToken = token;
  return token;
}

function countRoomsOf(relay: Relay, addressKey: string): number {
  let count = 0;
  for (const room of relay.rooms.values()) if (room.ownerAddress === addressKey) count++;
  return count;
}

function playerName(wanted: unknown, otherwise = ''): string {
  return (asText(wanted) || otherwise || DEFAULT_NAME).slice(0, NAME_MAX_CHARS);
}

function roomCode(typed: unknown): string {
  return asText(typed).toUpperCase().trim();
}

function generateCode(relay: Relay, length: number): string {
  for (;;) {
    const letters = secretBytes(length).map((byte) => ROOM_CODE_CHARS[byte % ROOM_CODE_CHARS.length]);
    const code = letters.join('');
    if (!relay.rooms.has(code)) return code;
  }
}

function makeSeatToken(): string {
  return secretBytes(SEAT_TOKEN_BYTES)
    .map((byte) => byte.toString(16).padStart(2, '0'))
    .join('');
}
