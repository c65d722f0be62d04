import { createServer, type RequestListener, type Server } from 'node:http';

/** Slower requests are taken for an attack. */
const REQUEST_TIMEOUT_MS = 10_000;

/** An HTTP server that protects the matches in the same process from a flood of requests. */
export function createHttpServer(answer: RequestListener): Server {
  const timeouts = { headersTimeout: REQUEST_TIMEOUT_MS, requestTimeout: REQUEST_TIMEOUT_MS };
  return createServer(timeouts, (request, response) => {
    // A response has no socket if its request came before the previous request was answered. Only a flood does that.
    if (response.socket) answer(request, response);
    else request.socket.destroy();
  });
}

/**
 * Stops a server and closes its HTTP connections, which would keep the process alive. `closeSockets` closes the
 * players' WebSockets.
 */
export function closeHttpServer(server: Server): void {
  server.close();
  server.closeAllConnections();
}
