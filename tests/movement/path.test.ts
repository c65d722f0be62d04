import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { _astarSearch, astar, resetAstarState } from '../../src/match/movement/path/search';
import { ground } from '../../src/match/world/state';

test('x', () => {
  ground.MAP_W = ground.MAP_H = 64;
  ground.tileMap = new Uint8Array(64 * 64);
  ground.buildingGrid = new Uint8Array(64 * 64);
  const t = (p: any) => p.map((q: any) => [(q.x - 16) / 32, (q.y - 16) / 32].join(',')).join(' ') + ' #' + p._iters;
  console.log(t(astar(10, 10, 12, 11, 'land', 'player')));
  console.log(t(astar(10, 10, 14, 11, 'land', 'player')));
  console.log(t(astar(10, 10, 13, 11, 'land', 'player')));
  console.log(t(_astarSearch(10, 10, 20, 14, 'land', 'player', 1)));
  console.log(t(_astarSearch(10, 10, 20, 14, 'land', 'player', 3)));
});
