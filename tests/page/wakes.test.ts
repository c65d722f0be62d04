import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ageMarks, makeWake } from '../../src/match/effects/marks';
import { FOG_VISIBLE, T_WATER } from '../../src/match/world/match-setup';
import { clock, field, fog, ground, view } from '../../src/match/world/state';
import { grid } from '../../src/page/drawing/pictures/pixel-grid';
import { surface } from '../../src/page/drawing/surface';
import { drawWakes } from '../../src/page/drawing/terrain/wakes';
import { emptyWorld } from '../world/fixture';

test('fresh foam behind a ship is drawn at once', (t) => {
  emptyWorld();
  ground.tileMap!.fill(T_WATER);
  fog.fogMap = new Uint8Array(ground.MAP_W * ground.MAP_H).fill(FOG_VISIBLE);
  Object.assign(view, { viewW: 800, viewH: 600, camX: 0, camY: 0, camZoom: 1 });
  grid.scale = 1;
  t.after(() => void (grid.scale = 0));
  /** The headings of all foam that was drawn. Each bit of foam has its own. */
  const drawn = new Set<number>();
  const ellipse = (_x: number, _y: number, _rx: number, _ry: number, heading: number) => drawn.add(heading);
  const pen: unknown = new Proxy({ ellipse, canvas: { width: 0, height: 0 } } as Record<string | symbol, unknown>, {
    get: (kept, name) => (name in kept ? kept[name] : () => {}),
  });
  globalThis.document = { createElement: () => ({ getContext: () => pen }) } as unknown as Document;
  surface.ctx = pen as CanvasRenderingContext2D;

  const missing: number[] = [];
  for (let step = 0; step < 30; step++) {
    const heading = step / 1000;
    field.wakes.push({ ...makeWake(), x: 300 + 6 * step, y: 300, angle: heading, spd: 60, uid: 1 });
    ageMarks(0.1);
    // As on a guest's machine, whose game clock runs a little faster or slower.
    clock.gameTime += step % 2 ? 0.09 : 0.11;
    drawWakes();
    if (!drawn.has(heading)) missing.push(step);
  }
  assert.deepEqual(missing, []);
});
