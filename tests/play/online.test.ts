import assert from 'node:assert/strict';
import { test } from 'node:test';
import { playOnline } from '../../tools/online/game';

test('guests with a slow and unstable connection see the match as it is on the host', async () => {
  const { apart, desyncs, bytesPerSecond, errors } = await playOnline({
    guests: 2,
    allied: true,
    opponents: 1,
    units: 60,
    minutes: 0.2,
    weather: { delayMs: 60, jitterMs: 60, loss: 0.1 },
    troubles: [],
  });
  const { positionPx, ...differences } = apart;
  assert.deepEqual(differences, { missing: 0, extra: 0, hp: 0 });
  // 0 px would mean that no units were compared.
  assert.ok(positionPx > 0 && positionPx < 3, `${positionPx} px`);
  // Seven such guests fit into 5 Mbit a second.
  for (const bytes of bytesPerSecond) assert.ok(bytes > 0 && bytes < 5e6 / 8 / 7, `${bytes} bytes a second`);
  assert.equal(desyncs, 0);
  assert.deepEqual(errors, []);
});
