import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { airRunFireOk } from '../../src/match/air/attack-passes';
import { issueAttack } from '../../src/match/orders/attacks';
import { haltUnit, issueMove } from '../../src/match/orders/moves';
import { stepHeadlessMatch } from '../../src/match/step';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { field, ground, match } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { play, startFlyingDay } from './flying-day';

beforeEach(() => {
  startFlyingDay();
  // Aircraft use no fuel in the sandbox.
  match.sandboxMode = true;
});

/** Plays on and fails as soon as the jet stands still, jumps, turns on the spot or sits at the edge of the map. */
function fly(jet: Unit, seconds: number, done: () => boolean = () => false): number {
  const { speed, turnRate } = jet.def;
  stepHeadlessMatch();
  let { x, y, facingAngle } = jet;
  let atEdge = 0;
  stepHeadlessMatch();
  return play(seconds, () => {
    if (jet.dead) return true;
    const step = Math.hypot(jet.x - x, jet.y - y) * 60;
    const turn = Math.abs(Math.sin((jet.facingAngle - facingAngle) / 2)) * 2 * 60;
    assert.ok(step > speed * 0.24 && step < speed * 2.6, `${jet.type} flew at ${step} px/s`);
    assert.ok(turn < turnRate * 4.01, `${jet.type} turned at ${turn} rad/s`);
    ({ x, y, facingAngle } = jet);
    atEdge = Math.min(x, y, ground.WORLD_W - x, ground.WORLD_H - y) < 9 ? atEdge + 1 : 0;
    assert.ok(atEdge < 30, `${jet.type} sticks to the edge`);
    return done();
  });
}

for (const [type, prey, passes] of [
  ['FIGHTER', 'POWER_PLANT', 3],
  ['BOMBER', 'COMMAND_CENTER', 2],
  ['RAPIER', 'DRONE_CARRIER', 1],
] as const) {
  test(`${type} destroys ${prey} in passes and then circles`, () => {
    const jet = makeUnit(type, 2000, 2000, 'player');
    const target =
      prey === 'DRONE_CARRIER' ? makeUnit(prey, 2600, 2200, 'player2') : makeBuilding(prey, 80, 68, 'player2');
    issueAttack(jet, target.id);
    let turns = 0;
    let wasNearing = true;
    let last = Number.POSITIVE_INFINITY;
    fly(jet, 60, () => {
      const distance = Math.hypot(jet.x - target.x, jet.y - target.y);
      if (wasNearing && distance > last) turns++;
      wasNearing = distance < last;
      last = distance;
      return target.dead;
    });
    assert.ok(target.dead);
    assert.ok(turns >= passes, `${turns} passes`);
    const { x, y } = jet;
    fly(jet, 20);
    assert.equal(jet.state, 'idle');
    assert.ok(Math.hypot(jet.x - x, jet.y - y) < 600);
  });
}

test('jets sent into a corner of the map turn back and stay on the map', () => {
  const types: UnitType[] = ['FIGHTER', 'RAPIER', 'BOMBER', 'AWACS', 'B2', 'STEALTH_BOMBER'];
  for (const [i, type] of types.entries()) {
    const jet = makeUnit(type, 400, 300 + i * 40, 'player');
    issueMove(jet, 0, 0);
    fly(jet, 15);
    assert.equal(jet.state, 'idle', type);
  }
});

test('a jet that holds its position goes on circling when its target has flown out of reach', () => {
  const jet = makeUnit('FIGHTER', 2000, 2000, 'player');
  haltUnit(jet, true);
  const drone = makeUnit('SPY_DRONE', 2080, 2000, 'player2');
  issueMove(drone, 4000, 2000);
  fly(jet, 30);
  assert.ok(Math.hypot(jet.x - 2000, jet.y - 2000) < 600);
});

test('a jet that circles leaves a trail like one on a move', () => {
  for (const type of ['FIGHTER', 'BOMBER', 'STEALTH_BOMBER', 'RAPIER', 'AWACS'] as const) {
    const jet = makeUnit(type, 2000, 2000, 'player');
    const trailAfter = (seconds: number) => {
      field.airTrails.length = 0;
      fly(jet, seconds);
      return field.airTrails.length;
    };
    const circling = trailAfter(1.5);
    issueMove(jet, 4000, 2000);
    const moving = trailAfter(1.5);
    assert.ok(circling > 0 && Math.abs(circling - moving) < moving / 4, `${type}: ${circling} and ${moving} points`);
    jet.dead = true;
  }
});

test('a jet fires only at what is ahead of it, a bomber only at what is below it', () => {
  const cases: [UnitType, x: number, y: number, may: boolean][] = [
    ['FIGHTER', 100, 84, true],
    ['FIGHTER', 100, 85, false],
    ['FIGHTER', -1, 0, false],
    ['BOMBER', -8, 24, true],
    ['BOMBER', -9, 0, false],
    ['BOMBER', 40, 25, false],
    ['B2', -1, 0, false],
    ['GUNSHIP', -100, 0, true],
  ];
  for (const [type, x, y, may] of cases) {
    const craft = makeUnit(type, 1000, 1000, 'player');
    craft.facingAngle = 0;
    assert.equal(airRunFireOk(craft, UDEF[type], 1000 + x, 1000 + y), may, `${type} at ${x}, ${y}`);
  }
});

test('units and towers that can fire at aircraft bring down a jet that circles over them', () => {
  for (const type of ['ANTIAIR', 'ROCKET_LAUNCHER', 'FIGHTER', 'RAPIER', 'SAM_TOWER'] as const) {
    startFlyingDay();
    match.sandboxMode = true;
    const jet = makeUnit('AWACS', 2000, 2000, 'player');
    jet.hp = 200;
    if (type === 'SAM_TOWER') makeBuilding(type, 64, 62, 'player2').powered = true;
    else makeUnit(type, 2050, 2000, 'player2');
    play(60, () => jet.dead);
    assert.ok(jet.dead, type);
  }
});
