import { isAbsolute, relative, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

/** Hosts of the support pages that the about screen links to. Links to other hosts are never opened. */
const EXTERNAL_LINK_HOSTS = new Set([
  'support.drovane.example',
  'www.support.drovane.example',
  'community.drovane.example',
  'www.community.drovane.example',
]);

/** Whether an address is the game's page, with any fragment. The window's top frame may show nothing else. */
export function isOwnPage(target: string, indexHtml: string): boolean {
  const path = pathOf(target);
  return path !== null && comparable(path) === comparable(indexHtml);
}

/** Whether a page's file lies in the game's own folder. */
export function isOwnFile(target: string, folder: string): boolean {
  const path = pathOf(target);
  if (path === null) return false;
  const inside = relative(comparable(folder), comparable(path));
  return !inside.startsWith('..') && !isAbsolute(inside);
}

/** Whether a link may be handed to the player's own browser. */
export function isExternalLinkAllowed(link: string): boolean {
  if (!URL.canParse(link)) return false;
  const { protocol, username, password, port, hostname } = new URL(link);
  return protocol === 'https:' && !username && !password && !port && EXTERNAL_LINK_HOSTS.has(hostname);
}

/**
 * Whether a page may connect to a match hosted on this machine. The game's own page and pages served by this machine
 * may; other web pages may not.
 */
export function isAllowedRelayOrigin(origin: string | undefined): boolean {
  if (!origin || origin === 'file://') return true;
  if (!URL.canParse(origin)) return false;
  const { protocol, hostname } = new URL(origin);
  return ['http:', 'https:'].includes(protocol) && ['localhost', '127.0.0.1', '[::1]'].includes(hostname);
}

function pathOf(target: string): string | null {
  try {
    const url = new URL(target);
    if (url.protocol !== 'file:' || url.search) return null;
    url.hash = '';
    return fileURLToPath(url);
  } catch {
    return null;
  }
}

/** On Windows, paths that differ only in upper and lower case mean the same file. */
function comparable(path: string): string {
  return process.platform === 'win32' ? resolve(path).toLowerCase() : resolve(path);
}
