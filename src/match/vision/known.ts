import { type Building, type Entity, isDived } from '../world/entity';
import { FOG_SEEN } from '../world/match-setup';
import { fog, frame } from '../world/state';
import { isEnemySide } from '../world/teams';
import { fogFootprint, isEntityVisible, tileUnder } from './queries';
import { bldgMemory } from './remembered-buildings';
import { stealthVisible } from './stealth';

/** May the local player know that this entity is there? */
export function isEntityKnown(e: Entity): boolean {
  if (!isEnemySide(e.side)) return true;
  // Stealth aircraft and dived boats stay hidden even with the fog off.
  if (!e.isBuilding && !stealthVisible(e)) return false;
  if (isHiddenSubmarine(e)) return false;
  if (fog.noFog || isEntityVisible(e)) return true;
  return e.isBuilding && isRemembered(e);
}

/**
 * Whether this is a dived submarine that the local side's submarine hunters haven't found. A dived Zeus is never found.
 */
export function isHiddenSubmarine(e: Entity): boolean {
  return isDived(e) && !frame.detectedSubIds.has(e.id);
}

/** Whether the player remembers this very building at its place, and not another one that stood there. */
function isRemembered(building: Building): boolean {
  const record = bldgMemory.get(tileUnder(building.x, building.y));
  if (!record || record.type !== building.type || record.side !== building.side) return false;
  return fogFootprint(building.x, building.y, building.w, building.h) === FOG_SEEN;
}
