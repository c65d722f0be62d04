import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { chmodSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { after, before, describe, test } from 'node:test';
import { answerCall } from '../../src/shell/bridge';
import { saveScene } from '../../src/shell/files';
import { createWindow, type GameWindow, raiseWindow } from '../../src/shell/window';
import { ensureBrowser } from '../../tools/setup/machine';
import { type Desktop, hasVirtualDisplay, openDesktop } from './desktop';

/** A page that counts how often it was loaded. It replaces the game, which these tests don't need. */
const PAGE = `<!doctype html><title>DROVANE</title><body><a href="https://elsewhere.example/">elsewhere</a>
<script>localStorage.loads = Number(localStorage.loads ?? 0) + 1;</script>`;

describe('the game window', { skip: !hasVirtualDisplay }, () => {
  let desktop: Desktop;
  let win: GameWindow;

  before(async () => {
    desktop = await openDesktop();
    const game = join(desktop.home, 'game');
    mkdirSync(game);
    writeFileSync(join(game, 'index.html'), PAGE);
    writeFileSync(join(game, 'data.txt'), 'own data');
    writeFileSync(join(desktop.home, 'secret.txt'), 'secret');
    const opened = await createWindow({
      browserPath: ensureBrowser(),
      indexHtml: join(game, 'index.html'),
      profileFolder: join(desktop.home, 'profile'),
      onCall: answerCall,
      leaving: new AbortController().signal,
    });
    assert.ok(opened);
    win = opened;
    for (let tries = 0; !(await inPage('globalThis.desktopAPI && document.readyState === "complete"')); tries++) {
      assert.ok(tries < 3000, 'the window stays empty');
      await pause(20);
    }
  });

  after(async () => {
    await win?.browser.send('Browser.close');
    await win?.closed;
    desktop?.close();
  });

  test('takes 80 % of the screen and never less than the smallest size', async () => {
    const size = async () => (await win.browser.send('Browser.getWindowBounds', { windowId: win.windowId })).bounds;
    const { width, height } = await size();
    assert.deepEqual([width, height], [1280, 800]);
    await win.browser.send('Browser.setWindowBounds', { windowId: win.windowId, bounds: { width: 500, height: 400 } });
    await until(async () => (await size()).width === 900 && (await size()).height === 600);
    await win.browser.send('Browser.setWindowBounds', { windowId: win.windowId, bounds: { width, height } });
  });

  test('comes back from the task bar when the player starts the game again', async () => {
    const asked: unknown[] = [];
    // Without a window manager, as here, no window can be minimised. So this browser only says that its window is.
    const send = async (...command: unknown[]) => {
      asked.push(command.slice(0, 2));
      return { bounds: { windowState: 'minimized' } };
    };
    await raiseWindow({ ...win, browser: { ...win.browser, send } as unknown as GameWindow['browser'] });
    const back = { windowId: win.windowId, bounds: { windowState: 'normal' } };
    assert.deepEqual(asked.slice(1), [
      ['Browser.setWindowBounds', back],
      ['Page.bringToFront', undefined],
    ]);
  });

  test('stays on the game whatever the page tries', async () => {
    const attempts = [
      'location.href = "about:blank"',
      'location.href = "../secret.txt"',
      'location.search = "?other"',
      'document.querySelector("a").click()',
      'open("https://elsewhere.example/")',
      'open("about:blank")',
    ];
    for (const attempt of attempts) await inPage(attempt);
    await pause(300);
    assert.deepEqual(await inPage('[document.title, localStorage.loads]'), ['DROVANE', '1']);
    const { targetInfos } = await win.browser.send('Target.getTargets');
    assert.equal(targetInfos.filter((target) => target.type === 'page').length, 1);
  });

  test('reads the files of the game and no others', async () => {
    const read = (path: string) => inPage(`fetch('${path}').then((answer) => answer.text(), () => 'refused')`);
    assert.equal(await read('data.txt'), 'own data');
    assert.equal(await read('../secret.txt'), 'refused');
  });

  test('lets the page write to the clipboard and grants nothing else', async () => {
    const outcome = (call: string) => inPage(`${call}.then(() => 'granted', () => 'refused')`);
    assert.equal(await outcome('navigator.clipboard.writeText("room code")'), 'granted');
    assert.equal(await outcome('navigator.clipboard.readText()'), 'refused');
    assert.equal(await outcome('document.body.requestFullscreen()'), 'refused');
    const states = `Promise.all(['geolocation', 'notifications', 'camera', 'microphone'].map(async (name) =>
      (await navigator.permissions.query({ name })).state))`;
    assert.deepEqual(await inPage(states), ['denied', 'denied', 'denied', 'denied']);
  });

  test('ignores the browser’s own keys for reloading, closing and zooming', async () => {
    await inPage(`keys = [], addEventListener('keyup', (event) => keys.push(event.key)), 0`);
    typeKeys('F5', 'ctrl+r', 'ctrl+t', 'ctrl+n', 'ctrl+plus', 'ctrl+w', 'shift+Escape', 'a');
    await until(async () => (await inPage('keys.includes("a")')) === true);
    assert.deepEqual(await inPage('[localStorage.loads, devicePixelRatio]'), ['1', 1]);
    const { targetInfos } = await win.browser.send('Target.getTargets');
    assert.equal(targetInfos.filter((target) => target.type === 'page').length, 1);
  });

  test('saves and loads maps through the system dialog', async () => {
    const name = join(desktop.home, 'my map');
    const file = `${name}.drovanemap`;
    const asked = () => readFileSync(join(desktop.home, 'asked'), 'utf8').trim().split('\n');
    // The text is longer than a pipe's buffer, so it arrives in parts.
    const text = 'Höhe "7"\n'.repeat(20_000);
    const save = () => inPage(`desktopAPI.saveMap(${JSON.stringify(text)})`);
    // This player types the name without its extension, and accepts the full name that the game then proposes.
    answerDialogs(`echo "$@" >> "${desktop.home}/asked"
      case "$*" in *"${file}"*) echo "${file}";; *) echo "${name}";; esac`);
    assert.deepEqual(await save(), { success: true, filePath: file });
    assert.match(asked().join(), /^[^,]*--save [^,]*Save Map[^,]*$/);
    assert.deepEqual(await save(), { success: true, filePath: file });
    assert.equal(asked().length, 3, 'the player is asked again before the file is replaced');

    symlinkSync('/dev/full', `${file}.part`);
    assert.match(((await save()) as { error: string }).error, /ENOSPC/);
    answerDialogs(`echo "$@" >> "${desktop.home}/asked"; echo "${file}"`);
    assert.deepEqual(await inPage('desktopAPI.loadMap()'), { success: true, data: text }, 'the old file is intact');
    assert.match(asked().at(-1)!, /Load Map/);

    answerDialogs('exit 1');
    assert.deepEqual(await inPage('desktopAPI.loadMap()'), { success: false, cancelled: true });

    // After a dialog, the window takes input again.
    await inPage(`isTyped = false, addEventListener('keyup', () => { isTyped = true }), 0`);
    typeKeys('b');
    await until(async () => (await inPage('isTyped')) === true);

    answerDialogs(`echo "${desktop.home}/missing/map"`);
    const failed = (await inPage('desktopAPI.saveMap("text")')) as { success: boolean; error: string };
    assert.equal(failed.success, false);
    assert.match(failed.error, /ENOENT/);
  });

  test('refuses scenes over the limit before any dialog opens', async () => {
    answerDialogs(`echo "${desktop.home}/scene"`);
    const limit = 20 * 1024 * 1024;
    const tooLarge = { success: false, error: 'Scene too large' };
    // Called directly, since sending so much text through the page takes long.
    assert.deepEqual(await saveScene(win, 'x'.repeat(limit + 1)), tooLarge);
    assert.deepEqual(await saveScene(win, 7), tooLarge);
    assert.equal((await saveScene(win, 'x'.repeat(limit))).success, true);
    writeFileSync(join(desktop.home, 'scene'), Buffer.alloc(limit + 1));
    assert.deepEqual(await inPage('desktopAPI.loadScene()'), { success: false, error: 'Scene file too large' });
  });

  test('keeps a write-protected file', { skip: process.getuid?.() === 0 && 'root may write to any file' }, async () => {
    const file = join(desktop.home, 'kept.drovanescene');
    writeFileSync(file, 'kept', { mode: 0o444 });
    answerDialogs(`echo "${file}"`);
    assert.match((await saveScene(win, 'new')).error ?? '', /EACCES/);
    assert.equal(readFileSync(file, 'utf8'), 'kept');
  });

  test('shows the game again after the page has crashed', async () => {
    let isBack = false;
    win.browser.on('Page.loadEventFired', () => {
      isBack = true;
    });
    // A page that crashes gives no answer.
    void win.browser.send('Page.crash', undefined, win.sessionId).catch(() => {});
    await until(async () => isBack);
  });

  /** Presses the keys on the display itself, since the browser handles its own keys before the page sees them. */
  function typeKeys(...keys: string[]): void {
    const focus = ['search', '--onlyvisible', '--class', 'Drovane', 'windowfocus', '--sync'];
    execFileSync('xdotool', [...focus, 'key', ...keys]);
  }

  /** Replaces the system's program for file dialogs with a script that answers at once. */
  function answerDialogs(script: string): void {
    const folder = join(desktop.home, 'bin');
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, 'zenity'), `#!/bin/sh\n${script}\n`);
    chmodSync(join(folder, 'zenity'), 0o755);
    if (!process.env.PATH?.startsWith(folder)) process.env.PATH = `${folder}${delimiter}${process.env.PATH}`;
  }

  async function inPage(expression: string): Promise<unknown> {
    const options = { expression, awaitPromise: true, returnByValue: true, userGesture: true };
    return (await win.browser.send('Runtime.evaluate', options, win.sessionId)).result.value;
  }
});

function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

async function until(isTrue: () => Promise<boolean>): Promise<void> {
  for (let tries = 0; tries < 600; tries++) {
    if (await isTrue()) return;
    await pause(50);
  }
  assert.fail('It did not happen within half a minute.');
}
