import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

/** Far more time than any step of these tests takes, even on a busy machine. */
export const PATIENCE_MS = 60_000;

const SHELL = fileURLToPath(new URL('../../src/shell', import.meta.url));
const PLAY = `const [shell, browser, indexHtml] = process.argv.slice(1);
require(shell).playInWindow(browser, indexHtml).catch(({ message }) => {
  console.error(message);
  process.exitCode = 1;
});`;

/** Compiles the shell once for all games of a test file, since that takes longer than opening a window. */
export async function compileShell(folder: string): Promise<string> {
  const outfile = join(folder, 'shell.cjs');
  const define = { 'import.meta': JSON.stringify({ dirname: SHELL }) };
  await build({ entryPoints: [join(SHELL, 'main.ts')], outfile, define, bundle: true, platform: 'node' });
  return outfile;
}

/** Starts the game as a process of its own, for a player whose files are in `home`. */
export function launchGame(shell: string, browser: string, indexHtml: string, home: string): ChildProcess {
  return spawn(process.execPath, ['-e', PLAY, shell, browser, indexHtml], {
    stdio: ['ignore', 'ignore', 'pipe'],
    env: { ...process.env, XDG_DATA_HOME: home },
  });
}

/** Waits for a game's end and all its output, but not for ever: a game left behind would block all tests. */
export function exit(game: ChildProcess): Promise<unknown[]> {
  return once(game, 'close', { signal: AbortSignal.timeout(PATIENCE_MS) });
}
