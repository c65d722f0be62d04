import assert from 'node:assert/strict';
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { after, afterEach, before, describe, test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { ensureBrowser } from '../../tools/setup/machine';
import { type Desktop, hasVirtualDisplay, openDesktop } from './desktop';

/** A game whose player opens a map if there is the file `ask`, and leaves through its menu as soon as `leave` exists. */
const PAGE = `<!doctype html><title>DROVANE</title><script>
fetch('ask').then(() => desktopAPI.loadMap(), () => {});
setInterval(() => fetch('leave').then(() => desktopAPI.quit(), () => {}), 50);
</script>`;

/** Much longer than a busy machine takes for anything here. */
const PATIENCE_MS = 40_000;

const SHELL = new URL('../../src/shell/main.ts', import.meta.url).href;

describe('the life of the game process', { skip: !hasVirtualDisplay }, () => {
  let desktop: Desktop;
  let indexHtml: string;
  const started: ChildProcess[] = [];

  before(async () => {
    desktop = await openDesktop();
    mkdirSync(join(desktop.home, 'game'));
    indexHtml = join(desktop.home, 'game/index.html');
    writeFileSync(indexHtml, PAGE);
  });

  // The next test starts the only game.
  afterEach(async () => {
    for (const game of started) game.kill('SIGKILL');
    await browserIsGone();
  });

  after(() => desktop.close());

  test('a second start leaves the first alone and ends well', async () => {
    const first = await startGame();
    const browser = await browserAlone();
    const second = launch();
    assert.deepEqual(await exit(second), [0, null]);
    await until(() => browserProcesses().join() === String(browser), 'the first window has company');
    assert.equal(first.exitCode, null);

    writeFileSync(join(desktop.home, 'game/leave'), '');
    assert.deepEqual(await exit(first), [0, null]);
    rmSync(join(desktop.home, 'game/leave'));
    await browserIsGone();
  });

  for (const [moment, wait] of [
    ['closing the window', 500],
    ['closing the window while it opens', 0],
  ] as const) {
    test(`${moment} ends the game`, async () => {
      const game = await startGame(wait);
      process.kill(await browserAlone(), 'SIGTERM');
      // A browser that goes before it has shown anything may also have failed, and then the game says so.
      const [exitCode] = await exit(game);
      assert.ok(exitCode === 0 || exitCode === 1, `it ended with ${exitCode}`);
      await browserIsGone();
    });
  }

  test('closing the window takes an open file dialog along', async () => {
    const folder = join(desktop.home, 'bin');
    const opened = join(desktop.home, 'dialog');
    mkdirSync(folder);
    writeFileSync(join(folder, 'zenity'), `#!/bin/sh\necho $$ > ${opened}\nexec sleep 60\n`, { mode: 0o755 });
    writeFileSync(join(desktop.home, 'game/ask'), '');
    process.env.PATH = `${folder}${delimiter}${process.env.PATH}`;
    const game = await startGame();
    await until(() => existsSync(opened), 'no dialog opened');
    process.kill(await browserAlone(), 'SIGTERM');
    assert.deepEqual(await exit(game), [0, null]);
    assert.equal(commandOf(readFileSync(opened, 'utf8').trim()), '');
    rmSync(join(desktop.home, 'game/ask'));
  });

  test('a killed game takes its window along and can be started again', async () => {
    const game = await startGame();
    game.kill('SIGKILL');
    await browserIsGone();
    const again = await startGame();
    again.kill('SIGTERM');
    assert.deepEqual(await exit(again), [0, null]);
    await browserIsGone();
  });

  test('a start that fails says why and is not in the way of the next', async () => {
    const browser = join(desktop.home, 'browser');
    const cases: [script: string, words: RegExp][] = [
      [
        `echo "[$$:1:ERROR:place.cc:7] No screen" >&2; echo "[$$:2:ERROR:dbus/bus.cc:7] No bus" >&2
        echo "[1:1:ERROR:place.cc:7] write failed" >&2; exit 1`,
        /:\nNo screen\nTo try another/,
      ],
      ['sleep 50 & exit 0', /The browser (has )?closed/],
      ['echo Opening in existing browser session.', /Close that browser and start Drovane again/],
    ];
    for (const [script, words] of cases) {
      writeFileSync(browser, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
      const game = launch(browser);
      let said = '';
      game.stderr!.setEncoding('utf8').on('data', (text) => (said += text));
      assert.deepEqual(await exit(game), [1, null]);
      assert.match(said, words);
    }
  });

  /** Never waits for ever: a game left behind would hold up the whole run. */
  function exit(game: ChildProcess): Promise<unknown[]> {
    return once(game, 'exit', { signal: AbortSignal.timeout(PATIENCE_MS) });
  }

  async function startGame(wait = 500): Promise<ChildProcess> {
    const game = launch();
    await until(() => browserProcesses().length > 0, 'no window opened');
    // The page is there once the shell has taken its place as the running game and the profile has been written.
    await pause(wait);
    return game;
  }

  function launch(browser = ensureBrowser()): ChildProcess {
    const start = `const { playInWindow } = await import(${JSON.stringify(SHELL)});
      await playInWindow(${JSON.stringify(browser)}, ${JSON.stringify(indexHtml)}).catch(({ message }) => {
        console.error(message);
        process.exitCode = 1;
      });`;
    const game = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', start], {
      stdio: ['ignore', 'ignore', 'pipe'],
    });
    started.push(game);
    return game;
  }

  /** The one browser, at a moment when it is neither renaming itself nor starting others, which look like it at first. */
  async function browserAlone(): Promise<number> {
    let processes: number[] = [];
    await until(() => (processes = browserProcesses()).length === 1, 'there is not one window');
    return processes[0];
  }

  /** The browsers' main processes that show this player's game. */
  function browserProcesses(): number[] {
    return readdirSync('/proc')
      .filter((name) => /^\d+$/.test(name))
      .filter((pid) => {
        const command = commandOf(pid);
        return command.includes(`--user-data-dir=${desktop.home}`) && !command.includes('--type=');
      })
      .map(Number);
  }

  function browserIsGone(): Promise<void> {
    return until(() => browserProcesses().length === 0, 'the browser was left behind');
  }
});

/** Empty for a process that has just ended. */
function commandOf(pid: string): string {
  try {
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8');
  } catch {
    return '';
  }
}

async function until(isTrue: () => boolean, failure: string): Promise<void> {
  for (let tries = 0; tries < PATIENCE_MS / 50; tries++) {
    if (isTrue()) return;
    await pause(50);
  }
  assert.fail(failure);
}
