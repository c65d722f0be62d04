import type { Unit } from '../world/entity';
import type { Path } from '../world/records/orders';

/** The unit has no waypoint ahead of it. */
export function routeEnded(unit: Unit): boolean {
  return unit.pathIdx >= unit.path.length;
}

/** Whether the unit has no way left to go and nothing to do. */
export function hasArrived(unit: Unit): boolean {
  return unit.state === 'idle' && routeEnded(unit);
}

export function dropRoute(unit: Unit): void {
  // Many units call this every frame, so it makes a new list only if there is something to drop.
  if (unit.path.length > 0) unit.path = [];
  unit.pathIdx = 0;
}

export function takeRoute(unit: Unit, path: Path): void {
  unit.path = path;
  unit.pathIdx = 0;
}
