/*
 * Picks test files by the words given, has them compiled into a temporary folder and hands the
 * result to Node's test runner, whose report goes to standard output. Without words, the checks
 * run beside the tests in child processes, and both outcomes merge into one exit code. The order
 * set in `findTests` survives compilation, so it also decides which compiled files come first.
 */
import { spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join, sep } from 'node:path';
import { run as runFiles } from 'node:test';
import { spec } from 'node:test/reporters';
import { ensureBrowser, ensureVirtualDisplay } from './setup/machine';
import { buildForMany } from './setup/page';
import { CACHE_FOLDER, ROOT } from './setup/paths';
import { removeAtExit } from './setup/scratch';
import { compileTests } from './test/compile';

/** Only a test process that hangs takes longer than this, even on the slowest machine. */
const FILE_TIMEOUT_MS = 900_000;
/** The slowest folders begin first, so that none of them runs alone at the end, while the other cores are idle. */
const SLOW_FOLDERS = [
  'tests/look/',
  'tests/scenes/',
  'tests/panels/',
  'tests/multiplayer/',
  'tests/play/',
  'tests/hand/',
  'tests/shell/',
  'tests/match/',
  'tests/relay/',
];

/** The checks that run beside the tests, as commands for tools/run.mjs. */
const CHECKS: [name: string, command: string[]][] = [
  ['types', ['check-types']],
  ['lint', ['lint', '--max-diagnostics=50']],
  ['imports', ['check-arrows']],
];

/** `npm test` checks everything. `npm test -- combat play/menu` runs only tests whose path holds one of these words. */
export async function run(words: string[]): Promise<number> {
  const files = findTests(words);
  if (files.length === 0) {
    console.log('No test file has any of these words in its path.');
    return 1;
  }
  ensureBrowser();
  ensureVirtualDisplay();
  // With words, the checks are skipped and `failed` stays empty, so the tests alone decide the
  // exit code.
  const [failed, testsPassed] = await Promise.all([words.length > 0 ? [] : runChecks(), runTests(files)]);
  if (failed.length > 0)
    console.log(`\nThese checks failed: ${failed.join(', ')}. Their findings stand above, among the first tests.`);
  return testsPassed && failed.length === 0 ? 0 : 1;
}

function findTests(words: string[]): string[] {
  const names = readdirSync(join(ROOT, 'tests'), { recursive: true, encoding: 'utf8' });
  // Separators become slashes on every platform, so that words like `play/menu` and the prefixes
  // in SLOW_FOLDERS match.
  const files = names
    .filter((name) => name.endsWith('.test.ts'))
    .map((name) => `tests/${name.split(sep).join('/')}`)
    .filter((file) => words.length === 0 || words.some((word) => file.includes(word)))
    .sort();
  const slow = SLOW_FOLDERS.flatMap((folder) => files.filter((file) => file.startsWith(folder)));
  // A set keeps the first place of each path, so slow files move to the front without running
  // twice: `tests/ai/a`, `tests/look/b` becomes `tests/look/b`, `tests/ai/a`.
  return [...new Set([...slow, ...files])];
}

async function runChecks(): Promise<string[]> {
  const results = await Promise.all(
    CHECKS.map(async ([name, command]) => {
      const { exitCode, output } = await runTool(command);
      console.log(exitCode === 0 ? `✔ ${name}` : `✖ ${name}\n${output}`);
      // A check that was killed by a signal has the exit code null, and so counts as failed too.
      return exitCode === 0 ? [] : [name];
    }),
  );
  return results.flat();
}

function runTool(command: string[]): Promise<{ exitCode: number | null; output: string }> {
  return new Promise((resolve, reject) => {
    const child = spawn(process.execPath, [join(ROOT, 'tools/run.mjs'), ...command], {
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding('utf8').on('data', (text) => {
        output += text;
      });
    }
    child.on('error', reject);
    // Waits for `close`, not `exit`, because only then have both streams ended and `output` is
    // complete.
    child.on('close', (exitCode) => resolve({ exitCode, output }));
  });
}

async function runTests(sources: string[]): Promise<boolean> {
  mkdirSync(CACHE_FOLDER, { recursive: true });
  const folder = mkdtempSync(join(CACHE_FOLDER, 'tests-'));
  // Registered before compiling, so that the folder also goes away if a later step throws.
  const discard = removeAtExit(folder);
  const { files, usePages } = await compileTests(sources, folder);
  if (usePages) await buildForMany();
  // The runner's child processes inherit this variable, so it must be set before `runFiles`.
  // Options that the caller has set are kept.
  process.env.NODE_OPTIONS = `${process.env.NODE_OPTIONS ?? ''} --enable-source-maps`;

  let hasFailed = false;
  const events = runFiles({ files, concurrency: availableParallelism(), timeout: FILE_TIMEOUT_MS });
  events.on('test:fail', () => {
    hasFailed = true;
  });
  // The loop ends with the last event, so only after it is `hasFailed` final and the folder no
  // longer needed.
  for await (const text of events.compose(new spec())) process.stdout.write(text);
  discard();
  return !hasFailed;
}
