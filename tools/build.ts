import { createHash } from 'node:crypto';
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
import { join } from 'node:path';
import { type BuildOptions, build } from 'esbuild';
import { GAME_FOLDER, ROOT, TEST_FOLDER } from './setup/paths';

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

/** The scripts in src/page that a page can start with. */
type Entry = 'main' | 'test-entry' | 'dev-entry';

/** `npm run build`: the game in dist/, the same page with the test entry in dist-test/. */
export async function run(): Promise<void> {
  await Promise.all([buildPage('main', GAME_FOLDER), buildPage('test-entry', TEST_FOLDER)]);
  console.log('Built dist/ and dist-test/.');
}

/** Builds a folder anew unless it is already made from the sources as they are. */
export async function buildWhenStale(entry: Entry, folder: string): Promise<void> {
  const stamp = join(folder, STAMP);
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === fingerprint()) return;
  await buildPage(entry, folder);
}

/** The folder is replaced whole, so that a failed build leaves the last good one and nobody opens half a page. */
async function buildPage(entry: Entry, folder: string): Promise<void> {
  const fresh = `${folder}.${process.pid}`;
  const builtFrom = fingerprint();
  try {
    copyAssets(fresh);
    await build(pageOptions(entry, fresh));
    writeFileSync(join(fresh, STAMP), builtFrom);
    rmSync(folder, { recursive: true, force: true });
    renameSync(fresh, folder);
  } finally {
    rmSync(fresh, { recursive: true, force: true });
  }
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
  if (existsSync(assets)) cpSync(assets, join(folder, 'assets'), { recursive: true });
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
