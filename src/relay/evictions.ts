import { wsSend } from './delivery';
import { CLOSE_CODES, type FromRelay, SERVER_STOPPED } from './protocol';
import { type Connection, log, type Relay, type RelaySocket, type Room } from './state';

/** Sends a connection a last message and closes it. Whatever its client still sends is ignored. */
export function evictSocket(relay: Relay, connection: Connection, message: FromRelay): void {
  connection.isEvicted = true;
  wsSend(relay, connection, message);
  connection.socket.close(CLOSE_CODES.evicted, message.type);
}

/**
 * Ends a connection without waiting for the client to confirm. A client that still reads its messages learns the
 * reason.
 */
export function cutOff(socket: RelaySocket, code: number, reason: string): void {
  socket.close(code, reason);
  socket.terminate();
}

/** Ends a lobby for everyone in it. */
export function closeLobby(relay: Relay, room: Room, reason: string): void {
  for (const player of emptyRoom(relay, room, reason)) evictSocket(relay, player, { type: 'ROOM_CLOSED', reason });
}

/**
 * Ends a match whose host won't come back. The guests are told the same as when a relay on the host's machine stops.
 */
export function endMatch(relay: Relay, room: Room): void {
  for (const player of emptyRoom(relay, room, 'the host has left the match')) {
    player.isEvicted = true;
    player.socket.close(CLOSE_CODES.stopped, SERVER_STOPPED);
  }
}

/**
 * Removes a room and returns the connections that were in it. The room's code is free again before any of its players
 * is told.
 */
function emptyRoom(relay: Relay, room: Room, why: string): Connection[] {
  relay.rooms.delete(room.code);
  const players = room.players;
  room.players = [];
  log(relay, `Room [${room.code}] closed: ${why}`);
  relay.onChange();
  return players;
}
