/*
 * Moves dead bodies, ships and aircraft with moveDead alone, without a match around them. bodyOf
 * sets up the motion by hand, pass runs it at 60 steps per second, and the tests check where it
 * ends and that it does end.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { moveDead } from '../../src/match/destruction/dead-motion';
import { type Fallen, fallen, makeUnit } from '../../src/match/world/entity';
import { type Fields, give } from '../../src/match/world/fields';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';

beforeEach(() => emptyWorld());

function bodyOf(type: UnitType, fields: Fields): Fallen {
  // The fields come in one flat list, but most of them are read back from body.death. They are
  // spread last, so a test can also replace x.
  return fallen(give(makeUnit(type, 1000, 1000, 'player'), { dead: true, hp: 0, ...fields }));
}

function pass(body: Fallen, seconds: number): void {
  for (let i = 0; i < Math.round(seconds * 60); i++) moveDead(body, 1 / 60);
}

test('a body thrown along one axis slides and comes to rest', () => {
  const body = bodyOf('INFANTRY', { corpseVY: 100 });
  pass(body, 3);
  assert.equal(body.x, 1000);
  // Without friction, 3 seconds at 100 would carry the body 300 pixels.
  assert.ok(body.y > 1010 && body.y < 1050, `y ${body.y}`);
  assert.deepEqual([body.death.corpseVX, body.death.corpseVY], [0, 0]);
});

test('a sinking ship heels over no further than its target angle, and stops burning once it has sunk', () => {
  const ship = bodyOf('DESTROYER', { burning: true, sinkTime: 2, sinkListTarget: -0.5, sinkListRate: 1 });
  pass(ship, 1);
  // At a rate of 1 the ship would be at 1 by now, so the target has stopped it, and the negative
  // sign gives the direction.
  assert.equal(ship.death.sinkList, -0.5);
  assert.ok(ship.death.burning);
  pass(ship, 1.1);
  assert.equal(ship.death.burning, false);
});

test('an aircraft drifts through its whole fall and hits the ground once', () => {
  const plane = bodyOf('HELICOPTER', { crashFall: 1, crashAlt0: 40, crashAlt: 40, crashPeak: 40, crashVX: 60 });
  pass(plane, 2);
  assert.ok(plane.death.crashHit);
  assert.equal(plane.death.crashAlt, 0);
  // If the drift went on after the impact, 2 seconds at 60 would take it to about 1120.
  assert.ok(plane.x > 1005 && plane.x < 1067, `x ${plane.x}`);
});

test('an aircraft that is shot down at the edge of the map falls on the map', () => {
  const plane = bodyOf('HELICOPTER', { x: 20, crashFall: 1, crashAlt0: 40, crashAlt: 40, crashPeak: 40, crashVX: -90 });
  pass(plane, 2);
  // Unchecked, the drift of -90 would end near -70, beyond the left edge.
  assert.ok(plane.death.crashHit && plane.x > 0, `x ${plane.x}`);
});
