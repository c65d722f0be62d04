import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { UnitDef } from '../world/units';

/**
 * What a unit's stocks do before it moves: a rotorcraft rearms and is repaired near an Airfield, a jet burns fuel, a
 * Drone Carrier looks after its drones, a Prism Tank's charge fades. Other units return at once.
 */
export function serveUnit(unit: Unit, def: Readonly<UnitDef>, dt: number): void {
  pending('serveUnit');
}
