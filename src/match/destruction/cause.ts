import type { SideKey } from '../world/match-setup';
import type { DeathContext, DeathKind } from '../world/records/effects';

/** Describes a hit; how a victim dies follows from this. */
export function makeDeathContext(
  kind?: DeathKind | null,
  options?: { x?: number; y?: number; power?: number; attackerSide?: SideKey | null },
): DeathContext {
  return {
    kind: kind || 'special',
    ox: options?.x ?? null,
    oy: options?.y ?? null,
    power: options?.power ?? 1,
    attackerSide: options?.attackerSide ?? null,
  };
}

/** How hard a blast with this radius, in px, throws things; 1 is an ordinary blast. */
export function blastPower(radius?: number): number {
  return Math.max(0.6, (radius || 60) / 60);
}
