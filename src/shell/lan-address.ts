import { networkInterfaces } from 'node:os';

/** Ranks of addresses, by the networks that use them: the higher, the more likely guests can reach the address. */
const HOME_NETWORK = 40;
const COMPANY_NETWORK = 30;
/** A small local network, or one of containers and virtual machines. */
const SMALL_NETWORK = 20;
const PUBLIC = 10;
/** Private addresses that internet providers give their customers. Some VPNs use them, too. */
const SHARED = 5;
/** The machine has chosen this address itself, since no network gave it one. */
const LINK_LOCAL = 0;
/** Added to the rank of a virtual adapter's address, so that it comes after those of all real adapters. */
const VIRTUAL = -100;

const VIRTUAL_ADAPTER = new RegExp(
  [
    'vethernet|wsl|hyper-?v|default switch|virtualbox|vbox|vmware|vmnet|docker|zerotier|tailscale|hamachi|wireguard',
    'vpn|npcap|loopback|^(?:br-|veth|virbr|utun|tun|tap|ppp|ipsec|awdl|llw|bridge|wg\\d)',
  ].join('|'),
  'i',
);

/** The address that guests on the same network should try first. */
export function getLocalIP(): string {
  return getLocalIPs()[0] ?? '127.0.0.1';
}

/** Every address of this machine that guests may reach, the most likely first. */
export function getLocalIPs(interfaces = readInterfaces()): string[] {
  return Object.entries(interfaces)
    .flatMap(([name, addresses = []]) => addresses.map((address) => ({ name, ...address })))
    .filter(({ family, internal, address }) => family === 'IPv4' && !internal && address !== '')
    .map(({ name, address }) => ({
      address,
      rank: lanAddressRank(address) + (VIRTUAL_ADAPTER.test(name) ? VIRTUAL : 0),
    }))
    .sort((a, b) => b.rank - a.rank)
    .map(({ address }) => address);
}

/** Some systems don't tell programs about the network. A match can be hosted there all the same. */
function readInterfaces(): ReturnType<typeof networkInterfaces> {
  try {
    return networkInterfaces();
  } catch {
    return {};
  }
}

function lanAddressRank(address: string): number {
  const [first, second] = address.split('.').map(Number);
  if (first === 192 && second === 168) return HOME_NETWORK;
  if (first === 10) return COMPANY_NETWORK;
  if (first === 172 && second >= 16 && second <= 31) return SMALL_NETWORK;
  if (first === 100 && second >= 64 && second <= 127) return SHARED;
  return first === 169 && second === 254 ? LINK_LOCAL : PUBLIC;
}
