import type { Page } from 'playwright-core';
import { openGame } from '../setup/page';
import { watchFrames } from './battle-drawing';
import type { Figures } from './figures';

/** Long enough for all ships to have a wake, and for the game to cache the pictures of ships and wakes. */
const WARM_UP_MS = 5000;

/** Measures a large fleet in the real page: 66 moving ships on a large screen, at normal zoom and at twice that. */
export async function benchFleetDrawing(): Promise<Figures> {
  const { page, close } = await openGame({ width: 1920, height: 1080 });
  try {
    await page.evaluate(() =>
      drovane.startSkirmish({
        seed: 7,
        mapMode: 'islands',
        localSide: 'player',
        seats: [{ type: 'human' }, { type: 'human' }],
      }),
    );
    await setSail(page);
    const figures: Figures = {};
    for (const [name, zoom] of [
      ['fleet', 1],
      ['closeFleet', 2],
    ] as const) {
      await lookAtFleet(page, zoom);
      await page.waitForTimeout(WARM_UP_MS);
      const { drawP95Ms, frameP95Ms, framesPerSecond } = await watchFrames(page);
      figures[`${name}DrawP95Ms`] = drawP95Ms;
      figures[`${name}FrameP95Ms`] = frameP95Ms;
      figures[`${name}FramesPerSecond`] = framesPerSecond;
    }
    return figures;
  } finally {
    await close();
  }
}

/** Places six rows of ships in this map's strait. Each patrols a short stretch, so that none leaves the view. */
async function setSail(page: Page): Promise<void> {
  await page.evaluate(() => {
    const types = [
      'DESTROYER',
      'AEGIS',
      'SUBMARINE',
      'DESTROYER',
      'DESTROYER',
      'PT_BOAT',
      'AIRCRAFT_CARRIER',
      'DREADNOUGHT',
      'PT_BOAT',
      'BATTLESHIP',
      'ZEUS_SUB',
    ] as const;
    for (let i = 0; i < 66; i++) {
      const row = Math.floor(i / 11);
      const x = 1404 + (i % 11) * 130 + (row % 2) * 40;
      const y = 1446 + row * 135;
      const { id } = drovane.makeUnit(types[(i + 4 * row) % types.length], x, y, 'player');
      drovane.command({ action: 'PATROL_SET', unitIds: [id], wx: x + 380, wy: y + ((i * 37) % 60) - 30 });
    }
  });
}

async function lookAtFleet(page: Page, zoom: number): Promise<void> {
  await page.evaluate((camZoom) => {
    const { view } = drovane;
    view.camZoom = camZoom;
    view.camX = 2304 - view.viewW / camZoom / 2;
    view.camY = 1798 - view.viewH / camZoom / 2;
  }, zoom);
}
