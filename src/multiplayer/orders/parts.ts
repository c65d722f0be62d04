import type { SeatKey } from '../../match/world/match-setup';
import { clock } from '../../match/world/state';
import { machine } from '../hooks';
import type { Command, Received } from '../messages';
import { hosting } from '../net';
import type { FormationOrder, OrderBatch, OrderPart } from '../records/orders';
import { mpRunCmd } from './execution';

/*
 * A formation is arranged for all its units together. So if an order names too many units for one message, the host
 * keeps its parts until all have come, and carries them out as one.
 */

/** The most parts of one order. */
export const MAX_BATCH_PARTS = 16;
/** How many incomplete orders one seat may have at a time. */
const MAX_OPEN = 4;
/** Parts are sent right after each other, so a part that takes longer than this counts as lost. */
const WAIT_MS = 250;

export function isFormation(order: Command): order is FormationOrder {
  return order.action === 'MOVE' || order.action === 'ATTACK_GROUND';
}

/** Which part of an order a message is; null for an order that came in one message. */
export function readPart({ batch, part, of }: Received<'CMD'>): OrderPart | null {
  if (!isWholeIn(batch, 1, Number.MAX_SAFE_INTEGER) || !isWholeIn(of, 2, MAX_BATCH_PARTS)) return null;
  return isWholeIn(part, 0, of - 1) ? { batch, part, of } : null;
}

function isWholeIn(sent: unknown, least: number, most: number): sent is number {
  return Number.isInteger(sent) && (sent as number) >= least && (sent as number) <= most;
}

/** Keeps a part of an order, and carries out the whole order once all parts have come. */
export function mpHoldPart(order: FormationOrder, { batch, part, of }: OrderPart, seat: SeatKey): void {
  const key = `${seat}|${order.action}|${batch}`;
  const whole = hosting.mpBatches.get(key) ?? openBatch(key, seat, of);
  // The part has come before, or belongs to another order.
  if (whole.parts.length !== of || whole.parts[part]) return;
  whole.parts[part] = order;
  whole.at = machine.now();
  if (!whole.parts.includes(null)) runBatch(key);
}

function openBatch(key: string, seat: SeatKey, of: number): OrderBatch {
  const others = [...hosting.mpBatches].filter(([, batch]) => batch.seat === seat);
  if (others.length === MAX_OPEN) runBatch(others[0][0]);
  const opened = { seat, parts: new Array(of).fill(null), at: machine.now() };
  hosting.mpBatches.set(key, opened);
  return opened;
}

/** Carries out an order with the parts that have come. */
function runBatch(key: string): void {
  const { seat, parts } = hosting.mpBatches.get(key)!;
  hosting.mpBatches.delete(key);
  const present = parts.filter((part) => part !== null);
  const whole = { ...present[0], unitIds: present.flatMap(({ unitIds }) => unitIds) };
  mpRunCmd({ seat, command: whole, cmdId: null, part: null });
}

/** Carries out incomplete orders if no new part has come for `WAIT_MS`. */
export function mpSweepBatches(): void {
  // In a pause, the missing parts are refused, so these orders can't be completed.
  if (clock.gamePaused || !clock.gameRunning) hosting.mpBatches.clear();
  for (const [key, { at }] of hosting.mpBatches) if (machine.now() - at >= WAIT_MS) runBatch(key);
}

/** Forgets the parts that a seat has sent. */
export function mpDropBatches(seat: SeatKey): void {
  for (const [key, batch] of hosting.mpBatches) if (batch.seat === seat) hosting.mpBatches.delete(key);
}
