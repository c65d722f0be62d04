import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Lets idle units strike an enemy building near them. Runs every tick and draws its own chance. */
export function opportunityAttack(t: AITick): void {
  pending('opportunityAttack');
}

/** Sends a strike group at an enemy launcher. Runs every tick and minds its own clock. */
export function huntLaunchers(t: AITick): void {
  pending('huntLaunchers');
}
