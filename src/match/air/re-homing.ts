import type { Entity } from '../world/entity';
import { pending } from '../world/pending';
import type { Attacker, DeathContext } from '../world/records/effects';

/** The aircraft of a destroyed base look for a new one; `dctx` tells how it died. */
export function carrierOnDestroyed(c: Entity, dctx: DeathContext | null, attacker: Attacker | null): void {
  pending('carrierOnDestroyed');
}
