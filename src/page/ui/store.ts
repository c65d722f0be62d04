import { isRecord } from '../../match/world/unchecked';

/*
 * Data that the player's machine keeps from one start of the game to the next. If the storage is missing, full or
 * locked, the next start just uses the defaults, so callers needn't check for errors.
 */

/** The text that is kept under a name; null if there is none. */
export function kept(name: string): string | null {
  try {
    return localStorage.getItem(name);
  } catch {
    return null;
  }
}

/** The fields of a kept record, unchecked; empty when no record is kept. */
export function keptRecord(name: string): Readonly<Record<string, unknown>> {
  const value = keptValue(name);
  return isRecord(value) ? value : {};
}

/** What `keepValue` kept, unchecked; null when there is nothing readable. */
export function keptValue(name: string): unknown {
  try {
    return JSON.parse(kept(name) ?? 'null');
  } catch {
    return null;
  }
}

export function keep(name: string, text: string): void {
  try {
    localStorage.setItem(name, text);
  } catch {
    // The game works without stored data.
  }
}

export function keepValue(name: string, value: object): void {
  keep(name, JSON.stringify(value));
}

export function forget(name: string): void {
  try {
    localStorage.removeItem(name);
  } catch {
    // Without storage, there is nothing to forget.
  }
}
