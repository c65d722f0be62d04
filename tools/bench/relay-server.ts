import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { type WebSocket, WebSocketServer } from 'ws';
import { openRelayServer } from '../relay';

export interface ServerUse {
  /** Processor time since the server's start. */
  cpuMs: number;
  memoryMB: number;
}

/**
 * Runs the relay, or a server that only forwards, in its own process. Sends its port to the parent process, then
 * answers each message from there with a `ServerUse`.
 */
export async function run([kind]: string[]): Promise<void> {
  const port = kind === 'relay' ? (await openRelayServer(0, {})).port : await openForwarder();
  process.send!(port);
  process.on('message', () => {
    const { user, system } = process.cpuUsage();
    process.send!({ cpuMs: (user + system) / 1000, memoryMB: process.memoryUsage().rss / 2 ** 20 } satisfies ServerUse);
  });
  await once(process, 'disconnect');
  process.exit();
}

/** The first message of a connection names its room. All later messages go to everyone else in that room. */
async function openForwarder(): Promise<number> {
  const rooms = new Map<string, WebSocket[]>();
  const server = new WebSocketServer({ port: 0 });
  server.on('connection', (socket) => {
    let room: WebSocket[] | undefined;
    socket.on('message', (data, isBinary) => {
      if (room) {
        for (const other of room) if (other !== socket) other.send(data, { binary: isBinary });
        return;
      }
      const name = String(data);
      rooms.set(name, (room = rooms.get(name) ?? []));
      room.push(socket);
    });
  });
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}
