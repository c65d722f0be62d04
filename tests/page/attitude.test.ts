import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeUnit, type Unit } from '../../src/match/world/entity';
import { clock } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { awacsBankTick, heliAttitudeTick, jetBankTick } from '../../src/page/drawing/rigs/attitude';
import { emptyWorld } from '../world/fixture';

beforeEach(() => emptyWorld());

/** Flies at these shares of the type's full turn rate and speed. Returns the result of the last `tick`. */
function fly<Answer>(e: Unit, seconds: number, tick: (e: Unit) => Answer, { turn = 0, speed = 0 }): Answer {
  const { def } = e;
  let answer = tick(e);
  for (let i = 0; i < seconds * 60; i++) {
    clock.gameTime += 1 / 60;
    e.facingAngle += (turn * def.turnRate) / 60;
    e.x += (speed * def.speed) / 60;
    answer = tick(e);
  }
  return answer;
}

test('each type of aircraft banks into its turns by its own angle', () => {
  const cases: [type: UnitType, tick: (e: Unit) => number, turn: number, bank: number][] = [
    ['RAPIER', jetBankTick, 1, 0.6],
    ['FIGHTER', jetBankTick, -3, -0.6],
    ['B2', jetBankTick, 1, 0.42],
    ['FIGHTER', jetBankTick, 0.5, 0.3],
    ['AWACS', awacsBankTick, 1, 0.55],
    ['GUNSHIP', (e) => heliAttitudeTick(e).bank, 1, 0.3],
    ['THUNDERHAWK', (e) => heliAttitudeTick(e).bank, 1, 0.26],
  ];
  for (const [type, tick, turn, bank] of cases) {
    const settled = fly(makeUnit(type, 900, 900, 'player'), 4, tick, { turn });
    assert.ok(Math.abs(settled - bank) < 0.005, `${type}: ${settled}`);
  }
});

test('a jet keeps its bank in a pause and is level at once when it lands, an AWACS a moment later', () => {
  const jet = makeUnit('RAPIER', 900, 900, 'player');
  const awacs = makeUnit('AWACS', 900, 900, 'player');
  const bank = fly(jet, 2, jetBankTick, { turn: 1 });
  assert.equal(jetBankTick(jet), bank);
  fly(awacs, 2, awacsBankTick, { turn: 1 });
  jet.state = awacs.state = 'docked';
  assert.equal(jetBankTick(jet), 0);
  assert.ok(fly(awacs, 0.1, awacsBankTick, {}) > 0.3);
  assert.ok(fly(awacs, 2, awacsBankTick, {}) < 0.01);
});

test('helicopters drop their nose to gather speed, and the tiltrotor swings its nacelles', () => {
  const gunship = makeUnit('GUNSHIP', 900, 900, 'player');
  assert.ok(fly(gunship, 0.5, heliAttitudeTick, { speed: 1 }).pitch > 0.1);
  assert.ok(Math.abs(fly(gunship, 5, heliAttitudeTick, { speed: 1 }).pitch - 0.1) < 0.005);
  assert.ok(fly(gunship, 0.6, heliAttitudeTick, {}).pitch < 0, 'braking lifts the nose');

  const hawk = makeUnit('THUNDERHAWK', 900, 900, 'player');
  assert.equal(fly(hawk, 3, heliAttitudeTick, { speed: 0.25 }).tilt, 0);
  assert.ok(fly(hawk, 1, heliAttitudeTick, { speed: 1 }).tilt < 0.76);
  assert.equal(fly(hawk, 1, heliAttitudeTick, { speed: 1 }).tilt, 1);
});
