import { pending } from '../../match/world/pending';

/** Tells the room which version of the game this host runs. */
export function sendVersionCheck(): void {
  pending('sendVersionCheck');
}
