import type { Unit } from '../../world/entity';
import type { Point } from '../../world/records/geometry';
import type { UnitType } from '../../world/units';

/* Words for the opponent's log. */

/** What a force is made of: "TANK×4, MEDIC×1". */
export function listArmy(units: readonly Unit[]): string {
  const counts = new Map<UnitType, number>();
  for (const { type } of units) counts.set(type, (counts.get(type) ?? 0) + 1);
  return [...counts].map(([type, count]) => `${type}×${count}`).join(', ');
}

export function placeText({ x, y }: Readonly<Point>): string {
  return `(${Math.floor(x)},${Math.floor(y)})`;
}
