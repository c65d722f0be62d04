import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { test } from 'node:test';
import { WebSocket } from 'ws';

test('the online host answers when asked for its health, and ends well when told to', async () => {
  const starter = join(import.meta.dirname, '../../tools/run.mjs');
  const host = spawn(process.execPath, [starter, 'relay', '--port', '0'], { stdio: ['ignore', 'pipe', 'inherit'] });
  const [line] = await once(createInterface(host.stdout), 'line');
  const port = /port (\d+)/.exec(line)![1];
  assert.equal((await fetch(`http://127.0.0.1:${port}/health`)).status, 200);
  const player = new WebSocket(`ws://127.0.0.1:${port}`);
  await once(player, 'open');
  host.kill('SIGTERM');
  const [[code], [exitCode]] = await Promise.all([once(player, 'close'), once(host, 'exit')]);
  assert.deepEqual([code, exitCode], [1001, 0]);
});
