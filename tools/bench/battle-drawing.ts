import type { Page } from 'playwright-core';
import { openGame } from '../setup/page';
import { type Figures, round, spreadOf } from './figures';

const FRAMES = 300;

/** Long enough for every weapon to fire a few times, and for the game to cache the pictures of all effects. */
const WARM_UP_MS = 8000;

/** Measures a large battle in the real page: 300 land units of two sides, all in view, fire at each other endlessly. */
export async function benchBattleDrawing(): Promise<Figures> {
  const { page, close } = await openGame();
  try {
    await page.evaluate(() =>
      drovane.startSkirmish({
        seed: 7,
        mapMode: 'plains',
        localSide: 'player',
        seats: [{ type: 'human' }, { type: 'human' }],
      }),
    );
    await startBattle(page);
    await page.waitForTimeout(WARM_UP_MS);
    const { drawP95Ms, frameP95Ms, framesPerSecond } = await watchFrames(page);
    return { battleDrawP95Ms: drawP95Ms, battleFrameP95Ms: frameP95Ms, battleFramesPerSecond: framesPerSecond };
  } finally {
    await close();
  }
}

/** Places the two armies in alternating strips, so that each unit has a foe in range and stays there. No hit kills. */
async function startBattle(page: Page): Promise<void> {
  await page.evaluate(() => {
    const { view, ground, makeUnit } = drovane;
    const types = ['INFANTRY', 'TANK', 'INFANTRY', 'ARTILLERY', 'RANGER', 'HEAVY_TANK', 'ROCKET_LAUNCHER'] as const;
    view.camZoom = 1;
    view.camX = (ground.WORLD_W - view.viewW) / 2;
    view.camY = (ground.WORLD_H - view.viewH) / 2;
    for (let i = 0; i < 300; i++) {
      const x = view.camX + ((i % 25) + 0.5) * (view.viewW / 25);
      const y = view.camY + (Math.floor(i / 25) + 0.5) * (view.viewH / 12);
      const unit = makeUnit(types[i % types.length], x, y, Math.floor((i % 25) / 3) % 2 ? 'player' : 'enemy');
      unit.maxHp = 1e9;
      unit.hp = 6e8;
    }
  });
}

/** Measures the frame rate, and the script time per frame: for drawing alone, and for the whole frame. */
export async function watchFrames(page: Page): Promise<Record<'drawP95Ms' | 'frameP95Ms' | 'framesPerSecond', number>> {
  const { scriptMs, totalMs, seconds } = await page.evaluate(async (frames) => {
    const scriptMs: number[] = [];
    const totalMs: number[] = [];
    const start = performance.now();
    while (scriptMs.length < frames) {
      await new Promise(requestAnimationFrame);
      scriptMs.push(drovane.timings.render);
      totalMs.push(drovane.timings.total);
    }
    return { scriptMs, totalMs, seconds: (performance.now() - start) / 1000 };
  }, FRAMES);
  return {
    drawP95Ms: spreadOf(scriptMs).p95,
    frameP95Ms: spreadOf(totalMs).p95,
    framesPerSecond: round(FRAMES / seconds),
  };
}
