import type { IncomingMessage, Server } from 'node:http';
import { hostname } from 'node:os';
import type { ServerStatus } from '../page/desktop';
import { isAllowedRelayOrigin } from './guards';
import { createHttpServer } from './http-server';

const LOG_LINES = 100;

/** Answers other machines on the network that look for a match, and shows the relay's statistics. */
export function createDiscovery(readStatus: (logLines: number) => ServerStatus): Server {
  return createHttpServer((request, response) => {
    const status = readStatus(LOG_LINES);
    const { origin, host } = request.headers;
    if (request.url === '/api/discover' && isLoopbackOrIpHost(host)) {
      // The game's page also asks other machines, which count as other origins, so it needs this header. Other pages
      // don't get it.
      if (origin && isAllowedRelayOrigin(origin)) response.setHeader('Access-Control-Allow-Origin', origin);
      response.setHeader('Content-Type', 'application/json').end(JSON.stringify(greeting(status)));
    } else if (request.url === '/api/stats') {
      const figures = statistics(isFromThisMachine(request) ? status : withoutNames(status));
      response.setHeader('Content-Type', 'application/json').end(JSON.stringify(figures));
    } else {
      response.writeHead(404).end('Not found');
    }
  });
}

function greeting({ ip, wsPort, activeRooms, activeConnections }: ServerStatus): object {
  return { type: 'DROVANE_SERVER', name: hostname(), ip, wsPort, activeRooms, activePlayers: activeConnections };
}

function statistics({ bindError, running, uptime, ip, ips, wsPort, rooms, log, ...counts }: ServerStatus): object {
  return { uptime, now: Date.now(), ...counts, ip, wsPort, rooms, log };
}

/**
 * Whether a request comes from a program on this machine, and not from a web page, which sends an `Origin` or has a
 * domain name as its host.
 */
export function isFromThisMachine({ socket, headers }: Pick<IncomingMessage, 'headers' | 'socket'>): boolean {
  const isLocal = ['127.0.0.1', '::1', '::ffff:127.0.0.1'].includes(socket.remoteAddress ?? '');
  return isLocal && headers.origin === undefined && isLoopbackOrIpHost(headers.host);
}

function isLoopbackOrIpHost(host: string | undefined): boolean {
  if (!host) return true;
  if (!URL.canParse(`http://${host}`)) return false;
  return /^(?:localhost|\[.*\]|\d{1,3}(?:\.\d{1,3}){3})$/.test(new URL(`http://${host}`).hostname);
}

/** Hides the room codes, with which anybody could join, and the players' names. */
function withoutNames(status: ServerStatus): ServerStatus {
  const rooms = status.rooms.map((room, i) => ({
    ...room,
    code: `Room ${i + 1}`,
    players: room.players.map((_, place) => `Player ${place + 1}`),
  }));
  return { ...status, rooms, log: [] };
}
