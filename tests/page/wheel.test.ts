import assert from 'node:assert/strict';
import { test } from 'node:test';
import { wheelZoomSteps } from '../../src/page/input/camera';

/** Handles the events in order. Returns the zoom steps of each, and the px that don't make a whole step yet. */
function scroll(...events: (Partial<WheelEvent> & { wheelDeltaY?: number })[]): { steps: number[]; left: number } {
  const state = { acc: 0, at: 0 };
  const steps = events.map((e, i) =>
    wheelZoomSteps({ deltaMode: 0, timeStamp: 1000 + i * 10, ...e } as WheelEvent, state),
  );
  return { steps, left: state.acc };
}

test('a notch of the mouse wheel zooms one step, and a trackpad one step for every 100 px', () => {
  assert.deepEqual(scroll({ deltaY: 40 }, { deltaMode: 1, deltaY: -3 }, { deltaY: 100, wheelDeltaY: -120 }), {
    steps: [0, 1, -1],
    left: 0,
  });
  assert.deepEqual(scroll(...Array(25).fill({ deltaY: 4, wheelDeltaY: -12 })).steps.slice(23), [0, -1]);
  // A trackpad's `wheelDeltaY` is −3 times its `deltaY`, as here, so this isn't a notch.
  assert.deepEqual(scroll({ deltaY: 40, wheelDeltaY: -120 }), { steps: [0], left: 40 });
});

test('a notch zooms one step even if the page is zoomed or a panel of the browser is open', (t) => {
  t.after(() => Object.assign(globalThis, { outerWidth: undefined, innerWidth: undefined }));
  const cases: [innerWidth: number, deltaY: number, wheelDeltaY: number][] = [
    [1396, 109.09, -109],
    [878, 68.57, -68],
    [1706, 133.33, -133],
    [1200, 53, -120],
  ];
  for (const [innerWidth, deltaY, wheelDeltaY] of cases) {
    Object.assign(globalThis, { outerWidth: 1536, innerWidth });
    assert.deepEqual(scroll({ deltaY, wheelDeltaY }), { steps: [-1], left: 0 }, `${innerWidth} px`);
  }
});

test('an unfinished zoom step is dropped when the scrolling pauses or changes direction', () => {
  assert.deepEqual(scroll({ deltaY: 350 }, { deltaY: -10 }, { deltaY: 0 }), { steps: [-3, 0, 0], left: -10 });
  assert.deepEqual(scroll({ deltaY: 60 }, { deltaY: 50, timeStamp: 1301 }), { steps: [0, 0], left: 50 });
});
