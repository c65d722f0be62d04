import { pending } from './world/pending';

/** Makes a new match from the records as they are set: map, seats, rules. No page needed. */
export function startMatch(): void {
  pending('startMatch');
}
