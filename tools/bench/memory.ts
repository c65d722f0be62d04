import { openGame } from '../setup/page';
import { type Figures, round } from './figures';

/** Memory is measured twice: first when both sides have armies and the caches are full, then ten minutes later. */
const FIRST_LOOK_MINUTE = 5;
const LAST_LOOK_MINUTE = 15;

/** What the page holds in memory early and late in a match between computers. */
export async function benchMemory(): Promise<Figures> {
  const { page, close } = await openGame();
  try {
    const devtools = await page.context().newCDPSession(page);
    const playTo = async (minute: number) => {
      for (let second = 0; second < 60; second++) {
        // Frames are drawn in between, since drawing is what fills the caches.
        await page.evaluate(
          (until) => {
            drovane.advance(Math.max(0, until - drovane.clock.gameTime));
            return new Promise<void>((resolve) => requestAnimationFrame(() => resolve()));
          },
          (minute * 60 * (second + 1)) / 60,
        );
      }
      await devtools.send('HeapProfiler.collectGarbage');
      return round((await devtools.send('Runtime.getHeapUsage')).usedSize / 2 ** 20);
    };
    await page.evaluate(() => drovane.startSkirmish({ seed: 7, seats: ['aggressive', 'aggressive'] }));
    return { heapEarlyMB: await playTo(FIRST_LOOK_MINUTE), heapLateMB: await playTo(LAST_LOOK_MINUTE) };
  } finally {
    await close();
  }
}
