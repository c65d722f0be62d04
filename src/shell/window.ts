import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { type Browser, launchBrowser } from './devtools';
import { isExternalLinkAllowed, isOwnFile, isOwnPage } from './guards';
import { openInSystemBrowser } from './system';

export interface GameWindow {
  browser: Browser;
  sessionId: string;
  windowId: number;
  /** Settles when the window has closed. */
  closed: Promise<void>;
}

interface WindowOptions {
  browserPath: string;
  /** The game's page. The window shows only this page, with the files in its folder. */
  indexHtml: string;
  profileFolder: string;
  /** Carries out a call of the page, which may come before `createWindow` has returned. */
  onCall: (win: GameWindow, call: BridgeCall) => void;
  /** Aborted when the game has to end, which may also happen while it starts. */
  leaving: AbortSignal;
}

export interface BridgeCall {
  id: number;
  operation: string;
  args: unknown[];
}

const MIN_WIDTH = 900;
const MIN_HEIGHT = 600;
/** How often the window's size and state are checked, since the browser doesn't report their changes. */
const WATCH_MS = 250;
const NEVER = 2 ** 31 - 1;
/** How long a browser may take to close. */
const CLOSING_MS = 5000;
/** How long to wait for the end of the browser's output, which a process that is still running could delay for ever. */
const WORDS_MS = 500;
const TAKEN_OVER = "Another browser uses the game's own folder. Close that browser and start Drovane again:";
/** What the browser says on Linux when there is no screen at DISPLAY. */
const NO_SCREEN = /Missing X server/;

/** What the page may do. It may not open other windows. */
const PAGE_POLICY = 'sandbox allow-scripts allow-same-origin allow-forms allow-modals allow-downloads';
const ALLOWED_PERMISSIONS = ['clipboardSanitizedWrite'] as const;

/** Opens the game's window; null if the player closes it before the game has loaded. */
export async function createWindow(options: WindowOptions): Promise<GameWindow | null> {
  const browser = launchBrowser(options.browserPath, browserArguments(options.profileFolder));
  options.leaving.addEventListener('abort', () => void browser.send('Browser.close').catch(ignoreClosed));
  let page: string | null = null;
  try {
    page = await firstPage(browser);
    return await furnishWindow(browser, page, options);
  } catch (error) {
    // The error may only mean that the browser is closing. So this waits until it has closed, but at most `CLOSING_MS`.
    await Promise.race([browser.exited, pause(CLOSING_MS, undefined, { ref: false })]);
    const failure = browser.isGone() ? await whyItEnded(browser, options, page !== null, error as Error) : error;
    // Otherwise, the game's process would be kept alive by a browser with an empty window, or by programs that still
    // use its pipes.
    browser.process.kill('SIGKILL');
    for (const pipe of browser.process.stdio) pipe?.destroy();
    if (failure && !options.leaving.aborted) throw failure;
    return null;
  }
}

/** Why a browser has ended before the game had loaded; null if it was closed on purpose. */
async function whyItEnded(
  browser: Browser,
  { browserPath, profileFolder }: WindowOptions,
  hadWindow: boolean,
  error: Error,
): Promise<Error | null> {
  const { exitCode, signalCode } = browser.process;
  await Promise.race([browser.silent, pause(WORDS_MS, undefined, { ref: false })]);
  const [output, errors] = browser.lastWords();
  // If another browser already uses the profile folder, the new one passes the page on to it, says so, and ends without
  // an error.
  if (exitCode === 0 && output !== '') return new Error(`${TAKEN_OVER} ${profileFolder}`);
  if ((exitCode === 0 && hadWindow) || signalCode === 'SIGTERM') return null;
  const advice = NO_SCREEN.test(errors)
    ? 'Start Drovane on a desktop, or with an empty DISPLAY to play in any browser of this machine.'
    : 'To try another Chromium, Chrome or Edge, put its path into DROVANE_BROWSER.';
  return new Error(`Drovane's window could not be opened (${browserPath}):\n${errors || error.message}\n${advice}`);
}

/** Prepares and guards the window while it is still black, and then loads the game into it. */
async function furnishWindow(browser: Browser, targetId: string, options: WindowOptions): Promise<GameWindow> {
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true });
  const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId });
  const win: GameWindow = { browser, sessionId, windowId, closed: browser.exited };

  await browser.send('Page.enable', {}, sessionId);
  await browser.send('Inspector.enable', undefined, sessionId);
  await installBridge(win, options);
  await guardWindow(win, options, targetId);
  await fitToScreen(win);
  await loadGame(win, options.indexHtml);
  browser.on('Inspector.targetCrashed', () => void loadGame(win, options.indexHtml).catch(ignoreClosed));
  watchWindow(win);
  return win;
}

/** Brings the window to the front, even if it is minimised. */
export async function raiseWindow(win: GameWindow): Promise<void> {
  const { bounds } = await win.browser.send('Browser.getWindowBounds', { windowId: win.windowId });
  if (bounds.windowState === 'minimized') {
    await win.browser.send('Browser.setWindowBounds', { windowId: win.windowId, bounds: { windowState: 'normal' } });
  }
  await win.browser.send('Page.bringToFront', undefined, win.sessionId);
}

/** Sends the page an answer or a status. Errors are ignored, since the window may just have closed. */
export function tellPage(win: GameWindow, message: { id: number; answer: unknown } | { status: unknown }): void {
  const detail = JSON.stringify(message);
  const expression = `dispatchEvent(new CustomEvent('drovane-shell', { detail: ${detail} })), undefined`;
  win.browser.send('Runtime.evaluate', { expression }, win.sessionId).catch(ignoreClosed);
}

function browserArguments(profileFolder: string): string[] {
  const isRoot = process.getuid?.() === 0;
  return [
    `--user-data-dir=${profileFolder}`,
    `--app=${pathToFileURL(join(import.meta.dirname, 'boot.html'))}`,
    '--window-size=1280,800',
    '--class=Drovane',
    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    '--allow-file-access-from-files',
    '--deny-permission-prompts',
    '--disable-extensions',
    '--disable-sync',
    '--disable-background-networking',
    '--disable-component-update',
    // Without the next two flags, Chrome and Edge may restart themselves on Windows as a process that the game can't
    // control: to give up administrator rights, or because of the compatibility mode for old programs.
    '--do-not-de-elevate',
    '--edge-skip-compat-layer-relaunch',
    // A covered window keeps running at full speed, since it may be simulating a match for other players.
    '--disable-background-timer-throttling',
    '--disable-renderer-backgrounding',
    '--disable-backgrounding-occluded-windows',
    // The two `WebUIOmnibox` features would load pages for the address bar, which no player ever sees. Those pages take
    // as long to load as the game does.
    '--disable-features=CalculateNativeWinOcclusion,Translate,WebUIOmniboxPopup,WebUIOmniboxAimPopup',
    // The browser refuses to start its sandbox as root.
    ...(isRoot ? ['--no-sandbox', '--test-type'] : []),
  ];
}

async function firstPage(browser: Browser): Promise<string> {
  const found = new Promise<string>((resolve, reject) => {
    browser.on('Target.targetCreated', ({ targetInfo }) => {
      if (targetInfo.type === 'page') resolve(targetInfo.targetId);
    });
    browser.exited.then(() => reject(new Error('The browser closed before it showed a window.')));
  });
  await Promise.all([browser.send('Target.setDiscoverTargets', { discover: true }), found]);
  return found;
}

async function installBridge(win: GameWindow, options: WindowOptions): Promise<void> {
  const { browser, sessionId } = win;
  const script = await readFile(join(import.meta.dirname, 'page-script.js'), 'utf8');
  const source = script.replaceAll('OWN_PAGE', JSON.stringify(pathToFileURL(options.indexHtml).href));
  browser.on('Runtime.bindingCalled', ({ name, payload }) => {
    if (name === 'drovaneShell') options.onCall(win, JSON.parse(payload));
  });
  // `Runtime` stays enabled, or a page that is loaded again wouldn't get the binding.
  await browser.send('Runtime.enable', undefined, sessionId);
  await browser.send('Runtime.addBinding', { name: 'drovaneShell' }, sessionId);
  await browser.send('Page.addScriptToEvaluateOnNewDocument', { source }, sessionId);
}

async function guardWindow(win: GameWindow, options: WindowOptions, targetId: string): Promise<void> {
  const { browser, sessionId } = win;
  const gameFolder = dirname(options.indexHtml);
  const refuse = (requestId: string, errorReason: 'AccessDenied' | 'Aborted') =>
    void browser.send('Fetch.failRequest', { requestId, errorReason }, sessionId).catch(ignoreClosed);
  browser.on('Fetch.requestPaused', ({ requestId, request, resourceType }) => {
    const isPage = isOwnPage(request.url, options.indexHtml);
    if (resourceType === 'Document' && isPage) {
      servePage(win, requestId, options.indexHtml).catch(() => refuse(requestId, 'AccessDenied'));
    } else if (resourceType !== 'Document' && isOwnFile(request.url, gameFolder)) {
      browser.send('Fetch.continueRequest', { requestId }, sessionId).catch(ignoreClosed);
    } else {
      refuse(requestId, 'Aborted');
    }
  });
  browser.on('Page.windowOpen', ({ url }) => {
    if (isExternalLinkAllowed(url)) openInSystemBrowser(url);
  });
  browser.on('Target.targetCreated', ({ targetInfo }) => {
    if (targetInfo.type !== 'page' || targetInfo.targetId === targetId) return;
    browser.send('Target.closeTarget', { targetId: targetInfo.targetId }).catch(ignoreClosed);
  });
  // On a Mac, the browser keeps running without its window, and the game's process would run on with it.
  browser.on('Target.targetDestroyed', (gone) => {
    if (gone.targetId === targetId) browser.send('Browser.close').catch(ignoreClosed);
  });
  // Otherwise the player could go back to the black page that the window opened with.
  browser.on('Page.loadEventFired', () => {
    browser.send('Page.resetNavigationHistory', undefined, sessionId).catch(ignoreClosed);
  });
  const patterns = [{ urlPattern: '*', resourceType: 'Document' as const }, { urlPattern: 'file://*' }];
  await browser.send('Fetch.enable', { patterns }, sessionId);
  await browser.send('Browser.grantPermissions', { permissions: [...ALLOWED_PERMISSIONS] });
}

async function servePage(win: GameWindow, requestId: string, indexHtml: string): Promise<void> {
  const body = await readFile(indexHtml, 'base64');
  const responseHeaders = [
    { name: 'Content-Type', value: 'text/html; charset=utf-8' },
    { name: 'Content-Security-Policy', value: PAGE_POLICY },
  ];
  await win.browser.send(
    'Fetch.fulfillRequest',
    { requestId, responseCode: 200, responseHeaders, body },
    win.sessionId,
  );
}

async function loadGame(win: GameWindow, indexHtml: string): Promise<void> {
  const url = pathToFileURL(indexHtml).href;
  const { errorText } = await win.browser.send('Page.navigate', { url }, win.sessionId);
  if (errorText) throw new Error(`The game's page could not be opened (${errorText}): ${indexHtml}`);
}

/** The window gets 80 % of the screen's free width and height, and stands in the middle. */
async function fitToScreen({ browser, sessionId, windowId }: GameWindow): Promise<void> {
  const expression = '[screen.availWidth, screen.availHeight, screen.availLeft, screen.availTop]';
  const answer = await browser.send('Runtime.evaluate', { expression, returnByValue: true }, sessionId);
  const [availWidth, availHeight, availLeft, availTop] = answer.result.value as number[];
  const width = Math.max(MIN_WIDTH, Math.round(availWidth * 0.8));
  const height = Math.max(MIN_HEIGHT, Math.round(availHeight * 0.8));
  const left = availLeft + Math.max(0, Math.round((availWidth - width) / 2));
  const top = availTop + Math.max(0, Math.round((availHeight - height) / 2));
  await browser.send('Browser.setWindowBounds', { windowId, bounds: { left, top, width, height } });
}

/** Keeps the window from getting too small, and keeps display frames coming while it is minimised. */
function watchWindow({ browser, sessionId, windowId, closed }: GameWindow): void {
  let wasMinimised = false;
  const timer = setInterval(() => void look().catch(ignoreClosed), WATCH_MS);
  closed.then(() => clearInterval(timer));

  /**
   * Makes the page believe that it is visible. The screen recording sends no pictures, but keeps the browser drawing.
   */
  async function keepFrames(): Promise<void> {
    await browser.send('Emulation.setFocusEmulationEnabled', { enabled: true }, sessionId);
    await browser.send('Page.startScreencast', { everyNthFrame: NEVER }, sessionId);
  }

  /**
   * Called when the window is no longer minimised. While the focus is emulated, the page wouldn't notice that it has
   * lost the real focus.
   */
  async function releaseFrames(): Promise<void> {
    await browser.send('Page.stopScreencast', undefined, sessionId);
    await browser.send('Emulation.setFocusEmulationEnabled', { enabled: false }, sessionId);
  }

  async function look(): Promise<void> {
    const { bounds } = await browser.send('Browser.getWindowBounds', { windowId });
    const isMinimised = bounds.windowState === 'minimized';
    if (isMinimised !== wasMinimised) {
      wasMinimised = isMinimised;
      await (isMinimised ? keepFrames() : releaseFrames());
    }
    const { width = MIN_WIDTH, height = MIN_HEIGHT, windowState } = bounds;
    if (windowState !== 'normal' || (width >= MIN_WIDTH && height >= MIN_HEIGHT)) return;
    const enough = { width: Math.max(width, MIN_WIDTH), height: Math.max(height, MIN_HEIGHT) };
    await browser.send('Browser.setWindowBounds', { windowId, bounds: enough });
  }
}

/** The player may close the window at any moment. Commands that fail because of that don't matter. */
function ignoreClosed(): void {}
