import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { WaypointLeg } from '../world/records/orders';

/** An offset from the clicked point, world px. */
export interface SlotOffset {
  dx: number;
  dy: number;
}

/** The places of a group of `n` around the point it is sent to. */
export function getFormationOffsets(n: number): SlotOffset[] {
  return pending('getFormationOffsets', []);
}

/** Sends a group to a world point, each unit to a place of its own. */
export function issueMoveFormation(units: readonly Unit[], wx: number, wy: number, isPlayerCmd = false): void {
  pending('issueMoveFormation');
}

/** Lets a unit patrol between where it is and a world point. */
export function _setPatrol(u: Unit, wx: number, wy: number): void {
  pending('_setPatrol');
}

/** Adds a leg behind what the unit is doing. */
export function queueWaypoint(u: Unit, wp: WaypointLeg): void {
  pending('queueWaypoint');
}
