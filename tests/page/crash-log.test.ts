import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crashLogPrune } from '../../src/page/diagnostics/crash-log';

test('the crash log drops entries that are old or come from another build', () => {
  const now = Date.parse('2026-12-21T12:00:00.000Z');
  const entry = (message: string, daysOld: number, version = '2') => {
    const time = new Date(now - daysOld * 86_400_000).toISOString();
    return { type: 'error', time, version, message, stack: '', snapshot: {} };
  };
  const log = [
    entry('old', 3.001),
    entry('young', 2.9),
    entry('other build', 0, '1'),
    entry('no build', 0, ''),
    entry('from a clock that ran ahead', -1),
    { ...entry('undated', 0), time: 'yesterday' },
  ];
  const left = (version: string) => crashLogPrune(log, version, now).map(({ message }) => message);
  assert.deepEqual(left('2'), ['young', 'no build', 'from a clock that ran ahead']);
  assert.deepEqual(left('?'), ['young', 'other build', 'no build', 'from a clock that ran ahead']);
});
