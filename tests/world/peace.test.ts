/*
 * Checks that during peace a side is kept off tiles that `peaceCells` assigns to another, while
 * the owner and neutral units pass.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { peaceBlocked, peaceShields } from '../../src/match/world/peace';
import { clock, ground, match } from '../../src/match/world/state';
import { emptyWorld } from './fixture';

beforeEach(() => emptyWorld());

test('in peace time no side may enter the ground of others', () => {
  match.peaceTime = 5;
  ground.peaceCells = new Array(160 * 160).fill('enemy');
  assert.deepEqual(
    [peaceBlocked('player', 3, 3), peaceBlocked('enemy', 3, 3), peaceBlocked('neutral', 3, 3)],
    [true, false, false],
  );
  assert.equal(peaceShields('player', { side: 'enemy' }), true);
  // Five minutes are 300 seconds, and the peace is already over at that very moment.
  clock.gameTime = 300;
  assert.equal(peaceBlocked('player', 3, 3), false);
});
