import { pending } from '../../match/world/pending';
import { sayNotYet } from './not-yet';

/** HOST ONLINE. */
export function hostOnline(): void {
  sayNotYet('Multiplayer is');
  pending('hostOnline');
}

/** HOST LAN: waits for the shell to start the relay. */
export async function hostGame(): Promise<void> {
  sayNotYet('Multiplayer is');
  pending('hostGame');
}

/** JOIN ONLINE. */
export function joinOnline(): void {
  sayNotYet('Multiplayer is');
  pending('joinOnline');
}

/** CANCEL or LEAVE in a lobby, BACK on the join panel. */
export function cancelRoom(): void {
  pending('cancelRoom');
}

/** Everything that both ways of hosting do on entering the lobby. */
export function enterHostLobby(): void {
  pending('enterHostLobby');
}
