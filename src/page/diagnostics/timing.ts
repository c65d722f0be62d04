import { perfTimings } from '../../match/step';
import { perMatch } from '../../match/world/per-match';
import { clock } from '../../match/world/state';
import { loop } from '../loop/frame-loop';
import { resumeAudio } from '../sound/engine';
import { logCrash } from './crash-log';

type Subsystem = keyof typeof perfTimings;

/** A frame that takes longer counts as slow: there would be fewer than 30 such frames a second. */
export const SLOW_MS = 33;
/** Frames that are remembered: about two seconds. */
const PERF_HISTORY_SIZE = 120;

/** Game seconds between two checks for slow frames, and game seconds without a check after a warning. */
const CHECK_EVERY = 5;
const WARN_PAUSE = 30;
/** How many frames a check looks at, how many it needs, and the share of slow ones above which it warns. */
const CHECKED_FRAMES = 60;
const LEAST_FRAMES = 30;
const SLOW_SHARE = 0.4;

const WATCH_EVERY_MS = 2000;
/** A longer gap between two frames isn't reported as a freeze: the machine was asleep. */
const SLEPT_AFTER_MS = 60_000;

export const watchdog = {
  /** When the last frame began, by `performance.now()`: the system clock may jump, which would look like a freeze. */
  crashWatchdogTime: 0,
  /** A longer gap between two frames is reported as a freeze. */
  frozenAfterMs: 3000,
};

/** Statistics of this match's frames; times in ms. */
export const frameTiming = perMatch(() => ({
  /** How long the steps of recent frames took, oldest frame first. */
  perfHistory: [] as Record<Subsystem, number>[],
  perfSlowFrames: 0,
  perfWorstFrame: 0,
  /** What took longest in the worst frame, as a text. */
  perfWorstSubsystem: '',
  freezeCount: 0,
}));

/** The steps of a frame and the time they took, the slowest first, without the frame's total. */
export function slowestFirst(timings: Record<string, number>): [key: string, ms: number][] {
  return Object.entries(timings)
    .filter(([key]) => key !== 'total')
    .sort((a, b) => b[1] - a[1]);
}

/** The mean of every step, and of the total, over some frames. */
export function meanTimings(frames: readonly Record<Subsystem, number>[]): Record<Subsystem, number> {
  const means = { ...perfTimings };
  for (const key of Object.keys(means) as Subsystem[]) {
    means[key] = frames.reduce((sum, timings) => sum + timings[key], 0) / frames.length;
  }
  return means;
}

// ---------------------------------------------------------------- slow frames

/** Records how long the parts of this frame took. */
export function recordFrameTiming(): void {
  const { total } = perfTimings;
  if (total > SLOW_MS) frameTiming.perfSlowFrames++;
  if (total > frameTiming.perfWorstFrame) {
    frameTiming.perfWorstFrame = total;
    const [key, ms] = slowestFirst(perfTimings)[0];
    frameTiming.perfWorstSubsystem = `${ms > 0 ? key : ''}(${ms.toFixed(1)}ms)`;
  }
  const history = frameTiming.perfHistory;
  // Reuses the oldest record, since this runs in every frame.
  const record = history.length < PERF_HISTORY_SIZE ? { ...perfTimings } : history.shift()!;
  history.push(Object.assign(record, perfTimings));
}

const warning = perMatch(() => ({ sinceCheck: 0, pause: 0 }));

/**
 * Adds a warning to the crash log when the match has been slow for a while; `dt` is the frame's step in game seconds.
 */
export function checkPerfWarning(dt: number): void {
  warning.sinceCheck += dt;
  if (warning.pause > 0) {
    warning.pause -= dt;
    return;
  }
  if (warning.sinceCheck < CHECK_EVERY) return;
  warning.sinceCheck = 0;
  if (frameTiming.perfHistory.length < LEAST_FRAMES) return;
  const frames = frameTiming.perfHistory.slice(-CHECKED_FRAMES);
  const slow = frames.filter(({ total }) => total > SLOW_MS).length;
  if (slow <= SLOW_SHARE * frames.length) return;
  const [key, ms] = slowestFirst(meanTimings(frames))[0];
  const bottleneck = `${key} (${ms.toFixed(1)}ms avg)`;
  logCrash('perf_warn', `Sustained low FPS: ${slow}/${frames.length} slow frames. Bottleneck: ${bottleneck}`);
  warning.pause = WARN_PAUSE;
}

// ---------------------------------------------------------------- frozen frames

/** Reports a match whose frames have stopped, except on a hidden page, which gets no frames anyway. */
export function watchFrames(): void {
  setInterval(lookForFreeze, WATCH_EVERY_MS);
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) return;
    watchdog.crashWatchdogTime = performance.now();
    clock.lastTime = 0;
    resumeAudio();
  });
}

/**
 * Called at the beginning of every frame. Checks for a freeze before it stores the new time, which would hide the
 * freeze.
 */
export function giveSignOfLife(): void {
  lookForFreeze();
  watchdog.crashWatchdogTime = performance.now();
}

function lookForFreeze(): void {
  if (loop.crashLoopStopped || !clock.gameRunning) return;
  const now = performance.now();
  const silentMs = now - watchdog.crashWatchdogTime;
  const isSilent = silentMs > watchdog.frozenAfterMs && silentMs < SLEPT_AFTER_MS;
  const isFrozen = isSilent && !clock.gamePaused && !document.hidden;
  if (isFrozen) {
    const number = ++frameTiming.freezeCount;
    const seconds = (silentMs / 1000).toFixed(1);
    logCrash('freeze', `Game loop unresponsive for ${seconds}s (freeze #${number})${lastFrameText()}`);
  }
  if (isFrozen || clock.gamePaused || document.hidden) watchdog.crashWatchdogTime = now;
}

function lastFrameText(): string {
  const last = frameTiming.perfHistory.at(-1);
  if (!last) return '';
  const parts = slowestFirst(last).slice(0, 5);
  const breakdown = parts.map(([key, ms]) => `${key}=${ms.toFixed(1)}ms`).join(', ');
  return ` | Last frame breakdown: ${breakdown} | Total: ${last.total.toFixed(1)}ms`;
}
