import { join } from 'node:path';
import { context } from 'esbuild';
import { copyAssets, pageOptions } from './build';
import { CACHE_FOLDER } from './setup/paths';

const FOLDER = join(CACHE_FOLDER, 'dev');

/** `npm run dev`: serves the page to a plain browser, which loads it again after every change. */
export async function run(): Promise<void> {
  copyAssets(FOLDER);
  const building = await context({ ...pageOptions('dev-entry', FOLDER), logLevel: 'info' });
  await building.watch();
  const { port } = await building.serve({ host: '127.0.0.1', servedir: FOLDER });
  const address = `http://127.0.0.1:${port}/`;
  console.log(`Drovane is at ${address} and loads again when a file changes. Ctrl+C ends it.`);
  console.log(`A battle in its ninth minute: ${address}?seed=7&seats=normal,aggressive&minute=8`);
}
