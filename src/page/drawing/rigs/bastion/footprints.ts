import { layTrack } from '../../../../match/movement/ground-marks';
import type { Unit } from '../../../../match/world/entity';
import { NEVER } from '../../../../match/world/entity-fields';
import { clock } from '../../../../match/world/state';
import { notesOfEach } from '../../memory';
import { LOD_ANIM_PERIOD } from '../../stride';
import { SQUASH } from './render';

/** After this many seconds without a call the walker has stood still. */
const PAUSE = 0.25;

/** Where a foot lands in the walker's picture: to the side of its middle and ahead of it, px. */
const OUT = 6;
const AHEAD = 5.6;

const gaitOf = notesOfEach(() => ({ halfStep: 0, seenAt: NEVER }));

/** Lays a print each time that one of a walking Bastion's feet lands. */
export function bastionFootfall(unit: Unit): void {
  const gait = gaitOf(unit);
  const halfStep = Math.floor((clock.gameTime / LOD_ANIM_PERIOD) * 2);
  const setsOff = clock.gameTime - gait.seenAt >= PAUSE;
  gait.seenAt = clock.gameTime;
  if (halfStep === gait.halfStep) return;
  gait.halfStep = halfStep;
  // The walker has only just set off: no foot has landed yet.
  if (setsOff) return;
  const out = halfStep % 2 === 0 ? -OUT : OUT;
  const cos = Math.cos(unit.facingAngle);
  const sin = Math.sin(unit.facingAngle);
  layTrack(unit, unit.x + cos * AHEAD - sin * out, unit.y + (sin * AHEAD + cos * out) * SQUASH);
}
