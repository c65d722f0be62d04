import { BDEF, type BuildingType } from '../../match/world/buildings';
import type { Building } from '../../match/world/entity';
import { BUILDING_GROUPS, byType } from './groups';
import { hundredths, type Listener, type Telling, tellAirOperation, tellAmmo, unlessEmpty } from './telling';

/** What guests learn of a building beside place, hit points, state and death. */
export function tellBuilding(building: Building, to: Listener): void {
  const { constructing, constructProgress, powered, repairing, upgradeLevel, upgrading } = building;
  to.atOnce('constructing', constructing || undefined);
  // It comes with the hit points, which grow all the while.
  to.later('constructProgress', constructing ? hundredths(constructProgress) : undefined);
  to.atOnce('powered', powered ? undefined : false);
  to.atOnce('upgradeLevel', upgradeLevel === 1 ? undefined : upgradeLevel);
  to.atOnce('upgrading', upgrading || undefined);
  to.clock('upgradeTimer', building.upgradeTimer);
  to.atOnce('repairing', repairing || undefined);
  to.clock('repairTimer', building.repairTimer);
  for (const tell of TOLD[building.type]) tell(building, to);
}

const TOLD: Readonly<Record<BuildingType, readonly Telling<Building>[]>> = byType(BDEF, BUILDING_GROUPS, {
  production: tellProduction,
  airOperation: tellAirOperation,
  research: tellResearch,
  garrison: tellGarrison,
  ammo: tellAmmo,
  boughtAmmo: tellBoughtAmmo,
  shield: tellShield,
  aim: tellAim,
  reload: tellReload,
  strikes: tellStrikes,
});

function tellProduction(
  { trainQueue, trainTimer, rallyPoint, rallyPath, doorOpenTimer }: Building,
  to: Listener,
): void {
  to.atOnce('trainQueue', unlessEmpty(trainQueue));
  to.clock('trainTimer', trainTimer);
  to.atOnce('rallyPoint', rallyPoint ?? undefined);
  to.atOnce('rallyPath', rallyPath ?? undefined);
  to.clock('doorOpenTimer', doorOpenTimer);
}

function tellResearch({ researchKey, researchQueue, researchTimer }: Building, to: Listener): void {
  to.atOnce('researchKey', researchKey ?? undefined);
  to.atOnce('researchQueue', unlessEmpty(researchQueue));
  to.clock('researchTimer', researchTimer);
}

/*
 * What a guest isn't told of a building that it has lost sight of is left as it saw it last. So these members are there
 * even at 0.
 */

function tellGarrison({ garrisoned }: Building, to: Listener): void {
  to.atOnce('garrisoned', garrisoned);
}

function tellBoughtAmmo({ ammoQueue }: Building, to: Listener): void {
  to.atOnce('ammoQueue', ammoQueue);
}

function tellShield({ interceptCooldown }: Building, to: Listener): void {
  to.later('interceptCooldown', hundredths(Math.max(0, interceptCooldown)) || undefined);
}

function tellAim({ lastAttackAngle }: Building, to: Listener): void {
  to.atOnce('lastAttackAngle', lastAttackAngle === undefined ? undefined : hundredths(lastAttackAngle));
}

/** In whole seconds, which also open a silo's lid on a guest: it has to hear at once that they run. */
function tellReload({ attackTimer }: Building, to: Listener): void {
  to.atOnce('attackTimer', Math.ceil(attackTimer));
}

function tellStrikes({ dead, strikeQueue, autoTarget, attackTimer }: Building, to: Listener): void {
  const isWaiting = !dead && strikeQueue.length > 0;
  to.atOnce('sq', isWaiting ? strikeQueue.map(({ targetId }) => targetId) : null);
  to.atOnce('ta', autoTarget ? 1 : 0);
  // Up, or it would read as ready too early.
  to.later('attackTimer', Math.ceil(attackTimer * 10) / 10);
}
