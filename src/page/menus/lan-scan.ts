/** Hosts on the local network answer searches on this port. */
const DISCOVERY_PORT = 8081;
/** The port of a host's relay, unless the host names another one. */
const RELAY_PORT = 8080;
const LAST_PORT = 65535;
/** A host on the local network answers sooner than this. */
const ANSWER_MS = 1500;

/** The network of most homes, for a page that can't learn its own. */
const USUAL_SUBNET = '192.168.1';

/** A relay that has answered. Its name can be any text; its numbers are checked. */
export interface FoundServer {
  name: string;
  ip: string;
  port: number;
  players: number;
  rooms: number;
}

/** The search under way, or the last one. */
let search = new AbortController();

/**
 * Asks all of these addresses at once and reports every relay that answers. The result is the number of relays found,
 * or null if the search was cancelled. A new search cancels the last one.
 */
export async function searchServers(
  addresses: readonly string[],
  onFound: (server: FoundServer) => void,
): Promise<number | null> {
  cancelSearch();
  const { signal } = search;
  const answers = await Promise.all(
    addresses.map(async (ip) => {
      const server = await probeServer(ip, signal);
      if (server && !signal.aborted) onFound(server);
      return server;
    }),
  );
  return signal.aborted ? null : answers.filter(Boolean).length;
}

export function cancelSearch(): void {
  search.abort();
  search = new AbortController();
}

/** Null unless a relay answers at the address. */
async function probeServer(ip: string, signal: AbortSignal): Promise<FoundServer | null> {
  try {
    const response = await fetch(`http://${ip}:${DISCOVERY_PORT}/api/discover`, {
      signal: AbortSignal.any([signal, AbortSignal.timeout(ANSWER_MS)]),
    });
    const answer = response.ok ? await response.json() : null;
    if (answer?.type !== 'DROVANE_SERVER') return null;
    const port = Number.parseInt(answer.wsPort, 10);
    return {
      name: typeof answer.name === 'string' && answer.name !== '' ? answer.name : 'Server',
      ip,
      port: isPort(port) ? port : RELAY_PORT,
      players: Number(answer.activePlayers) || 0,
      rooms: Number(answer.activeRooms) || 0,
    };
  } catch {
    return null;
  }
}

/** The first three numbers of this machine's address. Only the desktop window tells them, so a browser gets a guess. */
export async function detectLocalSubnet(): Promise<string> {
  const status = await globalThis.drovaneServer?.status().catch(() => null);
  const own = /^(\d+\.\d+\.\d+)\.\d+$/.exec(status?.ip ?? '')?.[1];
  return own && !own.startsWith('127.') ? own : USUAL_SUBNET;
}

/** Reads the address that a player has typed; null if it isn't a valid one. */
export function parseHostPort(raw: string): { host: string; port: number } | null {
  const bare = raw
    .trim()
    .replace(/^ws:\/\//i, '')
    .replace(/\/+$/, '');
  const [, host, digits] = /^([^\s:/]+)(?::(\d{1,5}))?$/.exec(bare) ?? [];
  const port = digits === undefined ? RELAY_PORT : Number(digits);
  return host && isPort(port) && URL.canParse(`ws://${host}`) ? { host, port } : null;
}

function isPort(port: number): boolean {
  return port > 0 && port <= LAST_PORT;
}
