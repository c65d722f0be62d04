import assert from 'node:assert/strict';
import { test } from 'node:test';
import { buildPeaceZones } from '../../src/match/map/peace-zones';
import { rebuildSlotMap } from '../../src/match/world/seats';
import { ground, match } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

const SPAWNS = [
  { side: 'player' as const, tx: 20, ty: 40 },
  { side: 'enemy' as const, tx: 60, ty: 40 },
];

test('the border runs half-way between two rivals, and allies have none', () => {
  emptyWorld();
  rebuildSlotMap();
  match.peaceTime = 10;
  buildPeaceZones(SPAWNS);
  const cells = ground.peaceCells ?? [];
  // Column 40 is equally near to both starts, so the first one gets it.
  assert.deepEqual([cells[40], cells[41]], ['player', 'enemy']);
  assert.equal(ground.peaceBorders?.length, 160);
  assert.deepEqual(ground.peaceBorders?.[1], [41 * 32, 32, 41 * 32, 64]);

  emptyWorld({ player: { team: 2 }, enemy: { team: 2 } });
  rebuildSlotMap();
  match.peaceTime = 10;
  buildPeaceZones(SPAWNS);
  assert.equal(ground.peaceCells?.[41], 'enemy');
  assert.deepEqual(ground.peaceBorders, []);
});

test('without peace time or a rival there are no zones', () => {
  emptyWorld();
  buildPeaceZones(SPAWNS);
  assert.equal(ground.peaceCells, null);
  match.peaceTime = 5;
  buildPeaceZones(SPAWNS.slice(1));
  assert.equal(ground.peaceCells, null);
});
