import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { DeathContext, NavalDeathOutcome } from '../world/records/effects';

/** True when the entity dies on the water and not on land. */
export function _navalAfloat(e: Entity | null | undefined): boolean {
  return pending('_navalAfloat', false);
}

/** How a ship goes down; changes nothing. */
export function _navalDeathResult(e: Unit, d: DeathContext | null | undefined): NavalDeathOutcome {
  return pending('_navalDeathResult', {
    mode: 'sink',
    sinkTime: 0,
    listAngle: 0,
    listRate: 0,
    bowFirst: false,
    turretsLost: 0,
    parts: 0,
    fires: 0,
    secondaries: 0,
    magazine: false,
    submerged: false,
    burning: false,
    impulse: 0,
    ix: 0,
    iy: 0,
  });
}

export type SinkPhase = Pick<
  NavalDeathOutcome,
  'mode' | 'sinkTime' | 'listAngle' | 'listRate' | 'bowFirst' | 'submerged'
>;

/** Writes every field of a sinking; without a result there is none. */
export function _applySinkPhase(e: Unit, r: SinkPhase | null | undefined): void {
  pending('_applySinkPhase');
}
