import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { shareGame } from '../play/shared-page';

const game = shareGame();
before(async () => {
  await game.page.evaluate(() => drovane.startSkirmish({ seed: 5, localSide: 'player' }));
  // The minimap reaches its final place only when the loading screen is gone.
  await game.page.waitForSelector('#loading-overlay', { state: 'hidden' });
});

test('after a partial repaint, the minimap looks exactly as after a whole one', async () => {
  const differing = await game.page.evaluate(async () => {
    const { field, fog, match } = drovane;
    const size = drovane.ground.MAP_W;
    // Without units nothing moves or sees, and a sandbox has no winner. So only the ground can look different.
    match.sandboxMode = true;
    field.entities = [];
    // The fog covers what the removed units saw.
    drovane.advance(0.2);
    // Without this whole repaint, the units' dots would disappear only some frames later.
    fog.mmFogDirty = true;
    await drawn();
    let different = 0;
    for (let round = 0; round < 12; round++) {
      for (const [cx, cy] of [
        [20 + round * 7, 30 + round * 3],
        [150 - round * 5, 90],
      ]) {
        for (let ty = cy - 6; ty < cy + 5; ty++) {
          for (let tx = cx - 6; tx < cx + 5; tx++) fog.fogMap![ty * size + tx] = (round + cx) % 3;
        }
      }
      fog.mmFogBox = { x0: 0, y0: 0, x1: size - 2, y1: size - 2 };
      const partial = await drawn();
      fog.mmFogDirty = true;
      const whole = await drawn();
      different += partial.reduce((count, value, i) => count + Number(value !== whole[i]), 0);
    }
    return different;

    async function drawn(): Promise<Uint8ClampedArray> {
      await drovane.until(() => !fog.mmFogDirty && !fog.mmFogBox);
      const minimap = document.getElementById('minimap') as HTMLCanvasElement;
      return minimap.getContext('2d')!.getImageData(0, 0, minimap.width, minimap.height).data;
    }
  });
  assert.equal(differing, 0);
});

test('a drag on the minimap moves the camera until the mouse button is released', async () => {
  const { page } = game;
  const box = (await page.locator('#minimap').boundingBox())!;
  const camera = () => page.evaluate(() => drovane.view.camX);
  await page.mouse.move(box.x + box.width / 4, box.y + box.height / 2);
  await page.mouse.down();
  const start = await camera();
  await page.mouse.move(700, 300);
  const dragged = await camera();
  assert.ok(dragged > start);
  await page.mouse.up();
  await page.mouse.move(box.x + 5, box.y + 5);
  assert.equal(await camera(), dragged);

  await page.keyboard.down('Alt');
  await page.mouse.click(box.x + 5, box.y + 5);
  await page.keyboard.up('Alt');
  assert.equal(await camera(), dragged, 'a ping leaves the camera where it is');
  assert.deepEqual(game.errors, []);
});

test('the minimap shows what the player knows in the right places, and no enemy in the fog', async () => {
  assert.deepEqual(await game.page.evaluate(findWrongMarks), []);
});

/** Runs in the page: what is missing on the minimap, misplaced, or shown although it should be hidden. */
function findWrongMarks(): string[] {
  const { advance, bldgMemory, draw, fog, ground, makeUnit, pings, view } = drovane;
  const minimap = document.getElementById('minimap') as HTMLCanvasElement;
  const [HIDDEN, SEEN, VISIBLE] = [0, 1, 2];
  const { width, height } = minimap;
  const window = { ...view };
  const look = () => {
    fog.mmFogDirty = true;
    draw();
    return new Uint32Array(minimap.getContext('2d')!.getImageData(0, 0, width, height).data.buffer);
  };
  /** The left, right, top and bottom edge of the area that changes, as shares of the map; empty if nothing changes. */
  const findChange = (change: () => unknown) => {
    const before = look();
    change();
    const after = look();
    const changed = [...after.keys()].filter((i) => after[i] !== before[i]);
    const columns = changed.map((i) => ((i % width) + 0.5) / width);
    const rows = changed.map((i) => (Math.floor(i / width) + 0.5) / height);
    return changed.length > 0 ? [columns, rows].flatMap((places) => [Math.min(...places), Math.max(...places)]) : [];
  };
  const isAt = (box: number[], expected: number[], slack: number) =>
    box.length === expected.length && box.every((edge, i) => Math.abs(edge - expected[i]) < slack);

  const place = { x: 0.3 * ground.WORLD_W, y: 0.6 * ground.WORLD_H };
  const spot = [0.3, 0.3, 0.6, 0.6];
  const building = { ...place, cv: null, half: 32, dpr: 1, bytes: 0, key: 0, w: 64, h: 64, tick: 0 };
  const news: [what: string, sight: number, shown: number[], add: () => unknown][] = [
    ['an own unit', HIDDEN, spot, () => makeUnit('TANK', place.x, place.y, 'player')],
    ['an enemy in the fog', SEEN, [], () => makeUnit('TANK', place.x, place.y + 200, 'player2')],
    ['an enemy in sight', VISIBLE, spot, () => makeUnit('TANK', place.x, place.y, 'player2')],
    ['a remembered building', SEEN, spot, () => bldgMemory.set(1, { ...building, type: 'RADAR', side: 'player2' })],
    ['a ping', HIDDEN, spot, () => pings.minimapPings.push({ wx: place.x, wy: place.y, age: 0, maxAge: 10 })],
  ];
  const wrong = news.flatMap(([what, sight, shown, add]) => {
    fog.fogMap!.fill(sight);
    return isAt(findChange(add), shown, 0.04) ? [] : what;
  });

  for (const camZoom of [0.5, 1.5]) {
    Object.assign(view, { camZoom, camX: 0.2 * ground.WORLD_W, camY: 0.4 * ground.WORLD_H, viewW: 0, viewH: 0 });
    const frame = findChange(() => Object.assign(view, { viewW: 1200, viewH: 600 }));
    const [right, bottom] = [0.2 + 1200 / camZoom / ground.WORLD_W, 0.4 + 600 / camZoom / ground.WORLD_H];
    if (!isAt(frame, [0.2, right, 0.4, bottom], 0.01)) wrong.push(`the camera’s view at a zoom of ${camZoom}`);
  }

  // A unit’s mark has the same colour on the minimap as on the field.
  const tank = makeUnit('TANK', place.x, place.y - 500, 'player');
  Object.assign(view, { camZoom: 0.4, camX: tank.x - 100, camY: tank.y - 100, viewW: 80, viewH: 80 });
  advance(1 / 60);
  const map = look();
  const field = document.getElementById('game-canvas') as HTMLCanvasElement;
  const [red, , blue] = field.getContext('2d')!.getImageData(40, 40, 1, 1).data;
  const mark = map[Math.floor((tank.y / ground.WORLD_H) * height) * width + Math.floor(0.3 * width)];
  if (red < blue !== (mark & 255) < ((mark >> 16) & 255)) wrong.push('the colour of a unit');

  fog.fogMap!.fill(VISIBLE);
  const [land, water] = [new Set<number>(), new Set<number>()];
  const whole = look();
  ground.tileMap!.forEach((kind, tile) => {
    const [tx, ty] = [tile % ground.MAP_W, Math.floor(tile / ground.MAP_W)];
    if (kind > 1 || tx % 8 || ty % 8) return;
    const pixel =
      Math.floor(((ty + 1) * height) / ground.MAP_H) * width + Math.floor(((tx + 1) * width) / ground.MAP_W);
    (kind === 0 ? land : water).add(whole[pixel]);
  });
  if (water.size === 0 || [...water].some((colour) => land.has(colour))) wrong.push('the colours of land and water');
  Object.assign(view, window);
  return wrong;
}
