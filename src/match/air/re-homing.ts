import type { Building, Entity } from '../world/entity';
import { pending } from '../world/pending';
import type { Attacker, DeathContext } from '../world/records/effects';

/** The aircraft of a destroyed base look for a new one; `dctx` tells how it died. */
export function carrierOnDestroyed(c: Entity, dctx: DeathContext | null, attacker: Attacker | null): void {
  pending('carrierOnDestroyed');
}

/** The aircraft of a base that is being sold leave it; answers how many found a place elsewhere and how many took off. */
export function carrierEvacuate(b: Building): { rebased: number; airborne: number } {
  return pending('carrierEvacuate', { rebased: 0, airborne: 0 });
}
