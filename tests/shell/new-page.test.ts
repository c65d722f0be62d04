import assert from 'node:assert/strict';
import fs, { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { putInPlace } from '../../tools/build';

test('the old page stays in place while a virus scanner still locks the new one', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'drovane-'));
  t.after(() => rmSync(home, { recursive: true }));
  const [page, fresh] = ['old', 'new'].map((name) => {
    mkdirSync(join(home, name));
    writeFileSync(join(home, name, '.built-from'), name);
    return join(home, name);
  });
  const { renameSync } = fs;
  let isHeld = true;
  t.mock.method(fs, 'renameSync', (from: string, to: string) => {
    if (isHeld && from === fresh) throw new Error('EPERM');
    renameSync(from, to);
  });
  syncBuiltinESMExports();

  const isPlaced = putInPlace(fresh, page);
  assert.equal(readFileSync(join(page, '.built-from'), 'utf8'), 'old');
  isHeld = false;
  await isPlaced;
  assert.equal(readFileSync(join(page, '.built-from'), 'utf8'), 'new');
  assert.deepEqual(readdirSync(home), ['old']);
});
