import { pending } from '../../match/world/pending';
import type { ServerStatus } from '../desktop';
import { sayNotYet } from './not-yet';

/** JOIN LAN. */
export function showServerBrowser(): void {
  sayNotYet('Multiplayer is');
  pending('showServerBrowser');
}

/** Opens the relay at this address and moves on to the join panel. */
export function connectToServer(ip: string, port: number): void {
  pending('connectToServer');
}

/** Shows the SERVER RUNNING line while this machine's relay runs. */
export function updateServerIndicator(status: ServerStatus): void {
  pending('updateServerIndicator');
}

/** Stops a scan of the local network. */
export function cancelLanScan(): void {
  pending('cancelLanScan');
}
