import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { BuildingType } from '../../src/match/world/buildings';
import { shareMatch } from '../play/shared-page';

const game = shareMatch();

test('a ship covers the boat that dives under it', async () => {
  const isCovered = await game.page.evaluate(() => {
    const { debug, draw, frame, give, makeUnit, view } = drovane;
    const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
    const x = view.camX + view.viewW / 2 / view.camZoom;
    const y = view.camY + view.viewH / 2 / view.camZoom;
    const ship = makeUnit('DREADNOUGHT', x, y, 'player');
    const boat = makeUnit('SUBMARINE', x, y, 'player');
    give(boat, { subSurfaced: false, subDiveProgress: 0 });
    debug.lodEnabled = false;
    const [alone, overBoat] = [[ship], [ship, boat]].map((units) => {
      frame.visibleSeaUnits = units;
      draw();
      return canvas.getContext('2d')!.getImageData(canvas.width / 2 - 10, canvas.height / 2 - 10, 20, 20).data;
    });
    debug.lodEnabled = true;
    ship.dead = boat.dead = true;
    return alone.every((value, i) => value === overBoat[i]);
  });
  assert.ok(isCovered);
});

test('walls look the same drawn together or one by one, and a breach shows at once', async () => {
  const { same, breached, sameAfter } = await game.page.evaluate(() => {
    const { draw, fog, frame, makeBuilding, view } = drovane;
    const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
    const tx = Math.floor((view.camX + view.viewW / 2 / view.camZoom) / 32);
    const ty = Math.floor((view.camY + view.viewH / 2 / view.camZoom) / 32);
    const { frameBuildings, wallTileSet } = frame;
    const { noFog } = fog;
    const walls = [0, 1, 2, 3, 4].map((i) => makeBuilding('WALL', tx + i, ty, 'player'));
    for (const wall of walls) Object.assign(wall, { constructing: false, hp: wall.maxHp });
    const show = (standing: typeof walls, frames: number) => {
      frame.frameBuildings = standing;
      frame.wallTileSet = new Set(standing.map((wall) => wall.tx * 10000 + wall.ty));
      for (let i = 0; i < frames; i++) draw();
      const x = (tx * 32 - view.camX) * view.camZoom * view.renderDpr;
      const y = (ty * 32 - view.camY) * view.camZoom * view.renderDpr;
      return canvas.getContext('2d')!.getImageData(x, y, 160, 32).data;
    };
    /** Ignores small differences, since the colours of a kept picture are rounded once more. */
    const areAlike = (one: Uint8ClampedArray, other: Uint8ClampedArray) =>
      one.every((value, i) => Math.abs(value - other[i]) <= 8);
    fog.noFog = true;
    // The ground under the walls is smoothed block by block, which takes some frames.
    show([], 40);
    const first = show(walls, 1);
    const kept = show(walls, 8);
    const [a, b, , c, d] = walls;
    const gap = show([a, b, c, d], 1);
    const keptGap = show([a, b, c, d], 8);
    Object.assign(frame, { frameBuildings, wallTileSet });
    fog.noFog = noFog;
    for (const wall of walls) wall.dead = true;
    return { same: areAlike(first, kept), breached: !areAlike(gap, kept), sameAfter: areAlike(gap, keptGap) };
  });
  assert.deepEqual({ same, breached, sameAfter }, { same: true, breached: true, sameAfter: true });
});

test('buildings don’t jitter against the ground while the map scrolls, at any screen density', async () => {
  const moved = await game.page.evaluate(() => {
    const { clock, draw, field, view } = drovane;
    const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
    const { camX, camY, camZoom, renderDpr } = view;
    const { x, y } = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    const isFixed = (density: number, zoom: number) => {
      const scale = density * zoom;
      /** Draws the view from `left` on, and returns the part of the picture in which the base must be. */
      const look = (left: number) => {
        clock.animTick += 1 / 60;
        Object.assign(view, { renderDpr: density, camZoom: zoom, camX: left, camY: y - 200 });
        draw();
        const at = Math.round((x - 80) * scale) - Math.round(left * scale);
        return canvas.getContext('2d')!.getImageData(at, Math.round(120 * scale), 200, 160).data;
      };
      for (let i = 0; i < 8; i++) look(x - 200);
      const still = look(x - 200);
      // Moving parts such as flags may have changed, but the edges of the base must be where they were.
      const countMoved = (step: number) => look(x - 200 + step).filter((v, i) => Math.abs(v - still[i]) > 60).length;
      return [0.3, 0.7, 1.2, 1.6].every((step) => countMoved(step) < 50);
    };
    const cases = [1, 1.25, 1.5, 2].flatMap((density) => [0.8, 1, 1.2].map((zoom) => [density, zoom] as const));
    const wrong = cases.filter(([density, zoom]) => !isFixed(density, zoom));
    Object.assign(view, { camX, camY, camZoom, renderDpr });
    return wrong;
  });
  assert.deepEqual(moved, []);
});

test('the building in hand is green where it can be placed, and red without the oil for it', async () => {
  const isGreen = await game.page.evaluate(() => {
    const { draw, field, hand, pointer, sides, view } = drovane;
    const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
    const base = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    const [x, y] = [base.x, base.y + 150];
    const scale = view.camZoom * view.renderDpr;
    hand.armed = { kind: 'building', type: 'BARRACKS' };
    Object.assign(pointer, { mouseOnCanvas: true, mouseWorld: { x, y } });
    const answers = [5000, 0].map((oil) => {
      sides.slotOil.player = oil;
      draw();
      const context = canvas.getContext('2d')!;
      const [red, green] = context.getImageData((x - view.camX) * scale, (y - view.camY) * scale, 1, 1).data;
      return green > red;
    });
    hand.armed = null;
    return answers;
  });
  assert.deepEqual(isGreen, [true, false]);
});

test('players clearly see all that is on the field, at the most common window size and zoom', async () => {
  const { page } = game;
  await page.setViewportSize({ width: 1536, height: 864 });
  await page.waitForFunction(() => drovane.view.viewW === 1536);
  const faint = await page.evaluate(findFaintParts);
  assert.deepEqual(faint, ['nothing', 'an enemy in the fog', 'what enemies build in the fog']);
});

/** Runs in the page: fills the field, leaves out one part at a time, and returns those whose absence hardly shows. */
async function findFaintParts(): Promise<string[]> {
  /** A part is clearly seen if leaving it out changes a colour of some pixel by this much, of 255. */
  const CLEARLY = 30;
  const { advance, bldgMemory, clock, command, draw, field, fog, frame, give, ground, hand, makeBuilding } = drovane;
  const { makeUnit, match, pings, pointer, selection, startSkirmish, view } = drovane;
  const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
  await startSkirmish({ seed: 5, mapMode: 'plains' });
  const base = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
  const { x, y } = base;
  Object.assign(view, { camZoom: 1.2, camX: x - 640, camY: y - 270 });
  const build = (type: BuildingType, east: number, south: number, side: 'player' | 'player2') => {
    const building = makeBuilding(type, Math.floor(x / 32) + east, Math.floor(y / 32) + south, side);
    return Object.assign(building, { constructing: false, hp: building.maxHp });
  };

  // A tank leaves tracks. A scout sees an enemy building and dies, so the player doesn't see what comes there later.
  const tank = makeUnit('TANK', x - 450, y + 140, 'player');
  command({ action: 'MOVE', unitIds: [tank.id], wx: x - 100, wy: y + 250 });
  const scout = makeUnit('SCOUT', x + 460, y, 'player');
  build('RADAR', 16, 0, 'player2');
  advance(1);
  scout.dead = true;
  advance(2);
  const [memory] = bldgMemory.values();
  const [lurker, newPlant] = [makeUnit('TANK', x + 470, y + 150, 'player2'), build('POWER_PLANT', 14, 5, 'player2')];

  // This radar is out of view, but the circle of its range reaches into the view.
  const radar = build('RADAR', -4, -12, 'player');
  const wall = build('WALL', -4, -6, 'player');
  const ruin = build('POWER_PLANT', 4, -6, 'player');
  const soldier = makeUnit('ROCKET_LAUNCHER', x, y + 150, 'player');
  const gun = makeUnit('ARTILLERY', x - 60, y + 190, 'player');
  const foe = makeUnit('MEGA_TANK', x + 170, y + 150, 'player2');
  makeUnit('HELICOPTER', x - 100, y - 200, 'player');
  const airfield = build('AIRFIELD', -18, -7, 'player');
  const parked = makeUnit('FIGHTER', airfield.x, airfield.y, 'player');
  give(parked, { state: 'docked', deckPhase: 'parked', homeBaseId: airfield.id, deckSlot: 2 });
  makeUnit('DESTROYER', x + 150, y - 80, 'player');
  command({ action: 'ATTACK', unitIds: [gun.id, soldier.id], targetId: foe.id });
  // The first missiles and shells stay in the air for the picture.
  const { missiles, shells } = { missiles: [] as typeof field.missiles, shells: [] as typeof field.shells };
  for (let i = 0; i < 600 && (missiles.length === 0 || shells.length === 0); i++) {
    advance(1 / 60);
    if (missiles.length === 0) missiles.push(...structuredClone(field.missiles));
    if (shells.length === 0) shells.push(...structuredClone(field.shells));
  }
  Object.assign(field, { missiles, shells });

  Object.assign(ruin, { dead: true, deadTimer: 0.5 });
  soldier.vetLevel = 2;
  soldier.order.holdPos = { x, y };
  selection.selectedIds = new Set([soldier.id, base.id, radar.id, tank.id]);
  selection.controlGroups[1] = new Set([soldier.id]);
  const cloud = { x: x - 250, y: y + 40, radius: 60, damage: 1, duration: 20, age: 2, seed: 1 };
  field.radiationClouds = [{ ...cloud, dotTimer: 0, attackerId: 0, side: 'neutral', nuke: false }];
  match.peaceTime = 60;
  ground.peaceCells = [];
  ground.peaceBorders = [[x + 300, y - 300, x + 300, y + 300]];
  pings.minimapPings = [{ wx: x + 100, wy: y + 230, age: 1, maxAge: 10 }];
  hand.armed = { kind: 'building', type: 'BARRACKS' };
  Object.assign(pointer, { mouseOnCanvas: true, isDragging: true, dragEnd: { sx: 600, sy: 600 } });
  pointer.mouseWorld = { x: x + 250, y: y - 150 };
  pointer.dragStart = { sx: 500, sy: 500, wx: 0, wy: 0 };

  const look = () => {
    draw();
    return canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height).data;
  };
  // Kept pictures are made over several frames, which the game tells apart by `animTick`.
  for (let i = 0; i < 30; i++) {
    clock.animTick += 0.1;
    draw();
  }
  const whole = look();
  const selected = (...entities: { id: number }[]) => new Set(entities.map(({ id }) => id));
  const parts: [what: string, record: object, field: string, without: unknown][] = [
    ['nothing', {}, '', null],
    ['an enemy in the fog', lurker, 'x', -9999],
    ['what enemies build in the fog', newPlant, 'x', -9999],
    ['buildings', frame, 'frameBuildings', [wall]],
    ['walls', frame, 'frameBuildings', frame.frameBuildings.filter((building) => building !== wall)],
    ['ruins', ruin, 'deadTimer', 9],
    ['remembered buildings', memory, 'x', -9999],
    ['vehicles and soldiers', frame, 'visibleLandUnits', []],
    ['ships', frame, 'visibleSeaUnits', []],
    ['aircraft', frame, 'visibleAirUnits', []],
    ['parked aircraft', parked, 'x', -9999],
    ['the colour of a side', match.gameSlots[1], 'colorIdx', 5],
    ['tracks', field, 'tracks', []],
    ['effects', field, 'effects', []],
    ['missiles', field, 'missiles', []],
    ['shells', field, 'shells', []],
    ['fallout', field, 'radiationClouds', []],
    ['the fog', fog, 'noFog', true],
    ['the border of peace time', match, 'peaceTime', 0],
    ['hit points', soldier, 'hp', 1],
    ['ranks', soldier, 'vetLevel', 0],
    ['the mark of a unit that holds its position', soldier.order, 'holdPos', null],
    ['control groups', selection.controlGroups, '1', new Set()],
    ['which unit is selected', selection, 'selectedIds', selected(base, radar, tank)],
    ['which building is selected', selection, 'selectedIds', selected(soldier, radar, tank)],
    ['the range of a selected building', selection, 'selectedIds', selected(soldier, base, tank)],
    ['where a selected unit goes', tank, 'path', []],
    ['the building that is being placed', hand, 'armed', null],
    ['the selection box', pointer, 'isDragging', false],
    ['pings', pings, 'minimapPings', []],
  ];
  const faint = parts.filter(([, record, name, without]) => {
    const fields = record as Record<string, unknown>;
    const kept = fields[name];
    fields[name] = without;
    const picture = look();
    fields[name] = kept;
    return picture.every((value, i) => Math.abs(value - whole[i]) < CLEARLY);
  });
  // So that the next match begins without peace time and without a drag.
  match.peaceTime = 0;
  Object.assign(pointer, { isDragging: false, dragStart: null, dragEnd: null });
  return faint.map(([what]) => what);
}
