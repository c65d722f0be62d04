import assert from 'node:assert/strict';
import { test } from 'node:test';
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

test('walls kept in one picture look as each alone, and a breach shows at once', async () => {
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
      return canvas.getContext('2d')!.getImageData(x, y, 160, 32).data.join();
    };
    fog.noFog = true;
    const first = show(walls, 1);
    const kept = show(walls, 8);
    const [a, b, , c, d] = walls;
    const gap = show([a, b, c, d], 1);
    const keptGap = show([a, b, c, d], 8);
    Object.assign(frame, { frameBuildings, wallTileSet });
    fog.noFog = noFog;
    for (const wall of walls) wall.dead = true;
    return { same: first === kept, breached: gap !== kept, sameAfter: gap === keptGap };
  });
  assert.deepEqual({ same, breached, sameAfter }, { same: true, breached: true, sameAfter: true });
});

test('whatever is on the field is in the picture', async () => {
  const unseen = await game.page.evaluate(() => {
    const { advance, debug, draw, field, fog, frame, makeBuilding, makeUnit, selection, view } = drovane;
    const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
    const x = view.camX + view.viewW / 2 / view.camZoom;
    const y = view.camY + view.viewH / 2 / view.camZoom;
    makeBuilding('RADAR', Math.floor(x / 32) - 6, Math.floor(y / 32) - 4, 'player');
    const soldier = makeUnit('ROCKET_LAUNCHER', x, y, 'player');
    makeUnit('HEAVY_TANK', x + 150, y, 'player2');
    selection.selectedIds = new Set([soldier.id]);
    debug.lodEnabled = false;
    for (let i = 0; i < 600 && field.missiles.length === 0; i++) advance(1 / 60);
    const look = () => {
      draw();
      return new Uint32Array(canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height).data.buffer);
    };
    for (let i = 0; i < 8; i++) draw();
    const whole = look();
    const isSame = () => look().every((value, i) => value === whole[i]);
    const parts: [string, object, string, unknown][] = [
      ['nothing', {}, '', null],
      ['buildings', frame, 'frameBuildings', []],
      ['units', frame, 'visibleLandUnits', []],
      ['hit points', soldier, 'hp', 1],
      ['the selection', selection, 'selectedIds', new Set()],
      ['effects', field, 'effects', []],
      ['missiles', field, 'missiles', []],
      ['the fog', fog, 'noFog', true],
    ];
    const same = parts.filter(([, record, name, without]) => {
      const fields = record as Record<string, unknown>;
      const kept = fields[name];
      fields[name] = without;
      const isUnseen = isSame();
      fields[name] = kept;
      return isUnseen;
    });
    debug.lodEnabled = true;
    return same.map(([what]) => what);
  });
  assert.deepEqual(unseen, ['nothing']);
});
