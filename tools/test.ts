import { spawn } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join, sep } from 'node:path';
import { buildWhenStale } from './build';
import { ensureBrowser, ensureVirtualDisplay } from './setup/machine';
import { ROOT, TEST_FOLDER } from './setup/paths';

/** A test that takes longer hangs. */
const TEST_TIMEOUT_MS = 300_000;

/** What is checked before the tests run; each prints its own findings. */
const CHECKS: [name: string, args: string[]][] = [
  ['types', ['tools/run.mjs', 'check-types']],
  ['lint', ['node_modules/@biomejs/biome/bin/biome', 'check', '--max-diagnostics=50']],
  ['imports', ['tools/run.mjs', 'check-arrows']],
];

/** `npm test`: everything. `npm test -- combat play/menu`: only the tests whose path holds one of these words. */
export async function run(words: string[]): Promise<number> {
  ensureBrowser();
  ensureVirtualDisplay();
  const failed = words.length > 0 ? [] : await runChecks();
  await buildWhenStale('test-entry', TEST_FOLDER);
  const testsPassed = await runTests(words);
  if (failed.length > 0)
    console.log(`\nThese checks failed: ${failed.join(', ')}. Their findings stand above the tests.`);
  return testsPassed && failed.length === 0 ? 0 : 1;
}

async function runChecks(): Promise<string[]> {
  const results = await Promise.all(
    CHECKS.map(async ([name, args]) => {
      const { exitCode, output } = await runNode(args);
      console.log(exitCode === 0 ? `✔ ${name}` : `✖ ${name}\n${output}`);
      return exitCode === 0 ? [] : [name];
    }),
  );
  return results.flat();
}

async function runTests(words: string[]): Promise<boolean> {
  const names = readdirSync(join(ROOT, 'tests'), { recursive: true, encoding: 'utf8' });
  const files = names
    .filter((name) => name.endsWith('.test.ts'))
    .map((name) => `tests/${name.split(sep).join('/')}`)
    .filter((file) => words.length === 0 || words.some((word) => file.includes(word)));
  if (files.length === 0) {
    console.log('No test file fits.');
    return false;
  }
  // A test that fails may leave its browser open, which must not hold up the rest.
  const options = [
    '--import',
    'tsx',
    '--test',
    '--test-force-exit',
    '--test-reporter=spec',
    `--test-timeout=${TEST_TIMEOUT_MS}`,
  ];
  const { exitCode } = await runNode([...options, ...files.sort()], { prints: true });
  return exitCode === 0;
}

function runNode(args: string[], { prints = false } = {}): Promise<{ exitCode: number | null; output: string }> {
  return new Promise((resolve, reject) => {
    const env = { ...process.env, DROVANE_PAGE_IS_BUILT: '1' };
    const child = spawn(process.execPath, args, { cwd: ROOT, env, stdio: ['ignore', 'pipe', 'pipe'] });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding('utf8').on('data', (text) => {
        if (prints) process.stdout.write(text);
        else output += text;
      });
    }
    child.on('error', reject);
    child.on('close', (exitCode) => resolve({ exitCode, output }));
  });
}
