import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { AIR_SIGNATURE_PARTS, airPartAt } from '../../src/match/destruction/aircraft-parts';
import type { Aircraft, Unit } from '../../src/match/world/entity';
import type { Fields } from '../../src/match/world/fields';
import { SLOT_COLORS } from '../../src/match/world/match-setup';
import { makeBank, pictureFor } from '../../src/page/drawing/rigs/banks';
import { FLYING_WING, HEAVY_BOMBER } from '../../src/page/drawing/rigs/bombers';
import { F6 } from '../../src/page/drawing/rigs/f6';
import { railFills } from '../../src/page/drawing/rigs/f6-rails';
import { litAirframe } from '../../src/page/drawing/rigs/mesh';
import { RAPIER } from '../../src/page/drawing/rigs/rapier';
import { shedParts } from '../../src/page/drawing/units/aircraft';

const team = SLOT_COLORS[0];

/** Gives the test fake canvases, whose finished pictures come from `cut`. */
function standInPage(t: TestContext, cut: () => unknown): void {
  const surface = { getContext: () => surface, reset() {}, translate() {}, scale() {}, drawImage() {} };
  const page = globalThis as Record<string, unknown>;
  page['document'] = { createElement: () => surface };
  page['OffscreenCanvas'] = function OffscreenCanvas() {
    return { getContext: () => surface, transferToImageBitmap: cut };
  };
  t.after(() => {
    delete page['document'];
    delete page['OffscreenCanvas'];
  });
}

test('when many aircraft come into view at once, only a few pictures are made per frame, and none twice', (t) => {
  standInPage(t, () => ({ width: 1, height: 1, close() {} }));
  let now = 0;
  t.mock.method(performance, 'now', () => now);
  const taken: string[] = [];
  const bank = makeBank(
    (_ctx, _team, heading, attitude) => {
      now += 1;
      taken.push(`${heading} ${attitude}`);
      return [-9, -9, 9, 9];
    },
    [1, 0, 2],
  );
  const step = (2 * Math.PI) / 32;
  for (let frame = 0; frame < 100; frame++) {
    const before = taken.length;
    for (let i = 0; i < 96; i++) {
      const picture = pictureFor(bank, team, i * step - 9 * step, i % 3, frame);
      assert.ok(picture, 'from the first frame on, every aircraft has a picture, even if it shows another heading');
    }
    assert.ok(taken.length - before <= 3, `${taken.length - before} in frame ${frame}`);
  }
  assert.equal(taken.length, 96);
  assert.equal(new Set(taken).size, 96);
  const shown = pictureFor(bank, team, -step / 2 - 0.01, 0, 100);
  assert.equal(shown?.heading, 31 * step, 'the nearest heading');
});

test('when the memory for pictures is full, the longest unused ones are dropped, and made again when needed', (t) => {
  let open = 0;
  // 32 pictures of this size fill the memory for pictures.
  standInPage(t, () => {
    open++;
    return { width: 1024, height: 1024, close: () => open-- };
  });
  let taken = 0;
  const bank = makeBank(() => {
    taken++;
    return [-9, -9, 9, 9];
  }, [0]);
  const step = (2 * Math.PI) / 32;
  const show = (colour: number, facing: number, frame: number) =>
    pictureFor(bank, SLOT_COLORS[colour], facing * step, 0, frame);
  for (let frame = 1; frame < 200; frame++) {
    show(0, 5, frame);
    show(frame < 100 ? 1 : 2, frame % 32, frame);
    assert.ok(open <= 32, `${open} pictures in frame ${frame}`);
  }
  const before = taken;
  assert.equal(show(0, 5, 200)?.heading, 5 * step);
  assert.equal(taken, before, 'a picture that is always in view stays');
  assert.ok(show(1, 5, 201));
  assert.equal(taken, before + 1);
});

test('when there is too little memory for a picture, the model is drawn instead', (t) => {
  standInPage(t, () => {
    throw new RangeError('Out of memory');
  });
  const bank = makeBank(() => [-9, -9, 9, 9], [0]);
  assert.equal(pictureFor(bank, team, 0, 0, 1), null);
});

test('a falling jet is drawn without the parts that it throws off', () => {
  for (const [type, rig] of Object.entries({ FIGHTER: F6, RAPIER, BOMBER: HEAVY_BOMBER, B2: FLYING_WING })) {
    const parts = AIR_SIGNATURE_PARTS[type as 'FIGHTER']!;
    const facesWithout = (mask: number) => litAirframe(rig, { heading: 1, bank: 0, team, mask }).length;
    for (const id of [6, 7, 10]) {
      const maskAfter = (lost: number) => shedParts({ type, dead: true, id, death: { crashShedIdx: lost } } as Unit);
      for (let lost = 0; lost < parts.length; lost++) {
        const bit = maskAfter(lost + 1) - maskAfter(lost);
        assert.equal(parts[Math.log2(bit)], airPartAt(type as 'FIGHTER', lost, id));
        assert.ok(facesWithout(bit) < facesWithout(0), `${type} has no ${parts[Math.log2(bit)]}`);
      }
    }
  }
});

test('each rail of a fighter is drawn empty after its own shot, until the next missile slides on', () => {
  const shots = { i: 1, t0: 10.3, pi: 0, pt0: 10 };
  const cases: [what: string, ammo: number | undefined, fired: Fields['f6Rail'], now: number, fills: number[]][] = [
    ['a fresh jet', 12, null, 10, [1, 1, 1, 1]],
    ['two shots', 10, shots, 10.4, [0, 0, 1, 1]],
    ['the first slides on', 10, shots, 10.68, [0.5, 0, 1, 1]],
    ['the second slides on', 10, shots, 10.98, [1, 0.5, 1, 1]],
    ['a shot still to come', 10, { i: 2, t0: 10.5, pi: -1, pt0: 0 }, 10.4, [1, 1, 1, 1]],
    ['an empty jet', 0, shots, 20, [0, 0, 0, 0]],
  ];
  for (const [what, ammo, f6Rail, now, expected] of cases) {
    const fills = railFills({ ammo, flight: { f6Rail } } as Aircraft, now).map((fill) => Math.round(fill * 1e6) / 1e6);
    assert.deepEqual(fills, expected, what);
  }
});
