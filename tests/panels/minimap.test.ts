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

test('the minimap shows what the player knows, and no enemy in the fog', async () => {
  const shown = await game.page.evaluate(() => {
    const { bldgMemory, draw, fog, ground, makeUnit, pings, view } = drovane;
    const minimap = document.getElementById('minimap') as HTMLCanvasElement;
    const look = () => {
      fog.mmFogDirty = true;
      draw();
      return minimap.getContext('2d')!.getImageData(0, 0, minimap.width, minimap.height).data.join();
    };
    const place = { x: ground.WORLD_W / 2, y: ground.WORLD_H / 2 };
    const [HIDDEN, SEEN, VISIBLE] = [0, 1, 2];
    const building = { ...place, cv: null, half: 32, dpr: 1, bytes: 0, key: 0, w: 64, h: 64, tick: 0 };
    const news: [what: string, sight: number, add: () => unknown][] = [
      ['an own unit', HIDDEN, () => makeUnit('TANK', place.x + 200, place.y, 'player')],
      ['an enemy in the fog', SEEN, () => makeUnit('TANK', place.x, place.y + 200, 'player2')],
      ['an enemy in sight', VISIBLE, () => makeUnit('TANK', place.x, place.y - 200, 'player2')],
      ['a remembered building', SEEN, () => bldgMemory.set(1, { ...building, type: 'RADAR', side: 'player2' })],
      ['a ping', HIDDEN, () => pings.minimapPings.push({ wx: place.x, wy: place.y, age: 1, maxAge: 10 })],
      ['what the camera shows', HIDDEN, () => (view.camX += 500)],
    ];
    return news.flatMap(([what, sight, add]) => {
      fog.fogMap!.fill(sight);
      const before = look();
      add();
      return look() === before ? [] : what;
    });
  });
  assert.deepEqual(shown, [
    'an own unit',
    'an enemy in sight',
    'a remembered building',
    'a ping',
    'what the camera shows',
  ]);
});
