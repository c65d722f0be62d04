import { isSkippableFrame } from './frames';
import { type FromRelay, type RelayMessage, SIDE_ORDER, type Side } from './protocol';
import { type Connection, describe, isHost, isOpen, log, type Relay, type Room } from './state';

/** A recipient lags when its oldest unsent frame has waited this long. */
const SLOW_RECIPIENT_MS = 500;
/** A recipient also lags when this many bytes wait to be sent to it. */
const SLOW_RECIPIENT_BYTES = 4 * 2 ** 20;
/** A lagging guest misses at most this many frames in a row, which is two seconds. */
const MAX_CONSECUTIVE_SKIPS = 30;
const MAX_TRACKED_FRAMES = 1024;
/** A recipient that has this many bytes waiting has stopped reading, and is disconnected. */
const RECIPIENT_HARD_CAP_BYTES = 32 * 2 ** 20;
/** The most bytes that may wait for all recipients together. */
const RELAY_BUFFER_BUDGET_BYTES = 256 * 2 ** 20;
const BUFFER_REMEASURE_MS = 1000;
/** The most bytes that the WebSocket header of a message takes. */
const HEADER_BYTES = 14;

/** A message that is passed on from one player to others. The relay adds the side of the sender. */
export type Signed = RelayMessage & { fromSide: Side | null };
type Outgoing = FromRelay | Signed;

/** Sends a message to one connection, if it is open. */
export function wsSend(relay: Relay, connection: Connection, message: FromRelay): void {
  if (isOpen(connection)) sendText(relay, connection, JSON.stringify(message));
}

/** Sends a message to everyone in the room but one. */
export function broadcast(relay: Relay, room: Room, message: Outgoing, except: Connection): void {
  deliver(relay, room, message, (player) => player !== except);
}

export function sendToSide(relay: Relay, room: Room, message: Outgoing, side: unknown, except: Connection): void {
  deliver(relay, room, message, (player) => player !== except && player.side !== null && player.side === side);
}

/** Sends a message to everyone on a side and to its allies. Before the match has started, there are no allies. */
export function sendToTeam(relay: Relay, room: Room, message: Outgoing, side: unknown, except: Connection): void {
  const team = room.teams.get(side as Side) ?? 0;
  deliver(relay, room, message, (player) => {
    if (player === except || player.side === null) return false;
    return player.side === side || (team > 0 && room.teams.get(player.side) === team);
  });
}

/**
 * Sends everyone in the room a message that joins a shared part with the player's `ownMembers`. The shared part may be
 * long, so it is turned into text only once.
 */
export function sendToEach<Message extends FromRelay, Own extends keyof Message>(
  relay: Relay,
  room: Room,
  shared: Omit<Message, Own>,
  ownMembers: (player: Connection) => Pick<Message, Own>,
): void {
  const rest = JSON.stringify(shared).slice(1);
  for (const player of room.players) {
    if (isOpen(player)) sendText(relay, player, `${JSON.stringify(ownMembers(player)).slice(0, -1)},${rest}`);
  }
}

/** Sends a message to everyone in the room that `hears` accepts. The message is turned into text only once. */
function deliver(relay: Relay, room: Room, message: Outgoing, hears: (player: Connection) => boolean): void {
  let text: string | undefined;
  for (const player of room.players) {
    if (!isOpen(player) || !hears(player) || recipientLost(relay, player)) continue;
    text ??= JSON.stringify(message);
    sendText(relay, player, text);
  }
}

function sendText(relay: Relay, connection: Connection, text: string): void {
  connection.socket.send(text);
  // UTF-8 takes at most three bytes for each unit of a string's length.
  noteSent(relay, text.length * 3);
}

/** Sends a snapshot frame to the seats whose bits are set in `seats`. A lagging guest misses most skippable frames. */
export function deliverFrame(relay: Relay, room: Room, frame: Uint8Array, seats: number, sender: Connection): void {
  const now = Date.now();
  let isSkippable: boolean | undefined;
  for (const player of room.players) {
    if (player === sender || !isOpen(player) || !hasBit(seats, player.side) || recipientLost(relay, player)) continue;
    const lags =
      queuedFrameAgeMs(player, now) > SLOW_RECIPIENT_MS || player.socket.bufferedAmount > SLOW_RECIPIENT_BYTES;
    if (lags && player.skips < MAX_CONSECUTIVE_SKIPS && (isSkippable ??= isSkippableFrame(frame))) {
      skipFrame(relay, player);
      continue;
    }
    if (!lags && player.isBehind) {
      player.isBehind = false;
      log(relay, `[RELAY] ${describe(player)} caught up`);
    }
    player.skips = 0;
    sendFrame(player, frame, now);
    noteSent(relay, frame.length);
  }
}

function hasBit(seats: number, side: Side | null): boolean {
  return side !== null && (seats & (1 << SIDE_ORDER.indexOf(side))) !== 0;
}

function skipFrame(relay: Relay, player: Connection): void {
  player.skips++;
  relay.framesSkipped++;
  if (player.isBehind) return;
  player.isBehind = true;
  log(relay, `[RELAY] ${describe(player)} is behind; skipping snapshot deltas until it catches up`);
}

/** How long the oldest unsent frame has waited. */
function queuedFrameAgeMs(player: Connection, now: number): number {
  if (player.framesWritten === player.framesHanded || player.socket.bufferedAmount === 0) return 0;
  return Math.max(0, now - player.frameTimes[player.framesWritten % MAX_TRACKED_FRAMES]);
}

function sendFrame(player: Connection, frame: Uint8Array, now: number): void {
  if (player.framesHanded - player.framesWritten >= MAX_TRACKED_FRAMES) {
    player.socket.send(frame);
    return;
  }
  player.frameTimes[player.framesHanded++ % MAX_TRACKED_FRAMES] = now;
  player.socket.send(frame, player.onFrameWritten);
}

/**
 * Whether a recipient has been disconnected because too many bytes waited for it. If the limit has just been exceeded,
 * this disconnects the recipient.
 */
function recipientLost(relay: Relay, player: Connection): boolean {
  if (!player.isLost && player.socket.bufferedAmount > RECIPIENT_HARD_CAP_BYTES) {
    dropRecipient(relay, player, `too far behind, ${megabytes(player.socket.bufferedAmount)} unsent`);
  }
  return player.isLost;
}

function dropRecipient(relay: Relay, connection: Connection, why: string): void {
  connection.isLost = true;
  relay.recipientsDropped++;
  log(relay, `[RELAY] dropping ${connection.room ? describe(connection) : 'a connection (no room)'}: ${why}`);
  connection.socket.terminate();
}

function megabytes(bytes: number): string {
  return `${Math.round(bytes / 2 ** 20)} MB`;
}

/**
 * Adds to the count of bytes that may still be waiting. The real amount is read only once a second, or when the count
 * exceeds the budget.
 */
function noteSent(relay: Relay, bytes: number): void {
  const now = Date.now();
  relay.bufferedBound += bytes + HEADER_BYTES;
  const isDue = Math.abs(now - relay.bufferedReadAt) >= BUFFER_REMEASURE_MS;
  if (isDue || relay.bufferedBound > RELAY_BUFFER_BUDGET_BYTES) enforceBufferBudget(relay, now);
}

/**
 * Reads how many bytes are really waiting. If they exceed the budget, recipients are disconnected until the rest fits.
 */
export function enforceBufferBudget(relay: Relay, now: number): void {
  relay.bufferedReadAt = now;
  relay.bufferedBound = 0;
  for (const connection of relay.connections) {
    if (!connection.isLost) relay.bufferedBound += connection.socket.bufferedAmount;
  }
  if (relay.bufferedBound > RELAY_BUFFER_BUDGET_BYTES) dropGreatestHolders(relay);
}

/**
 * Disconnects recipients, beginning with the address for which the most bytes wait. All connections of an address count
 * together, so that a client can't avoid this by opening many.
 */
function dropGreatestHolders(relay: Relay): void {
  const holders = waitingByHolder(relay);
  while (relay.bufferedBound > RELAY_BUFFER_BUDGET_BYTES && holders.length > 0) {
    const greatest = holders.reduce((best, next) => (next.bytes > best.bytes ? next : best));
    const connection = greatest.connections.shift()!;
    if (greatest.connections.length === 0) holders.splice(holders.indexOf(greatest), 1);
    const bytes = connection.socket.bufferedAmount;
    const why = `relay send buffers over budget (${megabytes(relay.bufferedBound)}), ${megabytes(bytes)} unsent`;
    dropRecipient(relay, connection, why);
    greatest.bytes -= bytes;
    relay.bufferedBound -= bytes;
  }
}

interface Holder {
  bytes: number;
  /** In the order in which they are disconnected: the fullest buffer first, but a room's host after all others. */
  connections: Connection[];
}

function waitingByHolder(relay: Relay): Holder[] {
  const holders = new Map<string | Connection, Holder>();
  for (const connection of relay.connections) {
    const bytes = connection.socket.bufferedAmount;
    if (connection.isLost || bytes === 0) continue;
    const key = connection.addressKey ?? connection;
    const holder = holders.get(key) ?? { bytes: 0, connections: [] };
    holder.bytes += bytes;
    holder.connections.push(connection);
    holders.set(key, holder);
  }
  for (const { connections } of holders.values()) {
    connections.sort(
      (a, b) => Number(isHost(a)) - Number(isHost(b)) || b.socket.bufferedAmount - a.socket.bufferedAmount,
    );
  }
  return [...holders.values()];
}
