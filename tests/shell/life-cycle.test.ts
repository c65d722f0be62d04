import assert from 'node:assert/strict';
import { type ChildProcess, execFileSync } from 'node:child_process';
import { closeSync, constants, mkdirSync, openSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { after, afterEach, before, describe, test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { ensureBrowser } from '../../tools/setup/machine';
import { type Desktop, hasVirtualDisplay, openDesktop } from './desktop';
import { compileShell, exit, launchGame, PATIENCE_MS } from './game-process';

/** A page that opens the file dialog for maps at once, and quits the game when the dialog closes. */
const PAGE = `<!doctype html><title>DROVANE</title><script>
desktopAPI.loadMap().then(() => desktopAPI.quit());
</script>`;

/** The id that `xdotool` reports while no window has the focus. */
const NO_WINDOW = '1';

describe('the life of the game process', { skip: !hasVirtualDisplay }, () => {
  let desktop: Desktop;
  let shell: string;
  let indexHtml: string;
  /** Where an open file dialog writes its process id. */
  let dialogFile: string;
  const started: ChildProcess[] = [];

  before(async () => {
    desktop = await openDesktop();
    shell = await compileShell(desktop.home);
    indexHtml = join(desktop.home, 'game/index.html');
    dialogFile = join(desktop.home, 'dialog');
    const programs = join(desktop.home, 'bin');
    for (const folder of ['game', 'bin']) mkdirSync(join(desktop.home, folder));
    writeFileSync(indexHtml, PAGE);
    writeFileSync(join(programs, 'zenity'), `#!/bin/sh\necho $$ > ${dialogFile}\nexec sleep 60\n`, { mode: 0o755 });
    process.env.PATH = `${programs}${delimiter}${process.env.PATH}`;
  });

  // Each test must begin without a running game.
  afterEach(async () => {
    for (const game of started) game.kill('SIGKILL');
    closeDialog();
    await browserIsGone();
  });

  after(() => desktop.close());

  test('a second start of the game brings the window of the first to the front and ends without an error', async () => {
    const first = await startGame();
    const browser = await browserAlone();
    const focused = () => execFileSync('xdotool', ['getwindowfocus', '-f'], { encoding: 'utf8' }).trim();
    execFileSync('xdotool', ['windowfocus', NO_WINDOW]);
    assert.deepEqual(await exit(launch()), [0, null]);
    await until(() => focused() !== NO_WINDOW, 'the window stayed in the background');
    assert.equal(await browserAlone(), browser);
    assert.equal(first.exitCode, null);

    closeDialog();
    assert.deepEqual(await exit(first), [0, null]);
    await browserIsGone();
  });

  test('closing the window ends the game and closes an open file dialog', async () => {
    const game = await startGame();
    process.kill(await browserAlone(), 'SIGTERM');
    assert.deepEqual(await exit(game), [0, null]);
    assert.equal(openDialog(), 0);
    await browserIsGone();
  });

  test('closing the window before the page has loaded ends the game', async () => {
    // The page is a pipe, so the browser waits for it until the pipe is closed.
    const slowPage = join(desktop.home, 'game/slow.html');
    execFileSync('mkfifo', [slowPage]);
    const game = launch(slowPage);
    let page = 0;
    await until(() => (page = openForReader(slowPage)) > 0, 'the browser did not open the page');
    process.kill(await browserAlone(), 'SIGTERM');
    await browserIsGone().finally(() => closeSync(page));
    assert.deepEqual(await exit(game), [0, null]);
  });

  test('when the game is killed, its window closes and the game can be started again', async () => {
    const game = await startGame();
    game.kill('SIGKILL');
    await browserIsGone();
    const again = await startGame();
    again.kill('SIGTERM');
    assert.deepEqual(await exit(again), [0, null]);
    await browserIsGone();
  });

  /** Starts the game and waits until its page has opened the file dialog. */
  async function startGame(): Promise<ChildProcess> {
    closeDialog();
    const game = launch();
    await until(() => openDialog() > 0 || game.exitCode !== null, 'the game did not open');
    assert.equal(game.exitCode, null, 'the game ended at once');
    return game;
  }

  function launch(page = indexHtml): ChildProcess {
    const game = launchGame(shell, ensureBrowser(), page, desktop.home);
    started.push(game);
    return game;
  }

  /** The process of the open file dialog, or 0. */
  function openDialog(): number {
    const pid = readNow(dialogFile).trim();
    return pid && commandOf(pid) ? Number(pid) : 0;
  }

  /** Closes the file dialog, which stays open after its game was killed. */
  function closeDialog(): void {
    if (openDialog()) process.kill(openDialog());
    rmSync(dialogFile, { force: true });
  }

  /** The browser's main process. New child processes look the same at first, so this waits until there is only one. */
  async function browserAlone(): Promise<number> {
    let processes: number[] = [];
    await until(() => (processes = browserProcesses()).length === 1, 'there is not exactly one browser');
    return processes[0];
  }

  /** The main processes of all browsers that show this player's game. */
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

/** Opens a pipe for writing. Returns 0 if no process has opened it for reading yet. */
function openForReader(pipe: string): number {
  try {
    return openSync(pipe, constants.O_WRONLY | constants.O_NONBLOCK);
  } catch {
    return 0;
  }
}

/** The command line of a process; empty if the process has ended. */
function commandOf(pid: string): string {
  return readNow(`/proc/${pid}/cmdline`);
}

function readNow(file: string): string {
  try {
    return readFileSync(file, 'utf8');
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
