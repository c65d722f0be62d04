import type { Page } from 'playwright-core';
import { openGame } from '../setup/page';
import { type Figures, round, spreadOf } from './figures';

const FRAMES = 300;

/** Measures a busy screen in the real page: 300 land units and 80 buildings, with the camera still and then moving. */
export async function benchDrawing(): Promise<Figures> {
  const { page, close } = await openGame();
  try {
    await page.evaluate(() => drovane.startSkirmish({ seed: 7, mapMode: 'plains', localSide: 'player' }));
    await fillScreen(page);
    await watchFrames(page, 0);
    const still = await watchFrames(page, 0);
    const panned = await watchFrames(page, 4);
    return {
      drawP95Ms: still.scriptP95Ms,
      framesPerSecond: still.framesPerSecond,
      panningDrawP95Ms: panned.scriptP95Ms,
      panningFramesPerSecond: panned.framesPerSecond,
    };
  } finally {
    await close();
  }
}

async function fillScreen(page: Page): Promise<void> {
  await page.evaluate(() => {
    const { view, ground, makeUnit, makeBuilding } = drovane;
    const unitTypes = ['TANK', 'INFANTRY', 'HEAVY_TANK', 'ARTILLERY', 'SNIPER', 'APC', 'SCOUT', 'MORTAR'] as const;
    const buildingTypes = ['GUN_TURRET', 'POWER_PLANT', 'BARRACKS', 'RADAR', 'WALL', 'AA_TURRET', 'BUNKER'] as const;
    view.camZoom = 1;
    view.camX = (ground.WORLD_W - view.viewW) / 2;
    view.camY = (ground.WORLD_H - view.viewH) / 2;
    for (let i = 0; i < 80; i++) {
      const tx = Math.floor((view.camX + ((i % 10) * view.viewW) / 10) / 32) + 1;
      const ty = Math.floor((view.camY + (Math.floor(i / 10) * view.viewH) / 8) / 32) + 1;
      makeBuilding(buildingTypes[i % buildingTypes.length], tx, ty, 'player');
    }
    for (let i = 0; i < 300; i++) {
      const x = view.camX + ((i % 25) + 0.5) * (view.viewW / 25);
      const y = view.camY + (Math.floor(i / 25) + 0.5) * (view.viewH / 12);
      makeUnit(unitTypes[i % unitTypes.length], x, y, 'player');
    }
  });
}

/** Measures the frame rate and the script time for drawing, while the camera moves by `panPx` in each frame. */
async function watchFrames(page: Page, panPx: number): Promise<{ scriptP95Ms: number; framesPerSecond: number }> {
  const { scriptMs, seconds } = await page.evaluate(
    async ([frames, pan]) => {
      const scriptMs: number[] = [];
      const start = performance.now();
      while (scriptMs.length < frames) {
        await new Promise(requestAnimationFrame);
        // The camera moves back and forth, so that the same things stay in view.
        drovane.view.camX += Math.floor(scriptMs.length / 50) % 2 === 0 ? pan : -pan;
        scriptMs.push(drovane.timings.render);
      }
      return { scriptMs, seconds: (performance.now() - start) / 1000 };
    },
    [FRAMES, panPx],
  );
  return { scriptP95Ms: spreadOf(scriptMs).p95, framesPerSecond: round(FRAMES / seconds) };
}
