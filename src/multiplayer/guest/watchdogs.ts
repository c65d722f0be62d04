import { hooks } from '../../match/world/hooks';
import { clock, field, match } from '../../match/world/state';
import { WARNING } from '../../match/world/tones';
import { isRecord } from '../../match/world/unchecked';
import { number } from '../checks';
import { machine, page } from '../hooks';
import { mpSend } from '../line';
import { following, lobby, net, starting } from '../net';
import type { SentSnapshot } from '../wire/snapshot';
import { addToSum, emptySum, sumUp } from '../wire/world-sum';
import { guestNotes } from './notes';

// ---------------------------------------------------------------- starting afresh

const RESYNC_EVERY_MS = 5000;

/** Asks the host for its whole world; false if it was asked a moment ago. */
export function mpRequestResync(): boolean {
  if (!takeTurn('mpResyncRequested', RESYNC_EVERY_MS)) return false;
  mpSend({ type: 'CMD', action: 'RESYNC_REQUEST', needMap: !following.mpMapReceived });
  return true;
}

/** Whether `last` is longer ago than `everyMs`. If so, sets it to now. */
function takeTurn(last: 'mpResyncRequested' | 'mpDesyncWarned' | 'mpDesyncLoggedAt', everyMs: number): boolean {
  const now = machine.now();
  if (now - net[last] <= everyMs) return false;
  net[last] = now;
  return true;
}

// ---------------------------------------------------------------- when nothing comes

/** The connection counts as stalled after this long without a snapshot; the first one may take longer. */
const SILENCE_MS = 2000;
const FIRST_SILENCE_MS = 8000;

/** Notices when the host's snapshots stop, or never come. */
export function mpCheckStaleSnapshot(): void {
  const isFollowing = match.isMultiplayer && !match.isHost && clock.gameRunning && !clock.gameOver;
  // After a lost connection, this guest is already reconnecting.
  if (!isFollowing || mpIsCutOff() || !mpIsStalled()) return;
  if (!mpRequestResync()) return;
  machine.log('No snapshot for 2s, requesting full resync');
  hooks.showNotification?.('Connection lag - requesting resync...', WARNING, 2000);
}

/** Whether the host or this guest has dropped out. An open socket isn't enough: it opens before the seat is back. */
export function mpIsCutOff(): boolean {
  return following.mpHostLeftTimer !== null || lobby.mpRejoinDeadline > 0 || !net.mpWs?.isOpen();
}

/** Whether snapshots should come and don't. A paused host sends none. */
export function mpIsStalled(): boolean {
  if (clock.gamePaused) return false;
  const now = machine.now();
  if (following.mpSnapTime > 0) return now - following.mpSnapTime > SILENCE_MS;
  return starting.mpRunAt > 0 && now - starting.mpRunAt > FIRST_SILENCE_MS;
}

// ---------------------------------------------------------------- when the two worlds differ

/** The guest asks for a resync after this many full snapshots in a row that differ: a single one may be harmless. */
const DESYNC_STREAK = 2;
const WARN_EVERY_MS = 10_000;
const LOG_EVERY_MS = 60_000;

/**
 * Compares the checksum of this guest's world with the host's checksum, which full snapshots contain: see
 * `wire/world-sum`. After a reload of the page, nothing is compared until the terrain has arrived.
 */
export function mpCheckStateHash({ stateHash, slotOil }: SentSnapshot): void {
  if (!number(stateHash) || !following.mpMapReceived) return;
  const { sum, count } = localSum(slotOil);
  if (sum === stateHash) {
    following.mpDesyncStreak = 0;
    return;
  }
  machine.log(`DESYNC DETECTED! Host hash: ${stateHash} Local hash: ${sum} entities: ${count}`);
  if (takeTurn('mpDesyncWarned', WARN_EVERY_MS)) {
    hooks.showNotification?.('Sync check: minor state difference detected', WARNING, 3000);
  }
  if (++following.mpDesyncStreak < DESYNC_STREAK) return;
  following.mpDesyncStreak = 0;
  const finding = `hash mismatch on ${DESYNC_STREAK} fulls in a row`;
  if (mpRequestResync()) machine.log(`state ${finding}, requesting resync`);
  if (!takeTurn('mpDesyncLoggedAt', LOG_EVERY_MS)) return;
  const figures = `host ${stateHash}, local ${sum}, ${count} entities`;
  page.logCrash?.('mp_desync', `State ${finding} (${figures}); resync requested`);
}

/** Leaves out entities that are about to die here, since they are already dead on the host. */
function localSum(slotOil: unknown): { sum: number; count: number } {
  const sum = emptySum();
  for (const entity of field.entities) if (!entity.dead && !guestNotes(entity).mpDying) addToSum(sum, entity);
  // The host's oil, since this player may have spent some meanwhile.
  return { sum: sumUp(sum, isRecord(slotOil) ? slotOil : {}), count: sum.count };
}
