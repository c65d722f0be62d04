import { MAX_JSON_DEPTH, MAX_JSON_VALUES, measureJson } from './addresses';
import {
  type BucketRule,
  type ByteBudget,
  type ByteRule,
  chargeBytes,
  countIn,
  makeBucket,
  refill,
  renew,
  take,
} from './budgets';
import { cutOff } from './evictions';
import { later } from './platform';
import { CLOSE_CODES, GUEST_MAX_FRAME_BYTES, HOST_MAX_TEXT_BYTES, MAX_PLAYERS } from './protocol';
import { type Address, type Connection, describe, isHost, log, type Relay } from './state';

/** The limits that a relay's operator may change. Those that end in `PerIp` apply only to public addresses. */
export const DEFAULT_LIMITS = {
  /** A connection that enters no room is closed after this long. */
  unjoinedIdleMs: 600_000,
  maxConnectionsPerIp: 64,
  maxRoomsPerIp: 16,
  joinFailWindowMs: 60_000,
  joinFailsPerSocket: 8,
  joinFailsPerIp: 40,
  /** The most started rooms in the whole relay that may stand empty, waiting for a player to come back. */
  maxEmptyRooms: 256,
};
export type Limits = typeof DEFAULT_LIMITS;

const MSG_RATE_WINDOW = 1000;
const MSG_RATE_LIMIT = 120;
/** The host may send more messages, since it answers every guest. */
const HOST_MSG_RATE_LIMIT = MSG_RATE_LIMIT * MAX_PLAYERS;
/**
 * Messages over the rate limit are only dropped, since a connection that was stalled delivers many at once. A client
 * that sends this many times the limit is cut off. Pings count toward this, too, since the socket answers each of them.
 */
const FLOOD_FACTOR = 10;
const INTAKE_READ_MS = 1000;

export const CHAT: BucketRule = { burst: 5, refillMs: 1000 };
export const LOBBY_STATUS: BucketRule = { burst: 4, refillMs: 1000 };
export const PRESENCE: BucketRule = { burst: 12, refillMs: 1000 / 12 };
/** How often a player may rejoin. Each time, the whole room is told, and the host sends the whole world again. */
export const RETURNS: BucketRule = { burst: 20, refillMs: 10_000 };
/** How many log lines the refused messages of one connection may cause. */
export const COMPLAINTS: BucketRule = { burst: 10, refillMs: 10_000 };

export const GUEST_BYTES: ByteRule = {
  largest: GUEST_MAX_FRAME_BYTES,
  perSecond: 256 * 2 ** 10,
  burst: 2 ** 20,
  abuse: 4 * 2 ** 20,
};
/** The largest text that a host sends is the statistics at the end of a match. These limits allow several of them. */
export const HOST_TEXT_BYTES: ByteRule = {
  largest: HOST_MAX_TEXT_BYTES,
  perSecond: 2 ** 20,
  burst: 4 * 2 ** 20,
  abuse: 16 * 2 ** 20,
};

/** 8 MB a second, and 32 MB at once: more than any match sends, even when every guest gets the whole map. */
export const HOST_FRAME_BYTES: BucketRule = { burst: 32 * 2 ** 20, refillMs: 1000 / (8 * 2 ** 20) };

/*
 * A new connection begins with full budgets, so clients that connect again and again are limited by their address.
 * These limits are high enough for all players behind one address to reconnect at the same moment.
 */
const ARRIVALS: BucketRule = { burst: 128, refillMs: 1000 };
const ADDRESS_TEXT_BYTES: BucketRule = { burst: 8 * 2 ** 20, refillMs: 1000 / (2 * 2 ** 20) };
/** Each JSON value counts as this many bytes in addition to its text, since every value takes time to handle. */
const VALUE_BYTES = 32;

/** Whether a client's limits allow its next message, text or frame. */
export function admitMessage(relay: Relay, connection: Connection, bytes: number, now: number): boolean {
  const isGuest = !isHost(connection) || connection.isEvicted;
  if (isGuest && !admitBytes(relay, connection, connection.guestBytes, GUEST_BYTES, bytes, now)) return false;
  return countIn(connection.messages, MSG_RATE_WINDOW, now) <= rateLimit(connection);
}

/** Whether a text message may be parsed. */
export function admitText(relay: Relay, connection: Connection, text: Uint8Array, now: number): boolean {
  if (isHost(connection)) {
    if (!admitBytes(relay, connection, connection.hostTextBytes, HOST_TEXT_BYTES, text.length, now)) return false;
  }
  const address = addressOf(relay, connection);
  if (address && !take(address.textBytes, ADDRESS_TEXT_BYTES, now, text.length)) {
    complain(relay, connection, `dropped message from ${describe(connection)}: its address is over the byte budget`);
    return false;
  }
  const { depth, values } = measureJson(text);
  if (depth > MAX_JSON_DEPTH) {
    cutOffAbuser(relay, connection, 'nesting limit', `JSON nested past ${MAX_JSON_DEPTH}`);
    return false;
  }
  if (values > MAX_JSON_VALUES) {
    complain(relay, connection, `dropped message of ${values} values from ${describe(connection)}`);
    return false;
  }
  if (address) address.textBytes.tokens -= values * VALUE_BYTES;
  return true;
}

/**
 * If a host sends too many bytes in frames, this stops reading from the host for a while, so that other clients needn't
 * wait.
 */
export function paceFrames({ socket, hostFrameBytes }: Connection, bytes: number): void {
  refill(hostFrameBytes, HOST_FRAME_BYTES, Date.now());
  hostFrameBytes.tokens -= bytes;
  if (hostFrameBytes.tokens >= 0) return;
  socket.pause();
  later(-hostFrameBytes.tokens * HOST_FRAME_BYTES.refillMs, () => socket.resume());
}

/** Counts every message and ping, however small, and cuts off a client that sends far too many. */
export function countFrame(relay: Relay, connection: Connection): void {
  const count = countIn(connection.frames, MSG_RATE_WINDOW, Date.now());
  if (count > rateLimit(connection) * FLOOD_FACTOR) cutOffAbuser(relay, connection, 'message limit', 'message flood');
}

function rateLimit(connection: Connection): number {
  return isHost(connection) ? HOST_MSG_RATE_LIMIT : MSG_RATE_LIMIT;
}

function admitBytes(
  relay: Relay,
  connection: Connection,
  budget: ByteBudget,
  rule: ByteRule,
  bytes: number,
  now: number,
): boolean {
  const refusal = chargeBytes(budget, rule, bytes, now);
  if (refusal === null) return true;
  if (budget.debt > rule.abuse) cutOffAbuser(relay, connection, 'byte limit', 'byte flood');
  else complain(relay, connection, `dropped ${refusal} message from ${describe(connection)}`);
  return false;
}

function cutOffAbuser(relay: Relay, connection: Connection, reason: string, why: string): void {
  if (connection.isAbusive) return;
  connection.isAbusive = true;
  log(relay, `[RELAY] closing ${describe(connection)}: ${why}`);
  cutOff(connection.socket, CLOSE_CODES.abuse, reason);
}

/** Logs a refusal. A client that is refused often gets only a few lines. */
export function complain(relay: Relay, connection: Connection, what: string): void {
  if (take(connection.complaints, COMPLAINTS, Date.now())) log(relay, `[RELAY] ${what}`);
}

/** Notes that a message is complete. Once a second, this also looks for messages that are never finished. */
export function noteWholeMessage(relay: Relay, connection: Connection): void {
  const now = Date.now();
  if (!connection.isEvicted) connection.bytesAtLastMessage = connection.bytesRead();
  if (Math.abs(now - relay.intakeReadAt) >= INTAKE_READ_MS) cutOffDawdlers(relay, now);
}

/**
 * Cuts off clients that fill the relay's memory with a message that they never finish, since the size limits apply only
 * to complete messages. Hosts are left out, because they may send large messages.
 */
export function cutOffDawdlers(relay: Relay, now: number): void {
  relay.intakeReadAt = now;
  for (const connection of relay.connections) {
    if (isHost(connection) && !connection.isEvicted) continue;
    const unfinished = connection.bytesRead() - connection.bytesAtLastMessage;
    if (unfinished > GUEST_BYTES.perSecond) cutOffAbuser(relay, connection, 'byte limit', 'unfinished message');
  }
}

/** Whether an address may open one more connection. If so, the connection is counted. */
export function admitConnection(relay: Relay, addressKey: string): boolean {
  const now = Date.now();
  const address = relay.addresses.get(addressKey) ?? makeAddress(now);
  relay.addresses.set(addressKey, address);
  const { maxConnectionsPerIp } = relay.limits;
  const isFull = address.connections >= maxConnectionsPerIp;
  if (!isFull && take(address.arrivals, ARRIVALS, now)) {
    address.connections++;
    return true;
  }
  const why = isFull ? `${maxConnectionsPerIp} already open` : 'too many new ones';
  if (take(address.complaints, COMPLAINTS, now)) log(relay, `[RELAY] refused a connection: ${why} from one address`);
  return false;
}

function makeAddress(now: number): Address {
  return {
    connections: 0,
    arrivals: makeBucket(ARRIVALS, now),
    joinFails: { count: 0, at: 0 },
    textBytes: makeBucket(ADDRESS_TEXT_BYTES, now),
    complaints: makeBucket(COMPLAINTS, now),
  };
}

/** Null for a local address, to which the limits for an address don't apply. */
export function addressOf(relay: Relay, { addressKey }: Connection): Address | null {
  return addressKey === null ? null : relay.addresses.get(addressKey)!;
}

/** Forgets the addresses that have been quiet for so long that their budgets are full again. */
export function sweepAddresses(relay: Relay, now: number): void {
  const longest = Math.max(relay.limits.joinFailWindowMs, ARRIVALS.burst * ARRIVALS.refillMs);
  for (const [key, { connections, arrivals, joinFails }] of relay.addresses) {
    if (connections === 0 && now - Math.max(arrivals.at, joinFails.at) > longest) relay.addresses.delete(key);
  }
}

/** Whether a client has tried too many wrong codes. This is checked before a code is looked up. */
export function joinThrottled(relay: Relay, connection: Connection): boolean {
  const now = Date.now();
  const { joinFailWindowMs, joinFailsPerSocket, joinFailsPerIp } = relay.limits;
  renew(connection.joinFails, joinFailWindowMs, now);
  if (connection.joinFails.count >= joinFailsPerSocket) return true;
  const address = addressOf(relay, connection);
  if (!address) return false;
  renew(address.joinFails, joinFailWindowMs, now);
  return address.joinFails.count >= joinFailsPerIp;
}

export function noteJoinFail(relay: Relay, connection: Connection): void {
  connection.joinFails.count++;
  const address = addressOf(relay, connection);
  if (address) countIn(address.joinFails, relay.limits.joinFailWindowMs, Date.now());
}
