import { openGame } from '../../tests/play/page';
import type { Figures } from './figures';

/**
 * Times how long the ground of a large map is painted behind the loading bar, and how the bar moves meanwhile. Each
 * change of the bar's width is a slice's end.
 */
export async function benchTerrain(): Promise<Figures> {
  const { page, close } = await openGame();
  const moments = await page.evaluate(async () => {
    const at: number[] = [];
    const bar = document.getElementById('loading-bar')!;
    new MutationObserver(() => {
      const percent = Number.parseInt(bar.style.width, 10);
      if (percent >= 30 && percent <= 50) at.push(performance.now());
    }).observe(bar, { attributes: true });
    await drovane.startSkirmish({ seed: 7, mapSize: 'large', mapMode: 'continental', localSide: 'player' });
    return at;
  });
  await close();
  const pauses = moments.slice(1).map((at, i) => at - moments[i]!);
  return {
    terrainBakeMs: Math.round(moments.at(-1)! - moments[0]!),
    terrainBarSteps: moments.length,
    terrainLongestPauseMs: Math.round(Math.max(...pauses)),
  };
}
