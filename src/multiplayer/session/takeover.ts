import { pending } from '../../match/world/pending';

/** Forgets which seats a computer opponent holds for a missing player. */
export function mpAITakeoverReset(): void {
  pending('mpAITakeoverReset');
}
