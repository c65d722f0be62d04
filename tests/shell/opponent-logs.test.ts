import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, test } from 'node:test';
import { aiLogStart, aiLogStop, aiLogWrite } from '../../src/shell/opponent-logs';

const HOME = process.platform === 'win32' ? 'USERPROFILE' : 'HOME';
const { [HOME]: realHome, PATH } = process.env;
let home: string;

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'drovane-'));
  mkdirSync(join(home, 'Desktop'));
  // An empty PATH hides the program that knows the real desktop folder, so the folder in `home` is used.
  Object.assign(process.env, { [HOME]: home, PATH: '' });
});

afterEach(() => {
  Object.assign(process.env, { [HOME]: realHome, PATH });
  rmSync(home, { recursive: true });
});

test('each match gets its own log files, and every line is written to the files of its match', async (t) => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.UTC(2031, 4, 6, 7, 8, 9) });
  const opponents = [{ side: 'enemy', personality: 'Calm' }, { side: 'enemy2' }];
  const lines = Array.from({ length: 20 }, (_, i) => `line ${i}`);
  void aiLogStart(opponents);
  void aiLogWrite('enemy', 'first match');
  void aiLogStop();
  void aiLogStart(opponents);
  for (const line of lines) void aiLogWrite('enemy', line);
  void aiLogWrite('player', 'nobody listens');
  assert.deepEqual(await aiLogStop(), { success: true, count: 2 });
  assert.deepEqual(await aiLogStop(), { success: false });

  const name = 'ai-log-enemy-calm-2031-05-06T07-08-09';
  const other = 'ai-log-enemy2-normal-2031-05-06T07-08-09';
  const files = [`${name}-1.txt`, `${name}.txt`, `${other}-1.txt`, `${other}.txt`];
  assert.deepEqual(readdirSync(join(home, 'Desktop')).sort(), files);
  const rule = '─'.repeat(60);
  const around = (text: string) =>
    `DROVANE AI LOG — ENEMY (calm)\nStarted: 2031-05-06T07:08:09.000Z\n${rule}\n\n${text}\n\n${rule}\nLog ended: 2031-05-06T07:08:09.000Z\n`;
  const read = (file: string) => readFileSync(join(home, 'Desktop', file), 'utf8');
  assert.equal(read(`${name}.txt`), around('first match'));
  assert.equal(read(`${name}-1.txt`), around(lines.join('\n')));
});

test('text that could change the path of a log file is refused', async () => {
  const refused = [
    'enemy',
    [null],
    [{ side: 'neutral' }],
    [{ side: '../enemy' }],
    [{ side: 'enemy' }, { side: 'enemy2', personality: '../../x' }],
    [{ side: 'enemy', personality: 'a b' }],
  ];
  for (const sides of refused) {
    assert.deepEqual(await aiLogStart(sides), { success: false, error: 'invalid AI log side' }, JSON.stringify(sides));
  }
  rmSync(join(home, 'Desktop'), { recursive: true });
  const { success, error } = await aiLogStart([{ side: 'enemy' }]);
  assert.equal(success, false);
  assert.match(error!, /ENOENT/);
});
