import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { AircraftDeathOutcome, CrashMode, DeathContext } from '../world/records/effects';

/** How an aircraft comes down; changes nothing. */
export function _aircraftDeathResult(e: Unit, d: DeathContext | null | undefined): AircraftDeathOutcome {
  return pending('_aircraftDeathResult', {
    mode: 'breakup',
    fallTime: 0,
    driftVX: 0,
    driftVY: 0,
    spinRate: 0,
    bankAngle: 0,
    rotorsLost: 0,
    parts: 1,
    burning: false,
    catastrophic: false,
    impulse: 0,
    ix: 0,
    iy: 0,
  });
}

/** Writes every field of a fall, so that a second death never inherits the first one's. */
export function _applyCrashTrajectory(
  e: Unit,
  mode: CrashMode,
  fallTime: number,
  driftVX: number,
  driftVY: number,
  spinRate: number,
  bankAngle: number,
): void {
  pending('_applyCrashTrajectory');
}

/** Height `t` seconds after the death of an aircraft that falls for `fallTime`. */
export function _airCrashAlt(t: number, fallTime: number, startHeight: number, peakHeight: number): number {
  return pending('_airCrashAlt', 0);
}
