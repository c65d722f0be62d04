import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { doSellBuilding } from '../../src/match/economy/selling';
import { ejectGarrison } from '../../src/match/movement/garrison';
import { carryOut } from '../../src/match/order';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { T_WATER } from '../../src/match/world/match-setup';
import { ground } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

beforeEach(() => emptyWorld());

test('soldiers stay in a bunker that is surrounded by water, unless the bunker is sold', () => {
  ground.tileMap?.fill(T_WATER);
  const bunker = makeBuilding('BUNKER', 50, 50, 'player');
  const crew = [makeUnit('INFANTRY', 0, 0, 'player'), makeUnit('RANGER', 0, 0, 'player')];
  for (const soldier of crew) soldier.state = 'garrisoned';
  bunker.garrisoned = crew.map((soldier) => soldier.id);
  assert.equal(ejectGarrison(bunker), 0);
  doSellBuilding(bunker);
  assert.deepEqual([bunker.garrisoned, crew[1].state, crew[1].x, crew[1].y], [[], 'idle', 51.5 * 32, 50.5 * 32]);
});

test('a player calls only their own soldiers out of an ally’s bunker, but its owner calls out everybody', () => {
  emptyWorld({ player: { team: 1 }, player2: { type: 'human', team: 1 } });
  const bunker = makeBuilding('BUNKER', 50, 50, 'player');
  const crew = (['player', 'player2'] as const).map((side) => makeUnit('INFANTRY', 0, 0, side));
  for (const [caller, left] of [
    ['player2', ['garrisoned', 'idle']],
    ['player', ['idle', 'idle']],
  ] as const) {
    for (const soldier of crew) soldier.state = 'garrisoned';
    bunker.garrisoned = crew.map(({ id }) => id);
    carryOut({ action: 'EJECT', buildingId: bunker.id }, caller);
    assert.deepEqual(
      crew.map(({ state }) => state),
      left,
    );
  }
});
