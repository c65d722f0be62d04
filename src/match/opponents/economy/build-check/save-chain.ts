import { pending } from '../../../world/pending';
import type { BuildCheck } from '../build-check';

/** Decides whether the side banks for something dear, which freezes the budgets of this check. */
export function runSaveChain(check: BuildCheck): void {
  pending('runSaveChain');
}

/** Buys the next step of the deterrent, ahead of the defences, once the bank covers it. */
export function buyDeterrent(check: BuildCheck): void {
  pending('buyDeterrent');
}
