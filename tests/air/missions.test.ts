import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { airStatus } from '../../src/match/air/bases';
import {
  airFormationOffset,
  airLandAt,
  airLandNearest,
  airLaunchMission,
  airOffsetWp,
  airOpSet,
  airRtb,
  airTrainSideCancel,
} from '../../src/match/air/missions';
import { haltUnit, issueMove } from '../../src/match/orders/moves';
import { distBetween } from '../../src/match/world/geometry';
import { ground } from '../../src/match/world/state';
import { buildAirfield, park, play, startFlyingDay } from './flying-day';

beforeEach(() => startFlyingDay());

test('aircraft that start together fly in a V behind the first', () => {
  const leg = { from: { x: 0, y: 0 }, to: { x: 100, y: 0 } };
  assert.deepEqual(
    [0, 1, 2, 3].map((k) => airOffsetWp(leg.to, leg.from, airFormationOffset(k))),
    [
      { x: 100, y: 0 },
      { x: 80, y: -26 },
      { x: 80, y: 26 },
      { x: 60, y: -52 },
    ],
  );
});

test('a jet flies its patrol route to the end, then patrols between there and its base', () => {
  const base = buildAirfield();
  const [jet, awayFromBase] = park(base, 'FIGHTER', 'FIGHTER');
  awayFromBase.homeBaseId = null;
  const route = [
    { x: base.x + 600, y: base.y },
    { x: Number.NaN, y: 0 },
    { x: base.x + 600, y: base.y + 700 },
  ];
  assert.deepEqual(airLaunchMission(base, [jet, awayFromBase], route, true), [jet]);
  assert.deepEqual(airLaunchMission(base, [jet], [{ x: Number.NaN, y: 0 }], true), []);
  let reachedCorner = false;
  play(40, () => {
    reachedCorner ||= distBetween(jet, route[0]) < 60;
    return jet.state === 'patrol';
  });
  assert.ok(reachedCorner);
  assert.deepEqual(jet.order.patrolB, route[2]);
  assert.ok(distBetween(jet.order.patrolA!, base) < 300, 'the patrol starts near the base');
});

test('an Air Operation keeps its jets at its point and sends them back after service, but not those called home', () => {
  const base = buildAirfield();
  const [fighter, rapier, slow, stealth] = park(base, 'FIGHTER', 'RAPIER', 'BOMBER', 'B2');
  const point = { x: base.x, y: base.y + 900 };
  assert.ok(!airOpSet(base, ground.WORLD_W + 1, 100));
  assert.ok(airOpSet(base, point.x, point.y));
  play(60);
  for (const jet of [fighter, rapier, slow]) assert.ok(distBetween(jet, point) < 350, jet.type);
  assert.equal(stealth.state, 'docked');

  airRtb(rapier);
  fighter.ammo = 0;
  let wasHome = false;
  play(200, () => {
    wasHome ||= airStatus(fighter) === 'Refuelling';
    return wasHome && airStatus(rapier) === 'Ready' && fighter.state === 'idle' && distBetween(fighter, point) < 350;
  });
  assert.ok(wasHome);
  assert.equal(fighter.state, 'idle');
  assert.equal(airStatus(rapier), 'Ready');

  // An order takes a jet out of the operation; the others follow when the point moves.
  haltUnit(fighter, false);
  airOpSet(base, point.x, point.y - 500);
  play(15);
  assert.ok(distBetween(fighter, point) < 350);
  assert.ok(distBetween(slow, point) > 350);
  airOpSet(base, null, null);
  assert.equal(base.deck.airOp, null);
});

test('an aircraft lands at a base with a free place; a full or unfinished base refuses it with a reason', () => {
  const [home, other, site] = [buildAirfield(), buildAirfield(20), buildAirfield(-20)];
  const [jet] = park(home, 'FIGHTER');
  assert.equal(airLandAt(jet, home)?.text, 'not airborne');
  issueMove(jet, other.x, other.y + 400);
  play(12);
  const full = park(other, ...Array.from({ length: 12 }, () => 'FIGHTER' as const));
  site.constructing = true;
  assert.equal(airLandAt(jet, other)?.text, 'Airfield is full');
  assert.equal(airLandAt(jet, site)?.text, 'Airfield is not ready');
  full[0].dead = true;
  assert.equal(airLandNearest(jet), null);
  assert.equal(jet.homeBaseId, other.id);
  play(60, () => airStatus(jet) === 'Ready');
  assert.ok(distBetween(jet, other) < 200);
});

test('cancelling a rotorcraft loses progress only if it was the one in training', () => {
  const base = buildAirfield();
  for (const [at, clock] of [
    [1, 0],
    [2, 5],
    [0, 5],
  ] as const) {
    base.trainQueue = ['FIGHTER', 'HELICOPTER', 'GUNSHIP'];
    base.trainSideT = 5;
    airTrainSideCancel(base, at);
    assert.equal(base.trainSideT, clock);
  }
});
