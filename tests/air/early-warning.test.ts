import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { awacsState } from '../../src/match/air/early-warning';
import { setPatrol } from '../../src/match/orders/formations';
import { haltUnit, issueMove } from '../../src/match/orders/moves';
import { buildAirfield, park, play, startFlyingDay } from './flying-day';

beforeEach(() => startFlyingDay());

test('an early-warning aircraft goes back to its station after refuelling, until it gets a stop order', () => {
  const base = buildAirfield();
  const [plane] = park(base, 'AWACS');
  issueMove(plane, base.x, base.y + 600);
  play(40, () => awacsState(plane) === 'Patrolling');
  assert.equal(awacsState(plane), 'Patrolling');
  plane.flight.fuel = 20;
  const words: string[] = [];
  play(120, () => {
    const word = awacsState(plane);
    if (words[words.length - 1] !== word) words.push(word);
    return words.length > 3 && word === 'Patrolling';
  });
  assert.deepEqual(
    words.filter((word) => word !== 'Ready to resume'),
    ['Patrolling', 'Returning to Base', 'Landing', 'Refuelling', 'Launching', 'Returning to Patrol', 'Patrolling'],
  );
  haltUnit(plane, false);
  assert.equal(awacsState(plane), 'Holding');
});

test('a patrol order gives an early-warning aircraft its station, too', () => {
  const base = buildAirfield();
  const [plane] = park(base, 'AWACS');
  setPatrol(plane, -100, 3000);
  assert.deepEqual(plane.flight.awacsStation, { x: 8, y: 3000 });
  haltUnit(plane, false);
  play(5);
  assert.equal(plane.state, 'docked');
  assert.deepEqual(base.deck.launchQueue, []);
});
