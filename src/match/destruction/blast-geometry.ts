import type { Entity } from '../world/entity';
import { pending } from '../world/pending';
import { random } from '../world/random';
import type { BlastGeometry, BlastShoveResult, DeathContext, InfantryDeathOutcome } from '../world/records/effects';

/** Where an entity stood in the blast that hit it. */
export function _blastGeometry(e: Entity, d: DeathContext | null | undefined): BlastGeometry {
  return pending('_blastGeometry', { kind: 'special', power: 1, R: random, ix: 0, iy: 0, prox: 0 });
}

/** What becomes of a soldier's body. */
export function _infantryDeathResult(e: Entity, d: DeathContext | null | undefined): InfantryDeathOutcome {
  return pending('_infantryDeathResult', {
    corpse: 'intact',
    burning: false,
    blood: 0,
    parts: 0,
    impulse: 0,
    ix: 0,
    iy: 0,
    spin: 0,
    lost: 0,
    loft: 0,
    pose: 0,
    spread: 0,
  });
}

/** How a blast throws a soldier who survived it. */
export function _infantryShoveResult(e: Entity, d: DeathContext | null | undefined): BlastShoveResult {
  return pending('_infantryShoveResult', { speed: 0, ix: 0, iy: 0, down: 0 });
}

/** A velocity along the blast, turned by up to half of `spreadMax` either way. */
export function _sprayVel(
  ix: number,
  iy: number,
  spreadMax: number,
  speedMin: number,
  speedRange: number,
): { vx: number; vy: number } {
  return pending('_sprayVel', { vx: 0, vy: 0 });
}
