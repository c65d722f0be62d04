import type { Entity, Unit } from '../../world/entity';
import { pending } from '../../world/pending';
import type { Point } from '../../world/records/geometry';

/** Whether a unit adds punch against buildings. */
export function _aiWaveHitter(u: Unit | null | undefined): boolean {
  return pending('_aiWaveHitter', true);
}

/** Whether a unit of a wave may be ordered at a target. */
export function _aiWaveCanHit(u: Unit, target: Entity): boolean {
  return pending('_aiWaveCanHit', true);
}

/** Where an escort of a wave stops, short of the target on its own side. */
export function _aiWaveEscortPoint(u: Unit, tgt: Entity, tile: number): Point {
  return pending('_aiWaveEscortPoint', { x: tgt.x, y: tgt.y });
}

/** A ship with an interceptor battery that is no capital ship; only the escort pass orders it. */
export function _aiIsFleetEscort(u: { type: string }): boolean {
  return pending('_aiIsFleetEscort', false);
}

/** A land unit with an interceptor battery; only the battery pass orders it. */
export function _aiIsLandBattery(u: { type: string }): boolean {
  return pending('_aiIsLandBattery', false);
}

/** An aircraft that only the carrier and bomber passes order. */
export function _aiCarrierHomed(u: Unit | null | undefined): boolean {
  return pending('_aiCarrierHomed', false);
}

/** Whether an aircraft can be sent out now. */
export function _aiAirReady(u: Unit): boolean {
  return pending('_aiAirReady', true);
}
