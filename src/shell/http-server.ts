import { createServer, type RequestListener, type Server } from 'node:http';

/** Slower requests are taken for an attack. */
const REQUEST_TIMEOUT_MS = 10_000;

/** An HTTP server that no flood of requests keeps from carrying the matches beside it. */
export function createHttpServer(answer: RequestListener): Server {
  const timeouts = { headersTimeout: REQUEST_TIMEOUT_MS, requestTimeout: REQUEST_TIMEOUT_MS };
  return createServer(timeouts, (request, response) => {
    // Only a flood asks again before it has its answer: a thousand questions in one piece, all dealt with at once.
    if (response.socket) answer(request, response);
    else request.socket.destroy();
  });
}

/** Whoever has connected and asks nothing would keep the process alive. The sockets of players are another affair. */
export function closeHttpServer(server: Server): void {
  server.close();
  server.closeAllConnections();
}
