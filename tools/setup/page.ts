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

/** A browser obeys only the last `--disable-features`, so this list repeats what matters of Playwright's own. */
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
  // The address bar's own pages, which would load beside each of ours.
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxPopup',
];

const BROWSER = {
  args: [
    // The desktop window lets the page read its own pictures in the same way.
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
 * Each process has a browser of its own. One browser for all would draw all pages in a single thread, for which the
 * tests would wait in turn, and a reset of the graphics card would hit all of them.
 */
export function openBrowser(): Promise<Browser> {
  return chromium.launch({ executablePath: ensureBrowser(), ...BROWSER });
}

/**
 * When many pages share the cores, none prepares anything in advance, and one worker paints the ground: several workers
 * would finish sooner, but take twice the processor time, since each has to warm up.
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
 * Runs in the page, before its own script. The match still draws each frame, but the browser doesn't show the page,
 * which is slow without a graphics card. The ground's pieces are a green pixel each, on which shadows and fog still
 * show: painting them would take longer than all the rest of a match's start.
 */
function leaveUnseen(): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync('body { opacity: 0 }');
  document.adoptedStyleSheets = [sheet];

  /** Answers as the worker that paints the ground would. */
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
  /** A browser that several games share, each with its own storage. Without it, the game gets a browser to itself. */
  browser?: Browser;
  /** In `npm test`, sound is off unless a test asks for it, because it costs time. */
  hasSound?: boolean;
  /** In `npm test`, the page isn't shown unless a test asks for it, because that is slow. */
  hasPicture?: boolean;
}

/** Opens the real page from disk in a headless browser, with `drovane` in reach (see src/page/test-entry.ts). */
export async function openGame(gameWindow: GameWindow = {}): Promise<OpenGame> {
  const { width = 1280, height = 800, browser, hasSound = !isAmongMany, hasPicture = !isAmongMany } = gameWindow;
  if (!isAmongMany) await buildWhenStale('test-entry', TEST_FOLDER);
  const home = browser ?? (await openBrowser());
  // Without a graphics card, the picture that drifts behind the menus would keep the processor busy.
  const page = await home.newPage({ viewport: { width, height }, reducedMotion: 'reduce' });
  const close = () => (browser ? page.close() : home.close());
  page.setDefaultTimeout(PATIENCE_MS);
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.stack ?? error.message));
  page.on('console', (message) => {
    // Optional pictures may be absent. Code that needs a file reports its loss itself.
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
