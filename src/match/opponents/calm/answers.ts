import type { BuildingType } from '../../world/buildings';
import type { Building, Unit } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { Point } from '../../world/records/geometry';
import type { AITick } from '../../world/records/opponents';

/** Whether a measured raid may attack a building of that type. */
export function _aiCalmRaidTarget(type: BuildingType): boolean {
  return pending('_aiCalmRaidTarget', true);
}

/** How many units a revenge takes, given the size of the assault it answers and the units at hand. */
export function _aiCalmRevengeSize(assaultN: number, avail: number): number {
  return pending('_aiCalmRevengeSize', avail);
}

/** Sends a turtle's warships at the side it is at war with; answers how many were ordered. */
export function _aiTurtleWarFleet(
  units: readonly Unit[],
  enemyBuildings: readonly Building[],
  warSide: SideKey | null,
  anchor: Readonly<Point>,
  isCoastal: (building: Building) => boolean,
  order: (ship: Unit, building: Building, reachesLand: boolean) => boolean,
): number {
  return pending('_aiTurtleWarFleet', 0);
}

/** Calls a raid home that has done its work or lost too many. Runs every 2 s for a calm opponent. */
export function leashRaid(t: AITick): void {
  pending('leashRaid');
}

/** Sends a small group at whoever shells the base. Runs every tick and minds its own clock. */
export function answerShelling(t: AITick): void {
  pending('answerShelling');
}
