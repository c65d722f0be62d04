import type { Point } from '../../match/world/records/geometry';
import { amount, type Check, ifSound, number, place, signed } from '../checks';

/**
 * How a value is sent: `tell` gives what is sent, and `take` makes a value out of anything that arrives. Most forms
 * leave out a value at rest, such as 0, false or null, and `take` restores it. The `held` forms send 0, too: for them, a
 * missing value means that the guest keeps its old one.
 */
export interface Form<Value, Sent> {
  tell(value: Value): Sent | undefined;
  take(sent: unknown): Value | undefined;
}

export function tenths(value: number): number {
  return Math.round(value * 10) / 10;
}

export function hundredths(value: number): number {
  return Math.round(value * 100) / 100;
}

export function thousandths(value: number): number {
  return Math.round(value * 1000) / 1000;
}

/** An empty list isn't sent. */
export function unlessEmpty<Item>(list: Item[]): Item[] | undefined {
  return list.length > 0 ? list : undefined;
}

// ---------------------------------------------------------------- numbers

/** For counters, stocks and seconds. A timer may be slightly below 0, which counts as 0. */
export const exact: Form<number, number> = { tell: (value) => value || undefined, take: amount };
export const inTenths: Form<number, number> = {
  tell: (value) => tenths(Math.max(0, value)) || undefined,
  take: amount,
};
export const inHundredths: Form<number, number> = {
  tell: (value) => hundredths(Math.max(0, value)) || undefined,
  take: amount,
};

/** For speeds, which may be negative. */
export const signedTenths: Form<number, number> = { tell: (value) => tenths(value) || undefined, take: signed };

type Held = Form<number | undefined, number>;

export const held: Held = {
  tell: (value) => value,
  take: (sent) => (number(sent) ? Math.max(0, sent) : undefined),
};
export const heldTenths: Held = { ...held, tell: (value) => value && tenths(value) };
export const heldHundredths: Held = { ...held, tell: (value) => value && hundredths(value) };
export const heldAngle: Held = { ...heldHundredths, take: (sent) => ifSound(sent, number, undefined) };
export const heldPx: Held = { ...heldAngle, tell: (value) => value && Math.round(value) };

/** Seconds to wait, rounded up to a multiple of 1 / `parts`, so that the wait never ends too early. */
export function heldWait(parts: number): Held {
  return { ...held, tell: (seconds) => seconds && Math.ceil(seconds * parts) / parts };
}

/** A fraction, sent as a whole number: 1 becomes `whole`. */
export function partsOf(whole: number): Held {
  return {
    tell: (share) => share && Math.max(0, Math.round(share * whole)),
    take: (sent) => (number(sent) ? Math.max(0, sent) / whole : undefined),
  };
}

/** A full stock, which isn't sent. */
export const ALL = Number.POSITIVE_INFINITY;

export const stock: Form<number, number> = {
  tell: (left) => (left === ALL ? undefined : left),
  take: (sent) => (number(sent) ? Math.max(0, sent) : ALL),
};
export const stockInHundredths: Form<number, number> = {
  ...stock,
  tell: (left) => (left === ALL ? undefined : hundredths(left)),
};

// ---------------------------------------------------------------- flags and choices

export const flag: Form<boolean, true> = { tell: (is) => is || undefined, take: (sent) => sent === true };
export const bit: Form<boolean, 1> = { tell: (is) => (is ? 1 : undefined), take: (sent) => sent === 1 };
/** A flag that is usually true: only false is sent. */
export const unlessNot: Form<boolean, false> = { tell: (is) => is && undefined, take: (sent) => sent !== false };
export const heldFlag: Form<boolean, boolean> = { tell: (is) => is, take: (sent) => sent === true };
export const heldBit: Form<boolean, 0 | 1> = {
  tell: (is) => (is ? 1 : 0),
  take: (sent) => (number(sent) ? sent !== 0 : undefined),
};

/** A value that passes the check, or null. */
export function maybe<Value>(isSound: Check<Value>): Form<Value | null, Value> {
  return { tell: (value) => value ?? undefined, take: (sent) => ifSound(sent, isSound, null) };
}

/** Like `maybe`, but null is sent, too. */
export function orNone<Value>(isSound: Check<Value>): Form<Value | null | undefined, Value | null> {
  return { tell: (value) => value, take: (sent) => ifSound(sent, isSound, null) };
}

// ---------------------------------------------------------------- lists and places

/** A list, without the items that fail the check. */
export function list<Item>(isSound: Check<Item>): Form<Item[], readonly Item[]> {
  return { tell: unlessEmpty, take: (sent) => (Array.isArray(sent) ? sent.filter(isSound) : []) };
}

export function heldList<Item>(isSound: Check<Item>): Form<Item[] | undefined, readonly Item[]> {
  return { tell: (items) => items, take: (sent) => (Array.isArray(sent) ? sent.filter(isSound) : undefined) };
}

/** A place on the map, as a pair of whole px. */
export const placeInPx: Form<Point | null, [x: number, y: number]> = {
  tell: (point) => (point ? [Math.round(point.x), Math.round(point.y)] : undefined),
  take: place,
};
