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

test('while the map scrolls, nothing trembles against the ground, whatever the screen’s density', async () => {
  const moved = await game.page.evaluate(() => {
    const { clock, draw, field, view } = drovane;
    const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
    const { camX, camY, camZoom, renderDpr } = view;
    const { x, y } = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    const isFixed = (density: number, zoom: number) => {
      const scale = density * zoom;
      /** The base with the ground around it, cut out of the screen where it has to be. */
      const look = (left: number) => {
        clock.animTick += 1 / 60;
        Object.assign(view, { renderDpr: density, camZoom: zoom, camX: left, camY: y - 200 });
        draw();
        const at = Math.round((x - 80) * scale) - Math.round(left * scale);
        return canvas.getContext('2d')!.getImageData(at, Math.round(120 * scale), 200, 160).data;
      };
      for (let i = 0; i < 8; i++) look(x - 200);
      const still = look(x - 200);
      // A flag or a chimney may have moved on, but no edge of a building.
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
