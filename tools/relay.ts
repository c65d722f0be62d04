import { once } from 'node:events';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { parseArgs } from 'node:util';
import { WebSocketServer } from 'ws';
import { createRelay, type RelayCore, type RelayOptions } from '../src/relay/core';
import { MAX_FRAME_BYTES } from '../src/relay/protocol';
import { closeHttpServer, createHttpServer } from '../src/shell/http-server';
import { closeSockets, describeBindError } from '../src/shell/local-relay';

const SWEEP_MS = 60_000;
const MAX_PORT = 65_535;
const MAX_PROXIES = 9;
/** The most pieces in which a message may arrive. The game sends a message in one piece, or in a few if it is large. */
const MAX_FRAGMENTS = 256;

const HELP = `npm run relay -- [--port 8080] [--trust-proxy 0]
Runs the relay, through which players find each other and play over the internet. Ctrl+C ends it.
  --trust-proxy N  the number of proxies in front of the relay; it needs this to tell players apart by their addresses`;

export async function run(args: string[]): Promise<void> {
  const { values } = parseArgs({
    args,
    options: {
      port: { type: 'string', default: '8080' },
      'trust-proxy': { type: 'string', default: '0' },
      help: { type: 'boolean', default: false },
    },
  });
  if (values.help) return console.log(HELP);
  const proxies = wholeNumber('trust-proxy', values['trust-proxy'], MAX_PROXIES);
  const server = await openRelayServer(wholeNumber('port', values.port, MAX_PORT), {
    onEvent: log,
    // One less, because the header that lists the proxies leaves out the last one, which connects to the relay itself.
    trustProxy: proxies > 0 && proxies - 1,
  });
  log(`The relay listens on port ${server.port}.`);
  await Promise.race([once(process, 'SIGTERM'), once(process, 'SIGINT')]);
  log('The relay stops.');
  await server.close();
}

export interface RelayServer {
  port: number;
  relay: RelayCore;
  close(): Promise<void>;
}

/** Opens a relay on this port. 0 takes any free port. */
export async function openRelayServer(port: number, options: RelayOptions): Promise<RelayServer> {
  const relay = createRelay(options);
  const server = createHttpServer(answer).listen(port);
  await once(server, 'listening').catch((error) => {
    throw new Error(describeBindError(error, port));
  });
  // Messages aren't compressed: compressing a frame for seven guests would take as long as serving ten more rooms.
  const sockets = new WebSocketServer({ server, maxPayload: MAX_FRAME_BYTES, maxFragments: MAX_FRAGMENTS });
  sockets.on('connection', relay.handleConnection);
  sockets.once('connection', (_, { headers }) => {
    const isForgotten = headers['x-forwarded-for'] && options.trustProxy === false;
    if (isForgotten)
      options.onEvent?.('Players connect through a proxy. Use --trust-proxy 1, or limits per address do not work.');
  });
  // This happens when the system allows no more connections, for example. The open connections go on.
  sockets.on('error', (error) => options.onEvent?.(`Server error: ${error.message}`));
  const sweep = setInterval(relay.sweepStaleRooms, SWEEP_MS);
  return {
    port: (server.address() as AddressInfo).port,
    relay,
    async close() {
      clearInterval(sweep);
      closeSockets(sockets, 'Relay stopped');
      closeHttpServer(server);
      await once(server, 'close');
    },
  };
}

/** The game asks for `/health` before it connects, which wakes a server that sleeps while nobody plays. */
export function answer(request: IncomingMessage, response: ServerResponse): void {
  const isHealth = request.url === '/health';
  response.writeHead(isHealth ? 200 : 404, { 'Access-Control-Allow-Origin': '*' }).end(isHealth ? 'ok' : 'Not found');
}

function log(line: string): void {
  console.log(`${new Date().toISOString()} ${line}`);
}

function wholeNumber(option: string, text: string, max: number): number {
  if (/^\d+$/.test(text) && Number(text) <= max) return Number(text);
  throw new Error(`--${option} takes a whole number up to ${max}, not "${text}".`);
}
