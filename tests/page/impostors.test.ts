import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { getAttackRate } from '../../src/match/combat/reload';
import { type Building, type Entity, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { TECH_RESEARCH } from '../../src/match/world/research';
import { openingSlots } from '../../src/match/world/seats';
import { clock, field, fog, frame, ground, match, perSeat, sides, view } from '../../src/match/world/state';
import { BUILDING_PAINTERS } from '../../src/page/drawing/buildings/dispatch';
import { lodFacingBucket, lodRenderToCanvas, wear } from '../../src/page/drawing/entity-picture';
import { lodBuildingState, lodProbeBuilding } from '../../src/page/drawing/impostors/building-probes';
import { cachedPicture, lodBuild, lodClearImpostors, lodTouch } from '../../src/page/drawing/impostors/cache';
import { lodKey, lodTryDraw } from '../../src/page/drawing/impostors/draw';
import { lodProbeType, lodUnitState } from '../../src/page/drawing/impostors/probes';
import { grid } from '../../src/page/drawing/pictures/pixel-grid';
import { screenCopy } from '../../src/page/drawing/pictures/screen-copies';
import { surface } from '../../src/page/drawing/surface';
import type { BuildingImpostorProfile, UnitImpostorProfile } from '../../src/page/drawing/types';
import { UNIT_PAINTERS } from '../../src/page/drawing/units/dispatch';

/** A canvas context that accepts every call. Pixels that are read from it are empty. */
const blindSurface = new Proxy({} as Record<string | symbol, unknown>, {
  get: (kept, name) => {
    if (name === 'getImageData') return (_x: number, _y: number, w: number, h: number) => ({ data: emptyPixels(w, h) });
    return name in kept ? kept[name] : () => blindSurface;
  },
}) as unknown as CanvasRenderingContext2D;

const emptyPixels = (w: number, h: number) => new Uint8ClampedArray(w * h * 4);

const NOTHING_SHOWS = { states: [] } as unknown as UnitImpostorProfile & BuildingImpostorProfile;

beforeEach(() => {
  globalThis.document = {
    createElement: () => ({ width: 0, height: 0, getContext: () => blindSurface }),
  } as unknown as Document;
  surface.ctx = blindSurface;
  match.gameSlots = openingSlots();
  sides.techResearch = perSeat(() => Object.fromEntries(Object.keys(TECH_RESEARCH).map((key) => [key, 0])) as never);
  ground.tileMap = new Uint8Array(ground.MAP_W * ground.MAP_H);
  fog.fogMap = new Uint8Array(ground.MAP_W * ground.MAP_H).fill(2);
  field.entities = [];
  frame.wallTileSet.clear();
  Object.assign(view, { camX: 1000, camY: 1000, camZoom: 1 });
  lodClearImpostors();
});

test('taking a picture changes nothing in the match, even when the painter fails half-way', (t) => {
  t.after(() => void (UNIT_PAINTERS.TANK = painter));
  const painter = UNIT_PAINTERS.TANK;
  const tank = makeUnit('TANK', 1200, 1300, 'player');
  const before = JSON.stringify([tank, view, clock]);
  let seen: unknown;
  UNIT_PAINTERS.TANK = (e, s) => {
    seen = [s.x, s.y, e.facingAngle, e.ammo, clock.gameTime, clock.animTick, view.camZoom, surface.isBaking];
    throw new Error('Out of paint.');
  };
  const change = () => wear(tank, { ammo: 3, vx: 60, state: 'attacking', lodProbeTime: 10 });
  assert.equal(lodRenderToCanvas(tank, 2, change, 1, false, null), null);
  assert.deepEqual(seen, [39, 39, Math.PI / 2, 3, 10, 10, 1, true]);
  assert.equal(JSON.stringify([tank, view, clock]), before);
  assert.equal(surface.ctx, blindSurface);
  assert.equal(surface.isBaking, false);
});

test('a cached picture replaces the full drawing only where the player can’t see a difference', () => {
  const cases: [what: string, make: () => Entity, zoom: number, isCached: boolean][] = [
    ['a tiny drone at zoom 1.6', () => makeUnit('MINI_DRONE', 1200, 1200, 'player'), 1.6, true],
    ['a tiny drone at zoom 1.61', () => makeUnit('MINI_DRONE', 1200, 1200, 'player'), 1.61, false],
    ['a ship at full size', () => makeUnit('DESTROYER', 1200, 1200, 'player'), 1, false],
    ['a building at full size', () => makeBuilding('BARRACKS', 40, 40, 'player'), 1, true],
    ['a building from closer', () => makeBuilding('BARRACKS', 40, 40, 'player'), 1.01, false],
    ['a building with scratches', () => damaged(0.6), 1, true],
    ['a building that looks damaged', () => damaged(0.59), 1, false],
    ['a soldier', () => makeUnit('INFANTRY', 1200, 1200, 'player'), 1, true],
    ['a soldier seen from closer', () => makeUnit('INFANTRY', 1200, 1200, 'player'), 1.5, true],
    ['soldier fires', () => Object.assign(makeUnit('INFANTRY', 1200, 1200, 'player'), { state: 'attacking' }), 1, true],
    ['a tank that has just fired', () => Object.assign(makeUnit('TANK', 1200, 1200, 'player'), { recoil: 1 }), 1, true],
    ['a fallen soldier', () => Object.assign(makeUnit('INFANTRY', 1200, 1200, 'player'), { knockdown: 0.5 }), 1, false],
  ];
  for (const [what, make, zoom, isCached] of cases) {
    view.camZoom = zoom;
    clock.animTick++;
    assert.equal(lodTryDraw(make()), isCached, what);
  }
});

function damaged(share: number): Building {
  const barracks = makeBuilding('BARRACKS', 40, 40, 'player');
  return Object.assign(barracks, { hp: barracks.maxHp * share });
}

test('only one new type of unit is measured per frame, and the next one waits', () => {
  const [first, second] = [makeUnit('INFANTRY', 1200, 1200, 'player'), makeUnit('SNIPER', 1200, 1200, 'player')];
  clock.animTick++;
  assert.deepEqual([lodTryDraw(first), lodTryDraw(second)], [true, false]);
  clock.animTick++;
  assert.deepEqual([lodTryDraw(first), lodTryDraw(second)], [true, true]);
});

/** Makes the pixels of a picture depend on every number that was passed to its canvas, as in a real picture. */
function makePicturesTell(): void {
  const createElement = () => {
    let drawn = 1;
    const ctx: unknown = new Proxy({} as Record<string | symbol, unknown>, {
      get: (kept, name) => {
        if (name === 'getImageData') {
          return (_x: number, _y: number, w: number, h: number) => ({ data: emptyPixels(w, h).fill(drawn % 251) });
        }
        if (name in kept) return kept[name];
        return (...args: unknown[]) => {
          for (const arg of args) if (typeof arg === 'number') drawn = (drawn * 31 + Math.round(arg * 1000)) >>> 0;
          return ctx;
        };
      },
    });
    return { width: 0, height: 0, getContext: () => ctx };
  };
  globalThis.document = { createElement } as unknown as Document;
}

test('a walking soldier looks different from a standing one, even if measured at the start of a match', () => {
  makePicturesTell();
  clock.gameTime = 0;
  clock.animTick++;
  const soldier = makeUnit('INFANTRY', 1200, 1200, 'player');
  const profile = lodProbeType(soldier)!;
  const atRest = lodUnitState(soldier, profile);
  soldier.vx = 60;
  assert.notEqual(lodUnitState(soldier, profile), atRest);
});

test('a turret’s muzzle flash goes out, even if its type is first measured when research has sped up its fire', () => {
  makePicturesTell();
  clock.animTick++;
  sides.techResearch.player.fireControl = 1;
  const turret = makeBuilding('GUN_TURRET', 10, 12, 'player');
  const profile = lodProbeBuilding(turret)!;
  const atRest = lodBuildingState(turret, profile);
  turret.attackTimer = 1 / getAttackRate(turret);
  assert.notEqual(lodBuildingState(turret, profile), atRest);
});

test('in a large base, the animation of every building goes on', () => {
  makePicturesTell();
  const derricks = Array.from({ length: 24 }, (_, i) => makeBuilding('OIL_DERRICK', 30 + i, 30 + (i % 5), 'player'));
  for (const [i, derrick] of derricks.entries()) derrick.upgradeLevel = i;
  for (let frames = 0; frames < 90; frames++) {
    clock.animTick += 1 / 60;
    clock.gameTime += 1 / 60;
    for (const derrick of derricks) lodTryDraw(derrick);
  }
  const profile = lodProbeBuilding(derricks[0])!;
  const ages = derricks.map(
    (e) => clock.gameTime - cachedPicture(lodKey(e, 0, 0, 0, lodBuildingState(e, profile)))!.bakedAt,
  );
  assert.ok(Math.max(...ages) < 0.35, `${Math.max(...ages)}`);
});

test('a building that was out of view for some seconds is not shown with its old picture', (t) => {
  t.after(() => Object.assign(grid, { scale: 0 }));
  grid.scale = view.camZoom = 0.5;
  const yards = Array.from({ length: 12 }, (_, i) => makeBuilding('BARRACKS', 30 + 3 * i, 40, 'player'));
  for (const yard of yards) yard.repairing = true;
  const countPictures = (seconds: number) => {
    clock.animTick += seconds;
    clock.gameTime += seconds;
    return yards.filter(lodTryDraw).length;
  };
  for (let frames = 0; frames < 30; frames++) countPictures(1 / 60);
  assert.equal(countPictures(1 / 60), 12);
  assert.equal(countPictures(5), 2, 'only buildings with a new picture');
  assert.equal(countPictures(1 / 60), 4);
});

test('when a repair begins in a frozen sandbox, the building is painted anew at once', (t) => {
  const painter = BUILDING_PAINTERS.BARRACKS;
  t.after(() => {
    grid.scale = 0;
    BUILDING_PAINTERS.BARRACKS = painter;
  });
  grid.scale = view.camZoom = 0.5;
  let painted = 0;
  BUILDING_PAINTERS.BARRACKS = () => void painted++;
  const yard = makeBuilding('BARRACKS', 30, 40, 'player');
  Object.assign(yard, { constructing: false, hp: 1 });
  const countPaintings = () => {
    painted = 0;
    for (let frames = 0; frames < 30; frames++) {
      clock.animTick += 1 / 60;
      lodTryDraw(yard);
    }
    return painted;
  };
  assert.deepEqual([countPaintings(), countPaintings()], [1, 0]);
  yard.repairing = true;
  assert.deepEqual([countPaintings(), countPaintings()], [1, 0]);
});

test('buildings that look different have different pictures', () => {
  frame.wallTileSet.add(10 * 10000 + 11).add(9 * 10000 + 12);
  const cases: [
    type: Building['type'],
    fields: Partial<Building>,
    shows: Partial<BuildingImpostorProfile>,
    text: string,
  ][] = [
    ['WALL', {}, {}, 'w5_2m0'],
    ['OIL_DERRICK', {}, {}, 'v3'],
    ['GUN_TURRET', { powered: true }, { turret: true, flash: true }, 'p1t2f0'],
    ['GUN_TURRET', { powered: false, lastAttackAngle: 0 }, { turret: true }, 'p0t0'],
    ['VEHICLE_FACTORY', { powered: true, doorOpen: 0.5, trainQueue: ['TANK'] }, { door: true }, 'p1d2n1'],
    ['SAM_TOWER', { powered: true, ammo: 5 }, { ammo: true }, 'p1m5'],
  ];
  for (const [type, fields, shows, text] of cases) {
    const building = Object.assign(makeBuilding(type, 10, 12, 'player'), fields);
    assert.equal(lodBuildingState(building, { ...NOTHING_SHOWS, ...shows }), text);
  }
});

test('a building’s new picture replaces only pictures of buildings, the longest unused first', () => {
  const soldier = makeUnit('INFANTRY', 1200, 1200, 'player');
  const airfield = makeBuilding('AIRFIELD', 40, 40, 'player');
  const take = (e: Entity, key: string) => lodTouch(lodBuild(e, key, 0, 0, NOTHING_SHOWS)!, key);
  take(soldier, 'soldier');
  // The cache's 64 MB hold 179 pictures of an airfield.
  for (let i = 0; i < 179; i++) take(airfield, `airfield ${i}`);
  lodTouch(cachedPicture('airfield 0')!, 'airfield 0');
  take(airfield, 'one more');
  const kept = ['soldier', 'airfield 0', 'airfield 1', 'airfield 2', 'one more'].filter((key) => cachedPicture(key));
  assert.deepEqual(kept, ['soldier', 'airfield 0', 'airfield 2', 'one more']);
});

test('a unit is drawn with the picture whose heading is nearest to its own', () => {
  const cases = [
    ['TANK', 0.4, 1],
    ['TANK', -0.1, 0],
    ['TANK', 6.2, 0],
    ['BASTION', 0.4, 1],
    // A deer has two pictures: 0 looks to the right, 1 to the left.
    ['DEER', -1.5, 0],
    ['DEER', 1.7, 1],
    // A soldier has separate pictures for down left and down right, since the weapon isn't in the same hand.
    ['INFANTRY', 2, 2],
    ['INFANTRY', 1, 1],
  ] as const;
  for (const [type, facingAngle, view] of cases) assert.equal(lodFacingBucket({ type, facingAngle }), view);
});

test('a unit that keeps its heading is drawn with copies of its picture that are already turned', async (t) => {
  t.after(() => Object.assign(grid, { scale: 0 }));
  grid.scale = 1;
  let taken = 0;
  globalThis.createImageBitmap = async () => ({ width: 54, height: 54, close: () => {}, name: ++taken }) as never;
  const tank = makeUnit('TANK', 1200, 1200, 'player');
  const take = () => lodBuild(tank, 'tank', 0, 0, NOTHING_SHOWS)!;
  const shows = async (picture: ReturnType<typeof take>, heading: number) => {
    clock.animTick += 1 / 60;
    const copy = screenCopy(picture, heading)?.bitmap as { name?: number } | null | undefined;
    await Promise.resolve();
    return copy?.name ?? 0;
  };
  const first = take();
  for (let turn = 0; turn < 1; turn += 0.05) assert.equal(await shows(first, turn + 0.05), 0);
  const kept = [];
  for (let i = 0; i < 12; i++) kept.push(await shows(first, 2.01));
  assert.deepEqual(kept, [...Array(10).fill(0), 1, 1]);
  const next = take();
  assert.deepEqual([await shows(next, 2.01), await shows(next, 2.011), await shows(next, 4)], [1, 2, 0]);
  grid.scale = 0.5;
  assert.equal(await shows(next, 2.01), 0);
});

test('the turned copy of a cropped picture is large enough for its corners', async (t) => {
  t.after(() => Object.assign(grid, { scale: 0 }));
  grid.scale = 1;
  const sizes: number[][] = [];
  globalThis.createImageBitmap = async (...[, , , width, height]: unknown[]) => {
    sizes.push([width, height] as number[]);
    return { width, height, close: () => {} } as never;
  };
  const copyOf = (width: number, height: number) => {
    const cv = { width, height } as HTMLCanvasElement;
    const picture = { cv, pivotX: width / 2, pivotY: height / 2, dpr: 1, version: 1, copies: new Map() };
    clock.animTick += 1 / 60;
    for (let i = 0; i < 10; i++) screenCopy(picture, Math.PI / 4);
  };
  copyOf(100, 60);
  copyOf(100, 100);
  assert.deepEqual(sizes, [
    [114, 114],
    [100, 100],
  ]);
});
