import { pending } from '../world/pending';

/** Lets the sandbox's units without a computer opponent hunt or guard. */
export function sbUnitAITick(dt: number): void {
  pending('sbUnitAITick');
}
