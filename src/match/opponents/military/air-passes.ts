import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Moves the carriers and sends out their wings. Runs every 2 s. */
export function commandCarriers(t: AITick): void {
  pending('commandCarriers');
}

/** Sends the carpet bombers. Runs every 3 s. */
export function commandCarpetBombers(t: AITick): void {
  pending('commandCarpetBombers');
}

/** Sends the heavy bombers. Runs every 3 s. */
export function commandHeavyBombers(t: AITick): void {
  pending('commandHeavyBombers');
}
