/*
 * Searches the TypeScript sources under `src` as plain text for calls of `pending`, and prints the
 * names passed to them, then a total.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from './setup/paths';

/** `npm run pending`: the functions that nobody has built yet, by file. */
export async function run(): Promise<void> {
  const folder = join(ROOT, 'src');
  let count = 0;
  for (const name of readdirSync(folder, { recursive: true, encoding: 'utf8' }).sort()) {
    if (!name.endsWith('.ts')) continue;
    const text = readFileSync(join(folder, name), 'utf8');
    // Only a name in single quotes counts, though it may stand on the next line: `pending(name)`
    // is passed over.
    const functions = [...text.matchAll(/\bpending\(\s*'([^']+)'/g)].map((found) => found[1]);
    if (functions.length === 0) continue;
    // A name that occurs twice counts twice.
    count += functions.length;
    console.log(`src/${name}\n  ${functions.join(', ')}`);
  }
  console.log(count === 0 ? 'Nothing is pending.' : `${count} functions are pending.`);
}
