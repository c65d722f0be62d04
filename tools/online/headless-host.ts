import { hooks } from '../../src/match/world/hooks';
import { match } from '../../src/match/world/state';
import { machine } from '../../src/multiplayer/hooks';
import { mpRecordAttack, mpRecordImpact } from '../../src/multiplayer/host/events';
import { net } from '../../src/multiplayer/net';

/** What the host has sent, oldest first. */
export const sent: Uint8Array[] = [];

/** Turns the running match into a host's match. What it would send to guests goes into `sent`. */
export function hostMatch(): void {
  match.isMultiplayer = true;
  machine.now = () => performance.now();
  // A page records each shot when it plays the shot's sound. Here, these hooks record it.
  hooks.recordAttack = mpRecordAttack;
  hooks.recordImpact = mpRecordImpact;
  hooks.playShot = (x, y, type, shot) => mpRecordAttack(x, y, type, undefined, shot);
  sent.length = 0;
  net.mpRelayMask = true;
  const send = (message: string | Uint8Array) => void sent.push(message as Uint8Array);
  net.mpWs = { isOpen: () => true, unsentBytes: () => 0, send, close: () => {}, drop: () => {} };
}
