import { pending } from '../../../match/world/pending';
import type { Missile } from '../../../match/world/records/strikes';

/** A silo's missile in its own frame, nose toward +x. */
export function drawSiloMissileBody(m: Missile): void {
  pending('drawSiloMissileBody');
}
