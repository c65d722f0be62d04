import { broadcast, enforceBufferBudget, wsSend } from './delivery';
import { closeLobby, endMatch, evictSocket } from './evictions';
import { addressOf, cutOffDawdlers, sweepAddresses } from './limits';
import { HOST_LEFT, IDLE_TOO_LONG, LEFT_ON_PURPOSE, LOBBY_EXPIRED } from './protocol';
import { holdEmptyRoom, removeFromLobby, STARTED_ROOM_GRACE_MS } from './rooms';
import { type Connection, isHost, isOpen, log, type Relay, type Room, roomOf } from './state';

/** A lobby is closed this long after it was made. A match has no such limit. */
const LOBBY_MAX_AGE_MS = 7_200_000;

/**
 * Handles the end of a connection. In a match, the player's seat is kept, so that the player can come back. If the host
 * leaves a match on purpose, the match ends.
 */
export function leave(relay: Relay, connection: Connection, code: number): void {
  relay.connections.delete(connection);
  const address = addressOf(relay, connection);
  if (address) address.connections--;
  const { name, side, pid } = connection;
  log(relay, `${name} (${side ?? 'unjoined'}) disconnected (${relay.connections.size} active)`);
  const room = roomOf(relay, connection);
  if (!room || connection.isEvicted) return;

  const isReplaced = room.players.some((other) => other !== connection && other.seatToken === connection.seatToken);
  room.players = room.players.filter((player) => player !== connection);
  if (!isReplaced && room.started && isHost(connection) && code === LEFT_ON_PURPOSE) {
    endMatch(relay, room);
    return;
  }
  if (isReplaced) {
    log(relay, `${name}'s old connection closed after they reconnected — not reporting a disconnect`);
  } else {
    broadcast(relay, room, { type: 'PLAYER_DISCONNECTED', side, name }, connection);
  }
  if (!isReplaced && !room.started) {
    if (isHost(connection)) {
      closeLobby(relay, room, HOST_LEFT);
      return;
    }
    removeFromLobby(room, connection);
    const remaining = room.players.length;
    if (remaining > 0) wsSend(relay, room.players[0], { type: 'PLAYER_LEFT', name, pid: pid ?? undefined, remaining });
  }
  if (room.players.length === 0) {
    if (room.started) holdEmptyRoom(relay, room, Date.now());
    else forgetRoom(relay, room, 'closed');
  }
  relay.onChange();
}

/** Called once a minute: ends unused rooms and connections, and connections whose client no longer answers. */
export function sweepStaleRooms(relay: Relay): void {
  const now = Date.now();
  for (const connection of relay.connections) {
    if (!connection.room && !connection.isEvicted && isOpen(connection)) sweepUnjoined(relay, connection, now);
  }
  sweepAddresses(relay, now);
  cutOffDawdlers(relay, now);
  enforceBufferBudget(relay, now);
  for (const room of relay.rooms.values()) sweepRoom(relay, room, now);
}

function sweepUnjoined(relay: Relay, connection: Connection, now: number): void {
  if (now - connection.connectedAt > relay.limits.unjoinedIdleMs) {
    log(relay, '[RELAY] closing a connection that never joined a room');
    evictSocket(relay, connection, { type: 'JOIN_ERROR', reason: IDLE_TOO_LONG });
  } else if (!pingAgain(connection)) {
    log(relay, '[RELAY] dropping an unresponsive connection that never joined a room');
    connection.socket.terminate();
  }
}

/** Whether a connection has answered the last ping. If so, this sends the next ping. */
function pingAgain(connection: Connection): boolean {
  if (!connection.isAlive) return false;
  connection.isAlive = false;
  connection.socket.ping();
  return true;
}

function sweepRoom(relay: Relay, room: Room, now: number): void {
  if (!room.started && now - room.createdAt > LOBBY_MAX_AGE_MS) {
    closeLobby(relay, room, LOBBY_EXPIRED);
    return;
  }
  for (const player of room.players.filter(isOpen)) {
    if (pingAgain(player)) continue;
    log(relay, `Room [${room.code}] — dropping an unresponsive connection`);
    player.socket.terminate();
  }
  if (room.players.some(isOpen)) return;
  const isAwaited = room.started && (room.emptyAt === null || now - room.emptyAt < STARTED_ROOM_GRACE_MS);
  if (isAwaited) holdEmptyRoom(relay, room, now);
  else forgetRoom(relay, room, 'cleaned up');
}

function forgetRoom(relay: Relay, room: Room, how: string): void {
  relay.rooms.delete(room.code);
  log(relay, `Room [${room.code}] ${how}`);
}
