import type { SeatKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { Personality } from '../../world/personalities';
import type { AIState, Phase } from '../../world/records/opponents';

/** Builds and tends the wall ring, a few tiles at a time; answers how many walls were queued. */
export function aiWallStep(
  st: AIState,
  side: SeatKey,
  pDef: Readonly<Personality>,
  phase: Phase,
  spend: (amount: number) => void,
  canAfford: (cost: number) => boolean,
  defLeftOver: boolean,
): number {
  return pending('aiWallStep', 0);
}
