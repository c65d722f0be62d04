import assert from 'node:assert/strict';
import { test } from 'node:test';
import { mergedRingPath, type RingArc, ringFillet } from '../../src/page/drawing/overlays/ring-outline';
import type { RingCircle } from '../../src/page/drawing/types';

const around = (count: number, distance: number, r: number): RingCircle[] =>
  Array.from({ length: count }, (_, i) => {
    const angle = (i / count) * 2 * Math.PI;
    return [500 + Math.cos(angle) * distance, 500 + Math.sin(angle) * distance, r];
  });

const CASES: { what: string; circles: RingCircle[]; arcs: number[]; fillet?: number }[] = [
  {
    what: 'the same circle twice',
    circles: [
      [0, 0, 50],
      [0, 0, 50],
    ],
    arcs: [1],
  },
  {
    what: 'a circle inside another, touching it',
    circles: [
      [0, 0, 100],
      [50, 0, 50],
    ],
    arcs: [1],
  },
  {
    what: 'two circles that only touch',
    circles: [
      [0, 0, 50],
      [100, 0, 50],
    ],
    arcs: [1, 1],
  },
  {
    what: 'two circles that overlap',
    circles: [
      [0, 0, 100],
      [150, 0, 100],
    ],
    arcs: [4],
    fillet: 35,
  },
  { what: 'eight circles around a hole', circles: around(8, 300, 140), arcs: [16, 16] },
  { what: 'three circles through one point', circles: around(3, 100, 100), arcs: [6] },
  {
    what: 'circles without a size',
    circles: [
      [0, 0, 0],
      [Number.NaN, 0, 5],
    ],
    arcs: [],
  },
];

for (const { what, circles, arcs, fillet } of CASES) {
  test(`the merged outline has the right arcs and no gaps: ${what}`, () => {
    const loops = mergedRingPath(circles, ringFillet)!;
    assert.deepEqual(
      loops.map((loop) => loop.length).sort((a, b) => b - a),
      arcs,
    );
    for (const loop of loops) assertCloses(loop);
    if (fillet) assert.ok(loops.flat().some((arc) => arc.ccw && Math.abs(arc.r - fillet) < 1e-6));
  });
}

function assertCloses(loop: RingArc[]): void {
  loop.forEach((arc, i) => {
    const next = loop[(i + 1) % loop.length];
    const gap = Math.hypot(...[0, 1].map((axis) => pointOf(arc, arc.a1)[axis] - pointOf(next, next.a0)[axis]));
    assert.ok(gap < 0.5, `${gap} px between two arcs`);
  });
}

function pointOf({ cx, cy, r }: RingArc, angle: number): [number, number] {
  return [cx + r * Math.cos(angle), cy + r * Math.sin(angle)];
}
