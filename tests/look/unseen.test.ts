import assert from 'node:assert/strict';
import { test } from 'node:test';
import { shareGame } from '../play/shared-page';

const game = shareGame();

/** Lets two fleets with aircraft fight for half a minute, and returns which units are left and where. */
function fight(isWatched: boolean): Promise<string[]> {
  return game.page.evaluate(async (watched) => {
    const { advance, draw, ground, makeUnit, rollCall, startSkirmish, view } = drovane;
    await startSkirmish({ seed: 3, mapMode: 'islands', seats: [{ type: 'human' }, { type: 'human' }] });
    const middle = ground.WORLD_W / 2;
    const types = ['DESTROYER', 'HELICOPTER', 'BATTLESHIP', 'GUNSHIP', 'DESTROYER', 'FIGHTER', 'SUBMARINE'] as const;
    for (let i = 0; i < 6 * types.length; i++) {
      const offset = 100 + 40 * Math.floor(i / types.length);
      const y = middle + 40 * ((i % types.length) - types.length / 2);
      makeUnit(types[i % types.length], middle - offset, y, 'player');
      makeUnit(types[i % types.length], middle + offset, y, 'player2');
    }

    const { viewW, viewH } = view;
    if (!watched) Object.assign(view, { viewW: 0, viewH: 0 });
    for (let look = 0; look < 120; look++) {
      view.camZoom = 0.4 + 0.2 * (look % 7);
      view.camX = middle + 600 * Math.sin(look / 4) - viewW / 2 / view.camZoom;
      view.camY = middle + 600 * Math.cos(look / 3) - viewH / 2 / view.camZoom;
      advance(0.25);
      if (watched) draw();
    }
    Object.assign(view, { viewW, viewH });
    return rollCall();
  }, isWatched);
}

test('a battle of ships and aircraft ends the same, whether a camera moves over it or nobody sees it', async () => {
  assert.deepEqual(await fight(true), await fight(false));
  assert.deepEqual(game.errors, []);
});
