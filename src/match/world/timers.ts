import { perMatch } from './per-match';
import type { DelayedAction } from './records/strikes';
import { clock } from './state';

/*
 * What happens a little after the step that caused it waits on the match's clock: a pause holds it, and the speed of
 * the game stretches it.
 */

/** In the order in which they were asked for, which is the order in which those due together run. */
const timers = perMatch(() => ({ waiting: [] as DelayedAction[] }));

/** Runs `fn` once after a delay in milliseconds of game time. */
export function combatTimeout(fn: () => void, delayMs: number): void {
  timers.waiting.push({ at: clock.gameTime + delayMs / 1000, fn });
}

/** Runs everything that is due. What that asks for in its turn waits for the next frame at least. */
export function runDueTimers(): void {
  if (!timers.waiting.some(isDue)) return;
  const due = timers.waiting.filter(isDue);
  timers.waiting = timers.waiting.filter((action) => !isDue(action));
  for (const action of due) action.fn();
}

function isDue(action: DelayedAction): boolean {
  return action.at <= clock.gameTime;
}
