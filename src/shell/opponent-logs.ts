import { appendFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { BridgeAnswer } from '../page/desktop';
import { VALID_SIDES } from '../relay/protocol';
import { desktopFolder } from './system';

/*
 * Logs of what the computer opponents decide and why: a text file for each opponent on the player's desktop. The page
 * doesn't wait for answers, so its requests are queued. In this way, each line gets into the file that was open when
 * the page sent the line.
 */

interface Opponent {
  side: string;
  /** The opponent's personality, as it is written in the file's name. */
  label: string;
}

/** Lines of one side that are written to its file together. */
interface Batch {
  text: string;
  written: Promise<void>;
}

const RULE = '─'.repeat(60);
/** Side and label become part of a file name, so characters with a meaning in paths are refused. */
const LABEL = /^[a-z0-9_-]+$/;
/** The most files that one side may get in the same second. Their names differ only by a number. */
const MOST_OF_A_NAME = 100;

/** The path of the open log file, by side. */
const openFiles = new Map<string, string>();
/** The batch to which new lines are added, by side. */
const openBatches = new Map<string, Batch>();

/** Settles when all requests so far are done. */
let queue: Promise<unknown> = Promise.resolve();

/** Runs a request after all earlier ones, even if some of those have failed. */
function enqueue<T>(run: () => Promise<T>): Promise<T> {
  const result = queue.then(run);
  queue = result.catch(() => {});
  return result;
}

// ---------------------------------------------------------------- opening

/** Opens a new file for each opponent. */
export async function aiLogStart(sides: unknown): Promise<BridgeAnswer> {
  const opponents = Array.isArray(sides) ? sides.map(readOpponent) : [null];
  if (!opponents.every((opponent) => opponent !== null)) return { success: false, error: 'invalid AI log side' };
  openBatches.clear();
  return enqueue(() => createFiles(opponents));
}

function readOpponent(sent: { side?: unknown; personality?: unknown } | null): Opponent | null {
  const { side, personality } = sent ?? {};
  const label = String(personality || 'normal').toLowerCase();
  return VALID_SIDES.has(side) && LABEL.test(label) ? { side: side as string, label } : null;
}

async function createFiles(opponents: readonly Opponent[]): Promise<BridgeAnswer> {
  const paths: Record<string, string> = {};
  try {
    const folder = await desktopFolder();
    const time = new Date().toISOString().slice(0, 19).replaceAll(':', '-');
    for (const opponent of opponents) {
      const path = await createFile(join(folder, `ai-log-${opponent.side}-${opponent.label}-${time}`), opponent);
      openFiles.set(opponent.side, path);
      paths[opponent.side] = path;
    }
    return { success: true, paths };
  } catch (error) {
    return { success: false, error: (error as Error).message };
  }
}

/** Takes the first name that is free: no log ever replaces another. */
async function createFile(name: string, { side, label }: Opponent, taken = 0): Promise<string> {
  const path = `${name}${taken > 0 ? `-${taken}` : ''}.txt`;
  const header = [`DROVANE AI LOG — ${side.toUpperCase()} (${label})`, `Started: ${new Date().toISOString()}`, RULE];
  try {
    await writeFile(path, `${header.join('\n')}\n\n`, { flag: 'wx' });
    return path;
  } catch (error) {
    const isTaken = (error as NodeJS.ErrnoException).code === 'EEXIST';
    if (!isTaken || taken + 1 === MOST_OF_A_NAME) throw error;
    return createFile(name, { side, label }, taken + 1);
  }
}

// ---------------------------------------------------------------- writing

/** Adds a line to a side's file, if it has one. Lines that come together are written together. */
export async function aiLogWrite(side: unknown, line: unknown): Promise<void> {
  if (!VALID_SIDES.has(side)) return;
  const batch = openBatches.get(side as string) ?? openBatch(side as string);
  batch.text += `${line}\n`;
  await batch.written;
}

function openBatch(side: string): Batch {
  const batch: Batch = { text: '', written: enqueue(write) };
  openBatches.set(side, batch);
  return batch;

  async function write(): Promise<void> {
    if (openBatches.get(side) === batch) openBatches.delete(side);
    const path = openFiles.get(side);
    // If writing fails, the lines are lost, but the match goes on.
    if (path) await appendFile(path, batch.text).catch(() => {});
  }
}

// ---------------------------------------------------------------- closing

/** Writes a last line to all open files and closes them. */
export async function aiLogStop(): Promise<BridgeAnswer> {
  openBatches.clear();
  return enqueue(closeFiles);
}

async function closeFiles(): Promise<BridgeAnswer> {
  const paths = [...openFiles.values()];
  openFiles.clear();
  if (paths.length === 0) return { success: false };
  const footer = `\n${RULE}\nLog ended: ${new Date().toISOString()}\n`;
  const endings = await Promise.allSettled(paths.map((path) => appendFile(path, footer)));
  const failed = endings.find((ending) => ending.status === 'rejected');
  return failed ? { success: false, error: failed.reason.message } : { success: true, count: paths.length };
}
