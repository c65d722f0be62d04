import { createServer, type RequestListener, type Server } from 'node:http';

/** Slower requests are taken for an attack. */
const REQUEST_TIMEOUT_MS = 10_000;

/** An HTTP server that protects the matches in the same process from a flood of requests. */
export function createHttpServer(answer: RequestListener): Server {
  const timeouts = { headersTimeout: REQUEST_TIMEOUT_MS, requestTimeout: REQUEST_TIMEOUT_MS };
  return createServer(timeouts, (request, response) => {
    // The response has no socket if the request came before the last one was answered: only a flood does that.
    if (response.socket) answer(request, response);
    else request.socket.destroy();
  });
}

/** Connections without a request would keep the process alive. The players' WebSockets are closed elsewhere. */
export function closeHttpServer(server: Server): void {
  server.close();
  server.closeAllConnections();
}
