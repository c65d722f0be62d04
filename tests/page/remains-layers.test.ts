import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { fallen, makeUnit } from '../../src/match/world/entity';
import { FOG_VISIBLE, T_BRIDGE } from '../../src/match/world/match-setup';
import type { GoreRemains } from '../../src/match/world/records/effects';
import { field, fog, ground, view } from '../../src/match/world/state';
import { grid } from '../../src/page/drawing/pictures/pixel-grid';
import { drawRemains } from '../../src/page/drawing/remains/pass';
import { surface } from '../../src/page/drawing/surface';
import { drawBridgeOverlay } from '../../src/page/drawing/terrain/map-layer';
import { emptyWorld } from '../world/fixture';

let drawnAt: number[] = [];

/** A canvas context that accepts every call and notes the x position of each drawing. */
const blind: unknown = new Proxy({} as Record<string | symbol, unknown>, {
  get: (kept, name) => {
    if (name === 'translate') return (x: number) => drawnAt.push(x);
    // With this turned view, remains are painted directly and not copied from cached pictures.
    if (name === 'getTransform') return () => ({ a: 1, b: 1, c: 1, d: 1, e: 0, f: 0 });
    return name in kept ? kept[name] : () => blind;
  },
});

function isDrawn(x: number, onBridges = false): boolean {
  drawnAt = [];
  drawRemains(onBridges);
  return drawnAt.includes(x);
}

beforeEach(() => {
  emptyWorld();
  surface.ctx = blind as CanvasRenderingContext2D;
  fog.noFog = true;
  Object.assign(view, { viewW: 800, viewH: 600, camX: 0, camY: 0, camZoom: 1 });
});

test('remains that lie on a bridge are drawn over its deck', () => {
  const tile = 10 * 160 + 10;
  ground.tileMap![tile] = T_BRIDGE;
  surface.bridgeTiles = [tile];
  const piece = { kind: 'part', y: 336, limbType: 'chunk', rot: 0, flip: 1, ci: 0, seed: 0, age: 1, life: 20 } as const;
  field.remains = [336, 500].map((x): GoreRemains => ({ ...piece, x }));
  assert.deepEqual([isDrawn(336), isDrawn(336, true)], [false, true]);
  assert.deepEqual([isDrawn(500), isDrawn(500, true)], [true, false]);
  surface.bridgeTiles = [];
});

test('a dead soldier is drawn among the remains as soon as his unit is no longer drawn', () => {
  const e = fallen(makeUnit('INFANTRY', 200, 200, 'player'));
  e.dead = true;
  field.remains = [{ kind: 'corpse', e, ci: 0, age: 3.9, life: 20 }];
  assert.ok(!isDrawn(200), 'it is still drawn as a unit');
  field.entityMap.delete(e.id);
  assert.ok(isDrawn(200));
});

test('a bridge’s deck and the fog over it end on the same whole pixels', () => {
  const tile = 10 * 160 + 10;
  const boxes: number[][] = [];
  const note = (...box: number[]) => boxes.push(box.map((side) => side * grid.scale));
  surface.ctx = { ...surface.ctx, beginPath() {}, save() {}, clip() {}, restore() {}, rect: note } as never;
  surface.ctx.drawImage = (...args: unknown[]) => void note(...(args.slice(5) as number[]));
  Object.assign(surface, { bridgeTiles: [tile], bridgeOverlayCanvas: {}, bridgeAtlasCols: 1 });
  // The bridge's tile lies in the dark, and the tile beside it is visible.
  Object.assign(fog, { noFog: false, fogMap: new Uint8Array(160 * 160) });
  fog.fogMap![tile + 1] = FOG_VISIBLE;
  view.camZoom = grid.scale = 1.3;
  drawBridgeOverlay();
  grid.scale = 0;
  Object.assign(surface, { bridgeTiles: [], bridgeOverlayCanvas: null });
  const rounded = boxes.map((box) => box.map(Math.round));
  assert.deepEqual(rounded[0], rounded[1]);
  assert.ok(
    boxes.flat().every((side, i) => Math.abs(side - rounded.flat()[i]) < 1e-6),
    String(boxes),
  );
});
