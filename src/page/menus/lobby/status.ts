import { byId, setText } from '../../ui/element';

/** The status lines of all screens from which a connection can be made. */
const STATUS_LINES = ['lobby-status', 'lobby-join-status', 'scan-status'];

/** Shows how a connection is going. Only the line of the open screen is seen. */
export function mpSetLobbyStatus(text: string, look: 'green' | 'red' | '' = ''): void {
  for (const id of STATUS_LINES) {
    const line = byId(id);
    line.className = `menu-status ${look}`;
    setText(line, text);
  }
}
