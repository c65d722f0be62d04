import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import type { GroundPiece } from '../../src/page/drawing/types';
import { buildWhenStale } from '../build';
import { ensureBrowser } from './machine';
import { TEST_FOLDER } from './paths';

export interface OpenGame {
  page: Page;
  /** What the page threw or logged as an error so far. */
  errors: string[];
  close: () => Promise<void>;
}

/** A browser obeys only the last `--disable-features`, so this list repeats the important part of Playwright's. */
const SWITCHED_OFF = [
  'AimEnabled',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'Translate',
  // Pages of the address bar, which would load beside each page of the game.
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxPopup',
];

const BROWSER = {
  args: [
    // The page reads its own pictures from disk. The desktop window allows this with the same switch.
    '--allow-file-access-from-files',
    '--autoplay-policy=no-user-gesture-required',
    '--mute-audio',
    `--disable-features=${SWITCHED_OFF}`,
  ],
};

/** Whether this is one of many processes that open pages at once. `npm test` has built the page for them. */
const isAmongMany = process.env.DROVANE_PAGE_IS_BUILT !== undefined;

/** Builds the page for every process that is started from now on. */
export async function buildForMany(): Promise<void> {
  await buildWhenStale('test-entry', TEST_FOLDER);
  process.env.DROVANE_PAGE_IS_BUILT = 'yes';
}

/**
 * Each process has its own browser. A shared browser would draw all pages in a single thread, so that tests would wait
 * for each other. A reset of the graphics card would also hit all pages.
 */
export function openBrowser(): Promise<Browser> {
  return chromium.launch({ executablePath: ensureBrowser(), ...BROWSER });
}

/**
 * For pages that share the processor with many others: they prepare nothing in advance, and one worker paints the
 * ground. Several workers would finish sooner, but take twice the processor time, since each has to warm up.
 */
const AMONG_MANY = `
  requestIdleCallback = () => 0;
  Object.defineProperty(navigator, 'hardwareConcurrency', { value: 2 });
`;

/** Switches sounds and music off. */
const SILENT = `
  delete globalThis.AudioContext;
  HTMLMediaElement.prototype.play = async () => {};
`;

/**
 * Runs in the page before the page's own script, and saves time. The match still draws each frame, but the browser
 * doesn't show the page, since that is slow without a graphics card. Each piece of the ground is a single green pixel,
 * because painting the ground takes longer than the rest of a match's start. Shadows and fog are still drawn on it.
 */
function leaveUnseen(): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync('body { opacity: 0 }');
  document.adoptedStyleSheets = [sheet];

  /** Takes the place of the worker that paints the ground. */
  class Painter {
    onmessage?: (answer: { data: GroundPiece }) => void;
    terminate() {}
    postMessage({ x, y, w, h }: GroundPiece) {
      // The first messages only describe the map and need no answer.
      if (!w) return;
      const pen = new OffscreenCanvas(1, 1).getContext('2d', { alpha: false })!;
      pen.fillStyle = '#6a7f52';
      pen.fillRect(0, 0, 1, 1);
      const picture = pen.canvas.transferToImageBitmap();
      setTimeout(() => this.onmessage?.({ data: { x, y, w, h, full: picture, half: picture } }));
    }
  }
  Object.assign(globalThis, { Worker: Painter });
}

/** Much longer than a busy machine takes for anything that a page does. */
const PATIENCE_MS = 120_000;

interface GameWindow {
  width?: number;
  height?: number;
  /** A browser that several games share, each with its own storage. Without it, the game gets its own browser. */
  browser?: Browser;
  /** In `npm test`, sound is off unless a test asks for it, because it costs time. */
  hasSound?: boolean;
  /** In `npm test`, the page isn't shown unless a test asks for it, because showing it is slow. */
  hasPicture?: boolean;
}

/** Opens the real page from disk in a headless browser. It has the global `drovane` (see src/page/test-entry.ts). */
export async function openGame(gameWindow: GameWindow = {}): Promise<OpenGame> {
  const { width = 1280, height = 800, browser, hasSound = !isAmongMany, hasPicture = !isAmongMany } = gameWindow;
  if (!isAmongMany) await buildWhenStale('test-entry', TEST_FOLDER);
  const home = browser ?? (await openBrowser());
  // Without a graphics card, the moving picture behind the menus would keep the processor busy.
  const page = await home.newPage({ viewport: { width, height }, reducedMotion: 'reduce' });
  const close = () => (browser ? page.close() : home.close());
  page.setDefaultTimeout(PATIENCE_MS);
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.stack ?? error.message));
  page.on('console', (message) => {
    // Optional pictures may be absent. Code that needs a file reports on its own that the file is missing.
    const isMissingFile = message.text().startsWith('Failed to load resource');
    if (message.type() === 'error' && !isMissingFile) errors.push(message.text());
  });
  // The TypeScript loader puts calls of this helper into the functions that tools run in the page.
  await page.addInitScript('globalThis.__name = (target) => target');
  if (isAmongMany) await page.addInitScript(AMONG_MANY);
  if (!hasSound) await page.addInitScript(SILENT);
  if (!hasPicture) await page.addInitScript(leaveUnseen);
  await page.goto(pathToFileURL(join(TEST_FOLDER, 'index.html')).href);
  try {
    await page.waitForFunction(() => globalThis.drovane && !document.getElementById('boot-screen'));
  } catch {
    await close();
    throw new Error(`The page did not start:\n${errors.join('\n') || 'it reported no error.'}`);
  }
  return { page, errors, close };
}
