import { mpPaceReset } from '../orders/pacer';
import { mpLagHudUpdate } from './lag';
import { mpAITakeoverReset } from './takeover';

/** A match begins: what the last one had agreed, or still had in store, doesn't count any more. */
export function resetConnection(): void {
  mpPaceReset();
  mpAITakeoverReset();
  mpLagHudUpdate();
}
