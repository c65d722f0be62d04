import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Unit } from '../../src/match/world/entity';
import { knockLean } from '../../src/page/drawing/infantry/constants';
import { solveKnee } from '../../src/page/drawing/infantry/knee';

test('a knocked-down soldier tips over at once, lies, and gets up at the end', () => {
  const lean = (knockdown: number, knockdownMax = 1) => knockLean({ knockdown, knockdownMax } as Unit);
  for (const [left, expected] of [
    [1, 0],
    [0.925, 0.5],
    [0.85, 1],
    [0.35, 1],
    [0.175, 0.5],
    [0, 0],
  ] as const) {
    assert.ok(Math.abs(lean(left) - expected) < 1e-9, `${left} s left`);
  }
  assert.equal(lean(0.5, 0), 0, 'a knockdown of unknown length leaves him standing');
});

test('a knee connects thigh and shin on the side that it bends to, and a foot out of reach straightens the leg', () => {
  for (const side of [1, -1]) {
    const { x, y } = solveKnee(0, 0, 0, 30, side, 20, 20);
    assert.ok(Math.abs(Math.hypot(x, y) - 20) < 1e-9);
    assert.ok(Math.abs(Math.hypot(x, y - 30) - 20) < 1e-9);
    assert.equal(Math.sign(x), -side);
  }
  const { x, y } = solveKnee(0, 0, 100, 0, 1, 20, 20);
  assert.ok(x > 19 && Math.abs(y) < 3.5);
  const onTheHip = solveKnee(5, 5, 5, 5, 1, 20, 20);
  assert.ok(Number.isFinite(onTheHip.x) && Number.isFinite(onTheHip.y));
});
