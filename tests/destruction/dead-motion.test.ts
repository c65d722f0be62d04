import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { moveDead } from '../../src/match/destruction/dead-motion';
import { makeUnit, type Unit } from '../../src/match/world/entity';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';

beforeEach(() => emptyWorld());

function bodyOf(type: UnitType, fields: Partial<Unit>): Unit {
  return Object.assign(makeUnit(type, 1000, 1000, 'player'), { dead: true, hp: 0 }, fields);
}

function pass(body: Unit, seconds: number): void {
  for (let i = 0; i < Math.round(seconds * 60); i++) moveDead(body, 1 / 60);
}

test('a body thrown along one axis slides and comes to rest', () => {
  const body = bodyOf('INFANTRY', { corpseVY: 100 });
  pass(body, 3);
  assert.equal(body.x, 1000);
  assert.ok(body.y > 1010 && body.y < 1050, `y ${body.y}`);
  assert.deepEqual([body.corpseVX, body.corpseVY], [0, 0]);
});

test('a ship heels to port as far as it should and stops burning once it has sunk', () => {
  const ship = bodyOf('DESTROYER', { burning: true, sinkTime: 2, sinkListTarget: -0.5, sinkListRate: 1 });
  pass(ship, 1);
  assert.equal(ship.sinkList, -0.5);
  assert.ok(ship.burning);
  pass(ship, 1.1);
  assert.equal(ship.burning, false);
});

test('an aircraft drifts through its whole fall and hits the ground once', () => {
  const plane = bodyOf('HELICOPTER', { crashFall: 1, crashAlt0: 40, crashAlt: 40, crashPeak: 40, crashVX: 60 });
  pass(plane, 2);
  assert.ok(plane.crashHit);
  assert.equal(plane.crashAlt, 0);
  assert.ok(plane.x > 1005 && plane.x < 1067, `x ${plane.x}`);
});
