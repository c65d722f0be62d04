import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { ROOT } from './setup/paths';

/** Runs the linter for `npm run check:lint`, and for `npm run fix`, which also mends what it can. */
export function run(options: string[]): number {
  const linter = join(ROOT, 'node_modules/@biomejs/biome/bin/biome');
  return spawnSync(process.execPath, [linter, 'check', ...options], { cwd: ROOT, stdio: 'inherit' }).status ?? 1;
}
