import assert from 'node:assert/strict';
import { test } from 'node:test';
import { makeUnit } from '../../src/match/world/entity';
import { selection } from '../../src/match/world/state';
import { pruneControlGroups } from '../../src/page/input/control-groups';
import { emptyWorld } from '../world/fixture';

test('a control group keeps soldiers who ride in a transport, but not the dead', () => {
  emptyWorld();
  const [rider, dead] = [makeUnit('INFANTRY', 500, 500, 'player'), makeUnit('INFANTRY', 600, 500, 'player')];
  selection.controlGroups[1] = new Set([rider.id, dead.id]);
  rider.state = 'garrisoned';
  dead.dead = true;
  pruneControlGroups();
  assert.deepEqual([...selection.controlGroups[1]], [rider.id]);
});
