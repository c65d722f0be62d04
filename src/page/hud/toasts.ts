import { pending } from '../../match/world/pending';

/** Shows a short message; `color` tints its border and text, `durationMs` defaults to 3000. */
export function showNotification(message: string, color?: string, durationMs?: number): void {
  pending('showNotification');
}
