import { clock, match } from '../../match/world/state';
import { gameLoop, loop } from './frame-loop';

/** The timer's period, and the length of each of its steps, in ms. */
const HIDDEN_TICK_MS = 25;

/** The most steps that one call makes up for: two seconds of the match. */
const HIDDEN_TICK_MAX_STEPS = 80;

let hiddenTickTimer: ReturnType<typeof setInterval> | undefined;

/**
 * A hidden window gets no display frames, so a timer steps its multiplayer match instead. Otherwise a hidden host would
 * stop the match for every guest, and a hidden guest's scouts would explore nothing, while effects and sounds would
 * pile up.
 */
export function watchHiddenWindow(): void {
  document.addEventListener('visibilitychange', hiddenTickSync);
}

function hiddenTickSync(): void {
  if (document.hidden) hiddenTickTimer ??= setInterval(hiddenTick, HIDDEN_TICK_MS);
  else {
    clearInterval(hiddenTickTimer);
    hiddenTickTimer = undefined;
  }
}

/** Steps the match up to the present, in several steps if the browser has slowed the timer down. */
function hiddenTick(): void {
  if (!hiddenTickWanted()) return;
  const now = performance.now();
  if (clock.lastTime === 0) clock.lastTime = now - HIDDEN_TICK_MS;
  loop.hiddenTickRunning = true;
  try {
    for (let steps = 0; steps < HIDDEN_TICK_MAX_STEPS && isStepDue(now) && hiddenTickWanted(); steps++) {
      gameLoop(clock.lastTime + HIDDEN_TICK_MS);
    }
  } finally {
    loop.hiddenTickRunning = false;
  }
  // The rest of a longer gap is dropped, not made up for later.
  if (isStepDue(now)) clock.lastTime = now;
}

function isStepDue(now: number): boolean {
  return now - clock.lastTime >= HIDDEN_TICK_MS;
}

/** A paused host steps, too, so that its guests still hear from it. */
function hiddenTickWanted(): boolean {
  return document.hidden && clock.gameRunning && !loop.crashLoopStopped && match.isMultiplayer;
}
