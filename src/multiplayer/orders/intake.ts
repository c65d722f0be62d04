import type { SeatKey } from '../../match/world/match-setup';
import { clock } from '../../match/world/state';
import { readWhole } from '../checks';
import { machine } from '../hooks';
import type { CmdMessage, Command, Received } from '../messages';
import { hosting, shared } from '../net';
import type { DeferredCmd, GuestCommand, RateWindow } from '../records/orders';
import { ownOrder } from '../wire/orders';
import { mpSendAck, mpSendReceipt } from './acknowledgement';
import { mpLogCmd } from './command-log';
import { mpCmdKey, mpForgetCmd, mpRunCmd } from './execution';
import { readCommand } from './order-fields';
import { readPart } from './parts';

/** Takes in a guest's order or request; `seat` is the sender according to the relay. */
export function mpApplyCmd(sent: Received<'CMD'>, seat: SeatKey): void {
  const message = ownOrder(sent);
  const command = readCommand(message);
  const cmdId = readWhole(message.cmdId);
  if (command) takeIn({ seat, command, cmdId, part: readPart(message) });
  else mpSendAck(seat, cmdId);
}

function takeIn(wanted: GuestCommand): void {
  const { seat, command, cmdId } = wanted;
  mpLogCmd('IN', command);
  if (catchRepeat(wanted)) answerAgain(wanted);
  else if (isStandingStill() && !ANY_TIME.has(command.action)) refuseInPause(wanted);
  else if (!isBehindOthers(wanted) && takeTurn(wanted)) run(wanted);
  else if (defer(wanted)) mpSendReceipt(seat, cmdId);
  else reject(wanted);
}

/** Orders allowed in a pause. */
const ANY_TIME: ReadonlySet<Command['action']> = new Set(['PAUSE_TOGGLE', 'RESYNC_REQUEST']);

function isStandingStill(): boolean {
  return clock.gamePaused || !clock.gameRunning;
}

function refuseInPause(wanted: GuestCommand): void {
  const { seat, command, cmdId } = wanted;
  mpForgetCmd(wanted);
  mpSendAck(seat, cmdId, { refused: 'paused', refusedAction: command.action });
}

/** Units do what they were told last, so no order to units overtakes another. */
function isBehindOthers({ seat, command }: GuestCommand): boolean {
  const waiting = hosting.mpCmdQueue.get(seat) ?? [];
  return unitsOf(command).length > 0 && waiting.some(({ wanted }) => unitsOf(wanted.command).length > 0);
}

function takeTurn({ seat, command }: GuestCommand): boolean {
  return windowOf(seat).used <= HOST_TIME_MS && countOrder(seat, command.action);
}

function run(wanted: GuestCommand): void {
  const began = machine.now();
  mpRunCmd(wanted);
  windowOf(wanted.seat).used += machine.now() - began;
}

/** Refuses an order because the guest has sent too many. */
function reject({ seat, command, cmdId }: GuestCommand): void {
  mpSendAck(seat, cmdId, { rejected: 'rate', refusedAction: command.action });
}

// ---------------------------------------------------------------- once only

/** How long an order's number is remembered: longer than a guest may need to come back and repeat the order. */
const REMEMBERED_MS = 60_000;

/** Notes an order's number, and tells whether it was known already. */
function catchRepeat({ seat, command, cmdId }: GuestCommand): boolean {
  if (cmdId === null) return false;
  const { mpProcessedCmds: known } = hosting;
  const now = machine.now();
  const key = mpCmdKey(seat, cmdId);
  if (known.has(key)) return true;
  known.set(key, { seat, at: now, isForUnits: unitsOf(command).length > 0 });
  for (const [old, { at }] of known) {
    if (now - at <= REMEMBERED_MS) break;
    known.delete(old);
  }
  return false;
}

/** An order that still waits for its turn only gets another receipt. */
function answerAgain({ seat, cmdId }: GuestCommand): void {
  const isWaiting = hosting.mpCmdQueue.get(seat)?.some(({ wanted }) => wanted.cmdId === cmdId);
  if (isWaiting) mpSendReceipt(seat, cmdId);
  else mpSendAck(seat, cmdId);
}

// ---------------------------------------------------------------- not too fast

const RATE_WINDOW_MS = 2000;
/**
 * How many orders of a kind a seat may give in one window. `BUILD` and `TRAIN` may use all that a guest can send: a
 * wall takes one order per tile, and one click can order a unit from every factory.
 */
const RATE_LIMITS: { readonly [A in CmdMessage['action']]?: number } = {
  BUILD: 150,
  TRAIN: 150,
  UPGRADE: 10,
  SELL: 10,
  OIL_TRANSFER: 4,
  MISSILE: 4,
  SHADOW_DRONE: 4,
  PAUSE_TOGGLE: 2,
  // Each wrong version is reported to the player and to the whole room.
  VERSION_CHECK: 2,
};
/**
 * How many ms the host may spend on a seat's orders in one window, since each order may search for several paths. The
 * largest army, ordered as fast as a player can click, needs a fraction of this.
 */
const HOST_TIME_MS = 300;
const MAX_DEFERRED = 400;
const MAX_WAIT_MS = 6000;

/** Counts an order, and tells whether it may run now. */
export function countOrder(sender: string, action: CmdMessage['action']): boolean {
  const limit = RATE_LIMITS[action];
  if (limit === undefined) return true;
  const used = ++windowOf(`${sender}:${action}`).used;
  // Only the first order above the limit is logged.
  if (used === limit + 1) machine.log(`Rate limited: ${sender}:${action} ${used}/${limit} in ${RATE_WINDOW_MS}ms`);
  return used <= limit;
}

/** The current window of a seat, or of one kind of its orders. */
function windowOf(key: string): RateWindow {
  const now = machine.now();
  const open = hosting.mpCmdRateLimit.get(key);
  if (open && now < open.resetAt) return open;
  const next = { used: 0, resetAt: now + RATE_WINDOW_MS };
  hosting.mpCmdRateLimit.set(key, next);
  return next;
}

/** Puts an order at the end of its seat's queue; false if the queue is full. */
function defer(wanted: GuestCommand): boolean {
  const waiting = withoutReplaced(hosting.mpCmdQueue.get(wanted.seat) ?? [], wanted);
  if (waiting.length === MAX_DEFERRED) return false;
  waiting.push({ wanted, since: machine.now() });
  hosting.mpCmdQueue.set(wanted.seat, waiting);
  return true;
}

/** Orders that cancel earlier orders to the same units, and the orders that they cancel. */
const REPLACING: ReadonlySet<Command['action']> = new Set(['MOVE', 'PATROL_SET', 'STOP']);
const REPLACED: ReadonlySet<Command['action']> = new Set([...REPLACING, 'ATTACK', 'ATTACK_GROUND', 'WAYPOINT']);

/**
 * Answers the waiting orders that the new one replaces, and returns the queue without them. After a lost connection,
 * many orders arrive at once, and the army should follow only the last.
 */
function withoutReplaced(waiting: DeferredCmd[], { command }: GuestCommand): DeferredCmd[] {
  if (!REPLACING.has(command.action)) return waiting;
  const isReplaced = ({ wanted }: DeferredCmd) =>
    REPLACED.has(wanted.command.action) && haveSameUnits(wanted.command, command);
  for (const { wanted } of waiting.filter(isReplaced)) mpSendAck(wanted.seat, wanted.cmdId);
  return waiting.filter((other) => !isReplaced(other));
}

function haveSameUnits(one: Command, other: Command): boolean {
  const [units, others] = [unitsOf(one), unitsOf(other)];
  return units.length === others.length && units.every((id, i) => id === others[i]);
}

function unitsOf(command: Command): readonly number[] {
  return ('unitIds' in command && command.unitIds) || [];
}

/** Carries out the orders whose turn has come. */
export function mpDrainCmdQueue(): void {
  for (const [seat, waiting] of hosting.mpCmdQueue) {
    if (shared.mpDisconnectGrace.has(seat)) drop(waiting);
    else if (isStandingStill()) drainInPause(waiting);
    else drain(waiting);
    if (waiting.length === 0) hosting.mpCmdQueue.delete(seat);
  }
}

/** Drops the orders of a guest that is gone: it sends them again once it is back. */
function drop(waiting: DeferredCmd[]): void {
  for (const { wanted } of waiting.splice(0)) mpForgetCmd(wanted);
}

/** Runs an order that is allowed in a pause. For the others, the pause doesn't count as waiting time. */
function drainInPause(waiting: DeferredCmd[]): void {
  const next = waiting.findIndex(({ wanted }) => ANY_TIME.has(wanted.command.action));
  const { wanted } = waiting[next] ?? {};
  if (wanted && countOrder(wanted.seat, wanted.command.action)) {
    waiting.splice(next, 1);
    run(wanted);
  }
  if (waiting[0]) waiting[0].since = machine.now();
}

function drain(waiting: DeferredCmd[]): void {
  while (waiting[0]) {
    const { wanted, since } = waiting[0];
    const isTooLate = machine.now() - since > MAX_WAIT_MS;
    if (!isTooLate && !takeTurn(wanted)) return;
    waiting.shift();
    if (isTooLate) reject(wanted);
    else {
      if (waiting[0]) waiting[0].since = machine.now();
      run(wanted);
    }
  }
}
