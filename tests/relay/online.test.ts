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
/** Makes a process write to its error output all the time. */
const COMPLAINS = 'data:text/javascript,setInterval(() => console.error("a warning"), 1).unref()';

test('the online relay answers a health check, and ends cleanly when told to', { skip }, async () => {
  const starter = join(import.meta.dirname, '../../tools/run.mjs');
  const command = ['--import', COMPLAINS, starter, 'relay', '--port', '0'];
  const host = spawn(process.execPath, command, { stdio: ['ignore', 'pipe', 'pipe'] });
  const [line] = await once(createInterface(host.stdout), 'line');
  const port = /port (\d+)/.exec(line)![1];
  // Closing the relay's outputs must not end its matches.
  host.stdout.destroy();
  host.stderr.destroy();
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
