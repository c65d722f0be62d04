import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { setMapMode } from '../../src/match/map/map-mode';
import { match } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

beforeEach(() => emptyWorld());

test('an unknown map mode is ignored', () => {
  setMapMode('continental');
  setMapMode('toString');
  assert.deepEqual([match.mapMode, match.moreOcean], ['continental', true]);
});
