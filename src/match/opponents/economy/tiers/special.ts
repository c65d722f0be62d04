import { pending } from '../../../world/pending';
import type { BuildCheck } from '../build-check';

/** Buys Shadow and Tactical Launchers and guards for the derricks. */
export function runSpecialTiers(check: BuildCheck): void {
  pending('runSpecialTiers');
}
