import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from '../play/page';

let game: OpenGame;
before(async () => {
  game = await openGame({ hasPicture: true });
});
after(() => game.close());

test('the ground of the same map always looks the same and has no gaps', async () => {
  const first = await photographGround('human');
  assert.deepEqual(first.gaps, [0, 0, 0]);
  assert.deepEqual(await photographGround('ai'), first);
  assert.deepEqual(game.errors, []);
});

/**
 * Starts a match and looks at the empty ground in the middle and in two corners. If `player` differs from the last
 * match, the ground is painted anew.
 */
function photographGround(player: 'human' | 'ai'): Promise<{ gaps: number[]; prints: number[] }> {
  return game.page.evaluate(async (type) => {
    await drovane.startSkirmish({ seed: 5, seats: [{ type }, 'normal'] });
    // The playfield gets its size only after the loading screen is hidden.
    const overlay = document.getElementById('loading-overlay')!;
    await drovane.until(() => overlay.hidden);
    for (let i = 0; i < 3; i++) await new Promise(requestAnimationFrame);
    const { clock, field, fog, ground, match, view } = drovane;
    // Nothing moves, no fog covers the ground, and nobody can win.
    match.sandboxMode = true;
    clock.timeScale = 0;
    clock.gameTime = 50;
    fog.noFog = true;
    fog.fogMap!.fill(2);
    const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
    const gaps: number[] = [];
    const prints: number[] = [];
    view.camZoom = 1;
    for (const share of [0, 0.5, 1]) {
      view.camX = Math.floor((ground.WORLD_W - view.viewW) * share);
      view.camY = Math.floor((ground.WORLD_H - view.viewH) * share);
      field.entities = [];
      field.effects = [];
      // The ground is drawn block by block, over several frames.
      for (let i = 0; i < 3; i++) {
        await new Promise(requestAnimationFrame);
        drovane.draw();
      }
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
      let gap = 0;
      let print = 0;
      for (let i = 0; i < data.length; i += 4) {
        if (data[i] + data[i + 1] + data[i + 2] === 0) gap++;
        print = (Math.imul(print, 31) + data[i] * 65536 + data[i + 1] * 256 + data[i + 2]) | 0;
      }
      gaps.push(gap);
      prints.push(print);
    }
    return { gaps, prints };
  }, player);
}
