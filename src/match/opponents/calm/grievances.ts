import type { Entity } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { AIState, Grudge } from '../../world/records/opponents';

/** Books a hit on a calm opponent's ground against the attacker's side. */
export function aiCalmNoteHit(target: Entity, amount: number, attacker: { type: string; side: SideKey } | null): void {
  pending('aiCalmNoteHit');
}

/** Books the impact of a silo missile. */
export function aiCalmNoteStrike(
  victimSide: SideKey,
  attackerSide: SideKey,
  cls: 'nuke' | 'missile',
  x: number,
  y: number,
): void {
  pending('aiCalmNoteStrike');
}

/** The side with the largest total of grievances, among those with at least `at`. */
export function _aiCalmTopSide(grudge: ReadonlyMap<SideKey, Grudge>, at: number): SideKey | null {
  return pending('_aiCalmTopSide', null);
}

/** Why a calm opponent may use a warhead against `side` now, or null when it may not. */
export function _aiCalmNukeCause(st: AIState, now: number, side: SideKey): 'nuke' | 'silo' | 'pressure' | null {
  return pending('_aiCalmNukeCause', null);
}

/** Fades every grievance by `dt` seconds and drops those that are gone. */
export function _aiCalmDecay(grudge: Map<SideKey, Grudge>, dt: number): void {
  pending('_aiCalmDecay');
}
