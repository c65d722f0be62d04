import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { DeathContext, VehicleDeathOutcome } from '../world/records/effects';
import type { UnitType } from '../world/units';

/** The vehicles that leave a wreck. */
export const VEH_WRECK_TYPES: ReadonlySet<UnitType> = new Set<UnitType>([
  'TANK',
  'HEAVY_TANK',
  'APC',
  'ANTIAIR',
  'ARTILLERY',
  'SCOUT',
  'TESLA_TANK',
  'SCUD',
  'HIMARS',
  'SENTINEL',
  'MOBILE_RADAR',
  'PRISM_TANK',
  'MEGA_TANK',
  'SPIDER_ARTILLERY',
]);

/**
 * Seconds of game time that a dead vehicle with a wreck keeps its entity. It must stay below the 5 s after
 * which the frame loop sweeps every dead entity away.
 */
export const WRECK_LINGER = 4;

/** What becomes of a destroyed vehicle; changes nothing. */
export function _vehicleDeathResult(e: Unit, d: DeathContext | null | undefined): VehicleDeathOutcome {
  return pending('_vehicleDeathResult', {
    catastrophic: false,
    turret: 'attached',
    turretSpin: 0,
    turretVZ: 0,
    tracks: 0,
    trackMask: 0,
    wheels: 0,
    panels: 0,
    chunks: 0,
    cookoffDelay: 0,
    burning: false,
    impulse: 0,
    shove: 0,
    ix: 0,
    iy: 0,
    hullSpin: 0,
    spread: Math.PI * 2,
  });
}
