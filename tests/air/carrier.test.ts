import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { airStatus } from '../../src/match/air/bases';
import { carrierLaunchAll, carrierRecallAll } from '../../src/match/air/carrier-deck';
import { carrierHullHit, carrierHullInRect } from '../../src/match/air/carrier-hull';
import { carrierPickForBuild, carrierStatusText, carrierTrimSelection } from '../../src/match/air/wing-places';
import { doDamage } from '../../src/match/combat/damage';
import { issueMove } from '../../src/match/orders/moves';
import { type AirBase, makeUnit, type Unit } from '../../src/match/world/entity';
import { T_WATER } from '../../src/match/world/match-setup';
import { clock } from '../../src/match/world/state';
import { park, play, startFlyingDay } from './flying-day';

beforeEach(() => startFlyingDay(T_WATER));

const makeCarrier = (x = 2500, y = 2500) => makeUnit('AIRCRAFT_CARRIER', x, y, 'player') as Unit & AirBase;

test('a moving carrier builds jets, launches one per second and takes them back', () => {
  const ship = makeCarrier();
  ship.trainQueue = ['FIGHTER', 'BOMBER'];
  play(29);
  assert.deepEqual(ship.trainQueue, [], 'a type that no carrier can build leaves the queue');
  const jets = [...park(ship, 'RAPIER', 'FIGHTER')];
  issueMove(ship, 3200, 2500);
  carrierLaunchAll(ship);
  const starts: number[] = [];
  play(20, () => {
    for (const jet of jets)
      if (jet.flight.deckPhase === 'launching' && jet.flight.deckT < 0.02) starts.push(clock.gameTime);
    return carrierStatusText(ship).includes('3 airborne') && jets.every((jet) => jet.state !== 'docked');
  });
  assert.ok(starts[1] - starts[0] > 0.95, String(starts));
  assert.equal(carrierRecallAll(ship), 3);
  play(90, () => carrierStatusText(ship).includes('3 ready'));
  assert.equal(carrierStatusText(ship), 'Aircraft: 3 / 8 (3 ready · 0 airborne · 0 servicing)');
  assert.equal(ship.state, 'moving');
});

test('a jet that is lost on the deck doesn’t keep the others from landing', () => {
  const ship = makeCarrier();
  const jets = park(ship, 'FIGHTER', 'FIGHTER', 'FIGHTER');
  carrierLaunchAll(ship);
  play(10);
  carrierRecallAll(ship);
  play(60, () => jets.some((jet) => airStatus(jet) === 'Landing'));
  doDamage(
    jets.find((jet) => airStatus(jet) === 'Landing'),
    9999,
  );
  play(60);
  assert.equal(jets.filter((jet) => !jet.dead && jet.state === 'docked').length, 2);
});

test('a jet that gets an order while it lands takes off again once it is parked', () => {
  const ship = makeCarrier();
  const [jet] = park(ship, 'FIGHTER');
  issueMove(jet, 2500, 2000);
  play(10, () => jet.state !== 'docked');
  carrierRecallAll(ship);
  play(60, () => airStatus(jet) === 'Landing');
  issueMove(jet, 2500, 1500);
  play(40, () => jet.y < 1700);
  assert.ok(jet.y < 1700);
});

test('selected carriers share out the new jets, and their parked jets leave the selection', () => {
  const [one, two] = [makeCarrier(), makeCarrier(3000, 3000)];
  const built = [0, 1, 2].map(() => {
    const ship = carrierPickForBuild([two, one])!;
    ship.trainQueue.push('FIGHTER');
    return ship.id;
  });
  assert.deepEqual(built, [one.id, two.id, one.id]);
  const [jet] = park(one, 'FIGHTER');
  const selection = new Set([one.id, jet.id]);
  assert.equal(carrierTrimSelection(selection), 1);
  assert.deepEqual([...selection], [one.id]);
  assert.equal(carrierTrimSelection(new Set([two.id, jet.id])), 0);
});

test('a click or a box hits a carrier only on its turned hull', () => {
  const ship = makeCarrier(1000, 1000);
  ship.facingAngle = Math.PI / 4;
  assert.ok(carrierHullHit(ship, 1055, 1055));
  assert.ok(!carrierHullHit(ship, 1055, 945));
  assert.ok(carrierHullInRect(ship, 1040, 1040, 1060, 1060));
  // Inside the ship's bounding box, but outside its hull.
  assert.ok(!carrierHullInRect(ship, 1040, 940, 1060, 960));
});
