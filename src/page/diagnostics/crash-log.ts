import { pending } from '../../match/world/pending';

/** Adds one entry to the crash log. */
export function logCrash(type: string, message: string, stack?: string): void {
  pending('logCrash');
}

/** Writes the crash log to the store if it has changed. */
export function _flushCrashLogToStorage(): void {
  pending('_flushCrashLogToStorage');
}
