import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { spawnEffect } from '../../src/match/effects/pool';
import { FOG_SEEN, FOG_VISIBLE, TILE } from '../../src/match/world/match-setup';
import type { EffectKind } from '../../src/match/world/records/effects';
import { field, fog, ground, view } from '../../src/match/world/state';
import { drawEffects } from '../../src/page/drawing/effects/pass';
import { surface } from '../../src/page/drawing/surface';

/** Where each line starts and where the middle of each picture lies, as "x,y" in the view. */
let starts: string[] = [];
let onPicture = () => {};

beforeEach(() => {
  starts = [];
  onPicture = () => {};
  const note = (x: number, y: number) => starts.push(`${Math.round(x)},${Math.round(y)}`);
  const nothing = () => {};
  const drawImage = (_picture: unknown, x: number, y: number, w: number, h: number) => {
    onPicture();
    note(x + w / 2, y + h / 2);
  };
  const calls = { save: nothing, restore: nothing, beginPath: nothing, lineTo: nothing, stroke: nothing };
  surface.ctx = { ...calls, moveTo: note, drawImage } as unknown as CanvasRenderingContext2D;
  const bench = { createRadialGradient: () => ({ addColorStop: nothing }), fillRect: nothing };
  globalThis.document = { createElement: () => ({ getContext: () => bench }) } as unknown as Document;
  Object.assign(view, { camX: 320, camY: 320, camZoom: 1, viewW: 640, viewH: 640 });
  fog.noFog = false;
  // The eastern half of the view is in sight.
  fog.fogMap = new Uint8Array(ground.MAP_W * ground.MAP_H).fill(FOG_SEEN);
  for (let ty = 0; ty < ground.MAP_H; ty++) {
    fog.fogMap.fill(FOG_VISIBLE, ty * ground.MAP_W + 640 / TILE, ty * ground.MAP_W + 2000 / TILE);
  }
  field.effects = [];
});

test('the player sees only the parts of an effect that no fog hides', () => {
  const cases: [what: string, kind: EffectKind, from: [number, number], to: [number, number] | null, seen: string][] = [
    ['a shot in full sight', 'prismLink', [700, 400], [900, 400], '380,80'],
    ['a shot into the fog', 'prismLink', [700, 400], [500, 400], '380,80'],
    ['a long shot out of the fog: its last 48 px', 'prismLink', [400, 400], [700, 400], '332,80'],
    ['a short shot out of the fog: its second half', 'prismLink', [620, 400], [660, 400], '320,80'],
    ['a shot within the fog', 'prismLink', [400, 400], [500, 400], ''],
    ['a shot across the whole view', 'prismLink', [1500, 100], [700, 1200], '1180,-220'],
    ['a shot that passes beside the view', 'prismLink', [1100, 400], [1300, 900], ''],
    ['a blast in sight', 'shockwave', [700, 400], null, '380,80'],
    ['a blast in the fog', 'shockwave', [600, 400], null, ''],
    ['a blast just outside the view', 'shockwave', [1050, 400], null, '730,80'],
    ['a blast far outside the view', 'shockwave', [1061, 400], null, ''],
  ];
  for (const [what, kind, [x, y], to, seen] of cases) {
    starts = [];
    field.effects = [];
    spawnEffect(kind, x, y, to?.[0], to?.[1])!.age = 0.1;
    drawEffects();
    assert.equal(starts[0] ?? '', seen, what);
  }
});

test('blurs work again after a painter has failed', () => {
  spawnEffect('shockwave', 700, 400)!.age = 0.1;
  onPicture = () => {
    surface.ctx.shadowBlur = 5;
    assert.equal(surface.ctx.shadowBlur, 0, 'effects are drawn without blur');
    throw new Error('broken');
  };
  assert.throws(drawEffects, /broken/);
  surface.ctx.shadowBlur = 7;
  assert.equal(surface.ctx.shadowBlur, 7);
});
