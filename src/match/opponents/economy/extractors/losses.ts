/*
 * A tile where extractors keep being lost is left alone for a while. It is never given up for good: nothing is lost
 * there meanwhile, so it opens again as its losses age.
 */

/**
 * This many losses within this many seconds pause a tile. Among islands extractors are rebuilt more slowly, so the time
 * is longer.
 */
export const AI_CONTEST_THRESH = 3;
export const AI_CONTEST_WINDOW = 120;
export const AI_CONTEST_WINDOW_ISLE = 240;
/** This many losses within this longer time, in seconds, pause a tile, too. */
export const AI_FUTILE_THRESH = 7;
export const AI_FUTILE_WINDOW = 600;

/** Within this many seconds, this many lost platforms count as a raid, and this many stop the buying of platforms. */
export const AI_PLATFORM_RAID_WINDOW = 180;
export const AI_PLATFORM_RAID_THRESH = 5;
export const AI_PLATFORM_RAID_HALT = 10;

/** Whether a tile has cost so many extractors lately that it is left alone. Also removes old losses from `hist`. */
export function aiTileContested(hist: number[] | undefined, now: number, isle: boolean): boolean {
  if (!hist?.length) return false;
  const firstKept = hist.findIndex((t) => now - t < AI_FUTILE_WINDOW);
  hist.splice(0, firstKept < 0 ? hist.length : firstKept);
  const recent = aiTileLossCount(hist, now, isle ? AI_CONTEST_WINDOW_ISLE : AI_CONTEST_WINDOW);
  return recent >= AI_CONTEST_THRESH || hist.length >= AI_FUTILE_THRESH;
}

/** The losses of one tile within `window` seconds. */
export function aiTileLossCount(hist: readonly number[] | undefined, now: number, window: number): number {
  let count = 0;
  for (const t of hist ?? []) if (now - t < window) count++;
  return count;
}

/** The extractors lost within `window` seconds, over all tiles of a loss book. */
export function aiRecentLosses(book: ReadonlyMap<string, readonly number[]>, now: number, window: number): number {
  let count = 0;
  for (const hist of book.values()) count += aiTileLossCount(hist, now, window);
  return count;
}
