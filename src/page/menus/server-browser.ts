import { lobby, net } from '../../multiplayer/net';
import { closeLobbySocket, leaveRoom, mpConnect } from '../../multiplayer/session/connection';
import type { ServerStatus } from '../desktop';
import { button } from '../ui/controls';
import { byId, el, setShown, setText } from '../ui/element';
import { cancelSearch, detectLocalSubnet, type FoundServer, parseHostPort, searchServers } from './lan-scan';
import { openJoinPanel } from './lobby/joining';
import { mpSetLobbyStatus } from './lobby/status';
import { showMainLobby } from './main-menu';
import { showMenuPanel, workPanel } from './menu-look';
import { count } from './menu-texts';

const HOSTS_OF_A_SUBNET = 254;

export function serversPanel(): HTMLElement {
  return workPanel(
    'lobby-servers',
    'Join on LAN',
    [button('BACK', leaveServers, { class: 'menu-back' }), el('h1', { class: 'title' }, 'JOIN ON LAN')],
    el(
      'div',
      { class: 'join-servers plate' },
      el('label', { class: 'nameplate', attrs: { for: 'server-ip-input' } }, 'Connect to Server'),
      el(
        'form',
        { class: 'field-line', on: { submit: connectToServerIP } },
        el('input', {
          id: 'server-ip-input',
          class: 'field',
          attrs: { autocomplete: 'off', spellcheck: 'false' },
          props: { type: 'text', placeholder: 'IP address (e.g. 192.168.1.100)' },
        }),
        el('button', { class: 'btn' }, 'CONNECT'),
      ),
      el('hr'),
      el(
        'div',
        { class: 'join-servers-head' },
        el('h2', { class: 'nameplate' }, 'LAN Servers'),
        button('SCAN LAN', () => void scanLAN(), { id: 'scan-btn' }),
      ),
      el('div', { id: 'server-list', class: 'recess' }),
      el('p', { id: 'scan-status', class: 'menu-status', attrs: { role: 'status' } }),
    ),
  );
}

/** For JOIN LAN: opens the list of servers, and looks for one on this machine without a scan. */
export async function showServerBrowser(): Promise<void> {
  leaveRoom();
  showMenuPanel('lobby-servers');
  mpSetLobbyStatus('Checking localhost...');
  const found = await listServers(['127.0.0.1']);
  if (found !== null) mpSetLobbyStatus(found ? 'Found local server' : 'No local server found. Enter IP or scan LAN.');
}

function leaveServers(): void {
  cancelLanScan();
  showMainLobby();
}

/** For SCAN LAN: asks every address of this machine's network. */
async function scanLAN(): Promise<void> {
  setScanning(true);
  mpSetLobbyStatus('Scanning local network...');
  const subnet = await detectLocalSubnet();
  // The player has left this screen meanwhile.
  if (byId('lobby-servers').hidden) return;
  const network = `${subnet}.0/24`;
  mpSetLobbyStatus(`Scanning ${network}...`);
  const hosts = Array.from({ length: HOSTS_OF_A_SUBNET }, (_, i) => `${subnet}.${i + 1}`);
  const found = await listServers([...hosts, '127.0.0.1']);
  if (found === null) return;
  setScanning(false);
  if (found > 0) {
    mpSetLobbyStatus(`Found ${found} server(s)`, 'green');
    return;
  }
  mpSetLobbyStatus('Scan complete — no servers found');
  byId('server-list').append(el('p', { class: 'faint' }, `No servers found on ${network}`));
}

/** Lists the servers that answer at these addresses, as the answers come. */
function listServers(addresses: readonly string[]): Promise<number | null> {
  const list = byId('server-list');
  list.replaceChildren();
  return searchServers(addresses, (server) => list.append(serverRow(server)));
}

function serverRow({ name, ip, port, players, rooms }: FoundServer): HTMLButtonElement {
  return el(
    'button',
    { class: 'server-row', on: { click: () => connectToServer(ip, port) } },
    el('strong', { class: 'green' }, name),
    el('span', { class: 'amber' }, count(players, 'player')),
    el('span', { class: 'faint' }, `${ip}:${port}`),
    el('span', { class: 'faint' }, count(rooms, 'room')),
  );
}

function cancelLanScan(): void {
  cancelSearch();
  setScanning(false);
}

function setScanning(isScanning: boolean): void {
  const scan = byId<HTMLButtonElement>('scan-btn');
  scan.disabled = isScanning;
  setText(scan, isScanning ? 'SCANNING...' : 'SCAN LAN');
}

// ---------------------------------------------------------------- connecting

/** For CONNECT: connects to the typed address. */
function connectToServerIP(event: Event): void {
  event.preventDefault();
  const typed = byId<HTMLInputElement>('server-ip-input').value.trim();
  if (!typed) return;
  const address = parseHostPort(typed);
  if (address) connectToServer(address.host, address.port);
  else mpSetLobbyStatus('Enter a host or host:port (port 1-65535).', 'red');
}

/** Tries once to connect to the relay at this address, and then opens the join panel. */
function connectToServer(ip: string, port: number): void {
  closeLobbySocket();
  // The result of a running search would soon replace the reason why there is no connection.
  cancelLanScan();
  lobby.mpLanAddress = `${ip}:${port}`;
  net.activeWsUrl = `ws://${ip}:${port}`;
  mpConnect(
    () => {
      cancelLanScan();
      openJoinPanel();
      mpSetLobbyStatus(`Connected to ${ip}`, 'green');
    },
    () => mpSetLobbyStatus(`Could not connect to ${ip}`, 'red'),
  );
  mpSetLobbyStatus(`Connecting to ${ip}...`);
}

/** Shows the SERVER RUNNING line while this machine's relay runs. */
export function updateServerIndicator(status: ServerStatus | null): void {
  setShown(byId('server-indicator'), status?.running === true);
  if (status) setText(byId('server-ip-display'), `${status.ip}:${status.wsPort}`);
}
