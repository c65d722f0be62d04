import { wsSend } from './delivery';
import { CLOSE_CODES, type FromRelay } from './protocol';
import { type Connection, log, type Relay, type RelaySocket, type Room } from './state';

/** Throws a connection out with a last message. Nothing that it does from now on counts. */
export function evictSocket(relay: Relay, connection: Connection, message: FromRelay): void {
  connection.isEvicted = true;
  wsSend(relay, connection, message);
  connection.socket.close(CLOSE_CODES.evicted, message.type);
}

/** Ends a connection that would not heed a close: an honest client still learns why, the other is read no further. */
export function cutOff(socket: RelaySocket, code: number, reason: string): void {
  socket.close(code, reason);
  socket.terminate();
}

/** Ends a lobby for everyone in it. Its code is free before the first of them hears. */
export function closeLobby(relay: Relay, room: Room, reason: string): void {
  relay.rooms.delete(room.code);
  const players = room.players;
  room.players = [];
  for (const player of players) evictSocket(relay, player, { type: 'ROOM_CLOSED', reason });
  log(relay, `Room [${room.code}] closed: ${reason}`);
  relay.onChange();
}
