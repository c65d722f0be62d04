import { UPGRADE_DATA } from '../../match/world/buildings';
import type { Building } from '../../match/world/entity';
import { fog } from '../../match/world/state';
import { levelUpTo } from '../checks';

/* These functions apply members of a building's record on a guest, where an assignment isn't enough. */

export function takeLevel(building: Building, told: number): void {
  const level = levelUpTo(UPGRADE_DATA[building.type]?.maxLevel ?? 1, told) || 1;
  if (level !== building.upgradeLevel) fog.radarCacheDirty = true;
  building.upgradeLevel = level;
}

/** If the host's timer is this far above the guest's, it was restarted for the next unit. */
const DOOR_SLACK_SECONDS = 0.25;

/** The doors of a bay open again for each unit. */
export function takeDoors(building: Building, seconds: number): void {
  if (building.def.exit === 'bay' && seconds > building.doorOpenTimer + DOOR_SLACK_SECONDS) building.doorOpen = 0;
  building.doorOpenTimer = seconds;
}

/**
 * The reload begins when the silo is told to launch, so the start of a reload opens the lid here. If only one second is
 * left, the reload is ending, not starting.
 */
export function takeReload(silo: Building, seconds: number, isNew: boolean): void {
  const isLaunch = !isNew && silo.attackTimer === 0 && seconds > 1;
  silo.attackTimer = seconds;
  if (!isLaunch || silo.siloDoorT !== undefined) return;
  silo.siloDoorT = 0;
  silo.doorOpen = 0;
}
