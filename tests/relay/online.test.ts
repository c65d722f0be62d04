import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { connect } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { test } from 'node:test';
import { WebSocket } from 'ws';

/** On Windows nobody can ask a process to end: it is gone at once. */
const skip = process.platform === 'win32';

test('the online host answers when asked for its health, and ends well when told to', { skip }, async () => {
  const starter = join(import.meta.dirname, '../../tools/run.mjs');
  const host = spawn(process.execPath, [starter, 'relay', '--port', '0'], { stdio: ['ignore', 'pipe', 'inherit'] });
  const [line] = await once(createInterface(host.stdout), 'line');
  const port = /port (\d+)/.exec(line)![1];
  // Whoever has read enough of its log takes no match along.
  host.stdout.destroy();
  assert.equal((await fetch(`http://127.0.0.1:${port}/health`)).status, 200);
  const player = new WebSocket(`ws://127.0.0.1:${port}`);
  await once(player, 'open');
  // Somebody who never says what he wants holds nothing up.
  const silent = connect(Number(port), '127.0.0.1').on('error', () => {});
  await once(silent, 'connect');
  host.kill('SIGTERM');
  const [[code], [exitCode]] = await Promise.all([once(player, 'close'), once(host, 'exit')]);
  assert.deepEqual([code, exitCode], [1001, 0]);
});
