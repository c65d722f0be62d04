import { byId, setText } from '../../ui/element';

/** Every screen from which a connection is made has a line of its own. */
const STATUS_LINES = ['lobby-status', 'lobby-join-status', 'scan-status'];

/** Shows how a connection is going, on whichever of these screens is open. */
export function mpSetLobbyStatus(text: string, look: 'green' | 'red' | '' = ''): void {
  for (const id of STATUS_LINES) {
    const line = byId(id);
    line.className = `menu-status ${look}`;
    setText(line, text);
  }
}
