import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { AIState, AITick, WaveNote } from '../../world/records/opponents';

/** The enemy buildings a side has destroyed so far. */
export function _aiBuildingKills(side: SideKey): number {
  return pending('_aiBuildingKills', 0);
}

/** Writes down that a wave left. */
export function _aiWaveNote(st: AIState, now: number, size: number, kills: number): void {
  pending('_aiWaveNote');
}

/** The size of wave to mass for after small waves have achieved nothing; 0 for none. */
export function _aiWaveEscalation(hist: readonly WaveNote[], now: number, kills: number): number {
  return pending('_aiWaveEscalation', 0);
}

/** Calls an attack home that has lost too much. Runs every 3 s. */
export function retreatBrokenGroups(t: AITick): void {
  pending('retreatBrokenGroups');
}
