import { layTrack } from '../../../../match/movement/ground-marks';
import type { Unit } from '../../../../match/world/entity';
import { NEVER } from '../../../../match/world/entity-fields';
import { clock } from '../../../../match/world/state';
import { notesOfEach } from '../../memory';
import { LOD_ANIM_PERIOD } from '../../stride';
import { SQUASH } from './render';

/** If this many seconds have passed since the last call, the walker has stood still. */
const PAUSE = 0.25;

/** How far a foot lands to the side of the walker's middle, and how far ahead of it, px. */
const OUT = 6;
const AHEAD = 5.6;

const gaitOf = notesOfEach(() => ({ halfStep: 0, seenAt: NEVER }));

/** Leaves a footprint each time that a foot of a walking Bastion lands. */
export function bastionFootfall(unit: Unit): void {
  const gait = gaitOf(unit);
  const halfStep = Math.floor((clock.gameTime / LOD_ANIM_PERIOD) * 2);
  const setsOff = clock.gameTime - gait.seenAt >= PAUSE;
  gait.seenAt = clock.gameTime;
  if (halfStep === gait.halfStep) return;
  gait.halfStep = halfStep;
  // The walker has just started to walk: no foot has landed yet.
  if (setsOff) return;
  const out = halfStep % 2 === 0 ? -OUT : OUT;
  const cos = Math.cos(unit.facingAngle);
  const sin = Math.sin(unit.facingAngle);
  layTrack(unit, unit.x + cos * AHEAD - sin * out, unit.y + (sin * AHEAD + cos * out) * SQUASH);
}
