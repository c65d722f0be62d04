import type { Unit } from '../world/entity';
import type { Path } from '../world/records/orders';

/** The unit has no waypoint ahead of it. */
export function routeEnded(unit: Unit): boolean {
  return unit.pathIdx >= unit.path.length;
}

/** It has got where it was sent and has nothing to do. */
export function hasArrived(unit: Unit): boolean {
  return unit.state === 'idle' && routeEnded(unit);
}

export function dropRoute(unit: Unit): void {
  // A list of its own only where there is something to drop: many call this every frame.
  if (unit.path.length > 0) unit.path = [];
  unit.pathIdx = 0;
}

export function takeRoute(unit: Unit, path: Path): void {
  unit.path = path;
  unit.pathIdx = 0;
}
