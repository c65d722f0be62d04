import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { connect } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { test } from 'node:test';
import { WebSocket } from 'ws';

/** On Windows a process can't be asked to end: it is killed at once. */
const skip = process.platform === 'win32';

test('the online relay answers a health check, and ends cleanly when told to', { skip }, async () => {
  const starter = join(import.meta.dirname, '../../tools/run.mjs');
  const host = spawn(process.execPath, [starter, 'relay', '--port', '0'], { stdio: ['ignore', 'pipe', 'inherit'] });
  const [line] = await once(createInterface(host.stdout), 'line');
  const port = /port (\d+)/.exec(line)![1];
  // Closing the output of the relay's log must not end its matches.
  host.stdout.destroy();
  assert.equal((await fetch(`http://127.0.0.1:${port}/health`)).status, 200);
  const player = new WebSocket(`ws://127.0.0.1:${port}`);
  await once(player, 'open');
  // A client that never sends anything must not delay the end.
  const silent = connect(Number(port), '127.0.0.1').on('error', () => {});
  await once(silent, 'connect');
  host.kill('SIGTERM');
  const [[code], [exitCode]] = await Promise.all([once(player, 'close'), once(host, 'exit')]);
  assert.deepEqual([code, exitCode], [1001, 0]);
});
