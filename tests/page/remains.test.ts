import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { fallen, makeUnit } from '../../src/match/world/entity';
import { type Fields, give } from '../../src/match/world/fields';
import type { Remains } from '../../src/match/world/records/effects';
import { TECH_RESEARCH } from '../../src/match/world/research';
import { openingSlots } from '../../src/match/world/seats';
import { field, fog, match, perSeat, sides, view } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { drawRemains } from '../../src/page/drawing/remains/pass';
import { wreckHullBake } from '../../src/page/drawing/remains/wreck-pictures';
import { WRECK_GEO } from '../../src/page/drawing/remains/wrecks';
import { surface } from '../../src/page/drawing/surface';

type Canvas = { width: number; height: number };
const canvases: Canvas[] = [];
/** Pictures of remains that the latest frame copied pixel by pixel. */
let copied: Canvas[] = [];
/** The view's offset from whole pixels, in px. */
let shake = 0;

/** A canvas context that accepts every call. Pictures drawn without scaling are noted in `copied`. */
function blindSurface(): CanvasRenderingContext2D {
  let isPixelForPixel = false;
  const kept: Record<string | symbol, unknown> = {
    globalAlpha: 1,
    getTransform: () => ({ a: 2, b: 0, c: 0, d: 2, e: shake, f: 0 }),
    setTransform: (m: unknown) => (isPixelForPixel = m === 1),
    drawImage: (picture: Canvas) => isPixelForPixel && copied.push(picture),
  };
  const blind: unknown = new Proxy(kept, { get: (_, name) => (name in kept ? kept[name] : () => blind) });
  return blind as CanvasRenderingContext2D;
}

const realDocument = globalThis.document;
before(() => {
  globalThis.document = {
    createElement: () => {
      const ctx = blindSurface();
      const canvas = { width: 0, height: 0, getContext: () => ctx };
      canvases.push(canvas);
      return canvas;
    },
  } as unknown as Document;
});
after(() => {
  globalThis.document = realDocument;
});

beforeEach(() => {
  surface.ctx = blindSurface();
  match.gameSlots = openingSlots();
  sides.techResearch = perSeat(() => Object.fromEntries(Object.keys(TECH_RESEARCH).map((key) => [key, 0])) as never);
  fog.noFog = true;
  view.camX = 1000;
  view.camY = 1000;
  shake = 0;
  field.remains = [];
});

/** How many remains the next frame copies from their pictures. */
function copiesOfNextFrame(): number {
  copied = [];
  drawRemains(false);
  return copied.length;
}

function wreckOf(fields: Fields = {}): Remains & { kind: 'wreck' } {
  const e = fallen(give(makeUnit('TANK', 1200, 1200, 'player'), { dead: true, wreckState: 'wrecked', ...fields }));
  return { kind: 'wreck', e, age: 5, life: 20 };
}

test('a wreck is copied from its picture while it and the view hold still, and painted otherwise', () => {
  const wreck = wreckOf();
  field.remains.push(wreck);
  const frames: [what: string, change: () => void, copies: number][] = [
    ['first seen', () => {}, 0],
    ['still there', () => {}, 1],
    ['the view trembles', () => (shake = 0.4), 0],
    ['the view is back where it was', () => (shake = 0), 0],
    ['the old picture fits again', () => {}, 1],
    ['a blast shoves it', () => (wreck.e.x += 3), 0],
    ['it lies still again', () => {}, 1],
    ['it burns out', () => (wreck.e.death.burning = !wreck.e.death.burning), 0],
    ['the burnt wreck has a new picture', () => {}, 1],
    ['it begins to fade', () => (wreck.age = 18), 0],
    ['it is opaque again, as in its picture', () => (wreck.age = 5), 1],
    ['it was revived', () => (wreck.e.dead = false), 0],
  ];
  for (const [what, change, copies] of frames) {
    change();
    assert.equal(copiesOfNextFrame(), copies, what);
  }
});

test('many wrecks at once get their pictures over several frames, and free their memory at the end', () => {
  for (let i = 0; i < 60; i++) field.remains.push(wreckOf({ x: 1100 + 5 * i }));
  assert.deepEqual([1, 2, 3, 4].map(copiesOfNextFrame), [0, 24, 48, 60]);
  const pictures = copied;
  field.remains = [];
  drawRemains(false);
  assert.ok(pictures.every(({ width, height }) => width + height === 0));
});

test('every vehicle leaves its own burnt hull', () => {
  const vehicles = (Object.keys(WRECK_GEO) as UnitType[]).filter((type) => UDEF[type].moveType === 'land');
  const withoutHull = vehicles.filter((type) => !wreckHullBake(fallen(makeUnit(type, 1200, 1200, 'player')), 0));
  assert.deepEqual(withoutHull, []);
});
