import assert from 'node:assert/strict';
import { test } from 'node:test';
import { mpCleanSlot, mpCleanSpawns } from '../../src/multiplayer/session/clean-settings';

test('a guest accepts only valid settings for a slot from the host', () => {
  const fallback = { type: 'closed', team: 0, colorIdx: 5, name: '', personality: 'normal', coOf: null, mpPid: null };
  const cases: [raw: unknown, clean: object][] = [
    [undefined, {}],
    [{ type: 'admin', team: 9, colorIdx: 8, personality: 'toString', coOf: 'neutral' }, {}],
    [{ type: 'ai', team: 1.5, colorIdx: '3', personality: ['calm'], coOf: 7 }, { type: 'ai' }],
    [
      { type: 'human', team: 8, colorIdx: 7, personality: 'calm', coOf: 'player2', name: '<Bob> & "Eve"', pid: 3 },
      { type: 'human', team: 8, colorIdx: 7, personality: 'calm', coOf: 'player2', name: 'Bob  Eve', mpPid: 3 },
    ],
    [{ name: 'A'.repeat(21), pid: '3' }, { name: 'A'.repeat(20) }],
  ];
  for (const [raw, clean] of cases) assert.deepEqual(mpCleanSlot(raw, { colorIdx: 5 }), { ...fallback, ...clean });
  assert.equal(mpCleanSlot({}, { colorIdx: -1 }).colorIdx, 0);
});

test('a guest accepts from the host only start positions that exist', () => {
  assert.deepEqual(mpCleanSpawns({ 0: 3, '01': 2, 8: 1, 2: 8, 3: '4', 4: -1 }), { 0: 3 });
  assert.deepEqual(mpCleanSpawns('0'), {});
});
