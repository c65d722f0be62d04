import { isRecord } from '../../match/world/unchecked';
import { GAME_VERSION } from '../../match/world/version';
import { forget, keepValue, keptValue } from '../ui/store';
import { showCrashOverlay } from './crash-overlay';
import { type CrashSnapshot, crashSnapshot, readSnapshot } from './crash-report';

type CrashType = 'error' | 'unhandled' | 'freeze' | 'perf_warn' | 'mp_desync';

export interface CrashLogEntry {
  type: string;
  /** ISO 8601, UTC, with milliseconds. */
  time: string;
  version: string;
  message: string;
  stack: string;
  snapshot: Partial<CrashSnapshot>;
}

const STORE_KEY = 'drovane_crashlog';
const MAX_ENTRIES = 20;
const MESSAGE_LENGTH = 400;
const STACK_LENGTH = 600;
const CRASH_LOG_MAX_AGE_MS = 3 * 24 * 60 * 60 * 1000;
/** The least time between two entries of the same type, so that a fault in every frame doesn't fill the log. */
const SAME_TYPE_GAP_MS = 1000;

/**
 * Types that don't open the crash overlay: a desync repairs itself, and slow frames are no reason to interrupt the
 * player.
 */
const QUIET: ReadonlySet<CrashType> = new Set(['mp_desync', 'perf_warn']);

/** What went wrong lately, oldest first. The crash overlay and the crash report read this list. */
export const crashLog: CrashLogEntry[] = [];

/**
 * When each type was last logged, by `performance.now()`. With `Date.now()`, setting the system clock back would block
 * new entries.
 */
const lastLogged = new Map<CrashType, number>();
let isDirty = false;

// ---------------------------------------------------------------- what is caught

/** Reads the stored log and listens for uncaught errors. Called before everything else, so that no error is missed. */
export function watchErrors(): void {
  crashLog.push(...crashLogPrune(readStore(), '?', Date.now()));
  window.addEventListener('error', ({ message, filename, lineno, colno, error }) => {
    if (crashBenign(message)) return;
    logCrash('error', `${message} at ${filename || '?'}:${lineno || 0}:${colno || 0}`, error?.stack);
  });
  window.addEventListener('unhandledrejection', ({ reason }) => {
    const message = String(reason?.message || reason);
    if (!crashBenign(message)) logCrash('unhandled', message, reason?.stack);
  });
}

/** Whether the message is only a harmless warning: a `ResizeObserver` callback has resized what it observes. */
function crashBenign(message: string): boolean {
  return /^(Uncaught )?ResizeObserver loop (completed with undelivered notifications|limit exceeded)/.test(message);
}

// ---------------------------------------------------------------- the log

/** Adds an entry and, unless the type is `QUIET`, shows the crash overlay. */
export function logCrash(type: CrashType, message: string, stack = ''): void {
  const moment = performance.now();
  if (moment - (lastLogged.get(type) ?? -Infinity) < SAME_TYPE_GAP_MS) return;
  lastLogged.set(type, moment);
  const now = Date.now();
  const entry: CrashLogEntry = {
    type,
    time: new Date(now).toISOString(),
    version: GAME_VERSION,
    message: String(message).slice(0, MESSAGE_LENGTH),
    stack: String(stack).slice(0, STACK_LENGTH),
    snapshot: crashSnapshot(),
  };
  const kept = [...crashLogPrune(crashLog, GAME_VERSION, now), entry];
  crashLog.splice(0, Infinity, ...kept.slice(-MAX_ENTRIES));
  isDirty = true;
  // A `perf_warn` comes in a frame that is slow already, and writing to the store would make it slower.
  if (type !== 'perf_warn') flushCrashLogToStorage();
  if (!QUIET.has(type)) showCrashOverlay();
}

/** The entries that are young enough and of this version; `?` stands for any version. */
export function crashLogPrune(entries: readonly CrashLogEntry[], version: string, now: number): CrashLogEntry[] {
  return entries.filter((entry) => {
    const age = now - Date.parse(entry.time);
    if (!(age <= CRASH_LOG_MAX_AGE_MS)) return false;
    return version === '?' || !entry.version || entry.version === version;
  });
}

/** Forgets when crashes were logged, so that a crash that comes again within a second is shown. */
export function crashRateReset(): void {
  lastLogged.clear();
}

// ---------------------------------------------------------------- the store

/** Writes the crash log to the store if it has changed. */
export function flushCrashLogToStorage(): void {
  if (!isDirty) return;
  isDirty = false;
  keepValue(STORE_KEY, crashLog);
}

/** Empties the log here and in the store. */
export function forgetCrashes(): void {
  crashLog.length = 0;
  forget(STORE_KEY);
}

function readStore(): CrashLogEntry[] {
  const stored = keptValue(STORE_KEY);
  return Array.isArray(stored) ? stored.flatMap(readEntry) : [];
}

function readEntry(raw: unknown): CrashLogEntry[] {
  if (!isRecord(raw)) return [];
  const text = (name: string) => (typeof raw[name] === 'string' ? raw[name] : '');
  return [
    {
      type: text('type'),
      time: text('time'),
      version: text('version'),
      message: text('message'),
      stack: text('stack'),
      snapshot: readSnapshot(raw.snapshot ?? {}),
    },
  ];
}
