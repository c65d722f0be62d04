import { pending } from '../../match/world/pending';

/** Makes the end screen, hidden. */
export function mountEndScreen(): void {
  pending('mountEndScreen');
}
