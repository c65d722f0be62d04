import { pending } from '../../../match/world/pending';

/** Every pooled effect in view. */
export function drawEffects(): void {
  pending('drawEffects');
}
