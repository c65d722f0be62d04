import { carrierPlace, carrierWingScan, isAirBase } from '../../air/bases';
import { haltUnit } from '../../orders/moves';
import { invalidateRadarCache } from '../../vision/fog';
import { getLivingUnit, type Unit } from '../../world/entity';
import type { Point } from '../../world/records/geometry';
import { airPointNear } from '../../world/tiles';
import { sbOn } from '../mode';
import { forgetPost } from '../units-ai';
import { sbUnitFits } from './spawning';
import { sbPick } from './touch';

/** A unit that the player is carrying with the pointer. If it is never put down, it stays where it was carried last. */
export interface Carry {
  unitId: number;
  /** Where it was picked up, and whether it held its position there. */
  from: Readonly<Point>;
  wasHolding: boolean;
}

/** Picks up the unit at a point; null when there is none, or only a building or a parked aircraft. */
export function sbGrabBegin(wx: number, wy: number): Carry | null {
  const unit = sbOn() ? sbPick(wx, wy) : null;
  if (!unit || unit.isBuilding || unit.state === 'docked') return null;
  const carry = { unitId: unit.id, from: { x: unit.x, y: unit.y }, wasHolding: unit.order.holdPos !== null };
  haltUnit(unit, false);
  return carry;
}

/** Carries the unit to a point, whether or not it could stand there; false when the unit is gone. */
export function sbGrabMove({ unitId }: Carry, wx: number, wy: number): boolean {
  const unit = getLivingUnit(unitId);
  // The pointer may be beyond the edge of the map.
  if (unit) moveTo(unit, airPointNear(wx, wy));
  return unit !== null;
}

/**
 * Puts the unit down at a point and returns true. If the unit can't stand there, it goes back to where it was picked
 * up.
 */
export function sbGrabEnd(carry: Carry, wx: number, wy: number): boolean {
  const unit = getLivingUnit(carry.unitId);
  if (!unit || !sbUnitFits(unit.type, wx, wy)) {
    sbGrabCancel(carry);
    return false;
  }
  putDown(unit, { x: wx, y: wy }, carry.wasHolding);
  forgetPost(unit);
  return true;
}

/** Puts the unit back where it was picked up. */
export function sbGrabCancel({ unitId, from, wasHolding }: Carry): void {
  const unit = getLivingUnit(unitId);
  if (unit) putDown(unit, from, wasHolding);
}

function putDown(unit: Unit, place: Readonly<Point>, hold: boolean): void {
  moveTo(unit, place);
  haltUnit(unit, hold);
  // A deployed radar now sees from its new place.
  invalidateRadarCache();
}

/** Moves a unit, and with it the aircraft parked on it: nothing else moves those while time stands still. */
function moveTo(unit: Unit, { x, y }: Readonly<Point>): void {
  unit.x = x;
  unit.y = y;
  if (!isAirBase(unit)) return;
  for (const jet of carrierWingScan(unit)) if (jet.state === 'docked') carrierPlace(jet, unit);
}
