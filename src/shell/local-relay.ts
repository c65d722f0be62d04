import type { Server } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import { WebSocket, WebSocketServer } from 'ws';
import type { ServerStatus } from '../page/desktop';
import { createRelay } from '../relay/core';
import { CLOSE_CODES, MAX_FRAME_BYTES, SERVER_STOPPED } from '../relay/protocol';
import { createDiscovery } from './discovery';
import { isAllowedRelayOrigin } from './guards';
import { closeHttpServer, createHttpServer } from './http-server';
import { getLocalIP, getLocalIPs } from './lan-address';

/** A player's connection. The shell waits for it to close before the process ends. */
interface RelaySocket {
  isClosed(): boolean;
}

/** One run of the relay, from its start until it stops or fails. */
interface Run {
  server: Server;
  sockets: WebSocketServer;
  discovery: Server;
  sweep: NodeJS.Timeout;
  startedAt: number;
  isListening: boolean;
}

/** `ws` carries the matches, and `http` lets other machines find them. */
export const ports = { ws: 8080, http: 8081 };
const SWEEP_MS = 60_000;
/** A start waits at most this long until the relay listens or has failed. */
const START_WAIT_MS = 3000;
const CLOSE_WAIT_MS = 1000;
const MAX_LOG = 200;
/** The HTTP status for an ordinary request, since this port only takes WebSockets. */
const UPGRADE_REQUIRED = 426;
const LOG_LINES_SHOWN = 50;

const relay = createRelay({ onEvent: logEvent, onChange: notifyRenderer });
const eventLog: ServerStatus['log'] = [];
let tellStatus: (status: ServerStatus) => void = () => {};
let run: Run | null = null;
let starting: Promise<void> | null = null;
let serverBindError: string | null = null;

/** Sets the listener that is told whenever something about the relay has changed. */
export function onServerStatus(listener: (status: ServerStatus) => void): void {
  tellStatus = listener;
}

/**
 * Starts the relay of a match on the local network. Settles when it listens or has failed, or after `START_WAIT_MS`.
 */
export function startServer(): Promise<void> {
  if (run?.isListening) return Promise.resolve();
  starting ??= openRun();
  return starting;
}

async function openRun(): Promise<void> {
  endRun();
  eventLog.length = 0;
  relay.rooms.clear();
  const server = createHttpServer((_, response) => response.writeHead(UPGRADE_REQUIRED).end());
  const own: Run = {
    server,
    sockets: openSockets(server),
    discovery: createDiscovery(readStatus),
    sweep: setInterval(relay.sweepStaleRooms, SWEEP_MS),
    startedAt: Date.now(),
    isListening: false,
  };
  run = own;
  own.sockets.on('connection', relay.handleConnection);
  own.sockets.on('listening', () => own === run && noteListening(own));
  own.sockets.on('error', (error) => own === run && noteFailure(error));
  own.discovery.on('error', (error) => console.error(`HTTP server error: ${describeBindError(error, ports.http)}`));
  // After a stop, `sockets` no longer handles the errors of `server`. If the port is refused only then, the error would
  // be thrown without this listener.
  server.on('error', () => {});
  server.listen(ports.ws);
  own.discovery.listen(ports.http);
  const settled = ['listening', 'error', 'close'].map((event) => new Promise((done) => own.sockets.once(event, done)));
  await Promise.race([...settled, pause(START_WAIT_MS, undefined, { ref: false })]);
  if (own === run) starting = null;
}

function openSockets(server: Server): WebSocketServer {
  return new WebSocketServer({
    server,
    maxPayload: MAX_FRAME_BYTES,
    perMessageDeflate: {
      threshold: 1024,
      // Most of the traffic is snapshots, and a higher level would save little.
      zlibDeflateOptions: { level: 4 },
      zlibInflateOptions: { chunkSize: 64 * 1024 },
      concurrencyLimit: 4,
    },
    verifyClient: ({ origin }: { origin?: string }) => isAllowedRelayOrigin(origin),
  });
}

function noteListening(own: Run): void {
  own.isListening = true;
  serverBindError = null;
  logEvent(`Server started — WS:${ports.ws} HTTP:${ports.http}`);
  logEvent(`Local IP: ${getLocalIP()}`);
  notifyRenderer();
}

function noteFailure(error: Error): void {
  logEvent(`Server error: ${error.message}`);
  serverBindError = describeBindError(error, ports.ws);
  endRun();
  notifyRenderer();
}

export function describeBindError(error: NodeJS.ErrnoException, port: number): string {
  if (error.code !== 'EADDRINUSE') return error.message;
  return `Port ${port} is already in use — close whatever is using it and try again.`;
}

/** Closes all connections and stops listening; does nothing when nothing runs. */
export function stopServer(): void {
  if (!run) return;
  endRun();
  relay.rooms.clear();
  serverBindError = null;
  logEvent('Server stopped');
  notifyRenderer();
}

function endRun(): void {
  if (!run) return;
  const { server, sockets, discovery, sweep } = run;
  run = null;
  starting = null;
  clearInterval(sweep);
  closeHttpServer(discovery);
  closeSockets(sockets, SERVER_STOPPED);
  closeHttpServer(server);
}

/** Tells everyone that the server stops, and soon cuts off those who haven't closed their connection. */
export function closeSockets(server: WebSocketServer, reason: string): void {
  const sockets = [...server.clients];
  for (const socket of sockets) socket.close(CLOSE_CODES.stopped, reason);
  const hangUp = () => {
    for (const socket of sockets) socket.terminate();
  };
  if (sockets.length > 0) setTimeout(hangUp, CLOSE_WAIT_MS);
  server.close();
}

export function connectedSockets(): RelaySocket[] {
  return Array.from(run?.sockets.clients ?? [], (socket) => ({
    isClosed: () => socket.readyState === WebSocket.CLOSED,
  }));
}

export function getServerStatus(): ServerStatus {
  return readStatus(LOG_LINES_SHOWN);
}

function readStatus(logLines: number): ServerStatus {
  const stats = relay.readStats();
  const ips = getLocalIPs();
  return {
    bindError: serverBindError,
    running: run?.isListening ?? false,
    uptime: run?.isListening ? Date.now() - run.startedAt : 0,
    ip: getLocalIP(),
    ips,
    wsPort: ports.ws,
    activeConnections: stats.activeConnections,
    activeRooms: stats.roomCount,
    totalConnections: stats.totalConnections,
    totalRooms: stats.totalRooms,
    messagesRelayed: stats.messagesRelayed,
    rooms: Array.from(relay.rooms.values(), ({ code, players, started, createdAt }) => ({
      code,
      players: players.map((player) => player.name),
      started,
      createdAt,
    })),
    log: eventLog.slice(0, logLines),
  };
}

function notifyRenderer(): void {
  tellStatus(getServerStatus());
}

function logEvent(msg: string): void {
  const time = new Date().toLocaleTimeString();
  eventLog.unshift({ time, msg });
  eventLog.length = Math.min(eventLog.length, MAX_LOG);
  console.log(`[Server ${time}] ${msg}`);
}
