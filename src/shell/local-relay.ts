import { pending } from './pending';

/** A guest's connection, as far as the shell cares: it waits for it to close before the process goes. */
interface RelaySocket {
  isClosed(): boolean;
}

interface ServerStatus {
  bindError: string | null;
  running: boolean;
  uptime: number;
  ip: string;
  ips: string[];
  wsPort: number;
  activeConnections: number;
  activeRooms: number;
  totalConnections: number;
  totalRooms: number;
  messagesRelayed: number;
  rooms: { code: string; players: string[]; started: boolean; createdAt: number }[];
  log: { time: string; msg: string }[];
}

const WS_PORT = 8080;

/** Starts the relay of a match on the local network; settled once it listens or has failed. */
export async function startServer(): Promise<void> {
  return pending('startServer', undefined);
}

/** Closes every guest's connection and stops listening; does nothing when nothing runs. */
export function stopServer(): void {
  pending('stopServer', undefined);
}

export function connectedSockets(): RelaySocket[] {
  return pending('connectedSockets', []);
}

export function getServerStatus(): ServerStatus {
  return pending('getServerStatus', {
    bindError: 'hosting on the local network is not available yet.',
    running: false,
    uptime: 0,
    ip: '127.0.0.1',
    ips: [],
    wsPort: WS_PORT,
    activeConnections: 0,
    activeRooms: 0,
    totalConnections: 0,
    totalRooms: 0,
    messagesRelayed: 0,
    rooms: [],
    log: [],
  });
}
