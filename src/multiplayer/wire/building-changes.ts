import { siloReloadTime } from '../../match/strikes/silo';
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
 * The reload begins when the silo is told to launch, so the start of a reload opens the lid here. A silo that comes into
 * sight later in its reload has already launched.
 */
export function takeReload(silo: Building, seconds: number): void {
  const isLaunch = seconds > silo.attackTimer && seconds >= siloReloadTime(silo);
  silo.attackTimer = seconds;
  if (!isLaunch || silo.siloDoorT !== undefined) return;
  silo.siloDoorT = 0;
  silo.doorOpen = 0;
}
