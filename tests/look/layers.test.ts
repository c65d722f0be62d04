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
      draw(0);
      return canvas.getContext('2d')!.getImageData(canvas.width / 2 - 10, canvas.height / 2 - 10, 20, 20).data;
    });
    debug.lodEnabled = true;
    ship.dead = boat.dead = true;
    return alone.every((value, i) => value === overBoat[i]);
  });
  assert.ok(isCovered);
});
