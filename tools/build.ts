import { createHash, randomUUID } from 'node:crypto';
import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { type BuildOptions, build } from 'esbuild';
import { GAME_FOLDER, ROOT, TEST_FOLDER } from './setup/paths';
import { removeAtExit } from './setup/scratch';

/** Everything that the built page is made of. */
const SOURCES = [
  'src/match',
  'src/multiplayer',
  'src/page',
  'src/relay',
  'assets',
  'tools/build.ts',
  'package-lock.json',
];
const STAMP = '.built-from';

/** How long a virus scanner may keep a folder of new files from being renamed. */
const HELD_MS = 3000;
const HELD_POLL_MS = 50;

/** The scripts in src/page that a page can start with. */
type Entry = 'main' | 'test-entry' | 'dev-entry';

/** `npm run build`: the game in dist/, the same page with the test entry in dist-test/. */
export async function run(): Promise<void> {
  await Promise.all([buildPage('main', GAME_FOLDER), buildPage('test-entry', TEST_FOLDER)]);
  console.log('Built dist/ and dist-test/.');
}

/** Builds under way, by folder: pages opened at the same time share one. */
const underWay = new Map<string, Promise<void>>();

/** Builds a folder anew unless it is already made from the sources as they are. */
export function buildWhenStale(entry: Entry, folder: string): Promise<void> {
  if (isBuiltFrom(fingerprint(), folder)) return Promise.resolve();
  const running = underWay.get(folder) ?? buildPage(entry, folder).finally(() => underWay.delete(folder));
  underWay.set(folder, running);
  return running;
}

/** The folder is replaced whole, so that a failed build leaves the last good one and nobody opens half a page. */
async function buildPage(entry: Entry, folder: string): Promise<void> {
  const fresh = `${folder}.${randomUUID()}`;
  const builtFrom = fingerprint();
  const discard = removeAtExit(fresh);
  try {
    copyAssets(fresh);
    // Written here, since the compiler would finish its files after Ctrl+C.
    const { outputFiles } = await build({ ...pageOptions(entry, fresh), write: false });
    for (const { path, contents } of outputFiles) {
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, contents);
    }
    writeFileSync(join(fresh, STAMP), builtFrom);
    await putInPlace(fresh, folder);
  } finally {
    discard();
  }
}

/** Another process may put the same page there at the same moment. Then this copy isn't needed. */
export async function putInPlace(fresh: string, folder: string): Promise<void> {
  const sources = readFileSync(join(fresh, STAMP), 'utf8');
  for (let waitedMs = 0; ; waitedMs += HELD_POLL_MS) {
    try {
      replaceFolder(folder, fresh);
      return;
    } catch (error) {
      if (waitedMs >= HELD_MS) throw error;
    }
    await pause(HELD_POLL_MS);
    if (isBuiltFrom(sources, folder)) return;
  }
}

/** Moves the old page away, and back again when the new one can't take its place. */
function replaceFolder(folder: string, fresh: string): void {
  const old = `${fresh}.old`;
  if (existsSync(folder)) renameSync(folder, old);
  try {
    renameSync(fresh, folder);
  } finally {
    if (existsSync(old) && !existsSync(folder)) renameSync(old, folder);
    rmSync(old, { recursive: true, force: true });
  }
}

function isBuiltFrom(sources: string, folder: string): boolean {
  const stamp = join(folder, STAMP);
  return existsSync(stamp) && readFileSync(stamp, 'utf8') === sources;
}

/** One classic script and one style sheet: a page opened straight from disk may not load modules. */
export function pageOptions(entry: Entry, folder: string): BuildOptions {
  return {
    absWorkingDir: ROOT,
    entryPoints: {
      index: 'src/page/index.html',
      main: `src/page/${entry}.ts`,
      'paint-worker': 'src/page/drawing/terrain/paint-worker.ts',
      styles: 'src/page/styles/main.css',
    },
    outdir: folder,
    outbase: ROOT,
    bundle: true,
    format: 'iife',
    target: 'chrome120',
    charset: 'utf8',
    sourcemap: 'linked',
    logLevel: 'warning',
    // Fonts and pictures that styles name keep their place, which is where copyAssets puts them too.
    loader: { '.html': 'copy', '.woff2': 'file', '.png': 'file', '.webp': 'file', '.svg': 'file' },
    assetNames: '[dir]/[name]',
  };
}

export function copyAssets(folder: string): void {
  mkdirSync(folder, { recursive: true });
  const assets = join(ROOT, 'assets');
  // The filter makes Node copy in JavaScript. On Windows, its native copy ends Node 22 silently if a path holds an é.
  if (existsSync(assets)) cpSync(assets, join(folder, 'assets'), { recursive: true, filter: () => true });
}

/** Changes with any source's name, size or time of change, so nothing has to be read to know that a build is fresh. */
function fingerprint(): string {
  const hash = createHash('sha1');
  for (const source of SOURCES) addToHash(join(ROOT, source));
  return hash.digest('hex');

  function addToHash(path: string): void {
    const stats = statSync(path, { throwIfNoEntry: false });
    if (!stats) return;
    if (stats.isDirectory()) {
      for (const name of readdirSync(path).sort()) addToHash(join(path, name));
    } else {
      hash.update(`${path}:${stats.size}:${stats.mtimeMs}\n`);
    }
  }
}
