import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { makeUnit } from '../../src/match/world/entity';
import { SLOT_COLORS } from '../../src/match/world/match-setup';
import { vsDraw, vsInit, vsPiece, vsReady } from '../../src/page/drawing/sprites/vehicle-sheets';

const { document, Image } = globalThis;
after(() => Object.assign(globalThis, { document, Image }));

/** The source and target rectangles of each copied picture. */
const copies: number[][] = [];
const ctx = { drawImage: (_: unknown, ...box: number[]) => copies.push(box), fillRect: () => {} };
const pen = ctx as unknown as CanvasRenderingContext2D;

test('a vehicle is drawn from its sprite sheets once all are loaded, and faces the way it drives', async (t) => {
  const warn = t.mock.method(console, 'warn', () => {});
  Object.assign(globalThis, {
    document: { createElement: () => ({ getContext: () => ctx }) },
    Image: class {
      width = 10;
      height = 10;
      src = '';
      decode = async () => {
        if (this.src === 'assets/vehicles/scout/wreck_m.png') throw new Error('no such file');
      };
    },
  });
  vsInit();
  assert.equal(vsReady('APC'), false, 'the sheets are switched off');
  vsInit(true);
  await new Promise(setImmediate);
  assert.deepEqual([vsReady('APC'), vsReady('SCOUT')], [true, false]);
  assert.deepEqual(warn.mock.calls[0]?.arguments, ['vehicle sprite missing: SCOUT wreck_m']);

  const apc = makeUnit('APC', 0, 0, 'player');
  const colour = SLOT_COLORS[0];
  const hullCell = (angle: number) => {
    apc.facingAngle = angle;
    vsDraw(pen, apc, { x: 100, y: 100 }, colour, true);
    return copies.at(-1)![0] / 104;
  };
  assert.deepEqual([0, Math.PI / 16, -Math.PI / 2].map(hullCell), [0, 1, 12]);

  // The turret sits 5 px in front of the middle. On a vehicle facing south, the slanted view shortens this to 65 %.
  Object.assign(apc, { facingAngle: Math.PI / 2, turretAngle: Math.PI });
  vsDraw(pen, apc, { x: 100, y: 100 }, colour, false);
  assert.deepEqual(copies.at(-1), [16 * 42, 0, 42, 30, 100 - 21 / 2, 100 + 0.65 * 5 - 35 / 2, 21, 15]);
  assert.equal(vsPiece(pen, 'APC', 'bonnet', colour), false);
});
