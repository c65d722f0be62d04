import { attachTakeoverAI, detachTakeoverAI } from '../../match/opponents/life-cycle';
import { freezeSide, thawSide } from '../../match/orders/missing-player';
import { hooks } from '../../match/world/hooks';
import type { SeatKey } from '../../match/world/match-setup';
import { coPilotSlot, getHumanSlots, getSlot, isSeatKey } from '../../match/world/seats';
import { clock, field, match } from '../../match/world/state';
import { BAD_NEWS, GOOD_NEWS, WARNING } from '../../match/world/tones';
import { machine, page } from '../hooks';
import { mpSideOut } from '../host/seats';
import { mpSend } from '../line';
import type { Received } from '../messages';
import { hosting, shared, starting } from '../net';
import { mpForgetHalted } from '../orders/execution';
import { mpDropBatches } from '../orders/parts';
import { mpSetPause, mpTellPause } from '../orders/pause';
import { cleanName, mpSideName } from '../player-names';
import { coPresenceDrop } from './co-presence';
import { mpMatchIsPast } from './connection';
import { awaitHost, MP_DISCONNECT_GRACE_S, mpHostBack } from './reconnection';
import { mpLoadDropNote } from './staged-start';

/*
 * What becomes of a seat whose player drops out of a running match: its side stands still for a while, then a computer
 * opponent takes it over. A player who comes back always gets the side back. The host decides, and its guests show the
 * same. A co-pilot has no side of its own that could be held.
 */

// ---------------------------------------------------------------- a player is gone

export function onPlayerDisconnected({ side, name: sent }: Received<'PLAYER_DISCONNECTED'>): void {
  const name = cleanName(sent, 'Ally');
  if (!match.isMultiplayer) sayWhoLeftLobby(side, name);
  else if (!isSeatKey(side) || mpLoadDropNote(side, name) || mpMatchIsPast()) return;
  else if (side === coPilotSlot()?.side) loseCoPilot(side, name);
  else holdSide(side, name);
}

/** Only guests show this: the host has its own notice. If the host itself leaves, the lobby closes. */
function sayWhoLeftLobby(side: unknown, name: string): void {
  if (!match.isHost && side !== 'player') hooks.showNotification?.(`${name} left the lobby`, BAD_NEWS, 3000);
}

function loseCoPilot(side: SeatKey, name: string): void {
  coPresenceDrop(side);
  hosting.mpCoPilotAway.add(side);
  warn(`${name} (co-pilot) disconnected`);
  releasePause(side);
}

function holdSide(side: SeatKey, name: string): void {
  shared.mpDisconnectGrace.set(side, clock.gameTime + MP_DISCONNECT_GRACE_S);
  shared.mpHeldBefore.delete(side);
  mpDropBatches(side);
  const count = freezeSide(side);
  mpForgetHalted(side);
  // A guest can only count what it sees.
  const what = match.isHost ? `${count} units/buildings` : 'side';
  page.showMatchLine?.(`⚡ ${name} left`);
  if (side === 'player') awaitHost();
  else warn(`${name} disconnected — holding their ${what} for ${MP_DISCONNECT_GRACE_S}s`);
  if (releasePause(side)) warn(`${name} left while holding the pause — resuming`);
}

function warn(text: string): void {
  hooks.showNotification?.(text, WARNING, 5000);
}

/** Ends the pause of a player who is gone; false if the match wasn't paused by this player. */
function releasePause(side: SeatKey): boolean {
  const isHeld = match.isHost && clock.gamePaused && shared.mpPauseOwner === side;
  if (isHeld) mpSetPause(null);
  return isHeld;
}

// ---------------------------------------------------------------- and stays away

/**
 * Lets computer opponents take over the sides of players who stayed away for too long. Does nothing at the main menu,
 * where the last match's missing sides are still noted.
 */
export function mpExpireDisconnectGrace(): void {
  if (!match.isHost || !match.isMultiplayer || !clock.gameRunning) return;
  for (const [side, until] of shared.mpDisconnectGrace) {
    if (clock.gameTime < until) continue;
    shared.mpDisconnectGrace.delete(side);
    takeOver(side);
  }
}

function takeOver(side: SeatKey): void {
  thawSide(side);
  // Computer opponents don't use Air Operations, which would take jets away from their missions.
  for (const entity of field.entities) if (entity.side === side && entity.deck) entity.deck.airOp = null;
  if (!mpSideOut(side) && attachTakeoverAI(side)) {
    seatAI(side, true);
    return;
  }
  hosting.mpCoPilotAway.add(side);
  machine.log(`Nothing is left of ${side} that a computer opponent could play`);
}

/** Notes whether a computer opponent holds a player's seat, and tells everybody. */
function seatAI(side: SeatKey, ai: boolean): void {
  markSeat(side, ai);
  mpSend({ type: 'SEAT_AI', side, ai });
}

function markSeat(side: SeatKey, ai: boolean): void {
  getSlot(side)!.aiTakeover = ai;
  const text = ai ? `AI has taken over for ${mpSideName(side)}` : backText(side);
  hooks.showNotification?.(text, ai ? WARNING : GOOD_NEWS, 5000);
  hooks.aiChatShow?.(side, text);
}

function backText(side: SeatKey): string {
  return side === match.localSide ? 'You are back in command' : `${mpSideName(side)} is back in command`;
}

/** A computer opponent holds a missing player's seat, or has given it back. A repeated message shows no notice. */
export function onSeatAi({ side, ai }: Received<'SEAT_AI'>): void {
  const slot = isSeatKey(side) ? getSlot(side) : null;
  if (slot?.type !== 'human') return;
  const isHeld = ai === true;
  // This player's return is announced even if `aiTakeover` isn't set here: the player was away when the opponent took
  // over.
  const isReturn = !isHeld && slot.side === match.localSide;
  if (isReturn) endHolds(slot.side);
  const isOldNews = isHeld && shared.mpHeldBefore.delete(slot.side);
  if (isOldNews) slot.aiTakeover = true;
  else if (isReturn || slot.aiTakeover !== isHeld) markSeat(slot.side, isHeld);
}

/**
 * Forgets which units hold their positions. The opponent has moved them, and snapshots don't tell which ones still
 * hold.
 */
function endHolds(side: SeatKey): void {
  for (const unit of field.entities) if (!unit.isBuilding && unit.side === side) unit.order.holdPos = null;
}

/** Notes that no computer opponent holds a missing player's seat any more. */
export function mpAITakeoverReset(): void {
  for (const slot of match.gameSlots) slot.aiTakeover = false;
}

/**
 * This guest was away, so the players of held seats may be back. The host tells again which seats are still held, and
 * the guest isn't told a second time.
 */
export function mpDoubtTakeovers(): void {
  for (const slot of match.gameSlots) if (slot.aiTakeover) shared.mpHeldBefore.add(slot.side);
  mpAITakeoverReset();
}

// ---------------------------------------------------------------- the player is back

export function onPlayerReconnected({ side, name: sent }: Received<'PLAYER_RECONNECTED'>): void {
  if (!isSeatKey(side)) return;
  const name = cleanName(sent, 'Ally');
  starting.mpLoadDrops.delete(side);
  shared.mpDisconnectGrace.delete(side);
  hosting.mpCoPilotAway.delete(side);
  thawSide(side);
  hooks.showNotification?.(`${name} reconnected`, GOOD_NEWS, 4000);
  page.mpFlashStatus?.(`⚡ ${name} back`);
  if (side === 'player') mpHostBack();
  if (match.isHost) welcomeBack(side);
}

/** Lets the guest ask for the world again at once. The answer also tells which other seats computer opponents hold. */
function welcomeBack(side: SeatKey): void {
  hosting.mpResyncAt.delete(side);
  if (getSlot(side)?.aiTakeover) {
    detachTakeoverAI(side);
    seatAI(side, false);
  }
  mpTellPause();
}

// ---------------------------------------------------------------- a host that was away itself

/** Treats a player as back, if they counted as gone. */
export function mpSeatBack(side: unknown): void {
  if (isSeatKey(side) && isGone(side)) onPlayerReconnected({ side, name: getSlot(side)?.name });
}

/** The host learns who is connected, and treats everybody else as gone. */
export function mpSeatsGone(present: readonly unknown[]): void {
  for (const { side, name } of getHumanSlots()) {
    if (side !== 'player' && !present.includes(side) && !isGone(side)) onPlayerDisconnected({ side, name });
  }
}

function isGone(side: SeatKey): boolean {
  const isHeld = getSlot(side)?.aiTakeover === true;
  return isHeld || shared.mpDisconnectGrace.has(side) || hosting.mpCoPilotAway.has(side);
}
