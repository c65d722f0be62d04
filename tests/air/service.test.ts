import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { issueMove } from '../../src/match/orders/moves';
import { makeUnit } from '../../src/match/world/entity';
import { getOil } from '../../src/match/world/oil';
import { sides } from '../../src/match/world/state';
import { buildAirfield, play, startFlyingDay } from './flying-day';

beforeEach(() => startFlyingDay());

test('a helicopter is repaired for oil wherever it hovers at a working Airfield', () => {
  const base = buildAirfield();
  // At the end of the runway, far from the middle.
  const atEnd = makeUnit('HELICOPTER', base.x + 150, base.y, 'player');
  const away = makeUnit('HELICOPTER', base.x + 300, base.y, 'player');
  atEnd.hp = 100;
  away.hp = 100;
  const before = getOil('player');
  play(2.1);
  assert.deepEqual([atEnd.hp, away.hp], [132, 100]);
  assert.equal(before - getOil('player'), 8);
  sides.slotOil.player = 1;
  play(2);
  assert.equal(atEnd.hp, 132);
  sides.slotOil.player = 900;
  issueMove(away, base.x, base.y);
  play(20);
  assert.deepEqual([atEnd.hp, away.hp], [300, 300]);
});

test('a Drone Carrier builds four drones, sends them out at enemies and takes them back', () => {
  const carrier = makeUnit('DRONE_CARRIER', 2500, 2500, 'player');
  play(21);
  assert.deepEqual([carrier.drones!.droneIds.length, carrier.drones!.dronesStored], [4, 4]);
  const enemy = makeUnit('INFANTRY', 2600, 2500, 'player2');
  enemy.hp = 60;
  play(1);
  assert.equal(carrier.drones!.dronesStored, 0);
  play(30, () => enemy.dead);
  assert.ok(enemy.dead);
  play(15, () => carrier.drones!.dronesStored === 4);
  assert.equal(carrier.drones!.dronesStored, 4);
});
