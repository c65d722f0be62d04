import { addressKey, clientAddress, isLocalAddress, type UpgradeRequest } from './addresses';
import { makeBucket, makeByteBudget } from './budgets';
import { leave, sweepStaleRooms } from './disconnects';
import { cutOff } from './evictions';
import {
  admitConnection,
  CHAT,
  COMPLAINTS,
  countFrame,
  DEFAULT_LIMITS,
  GUEST_BYTES,
  HOST_FRAME_BYTES,
  HOST_TEXT_BYTES,
  type Limits,
  LOBBY_STATUS,
  noteWholeMessage,
  PRESENCE,
} from './limits';
import { CLOSE_CODES, type FromRelay, TOO_MANY_CONNECTIONS } from './protocol';
import { DEFAULT_NAME } from './rooms';
import { route } from './routing';
import { type Connection, log, type Relay, type RelaySocket, type Room } from './state';

export interface RelayOptions {
  /** Called with each line for the log. */
  onEvent?: (line: string) => void;
  /** Called when something has changed that a list of rooms shows. */
  onChange?: () => void;
  /** False if clients reach the relay without a proxy. For other values, see `clientAddress`. */
  trustProxy?: boolean | number;
  limits?: Partial<Limits>;
}

interface RelayStats {
  totalConnections: number;
  totalRooms: number;
  messagesRelayed: number;
  activeConnections: number;
  framesSkipped: number;
  recipientsDropped: number;
  roomCount: number;
}

/** A relay as its server sees it. */
export interface RelayCore {
  /** The server may read the rooms, and clears them when it stops. */
  rooms: Map<string, Room>;
  limits: Limits;
  /** To be called for each new connection, with the request that opened it. */
  handleConnection(socket: RelaySocket, request?: UpgradeRequest): void;
  /** To be called once a minute. */
  sweepStaleRooms(): void;
  readStats(): RelayStats;
}

/**
 * Makes a relay, which manages rooms and seats, and passes messages between players. It depends neither on the game nor
 * on the server that it runs in.
 */
export function createRelay({ trustProxy = false, ...options }: RelayOptions = {}): RelayCore {
  const now = Date.now();
  const relay: Relay = {
    rooms: new Map(),
    connections: new Set(),
    limits: { ...DEFAULT_LIMITS, ...options.limits },
    addresses: new Map(),
    onEvent: options.onEvent ?? (() => {}),
    onChange: options.onChange ?? (() => {}),
    bufferedBound: 0,
    bufferedReadAt: now,
    intakeReadAt: now,
    totalConnections: 0,
    totalRooms: 0,
    messagesRelayed: 0,
    framesSkipped: 0,
    recipientsDropped: 0,
  };
  return {
    rooms: relay.rooms,
    limits: relay.limits,
    handleConnection: (socket, request) => admit(relay, socket, request, clientAddress(request, trustProxy)),
    sweepStaleRooms: () => sweepStaleRooms(relay),
    readStats: () => readStats(relay),
  };
}

function admit(relay: Relay, socket: RelaySocket, request: UpgradeRequest | undefined, address: string): void {
  socket.on('error', (error) => log(relay, `WS error: ${error.message}`));
  const key = isLocalAddress(address) ? null : addressKey(address);
  if (key !== null && !admitConnection(relay, key)) {
    turnAway(socket);
    return;
  }

  const connection = makeConnection(socket, key, request);
  relay.connections.add(connection);
  relay.totalConnections++;
  log(relay, `Client connected (${relay.connections.size} active)`);
  socket.on('message', (message, isBinary) => receive(relay, connection, message, isBinary));
  socket.on('ping', () => countFrame(relay, connection));
  socket.on('pong', () => {
    connection.isAlive = true;
    countFrame(relay, connection);
  });
  socket.on('close', (code) => leave(relay, connection, code));
}

function turnAway(socket: RelaySocket): void {
  socket.send(JSON.stringify({ type: 'JOIN_ERROR', reason: TOO_MANY_CONNECTIONS } satisfies FromRelay));
  cutOff(socket, CLOSE_CODES.tooMany, 'Too many connections');
}

/** A message that can't be handled is dropped, and the connection goes on. */
function receive(relay: Relay, connection: Connection, message: Uint8Array, isBinary: boolean): void {
  countFrame(relay, connection);
  noteWholeMessage(relay, connection);
  try {
    route(relay, connection, message, isBinary);
  } catch (error) {
    log(relay, `[ERROR] Dropped malformed message from ${connection.name}: ${(error as Error).message}`);
  }
}

function makeConnection(socket: RelaySocket, key: string | null, request: UpgradeRequest | undefined): Connection {
  const now = Date.now();
  const connection: Connection = {
    socket,
    addressKey: key,
    connectedAt: now,
    isAlive: true,
    name: DEFAULT_NAME,
    room: null,
    side: null,
    pid: null,
    seatToken: null,
    isEvicted: false,
    isAbusive: false,
    framesHanded: 0,
    framesWritten: 0,
    frameTimes: [],
    onFrameWritten: () => connection.framesWritten++,
    skips: 0,
    isBehind: false,
    isLost: false,
    guestBytes: makeByteBudget(GUEST_BYTES, now),
    hostTextBytes: makeByteBudget(HOST_TEXT_BYTES, now),
    hostFrameBytes: makeBucket(HOST_FRAME_BYTES, now),
    messages: { count: 0, at: now },
    frames: { count: 0, at: now },
    joinFails: { count: 0, at: now },
    chat: makeBucket(CHAT, now),
    lobbyStatus: makeBucket(LOBBY_STATUS, now),
    presence: makeBucket(PRESENCE, now),
    complaints: makeBucket(COMPLAINTS, now),
    chatsTooMuch: false,
    bytesAtLastMessage: 0,
    bytesRead: () => request?.socket.bytesRead ?? 0,
  };
  return connection;
}

function readStats(relay: Relay): RelayStats {
  return {
    totalConnections: relay.totalConnections,
    totalRooms: relay.totalRooms,
    messagesRelayed: relay.messagesRelayed,
    activeConnections: relay.connections.size,
    framesSkipped: relay.framesSkipped,
    recipientsDropped: relay.recipientsDropped,
    roomCount: relay.rooms.size,
  };
}
