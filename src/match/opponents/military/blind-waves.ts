import type { Unit } from '../../world/entity';
import type { SeatKey, SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { AIState, FoeSpawn } from '../../world/records/opponents';

/** Sends a wave at a rival's start when no target is known; `want` is the side the wave leans on. */
export function _aiSpawnWave(
  st: AIState,
  side: SeatKey,
  attackers: readonly Unit[],
  want: SideKey | null | undefined,
  force: boolean,
): boolean {
  return pending('_aiSpawnWave', false);
}

/** The start to march on from (ox, oy); `live` says whether a side is still in the match. */
export function _aiScoutSpawn(
  spawns: readonly FoeSpawn[],
  want: SideKey | null | undefined,
  ox: number,
  oy: number,
  now: number,
  live: (side: SideKey) => boolean,
): FoeSpawn | null {
  return pending('_aiScoutSpawn', null);
}
