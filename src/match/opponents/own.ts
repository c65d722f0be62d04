import type { BuildingType } from '../world/buildings';
import type { Building } from '../world/entity';
import { getOil, payOil } from '../world/oil';
import { aiUnitAffordable, reserves } from './economy/saving';
import type { Turn } from './turn';

/* What the side has: its buildings and its oil. */

const NONE: readonly Building[] = [];

/**
 * The side's buildings of a type, finished or not. The list is reused: read it at once, never keep it. An opponent
 * needs such lists many times a turn, so all buildings are sorted only once a turn, and again when one has been added.
 */
export function getAllBuildings({ buildings, sorted, now }: Turn, type: BuildingType): readonly Building[] {
  if (sorted.at !== now || sorted.count !== buildings.length) {
    sorted.at = now;
    sorted.count = buildings.length;
    sortByType(buildings, sorted.byType);
  }
  return sorted.byType.get(type) ?? NONE;
}

function sortByType(buildings: readonly Building[], byType: Map<BuildingType, Building[]>): void {
  for (const list of byType.values()) list.length = 0;
  for (const building of buildings) {
    const list = byType.get(building.type);
    if (list) list.push(building);
    else byType.set(building.type, [building]);
  }
}

export function canAfford({ side }: Turn, cost: number): boolean {
  return getOil(side) >= cost;
}

/** Whether the side can pay for a unit without the oil that it saves for other goals. */
export function canAffordUnit(t: Turn, cost: number): boolean {
  return aiUnitAffordable(getOil(t.side), cost, reserves(t));
}

export function spend(t: Turn, amount: number): void {
  payOil(t.side, amount);
  t.oil = getOil(t.side);
}
