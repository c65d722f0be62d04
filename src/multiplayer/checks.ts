import type { Point } from '../match/world/records/geometry';
import { isRecord } from '../match/world/unchecked';

/* Checks for values that another machine has sent. */

export type Check<T> = (sent: unknown) => sent is T;

export const anything: Check<unknown> = (sent): sent is unknown => true;
export const flag: Check<boolean> = (sent) => typeof sent === 'boolean';
export const text: Check<string> = (sent) => typeof sent === 'string';
export const number: Check<number> = (sent): sent is number => Number.isFinite(sent);
export const id: Check<number> = (sent): sent is number => Number.isInteger(sent);
export const point: Check<Point> = (sent): sent is Point => isRecord(sent) && number(sent.x) && number(sent.y);

export function oneOf<const T>(...choices: readonly T[]): Check<T> {
  return (sent): sent is T => choices.includes(sent as T);
}

export function keyOf<Table extends object>(table: Table): Check<keyof Table> {
  return (sent): sent is keyof Table => typeof sent === 'string' && Object.hasOwn(table, sent);
}

export function listOf<T>(check: Check<T>): Check<T[]> {
  return (sent): sent is T[] => Array.isArray(sent) && sent.every(check);
}

export const numbers = listOf(number);

/** Checks the listed members of a record and ignores all others. */
export function shape<T extends object>(members: { readonly [M in keyof T]-?: Check<T[M]> }): Check<T> {
  const checks = Object.entries<Check<unknown>>(members);
  return (sent): sent is T => isRecord(sent) && checks.every(([member, isSound]) => isSound(sent[member]));
}

export function orNull<T>(check: Check<T>): Check<T | null> {
  return (sent): sent is T | null => sent === null || check(sent);
}

export function optional<T>(check: Check<T>): Check<T | undefined> {
  return (sent): sent is T | undefined => sent === undefined || check(sent);
}

// ---------------------------------------------------------------- what it is taken for

/** Returns `sent` if it passes the check, else `otherwise`. */
export function ifSound<T, Otherwise>(sent: unknown, isSound: Check<T>, otherwise: Otherwise): T | Otherwise {
  return isSound(sent) ? sent : otherwise;
}

/** Returns `sent` if it is a text, else an empty text. */
export function readText(sent: unknown): string {
  return typeof sent === 'string' ? sent : '';
}

/** Returns `sent` if it is a whole number, such as a lobby id, else null. */
export function readWhole(sent: unknown): number | null {
  return Number.isInteger(sent) ? (sent as number) : null;
}

/** For a counter, a stock or a clock: returns 0 unless `sent` is a positive number. */
export function amount(sent: unknown): number {
  return number(sent) && sent > 0 ? sent : 0;
}

/** Limits a rank or a level to `top`: the page draws a star for each rank, so a huge number would block it. */
export function levelUpTo(top: number, sent: unknown): number {
  return Math.min(top, Math.floor(amount(sent)));
}

/** For a speed or an angle, which may be negative: returns 0 unless `sent` is a number. */
export function signed(sent: unknown): number {
  return number(sent) ? sent : 0;
}

/** Reads a place that was sent as `[x, y]`; null for anything else. */
export function place(sent: unknown): Point | null {
  const [x, y] = ifSound(sent, numbers, []);
  return x === undefined || y === undefined ? null : { x, y };
}

/** For what is left of a stock: a number from 0 to `full`, or `full` if no number was sent. */
export function stock(sent: unknown, full: number): number {
  return number(sent) ? Math.max(0, Math.min(full, sent)) : full;
}
