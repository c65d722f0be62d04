import type { Unit } from '../../world/entity';
import type { UnitType } from '../../world/units';

/** What a force is made of, for the opponent's log: "TANK×4, MEDIC×1". */
export function listArmy(units: readonly Unit[]): string {
  const counts = new Map<UnitType, number>();
  for (const { type } of units) counts.set(type, (counts.get(type) ?? 0) + 1);
  return [...counts].map(([type, count]) => `${type}×${count}`).join(', ');
}
