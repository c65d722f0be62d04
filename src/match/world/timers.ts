import { perMatch } from './per-match';
import type { DelayedAction } from './records/strikes';
import { clock } from './state';

/* Delayed effects run by the match's clock: a pause stops them, and the speed of the game applies to them. */

/** The waiting actions, in the order in which they were added. Actions that are due together run in this order. */
const timers = perMatch(() => ({ waiting: [] as DelayedAction[] }));

/** Runs `fn` once after a delay in milliseconds of game time. */
export function combatTimeout(fn: () => void, delayMs: number): void {
  timers.waiting.push({ at: clock.gameTime + delayMs / 1000, fn });
}

/** Runs everything that is due. Actions added meanwhile wait for the next frame at least. */
export function runDueTimers(): void {
  if (!timers.waiting.some(isDue)) return;
  const due = timers.waiting.filter(isDue);
  timers.waiting = timers.waiting.filter((action) => !isDue(action));
  for (const action of due) action.fn();
}

function isDue(action: DelayedAction): boolean {
  return action.at <= clock.gameTime;
}
