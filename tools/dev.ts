import { join } from 'node:path';
import { context } from 'esbuild';
import { copyAssets, pageOptions } from './build';
import { ROOT } from './setup/paths';

const FOLDER = join(ROOT, '.cache/dev');
/** esbuild's server tells the page of every rebuild. */
const RELOAD_ON_CHANGE = "new EventSource('/esbuild').addEventListener('change', () => location.reload());";

/** `npm run dev`: serves the page to a plain browser, which loads it again after every change. */
export async function run(): Promise<void> {
  copyAssets(FOLDER);
  const options = pageOptions('main', FOLDER);
  const building = await context({ ...options, logLevel: 'info', banner: { js: RELOAD_ON_CHANGE } });
  await building.watch();
  const { port } = await building.serve({ host: '127.0.0.1', servedir: FOLDER });
  console.log(`Drovane is at http://127.0.0.1:${port}/ and loads again when a file changes. Ctrl+C ends it.`);
}
