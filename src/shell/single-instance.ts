import { rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';

/**
 * Registers this process as the running game. Returns null if the game already runs in another process, which then
 * raises its window.
 */
export async function takeSingleInstance(address: string, onSecondStart: () => void): Promise<Server | null> {
  const server = await listen(address, onSecondStart);
  if (server || (await reachRunningGame(address))) return server;
  // On a Mac, a game that was killed leaves its socket file behind.
  if (process.platform === 'darwin') rmSync(address, { force: true });
  return listen(address, onSecondStart);
}

function listen(address: string, onSecondStart: () => void): Promise<Server | null> {
  return new Promise((resolve, reject) => {
    const server = createServer((socket) => {
      socket.on('error', () => {});
      socket.end();
      onSecondStart();
    });
    server.once('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE') resolve(null);
      else reject(error);
    });
    server.listen(address, () => resolve(server));
  });
}

function reachRunningGame(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address, () => {
      socket.end();
      resolve(true);
    });
    socket.on('error', () => resolve(false));
  });
}
