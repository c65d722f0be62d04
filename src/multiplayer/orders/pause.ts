import type { SideKey } from '../../match/world/match-setup';
import { isSeatKey, ownSeat } from '../../match/world/seats';
import { clock } from '../../match/world/state';
import { page } from '../hooks';
import { mpSend } from '../line';
import type { Received } from '../messages';
import { shared } from '../net';
import { cleanName, mpSideName } from '../player-names';

/*
 * A pause belongs to the player who asked for it. A guest can end only its own pause, the host any. Each message tells
 * the whole state, so the next one makes up for a lost one.
 */

// ---------------------------------------------------------------- the host

/** Pauses the match for everybody in the name of `owner`; null ends the pause. */
export function mpSetPause(owner: SideKey | null, label = owner ? labelOf(owner, mpSideName(owner)) : ''): void {
  page.applyPause?.(owner !== null, label);
  mpHoldPause(owner);
}

/** Notes whose pause it is from now on, and tells everybody. */
export function mpHoldPause(owner: SideKey | null): void {
  shared.mpPauseOwner = owner;
  shared.mpHostDropPaused = false;
  mpTellPause();
}

/** Tells everybody whether the match is paused, and by whom. A match that is over needs no such message. */
export function mpTellPause(): void {
  if (clock.gameOver) return;
  const paused = clock.gamePaused;
  const owner = paused && shared.mpPauseOwner;
  mpSend({ type: 'PAUSE_SYNC', paused, ...(owner && { bySide: owner, by: mpSideName(owner) }) });
}

// ---------------------------------------------------------------- its guests

/** The host has paused the match for everybody, or goes on with it. */
export function onPauseSync({ paused, bySide, by }: Received<'PAUSE_SYNC'>): void {
  const isPaused = paused === true;
  const owner = isPaused && isSeatKey(bySide) ? bySide : null;
  const label = owner ? labelOf(owner, cleanName(by, '')) : '';
  shared.mpPauseOwner = owner;
  if (isPaused !== clock.gamePaused) page.applyPause?.(isPaused, label);
  else if (isPaused) page.setPauseByLabel?.(label);
}

/** What this machine shows as the reason of a pause. */
function labelOf(owner: SideKey, name: string): string {
  if (owner === ownSeat()) return 'Paused by you';
  return name && `Paused by ${name}`;
}
