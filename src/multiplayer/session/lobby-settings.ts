import { pending } from '../../match/world/pending';
import type { LoadedMap } from '../../match/world/records/ground';
import type { Slot } from '../../match/world/seats';

/** The map that the host of this guest's lobby has loaded. */
export const lobbyMap = { mpLobbyMap: null as LoadedMap | null };

/** Sends the lobby's whole settings record; only the host of a lobby has something to send. */
export function sendLobbySettings(): void {
  pending('sendLobbySettings');
}

/** Keeps, picks or clears the co-pilot of the host's seat. */
export function mpAssignCoPilot(pick?: true | Slot): void {
  pending('mpAssignCoPilot');
}

/** Empties the lobby's chat box. */
export function clearLobbyChat(): void {
  pending('clearLobbyChat');
}

/** Tells the room where each seat starts. */
export function sendSpawnUpdate(): void {
  pending('sendSpawnUpdate');
}
