import { SLOT_COLORS } from '../world/match-setup';
import { setOil } from '../world/oil';
import { openingSlots } from '../world/seats';
import { match } from '../world/state';
import { sbApplyScene } from './apply-scene';
import { ABUNDANT_OIL, setUp } from './mode';
import { sbSetFog } from './world';

/** Fills all eight seats. The player commands every side until its computer opponent is switched on. */
export function seatSandbox(): void {
  match.gameSlots = openingSlots().map((slot) => ({ ...slot, type: 'human', name: SLOT_COLORS[slot.colorIdx].name }));
  match.localSide = 'player';
  match.randomSpawns = false;
}

/** The last step of starting a sandbox, when its map is ready and still empty. */
export function openSandbox(): void {
  for (const { side } of match.gameSlots) setOil(side, ABUNDANT_OIL);
  sbSetFog(setUp.fogOn);
  const { scene } = setUp;
  setUp.scene = null;
  if (scene) sbApplyScene(scene);
}
