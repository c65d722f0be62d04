import { hooks } from '../../match/world/hooks';
import type { SeatKey } from '../../match/world/match-setup';
import { getHumanSlots, isSeatKey } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import { areAllies } from '../../match/world/teams';
import { GOOD_NEWS } from '../../match/world/tones';
import { machine, page } from '../hooks';
import { mpSendSnapshot } from '../host/pacing';
import { mpSend } from '../line';
import { lobby, starting } from '../net';
import type { LoadWait } from '../records/session';
import { later, mpGiveUpToMenu } from './connection';
import { mpLagReset } from './lag';
import { mpRejoinExhausted, mpTryRejoinAfterDrop } from './reconnection';
import { mpRecallExplored } from './saved-seat';
import { onPlayerDisconnected } from './takeover';
import { mpSendVersionCheck } from './version-gate';

const LOOK_EVERY_MS = 250;
/** A host waits this long for guests that still load. */
const HOST_PATIENCE_MS = 60_000;
/** A guest waits this long for its host's first snapshot. */
const GUEST_PATIENCE_MS = 120_000;
/** How often a guest repeats that it has loaded, in case the host was away. */
const TELL_EVERY_MS = 2000;

/** The host sends its first snapshot this long after the start, even in a pause, since guests begin with it. */
const FIRST_SNAPSHOT_MS = 200;

/** Loads the match, and lets it run once everybody has loaded, or at once for a player who comes back (`isReplay`). */
export async function mpStagedStart(isReplay: boolean): Promise<void> {
  page.hideLobby?.();
  await page.loadMatch?.();
  if (isReplay) {
    mpRecallExplored();
    runMatch(false);
  } else {
    starting.mpLoadWait = { since: machine.now(), sentAt: Number.NEGATIVE_INFINITY };
    keepLooking();
  }
}

// ---------------------------------------------------------------- the wait

function keepLooking(): void {
  lookForOthers();
  if (starting.mpLoadWait) later(LOOK_EVERY_MS, keepLooking);
}

/** Lets the match run when the wait is over; until then, shows who is missing. */
function lookForOthers(): void {
  const { mpLoadWait: wait, mpLoadOwnDrop } = starting;
  if (!wait) return;
  if (mpLoadOwnDrop) mpLoadWaitGo('our connection dropped while waiting');
  else if (match.isHost) lookForGuests(wait);
  else lookForHost(wait);
}

function lookForGuests({ since }: LoadWait): void {
  const { mpLoadDrops, mpLoadedSides } = starting;
  const guests = getHumanSlots().filter(({ side }) => side !== match.localSide && !mpLoadDrops.has(side));
  const slow = guests.filter(({ side }) => !mpLoadedSides.has(side));
  if (slow.length === 0) mpLoadWaitGo('every player has loaded');
  else if (machine.now() - since > HOST_PATIENCE_MS) {
    mpLoadWaitGo(`gave up waiting for ${slow.map((slot) => slot.side).join(', ')}`);
  } else {
    const names = slow.map((slot) => slot.name || 'Ally').join(', ');
    const loaded = `${guests.length - slow.length} of ${guests.length} loaded`;
    page.updateLoading?.(100, `Waiting for players… ${loaded} (${names})`);
  }
}

function lookForHost(wait: LoadWait): void {
  const now = machine.now();
  if (starting.mpLoadDrops.has('player')) mpLoadWaitGo('the host dropped while waiting');
  else if (now - wait.since > GUEST_PATIENCE_MS) mpLoadWaitGo('no frame from the host');
  else {
    page.updateLoading?.(100, 'Waiting for the other players…');
    if (now - wait.sentAt < TELL_EVERY_MS) return;
    wait.sentAt = now;
    mpSend({ type: 'CMD', action: 'MATCH_LOADED' });
  }
}

/** A guest has loaded. */
export function mpNoteLoaded(seat: SeatKey): void {
  if (!isLoading()) return;
  starting.mpLoadedSides.add(seat);
  lookForOthers();
}

/**
 * Ends the wait, if this machine waits, and lets the match run. `byFrame` means that the host's first snapshot, with
 * the whole world, has started it.
 */
export function mpLoadWaitGo(reason: string, byFrame = false): void {
  if (!starting.mpLoadWait) return;
  starting.mpLoadWait = null;
  machine.log(`The match begins: ${reason}`);
  runMatch(byFrame);
}

// ---------------------------------------------------------------- the match runs

function runMatch(byFrame: boolean): void {
  page.musicStartMatch?.();
  page.showMatchLine?.(mpCoopStatusText());
  mpLagReset();
  page.enterMatch?.();
  starting.mpRunAt = machine.now();
  if (match.isHost) {
    // Guests read a host's snapshots only once they know that it runs the same version.
    mpSendVersionCheck();
    later(FIRST_SNAPSHOT_MS, mpSendSnapshot);
  } else if (!byFrame) {
    // Snapshots that came before this guest had loaded were lost.
    mpSend({ type: 'CMD', action: 'RESYNC_REQUEST', needMap: true });
  }
  greet();
  catchUpOnDrops();
}

function greet(): void {
  const players = getHumanSlots().length;
  const who = players > 2 ? `${players} players!` : `${lobby.mpOpponentName} joined!`;
  hooks.showNotification?.(`Co-op: ${who}`, GOOD_NEWS);
  hooks.playUI?.('alert');
}

/** What the top bar says of the match: who plays with or against whom. */
export function mpCoopStatusText(): string {
  const humans = getHumanSlots();
  const own = humans.find((slot) => slot.side === match.localSide);
  const others = own ? humans.filter((slot) => slot !== own) : [];
  const allies = others.filter((slot) => areAllies(slot.side, match.localSide));
  const isCrowd = humans.length > 2;
  let kind = isCrowd ? 'FFA' : 'VS';
  if (allies.length === others.length) kind = 'CO-OP';
  else if (allies.length > 0) kind = 'TEAMS';
  return `${kind}: ${isCrowd ? `${humans.length} PLAYERS` : lobby.mpOpponentName}`;
}

// ---------------------------------------------------------------- who drops out while it loads

/** `GAME_START` has come, and the match doesn't run yet. */
function isLoading(): boolean {
  return match.isMultiplayer && match.matchState === 'ingame' && !clock.gameRunning;
}

/**
 * While the match loads, notes that a player has dropped out, for `catchUpOnDrops`; false if the match isn't loading.
 */
export function mpLoadDropNote(side: unknown, name: string): boolean {
  if (!isLoading() || !isSeatKey(side)) return false;
  starting.mpLoadDrops.set(side, name);
  return true;
}

/** While the match loads, notes that this machine's own connection was lost; false if the match isn't loading. */
export function mpLoadOwnDropNote(): boolean {
  if (!isLoading()) return false;
  starting.mpLoadOwnDrop = true;
  return true;
}

/**
 * Deals with the connections that were lost during loading. A side can be held for its player only in a running match.
 */
function catchUpOnDrops(): void {
  const { mpLoadDrops, mpLoadOwnDrop } = starting;
  for (const [side, name] of mpLoadDrops) onPlayerDisconnected({ side, name });
  if (!mpLoadOwnDrop || mpTryRejoinAfterDrop()) return;
  if (match.isHost) mpRejoinExhausted();
  else mpGiveUpToMenu('Lost connection to host — returning to lobby');
}
