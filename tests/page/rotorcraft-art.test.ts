import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { AIR_SIGNATURE_PARTS } from '../../src/match/destruction/aircraft-parts';
import type { Aircraft } from '../../src/match/world/entity';
import { SLOT_COLORS } from '../../src/match/world/match-setup';
import { clock } from '../../src/match/world/state';
import { litAirframe } from '../../src/page/drawing/rigs/mesh';
import { CRUISING_TILTROTOR, emptyRackOf } from '../../src/page/drawing/rigs/rotorcraft';
import { helicopterLean, tiltrotorLean } from '../../src/page/drawing/rigs/rotorcraft-stances';
import { emptyWorld } from '../world/fixture';

beforeEach(() => emptyWorld());

test('a helicopter is drawn with the picture that is nearest to its own lean', () => {
  const cases: [what: string, lean: typeof helicopterLean, bank: number, pitch: number, tilt: number, shown: number][] =
    [
      ['hovering', helicopterLean, 0, 0, 0, 5],
      ['braking, nose up', helicopterLean, 0.07, -0.1, 0, 5],
      ['flying on', helicopterLean, 0, 0.1, 0, 2],
      ['turning on the spot', helicopterLean, -0.15, 0, 0, 1],
      ['turning hard to starboard', helicopterLean, 0.28, 0.1, 0, 4],
      ['a tiltrotor lifting off', tiltrotorLean, 0.2, 0, 0.1, 3],
      ['its nacelles on their way', tiltrotorLean, 0, 0, 0.4, 4],
      ['nearly forward', tiltrotorLean, 0.26, 0, 0.83, 5],
      ['cruising', tiltrotorLean, 0.13, 0.1, 1, 1],
      ['cruising in a turn to port', tiltrotorLean, -0.2, 0.1, 1, 0],
    ];
  for (const [what, lean, bank, pitch, tilt, shown] of cases) assert.equal(lean({ bank, pitch, tilt }), shown, what);
});

test('the rack of the last torpedo is empty until it is loaded again', () => {
  clock.gameTime = 10;
  const cases: [what: string, shots: number, attackTimer: number, emptyUntil: number, rack: number][] = [
    ['before the first', 0, 1, 0, 0],
    ['after the first', 1, 1, 0, 1],
    ['after the second', 2, 1, 0, 2],
    ['loaded again', 2, 0, 0, 0],
    ['on a guest, which has no timer', 1, 0, 11, 1],
  ];
  for (const [what, hlShot, attackTimer, hlEmptyT, rack] of cases) {
    assert.equal(emptyRackOf({ flight: { hlShot, hlEmptyT }, attackTimer } as Aircraft), rack, what);
  }
});

test('a falling tiltrotor is drawn without the parts that it throws off', () => {
  const facesWithout = (mask: number) =>
    litAirframe(CRUISING_TILTROTOR, { heading: 1, bank: 0, team: SLOT_COLORS[0], mask }).length;
  AIR_SIGNATURE_PARTS.THUNDERHAWK!.forEach((part, i) => {
    // The gun is drawn separately and isn't a part of the model.
    if (part === 'chingun') return;
    assert.equal(CRUISING_TILTROTOR.parts[i], part);
    assert.ok(facesWithout(1 << i) < facesWithout(0), `there is no ${part}`);
  });
});
