import assert from 'node:assert/strict';
import { test } from 'node:test';
import { shareGame } from '../play/shared-page';

const game = shareGame();

test('pictures of a base that was never in view are made in spare time, before the camera jumps there', async () => {
  assert.ok((await jump(false)) >= 5, 'a new colour needs new pictures');
  assert.equal(await jump(true), 0);
  assert.deepEqual(game.errors, []);
});

/**
 * Moves the camera from one side's base to another's, and returns how many pictures the next frame has to make. With
 * `hasTime`, the page has spare time before the move and can make pictures in advance.
 */
function jump(hasTime: boolean): Promise<number> {
  return game.page.evaluate(async (idle) => {
    const { clock, fog, makeBuilding, match, startSkirmish, view } = drovane;
    await startSkirmish({ seed: 5, mapMode: 'plains', seats: [{ type: 'human' }, { type: 'human' }] });
    match.sandboxMode = true;
    fog.noFog = true;
    fog.fogMap!.fill(2);
    const types = ['BARRACKS', 'RADAR', 'TECH_CENTER', 'BUNKER', 'VEHICLE_FACTORY'] as const;
    // The second match uses sides with other colours, since the pictures of the first match are still kept.
    const sides = idle ? (['player', 'player2'] as const) : (['enemy', 'enemy2'] as const);
    for (const [i, type] of types.entries()) {
      makeBuilding(type, 10 + 6 * i, 20, sides[0]);
      makeBuilding(type, 10 + 6 * i, 90, sides[1]);
    }
    const { requestIdleCallback } = globalThis;
    const { createElement } = document;
    globalThis.requestIdleCallback = (work) =>
      idle ? Number(setTimeout(work, 0, { didTimeout: false, timeRemaining: () => 50 })) : 0;
    let made = 0;
    document.createElement = (...args: Parameters<typeof createElement>) => {
      if (args[0] === 'canvas') made++;
      return createElement.apply(document, args);
    };
    try {
      Object.assign(view, { camZoom: 1, camX: 9 * 32, camY: 16 * 32 });
      for (let frame = 0; frame < 40; frame++) await new Promise(requestAnimationFrame);
      clock.timeScale = 0;
      made = 0;
      view.camY = 86 * 32;
      drovane.draw();
      return made;
    } finally {
      Object.assign(globalThis, { requestIdleCallback });
      document.createElement = createElement;
    }
  }, hasTime);
}
