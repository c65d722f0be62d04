import { join } from 'node:path';
import { context } from 'esbuild';
import { playInWindow } from '../src/shell/main';
import { buildWhenStale } from './build';
import { ensureBrowser } from './setup/machine';
import { GAME_FOLDER } from './setup/paths';

/** `npm start` opens the game in its own window. Without a screen, it serves the game at a local address. */
export async function run(): Promise<void> {
  await buildWhenStale('main', GAME_FOLDER);
  if (hasDisplay()) await playInWindow(ensureBrowser(), join(GAME_FOLDER, 'index.html'));
  else await serveForBrowser();
}

function hasDisplay(): boolean {
  return process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

async function serveForBrowser(): Promise<void> {
  const { port } = await (await context({})).serve({ host: '127.0.0.1', servedir: GAME_FOLDER });
  console.log('This machine has no display, so Drovane opens no window of its own.');
  console.log(`Play it in a browser at http://127.0.0.1:${port}/ and end it with Ctrl+C.`);
}
