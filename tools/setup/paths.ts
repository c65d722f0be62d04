import { join } from 'node:path';

export const ROOT = join(import.meta.dirname, '../..');
/** The game as players get it. */
export const GAME_FOLDER = join(ROOT, 'dist');
/** The same page with the test entry. */
export const TEST_FOLDER = join(ROOT, 'dist-test');
/** Files that only this machine needs. They can be deleted at any time. */
export const CACHE_FOLDER = join(ROOT, '.cache');
