import { showHit } from '../../match/combat/damage';
import { clock } from '../../match/world/state';
import type { Check } from '../checks';
import { following } from '../net';
import type { FxEntry } from '../records/guest';
import type { SentSnapshot } from '../wire/snapshot';
import { mpRenderDelayMs } from './clocks';
import { mpGuestDeath } from './deaths';
import { isImpact, mpReplayImpact } from './impact-replays';
import { guestNotes } from './notes';
import { mpInstallFlights } from './projectile-flight';
import { isShot, mpReplayShot } from './shot-replays';

/**
 * Plays the entries that are due, then adds an entry for a new snapshot, with its projectiles, shots and impacts.
 * `mpApplySnapshot` adds the hits and deaths to the entry and then calls `mpFxDrain` again: before the first picture is
 * shown, the new entry is due at once.
 */
export function mpFxOpen(snapshot: SentSnapshot, now: number): FxEntry {
  // A reset replaces the whole world, so all waiting entries are played now.
  mpFxDrain(now, snapshot.reset === true);
  const entry = { ht: following.mpLatestHt, at: now, ev: [], shown: snapshot };
  following.mpFxQueue.push(entry);
  return entry;
}

/** How many game seconds it takes until a snapshot that has just come is shown. */
export function mpFxLeadS(): number {
  return following.mpRenderHt === 0 ? 0 : (mpRenderDelayMs() / 1000) * clock.timeScale;
}

// ---------------------------------------------------------------- what is due

/** Even while the picture stands still, an entry waits for at most this many ms, and at most this many entries wait. */
const MP_FX_WAIT_MS = 1000;
const MP_FX_MAX = 64;

/**
 * If the shown moment jumps back by more than this many ms, all entries are played at once. Otherwise, they would wait
 * too long.
 */
const JUMP_BACK_MS = 200;

/** Plays the entries that are due at `now`, or all of them. */
export function mpFxDrain(now: number, all = false): void {
  const { mpFxQueue: queue, mpRenderHt: shown } = following;
  const hasJumped = shown < following.mpFxRt - JUMP_BACK_MS;
  following.mpFxRt = shown;
  const isDue = ({ ht, at }: FxEntry) => ht <= shown || now - at > MP_FX_WAIT_MS || queue.length > MP_FX_MAX;
  while (queue[0] && (all || hasJumped || shown === 0 || isDue(queue[0]))) play(queue.shift()!);
}

function play({ ht, ev, shown }: FxEntry): void {
  for (const event of ev) {
    if ('dmg' in event) showHit(event.e, event.dmg);
    // If `mpDying` is false again, the host has since reported the entity alive.
    else if (guestNotes(event.e).mpDying) mpGuestDeath(event.e, event.se, event.aboard);
  }
  mpInstallFlights(shown, ht);
  replay(shown.impacts, isImpact, mpReplayImpact);
  replay(shown.attacks, isShot, mpReplayShot);
}

/** At most this many shots, and as many impacts, are shown for one snapshot. An honest host sends fewer. */
const MOST_SHOWN = 300;

/** Shows the events that pass `isSound`. */
function replay<Event>(sent: unknown, isSound: Check<Event>, show: (event: Event) => void): void {
  if (Array.isArray(sent)) for (const event of sent.slice(0, MOST_SHOWN)) if (isSound(event)) show(event);
}
