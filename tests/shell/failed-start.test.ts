import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { compileShell, exit, launchGame } from './game-process';

/** Scripts that act as a failing browser, and what the player reads then. */
const CASES: [script: string, words: RegExp][] = [
  [
    `echo "[$$:1:ERROR:place.cc:7] No screen" >&2; echo "[$$:2:ERROR:dbus/bus.cc:7] No bus" >&2
    echo "[1:1:ERROR:place.cc:7] write failed" >&2; exit 1`,
    /:\nNo screen\nTo try another/,
  ],
  ['exit 0', /The browser (has )?closed/],
  ['echo "No screen" >&2; sleep 50 & exit 0', /:\nNo screen\nTo try another/],
  ['echo Opening in existing browser session.', /Close that browser and start Drovane again/],
  [`printf '{"id":1,"error":{"message":"Not today"}}\\0' >&4; exec sleep 50`, /Not today/],
];

test('a start that fails says why and ends the game', { skip: process.platform !== 'linux' }, async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'drovane-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const shell = await compileShell(folder);
  const starts = CASES.map(async ([script, words], i) => {
    const home = join(folder, String(i));
    mkdirSync(home);
    writeFileSync(join(home, 'browser'), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
    const game = launchGame(shell, join(home, 'browser'), join(home, 'index.html'), home);
    let said = '';
    game.stderr!.setEncoding('utf8').on('data', (text) => (said += text));
    assert.deepEqual(await exit(game), [1, null], script);
    assert.match(said, words);
  });
  await Promise.all(starts);
});
