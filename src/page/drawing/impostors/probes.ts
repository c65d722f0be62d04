import type { Building, Entity, Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import { clock } from '../../../match/world/state';
import type { BuildingImpostorProfile, UnitImpostorProfile } from '../types';

/** World pixels a second from which a unit counts as under way. */
const MOVING_SPEED = 8;

/** 'd' deployed, 'v' dived, '' in the ordinary pose. */
export function _lodPose(e: Unit): '' | 'd' | 'v' {
  return pending('_lodPose', '');
}

/** The unit is under way; `vx` and `vy` are what it moved in the last step. */
export function _unitMoving(e: Unit): boolean {
  const step = MOVING_SPEED * clock._simDt;
  return e.vx * e.vx + e.vy * e.vy > step * step;
}

/** The profile of the unit's art; null when it has to wait for its measurement. */
export function _lodProbeType(e: Unit): UnitImpostorProfile | null {
  return pending('_lodProbeType', null);
}

/** The profile of the building's art; null when it has to wait for its measurement. */
export function _lodProbeBuilding(e: Building): BuildingImpostorProfile | null {
  return pending('_lodProbeBuilding', null);
}

/** The part of the key that tells a unit's state; null when no picture was measured for it. */
export function _lodUnitState(e: Unit, prof: UnitImpostorProfile): string | null {
  return pending('_lodUnitState', null);
}

/** The part of the key that tells a building's state. */
export function _lodBuildingState(e: Building, prof: BuildingImpostorProfile): string {
  return pending('_lodBuildingState', '');
}

/** The unit's art follows the walk clock at this moment. */
export function _lodAnimates(e: Entity, prof: UnitImpostorProfile): boolean {
  return pending('_lodAnimates', false);
}

/** The unit's walk phase, 0 to 5. */
export function _lodAnimBucket(e: Unit, prof: UnitImpostorProfile): number {
  return pending('_lodAnimBucket', 0);
}

/** Where the unit's turret points, 0 to 7. */
export function _lodTurretBucket(e: Unit, prof: UnitImpostorProfile): number {
  return pending('_lodTurretBucket', 0);
}
