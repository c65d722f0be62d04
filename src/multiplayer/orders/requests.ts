import type { SeatKey } from '../../match/world/match-setup';
import { controlSideOf } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import { isInWorld } from '../../match/world/tiles';
import { isRecord } from '../../match/world/unchecked';
import { UDEF } from '../../match/world/units';
import { machine, page } from '../hooks';
import { mpSendAnew, mpSendSnapshot } from '../host/pacing';
import { mpResendSeatAI, mpSideOut } from '../host/seats';
import { mpSend } from '../line';
import type { Command, SeatRequest } from '../messages';
import { hosting, shared } from '../net';
import { mpSetPause, mpTellPause } from './pause';

/** A guest that asks for the world again within this time gets no second answer. */
const RESYNC_MIN_MS = 2000;

type Request<A extends SeatRequest['action']> = Extract<SeatRequest, { action: A }>;

const DEEDS: { readonly [A in SeatRequest['action']]: (request: Request<A>, seat: SeatKey) => void } = {
  RESYNC_REQUEST: resync,
  PAUSE_TOGGLE: togglePause,
  DEBUG: cheat,
};

export function isRequest(command: Command): command is SeatRequest {
  return Object.hasOwn(DEEDS, command.action);
}

/** Carries out a guest's request that isn't an order. */
export function mpRunRequest<A extends SeatRequest['action']>(request: Request<A>, seat: SeatKey): void {
  (DEEDS[request.action] as (request: Request<A>, seat: SeatKey) => void)(request, seat);
}

// ---------------------------------------------------------------- the world anew

/** Sends the whole world to a guest whose copy is old or has gaps. */
function resync({ needMap = true }: Request<'RESYNC_REQUEST'>, seat: SeatKey): void {
  const now = machine.now();
  if (now - (hosting.mpResyncAt.get(seat) ?? Number.NEGATIVE_INFINITY) < RESYNC_MIN_MS) return;
  hosting.mpResyncAt.set(seat, now);
  machine.log(`${seat} gets the world anew${needMap ? ' with its ground' : ''}`);
  mpSendAnew(seat, needMap);
  mpResendSeatAI();
  if (clock.gamePaused) sendStandstill();
}

/** Sends a frame at once, since a paused match sends none by itself, and tells the guest of the pause or the end. */
function sendStandstill(): void {
  mpTellPause();
  mpSendSnapshot();
  if (clock.gameOver && hosting.mpGameOverMsg) mpSend(hosting.mpGameOverMsg);
}

// ---------------------------------------------------------------- the pause

/** An eliminated player can't pause, and a guest can't end another player's pause. All are told the result. */
function togglePause({ paused }: Request<'PAUSE_TOGGLE'>, seat: SeatKey): void {
  if (clock.gameOver) return;
  const owner = shared.mpPauseOwner;
  const isAllowed = paused ? !mpSideOut(seat) : owner === null || owner === seat;
  if (isAllowed && paused !== clock.gamePaused) mpSetPause(paused ? seat : null);
  else mpTellPause();
}

// ---------------------------------------------------------------- cheats

/**
 * The cheats that guests may use, each with the check of its argument. Game speed is left out, since it affects
 * everybody.
 */
const CHEATS: Readonly<Record<string, (arg: unknown) => boolean>> = {
  oil: Number.isFinite,
  spawn: isUnitSomewhere,
  god: () => true,
  healAll: () => true,
  killEnemies: () => true,
  reveal: (arg) => typeof arg === 'boolean',
};

function isUnitSomewhere(arg: unknown): boolean {
  if (!isRecord(arg) || typeof arg.type !== 'string' || !Object.hasOwn(UDEF, arg.type)) return false;
  return Number.isFinite(arg.x) && Number.isFinite(arg.y) && isInWorld(arg.x as number, arg.y as number);
}

function cheat({ cheat: name, arg }: Request<'DEBUG'>, seat: SeatKey): void {
  if (!Object.hasOwn(CHEATS, name) || !CHEATS[name](arg)) return;
  if (!match.mpAllowCheats) {
    machine.log(`refused a DEBUG cheat from ${seat} -- cheats are off in this match`);
    return;
  }
  // A co-pilot's cheats serve the partner's side, but the map is revealed only to the co-pilot.
  page.dbgApply?.(name, name === 'reveal' ? seat : controlSideOf(seat), arg);
  page.dbgAnnounce?.(seat, name, arg);
}
