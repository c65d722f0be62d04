import { openGame } from '../setup/page';
import type { Figures } from './figures';

/**
 * Measures how long it takes to paint the ground of a large map, the longest time that the loading bar stands still
 * meanwhile, and the longest time that the page is too busy to draw anything.
 */
export async function benchTerrain(): Promise<Figures> {
  const { page, close } = await openGame();
  const { bar, turns } = await page.evaluate(async () => {
    const bar: number[] = [];
    const turns: number[] = [];
    const isPainting = () => bar.length > 0 && Number.parseInt(track.style.width, 10) < 50;
    const track = document.getElementById('loading-bar')!;
    new MutationObserver(() => {
      const percent = Number.parseInt(track.style.width, 10);
      if (percent >= 30 && percent <= 50) bar.push(performance.now());
    }).observe(track, { attributes: true });
    const timer = setInterval(() => isPainting() && turns.push(performance.now()), 1);
    await drovane.startSkirmish({ seed: 7, mapSize: 'large', mapMode: 'continental', localSide: 'player' });
    clearInterval(timer);
    return { bar, turns };
  });
  await close();
  return {
    terrainBakeMs: Math.round(bar.at(-1)! - bar[0]),
    terrainBarSteps: bar.length,
    terrainBarStillMs: longestGap(bar),
    terrainLongestPauseMs: longestGap(turns),
  };
}

function longestGap(moments: readonly number[]): number {
  return Math.round(Math.max(...moments.slice(1).map((at, i) => at - moments[i])));
}
