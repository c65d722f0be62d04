import type { Unit } from '../../world/entity';
import { pending } from '../../world/pending';
import type { AIBinding, Phase } from '../../world/records/opponents';

/** Picks targets for a force and sends it off in prongs; true only when the wave left. */
export function _launchAttack(
  ai: AIBinding,
  attackers: readonly Unit[],
  phase: Phase,
  isEarlyRush?: boolean,
  waveFloor?: number,
  force?: boolean,
): boolean {
  return pending('_launchAttack', false);
}
