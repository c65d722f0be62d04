import { clock } from '../../match/world/state';
import { following, net } from '../net';
import { thousandths } from '../wire/forms';

/*
 * The clocks with which a guest shows its host's world. Snapshots come fifteen times a second, each a little early or
 * late. So the guest shows units as they were a short delay ago: at a moment that nearly always lies between two
 * snapshots, and that advances evenly. Reloads and other timers follow the game clock, which the guest keeps close to
 * the host's.
 */

// ---------------------------------------------------------------- how late the snapshots come

/** The average time between two snapshots: the weight of its old value, and its limits in seconds. */
const STEADINESS = 0.7;
const SHORTEST_INTERVAL = 0.03;
const LONGEST_INTERVAL = 0.25;

/** Notes that a snapshot has come. `ht` is its moment on the host's clock, `now` the time on this guest's, in ms. */
export function mpNoteArrival(ht: unknown, now: number): void {
  if (following.mpSnapTime > 0) {
    const gap = now - following.mpSnapTime;
    const interval = STEADINESS * net.mpSnapDt + (1 - STEADINESS) * (gap / 1000);
    net.mpSnapDt = Math.max(SHORTEST_INTERVAL, Math.min(LONGEST_INTERVAL, interval));
    if (gap <= LONGEST_GAP_MS) weighGap(gap);
  }
  following.mpSnapTime = now;
  following.mpBeforeHt = following.mpLatestHt;
  following.mpLatestHt = Number.isFinite(ht) && (ht as number) > 0 ? (ht as number) : now;
}

/** A longer gap than this is a lost connection, and doesn't count toward the delay. */
const LONGEST_GAP_MS = 1000;
/** The delay is computed from the last `GAPS_KEPT` gaps, as soon as there are `FEWEST_GAPS`. */
const GAPS_KEPT = 48;
const FEWEST_GAPS = 8;

/** The delay is long enough for this share of the latest gaps, plus a margin, but stays within the limits below. */
const IN_TIME = 0.95;
const MARGIN_MS = 15;
const SHORTEST_DELAY_MS = 60;
const LONGEST_DELAY_MS = 300;

/** With each snapshot, the delay moves toward its new value by this share: it grows quickly and shrinks slowly. */
const GROWTH = 0.25;
const SHRINKAGE = 0.03;

function weighGap(gap: number): void {
  const gaps = following.mpArrGaps;
  if (gaps.length === GAPS_KEPT) gaps.shift();
  gaps.push(gap);
  if (gaps.length < FEWEST_GAPS) return;
  const sorted = gaps.toSorted((a, b) => a - b);
  const wanted = boundDelay(sorted[Math.floor(IN_TIME * sorted.length)] + MARGIN_MS);
  const change = wanted - following.mpDelayMs;
  following.mpDelayMs =
    following.mpDelayMs === 0 ? wanted : following.mpDelayMs + change * (change > 0 ? GROWTH : SHRINKAGE);
}

function boundDelay(ms: number): number {
  return Math.max(SHORTEST_DELAY_MS, Math.min(LONGEST_DELAY_MS, ms));
}

/** Before enough gaps are known, the delay is this many times the average time between two snapshots. */
const FIRST_DELAY = 1.25;

/** How far behind the newest snapshot the guest shows the world, in ms. */
export function mpRenderDelayMs(): number {
  return following.mpDelayMs || boundDelay(FIRST_DELAY * net.mpSnapDt * 1000);
}

// ---------------------------------------------------------------- the moment that is shown

/** If the shown moment is too early or too late by more than this, it jumps to the right value. */
const JUMP_MS = 400;
/** Otherwise, it advances faster or slower than the clock, by at most this share. */
const MOST_HASTE = 0.15;
/** A small difference is made up for in about this many ms. */
const HASTE_MS = 250;

/** Advances the shown moment and returns it, in ms on the host's clock; 0 before the first snapshot. */
export function mpRenderClock(now: number): number {
  if (following.mpLatestHt === 0) return 0;
  const delay = mpRenderDelayMs();
  const wanted = following.mpLatestHt + (now - following.mpSnapTime) - delay;
  const behind = wanted - following.mpRenderHt;
  if (following.mpRenderHt === 0 || Math.abs(behind) > JUMP_MS) {
    following.mpRenderHt = wanted;
  } else {
    const haste = Math.max(-MOST_HASTE, Math.min(MOST_HASTE, behind / HASTE_MS));
    // A pause that has just ended may have set `mpRenderAt` later than `now`.
    following.mpRenderHt += Math.max(0, now - following.mpRenderAt) * (1 + haste);
  }
  // Without new snapshots, the picture stops `delay` ms after the newest one.
  following.mpRenderHt = Math.min(following.mpRenderHt, following.mpLatestHt + delay);
  following.mpRenderAt = now;
  return following.mpRenderHt;
}

// ---------------------------------------------------------------- the game clock

/** A game clock that is more than this many seconds behind jumps to the host's time. In a match, it never goes back. */
const TIME_JUMP = 2;
/** A guest's game clock stops when no snapshot has come for this many seconds. */
const TIME_HOLD = 1.5;
/** The difference to the host's game clock shrinks at this rate per second. */
const TIME_CATCH_UP = 4;
/** To stay close to the host's, the guest's game clock runs faster or slower by at most this share. */
const MOST_TIME_HASTE = 0.5;

/** Notes the host's game time. `mpGameClockSlew` then leads this guest's clock toward it. */
export function mpGameClockNote(gameTime: unknown): void {
  if (!Number.isFinite(gameTime)) return;
  following.mpGameClockAge = 0;
  following.mpGameClockErr = (gameTime as number) - clock.gameTime;
  if (following.mpGameClockErr <= TIME_JUMP) return;
  clock.gameTime = gameTime as number;
  following.mpGameClockErr = 0;
}

/** Called when the match is over: sets the game clock to the time at which the host's clock has stopped. */
export function mpGameClockStop(): void {
  const stopped = clock.gameTime + following.mpGameClockErr - Math.min(following.mpGameClockAge, TIME_HOLD);
  // Rounded, because many small steps leave a tiny error: a clock just behind the host's could show another second.
  clock.gameTime = thousandths(stopped);
}

/** The correction in seconds to add to a guest's game clock for a step of `dt` seconds. */
export function mpGameClockSlew(dt: number): number {
  following.mpGameClockAge += dt;
  if (following.mpGameClockAge > TIME_HOLD) return -dt;
  const most = MOST_TIME_HASTE * dt;
  const change = following.mpGameClockErr * Math.min(1, TIME_CATCH_UP * dt);
  const correction = Math.max(-most, Math.min(most, change));
  following.mpGameClockErr -= correction;
  return correction;
}
