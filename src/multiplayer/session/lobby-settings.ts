import { pending } from '../../match/world/pending';
import type { Slot } from '../../match/world/seats';

/** Sends the lobby's whole settings record; only the host of a lobby has something to send. */
export function sendLobbySettings(): void {
  pending('sendLobbySettings');
}

/** Keeps, picks or clears the co-pilot of the host's seat. */
export function _mpAssignCoPilot(pick?: true | Slot): void {
  pending('_mpAssignCoPilot');
}

/** Empties the lobby's chat box. */
export function _clearLobbyChat(): void {
  pending('_clearLobbyChat');
}

/** Tells the room where each seat starts. */
export function sendSpawnUpdate(): void {
  pending('sendSpawnUpdate');
}
