import { pending } from '../../match/world/pending';

/** A shorter press of a key that serves the type cycle too is a tap, which cycles; a longer one opens the board. */
const SCOREBOARD_HOLD_MS = 250;

/** The standings key: since when it is down, in ms, and whether this press opened the board. */
const key = { downAt: null as number | null, shown: false };

let holdTimer: number | undefined;

/** Makes the standings board, hidden. */
export function mountStandings(): void {
  pending('mountStandings');
}

/** The standings key was pressed; a `shared` one opens the board only when it is held. */
export function sbPress(shared: boolean): void {
  if (key.downAt !== null) return;
  key.downAt = performance.now();
  if (shared) holdTimer = window.setTimeout(openByKey, SCOREBOARD_HOLD_MS);
  else openByKey();
}

function openByKey(): void {
  key.shown = true;
  showScoreboard();
}

/** The standings key was let go; true when that was a tap of a shared key, which cycles the selection. */
export function sbRelease(shared: boolean): boolean {
  const { downAt, shown } = key;
  sbCancel();
  // A press that went to a text field was never noted here.
  return shared && !shown && downAt !== null && performance.now() - downAt < SCOREBOARD_HOLD_MS;
}

/** Forgets the key's state and hides the board. */
export function sbCancel(): void {
  clearTimeout(holdTimer);
  if (key.shown) hideScoreboard();
  key.downAt = null;
  key.shown = false;
}

function showScoreboard(): void {
  pending('showScoreboard');
}

function hideScoreboard(): void {
  pending('hideScoreboard');
}
