import { mpPaceReset } from '../orders/pacer';
import { mpLagHudUpdate } from './lag';
import { mpAITakeoverReset } from './takeover';

/** Forgets what the last match left behind: unsent orders, seats held by computer opponents and the lag readout. */
export function resetConnection(): void {
  mpPaceReset();
  mpAITakeoverReset();
  mpLagHudUpdate();
}
