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

/** How long to wait while a virus scanner keeps a new folder from being renamed, and how long between two attempts. */
const HELD_MS = 3000;
const HELD_POLL_MS = 50;

/** The scripts in src/page that a page can start with. */
type Entry = 'main' | 'test-entry' | 'dev-entry';

/** `npm run build` builds the game into dist/, and the same page with the test entry into dist-test/. */
export async function run(): Promise<void> {
  await Promise.all([buildPage('main', GAME_FOLDER), buildPage('test-entry', TEST_FOLDER)]);
  console.log('Built dist/ and dist-test/.');
}

/** Running builds by folder, so that pages opened at the same time wait for the same build. */
const underWay = new Map<string, Promise<void>>();

/** Builds the page into `folder`, unless it was already built there from the current sources. */
export function buildWhenStale(entry: Entry, folder: string): Promise<void> {
  if (isBuiltFrom(fingerprint(), folder)) return Promise.resolve();
  const running = underWay.get(folder) ?? buildPage(entry, folder).finally(() => underWay.delete(folder));
  underWay.set(folder, running);
  return running;
}

/** Replaces the whole folder at the end: a failed build leaves the old page, and nobody opens a half-built one. */
async function buildPage(entry: Entry, folder: string): Promise<void> {
  const fresh = `${folder}.${randomUUID()}`;
  const builtFrom = fingerprint();
  const discard = removeAtExit(fresh);
  try {
    copyAssets(fresh);
    // This process writes the files: the compiler runs in its own process and would still finish writing after Ctrl+C.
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

/** Moves a new page to `folder`. If another process puts the same page there first, this copy isn't needed. */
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

/** The page gets classic scripts, since a page that is opened straight from disk can't load modules. */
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
    // Fonts and pictures that the style sheets use keep their paths: `copyAssets` puts them in the same place.
    loader: { '.html': 'copy', '.woff2': 'file', '.png': 'file', '.webp': 'file', '.svg': 'file' },
    assetNames: '[dir]/[name]',
  };
}

export function copyAssets(folder: string): void {
  mkdirSync(folder, { recursive: true });
  const assets = join(ROOT, 'assets');
  // The filter makes Node copy in JavaScript. On Windows, its native copy silently ends Node 22 if a path holds an é.
  if (existsSync(assets)) cpSync(assets, join(folder, 'assets'), { recursive: true, filter: () => true });
}

/** A hash of the sources' paths, sizes and times of change: no file has to be read to see if a build is up to date. */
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
