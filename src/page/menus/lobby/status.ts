import { byId, setText } from '../../ui/element';

/** The status lines of all screens from which a connection can be made. */
const STATUS_LINES = ['lobby-status', 'lobby-join-status', 'scan-status'];

/** Writes the text into all status lines, of which only the open screen's is visible. */
export function mpSetLobbyStatus(text: string, look: 'green' | 'red' | '' = ''): void {
  for (const id of STATUS_LINES) {
    const line = byId(id);
    line.className = `menu-status ${look}`;
    setText(line, text);
  }
}
