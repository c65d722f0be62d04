/** What the relay reads from the HTTP request that opened a connection. */
export interface UpgradeRequest {
  headers: Record<string, string | string[] | undefined>;
  /** `bytesRead` counts everything that came over the wire so far. */
  socket: { remoteAddress?: string; bytesRead: number };
}

/** The deepest nesting of arrays and objects that is allowed in a text message. */
export const MAX_JSON_DEPTH = 64;
/**
 * The most values that are allowed in a text message. Of the game's own messages, the statistics at the end of a match
 * have the most: two thirds of this.
 */
export const MAX_JSON_VALUES = 2 ** 16;

/**
 * The address of the client. Behind proxies, it is read from the header `x-forwarded-for`, at whose end each proxy adds
 * the address that called it. Entries that the client has forged stand before those, and are ignored. `trustProxy` is
 * the number of public proxy addresses in the header (`true` means one). The last proxy is never among them, since it
 * calls the relay itself. Proxies in private networks are always skipped.
 */
export function clientAddress(request: UpgradeRequest | undefined, trustProxy: boolean | number): string {
  if (!request) return '';
  const own = normAddr(request.socket.remoteAddress);
  if (trustProxy === false) return own;
  const publicHops = typeof trustProxy === 'number' ? Math.max(0, Math.floor(trustProxy)) : 1;
  const entries = String(request.headers['x-forwarded-for'] ?? '')
    .split(',')
    .map(normAddr)
    .filter(Boolean);
  const last = entries.findLastIndex((entry) => !isLocalAddress(entry));
  // If `trustProxy` is too high, an entry that the client has forged may be read. Private addresses are skipped even
  // then, since the limits for an address don't apply to them.
  return entries.slice(Math.max(0, last - publicHops)).find((entry) => !isLocalAddress(entry)) ?? own;
}

/** Trimmed and in lower case; an IPv4 address that is written as IPv6 becomes a plain one. */
function normAddr(address: unknown): string {
  const text = String(address ?? '')
    .trim()
    .toLowerCase();
  return text.startsWith('::ffff:') && text.includes('.') ? text.slice(7) : text;
}

/** Whether an address belongs to this machine or a private network. An empty address counts as local. */
export function isLocalAddress(address: string): boolean {
  if (['', '::1', 'localhost', '::'].includes(address)) return true;
  const bytes = ipv4Bytes(address);
  if (!bytes) return address.includes(':') && /^f(?:[cd]|e[89ab])/.test(address);
  const [first, second] = bytes;
  return (
    [127, 10, 0].includes(first) ||
    (first === 172 && second >= 16 && second <= 31) ||
    (first === 192 && second === 168) ||
    (first === 169 && second === 254) ||
    // Private addresses that internet providers give their customers. Some VPNs use them, too.
    (first === 100 && second >= 64 && second <= 127)
  );
}

/**
 * The key under which a client's connections are counted. For IPv6 it is the /64 network, since a client can use every
 * address in that network.
 */
export function addressKey(address: string): string {
  if (!address.includes(':')) return address;
  const groups = ipv6Groups(address.split('%')[0]);
  if (!groups) return address;
  if (groups.slice(0, 5).every((group) => group === 0) && groups[5] === 0xffff) {
    return [groups[6] >> 8, groups[6] & 255, groups[7] >> 8, groups[7] & 255].join('.');
  }
  return `${groups
    .slice(0, 4)
    .map((group) => group.toString(16))
    .join(':')}::/64`;
}

/** How much work a JSON text is for its parser. */
export interface JsonSize {
  /** The most arrays and objects that are open at once. */
  depth: number;
  /** How many values it holds: elements, members, and the arrays and objects themselves. */
  values: number;
}

/**
 * Measures a JSON text before it is parsed. Deep nesting would overflow the parser's stack, and many small values take
 * far longer to parse than a single long text.
 */
export function measureJson(json: Uint8Array): JsonSize {
  let open = 0;
  let depth = 0;
  let values = 1;
  let isInString = false;
  for (let i = 0; i < json.length; i++) {
    const byte = json[i];
    if (isInString) {
      if (byte === BACKSLASH) i++;
      else if (byte === QUOTE) isInString = false;
    } else if (byte === QUOTE) isInString = true;
    else if (byte === COMMA) values++;
    else if (byte === OPEN_ARRAY || byte === OPEN_OBJECT) {
      values++;
      if (++open > depth) depth = open;
    } else if (byte === CLOSE_ARRAY || byte === CLOSE_OBJECT) open--;
  }
  return { depth, values };
}

const [QUOTE, BACKSLASH, COMMA] = [0x22, 0x5c, 0x2c];
const [OPEN_ARRAY, OPEN_OBJECT, CLOSE_ARRAY, CLOSE_OBJECT] = [0x5b, 0x7b, 0x5d, 0x7d];

function ipv4Bytes(address: string): number[] | null {
  const found = /^(\d{1,3})\.(\d{1,3})\.(\d{1,3})\.(\d{1,3})$/.exec(address);
  return found && found.slice(1).map(Number);
}

/** The eight 16-bit numbers of an IPv6 address; null if the text isn't one. */
function ipv6Groups(address: string): number[] | null {
  const [start, end, ...more] = withoutDottedTail(address)
    .split('::')
    .map((part) => (part === '' ? [] : part.split(':')));
  const missing = 8 - start.length - (end?.length ?? 0);
  if (more.length > 0 || (end ? missing < 1 : missing !== 0)) return null;
  const groups = [...start, ...Array<string>(missing).fill('0'), ...(end ?? [])];
  return groups.every((group) => /^[0-9a-f]{1,4}$/.test(group))
    ? groups.map((group) => Number.parseInt(group, 16))
    : null;
}

/** An IPv6 address may write its last two groups as an IPv4 address. */
function withoutDottedTail(address: string): string {
  const start = address.lastIndexOf(':') + 1;
  const bytes = ipv4Bytes(address.slice(start));
  if (!bytes || bytes.some((byte) => byte > 255)) return address;
  const [a, b, c, d] = bytes;
  return `${address.slice(0, start)}${(a * 256 + b).toString(16)}:${(c * 256 + d).toString(16)}`;
}
