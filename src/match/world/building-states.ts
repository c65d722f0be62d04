import type { Building, Entity } from './entity';

/* What a building can do at the moment. */

export function isFinished({ dead, constructing }: Building): boolean {
  return !dead && !constructing;
}

/** A building doesn't work while it is being built or upgraded. */
export function isWorking(building: Building): boolean {
  return isFinished(building) && !building.upgrading;
}

/** `isWorking` for buildings that need power. */
export function isRunning(building: Building): boolean {
  return isWorking(building) && building.powered;
}

/** `isRunning` with ammunition left, even while it reloads. */
export function isLoaded(building: Building): boolean {
  return isRunning(building) && (building.ammo ?? 0) > 0;
}

/** Whether the building brings oil, or will once it works. */
export function isWell({ def }: Building): boolean {
  return def.income !== undefined;
}

export function isWall(entity: Entity): boolean {
  return entity.isBuilding && entity.def.wall === true;
}

export function isPumping(building: Building): boolean {
  return isWell(building) && isWorking(building);
}
