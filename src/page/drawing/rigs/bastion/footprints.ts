import { layTrack } from '../../../../match/movement/ground-marks';
import type { Unit } from '../../../../match/world/entity';
import { clock } from '../../../../match/world/state';
import { LOD_ANIM_PERIOD } from '../../impostors/probes';
import { SQUASH } from './render';

/** After so many seconds without a call the walker has stood still. */
const PAUSE = 0.25;

/** Where a foot lands, as the walker is drawn: out from its middle, ahead, and what the slanted view leaves of depth. */
const OUT = 6;
const AHEAD = 5.6;

/** Lays a print each time that one of a walking Bastion's feet lands. */
export function bastionFootfall(unit: Unit): void {
  const halfStep = Math.floor((clock.gameTime / LOD_ANIM_PERIOD) * 2);
  const setsOff = clock.gameTime - unit.bwStepT >= PAUSE;
  unit.bwStepT = clock.gameTime;
  if (halfStep === unit.bwStep) return;
  unit.bwStep = halfStep;
  // The step before it stopped is long over.
  if (setsOff) return;
  const out = halfStep % 2 === 0 ? -OUT : OUT;
  const cos = Math.cos(unit.facingAngle);
  const sin = Math.sin(unit.facingAngle);
  layTrack(unit, unit.x + cos * AHEAD - sin * out, unit.y + (sin * AHEAD + cos * out) * SQUASH);
}
