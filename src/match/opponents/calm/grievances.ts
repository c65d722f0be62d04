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

/** The side with the most open strikes of a class; null when nobody owes a whole one. */
export function _aiCalmOpenSide(
  grudge: ReadonlyMap<SideKey, Grudge>,
  cls: 'shelling' | 'missile' | 'nuke' | 'silo',
): SideKey | null {
  let worst: SideKey | null = null;
  let most = 1;
  for (const [side, record] of grudge) {
    if (record[cls] < most) continue;
    worst = side;
    most = record[cls];
  }
  return worst;
}

/** Takes one strike off the ledger after a shot has answered it. A warhead answers silo rounds when no warhead is owed. */
export function _aiCalmSpend(
  grudge: ReadonlyMap<SideKey, Grudge>,
  side: SideKey,
  cls: 'shelling' | 'missile' | 'nuke',
): void {
  const record = grudge.get(side);
  if (!record) return;
  const paid = cls === 'nuke' && record.nuke < 1 && record.silo >= 1 ? 'silo' : cls;
  record[paid] = Math.max(0, record[paid] - 1);
}

/** Whether a calm opponent may fire a weapon of that class at a side now. */
export function _aiCalmTargetOk(st: AIState, now: number, targetSide: SideKey, cls: 'missile' | 'nuke'): boolean {
  const isAtWar = st._rageCooldownUntil > now && st._calmWarSide === targetSide;
  if (isAtWar && (cls !== 'nuke' || st._calmWarNuke)) return true;
  if (cls === 'nuke') return _aiCalmNukeCause(st, now, targetSide) !== null;
  return pressureBy(st, now, targetSide) >= 1 || (st._grudge.get(targetSide)?.missile ?? 0) >= 1;
}

/** Why a calm opponent may use a warhead against `side` now, or null when it may not. */
export function _aiCalmNukeCause(st: AIState, now: number, side: SideKey): 'nuke' | 'silo' | 'pressure' | null {
  const record = st._grudge.get(side);
  if (record && record.nuke >= 1) return 'nuke';
  if (record && record.silo >= 1) return 'silo';
  return pressureBy(st, now, side) >= 2 ? 'pressure' : null;
}

/** How far the opponent has escalated against a side that presses its base; 0 is not at all. */
function pressureBy({ _calmEsc }: AIState, now: number, side: SideKey): number {
  return _calmEsc?.side === side && _calmEsc.until > now ? _calmEsc.level : 0;
}

/** Fades every grievance by `dt` seconds and drops those that are gone. */
export function _aiCalmDecay(grudge: Map<SideKey, Grudge>, dt: number): void {
  pending('_aiCalmDecay');
}
