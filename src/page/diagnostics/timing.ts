import { pending } from '../../match/world/pending';

/** When the game last gave a sign of life, in ms of the wall clock. The boot gives the first. */
export const watchdog = { _crashWatchdogTime: 0 };

/** Records how long the parts of this frame took. */
export function _recordFrameTiming(): void {
  pending('_recordFrameTiming');
}

/** Warns when the match has been slow for a while; `dt` is the frame's step in game seconds. */
export function _checkPerfWarning(dt: number): void {
  pending('_checkPerfWarning');
}

/** Starts the counts of a new match; the steps' own times stand in `_perfTimings` of the match's step. */
export function resetFrameTiming(): void {
  pending('resetFrameTiming');
}
