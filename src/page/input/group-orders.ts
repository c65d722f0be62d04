import { type Building, getLivingBuilding, type Unit } from '../../match/world/entity';
import type { Refusal } from '../../match/world/records/orders';
import { clock, selection } from '../../match/world/state';
import { REFUSED_MS } from '../../match/world/tones';
import { giveOrder } from '../../multiplayer/orders/giving';
import { standDown } from './armed';
import { command } from './command';
import { idsOf } from './selected';
import { selectionChanged } from './selection';

/* Orders to a group of units or buildings, shared by keys and buttons. */

export function isLoadedMoab(unit: Unit): boolean {
  return unit.def.moab !== undefined && (unit.ammo ?? 0) > 0;
}

// ---------------------------------------------------------------- postures

/**
 * Deploys a group of launchers or of Mobile Radars, or packs all up if any is deployed. Does nothing while one is still
 * deploying or packing up.
 */
export function toggleDeployed(units: readonly Unit[]): void {
  if (units.some((unit) => unit.deployPhase)) return;
  const action = units[0].def.mobileRadar ? 'RADAR_DEPLOY' : 'SCUD_DEPLOY';
  command({ action, unitIds: idsOf(units), deploy: !units.some(isDeployed) });
}

export function isDeployed(unit: Unit): boolean {
  return unit.deployed;
}

/** The group dives if any boat is on the surface, else it surfaces. Does nothing while one is diving or surfacing. */
export function diveOrSurface(boats: readonly Unit[]): void {
  if (boats.length === 0 || boats.some((boat) => boat.subDivePhase)) return;
  command({ action: 'SUB_DIVE', unitIds: idsOf(boats), dive: boats.some((boat) => boat.subSurfaced) });
}

// ---------------------------------------------------------------- transports and aircraft

export function unload(transports: readonly Unit[]): void {
  for (const { id: hawkId } of transports) command({ action: 'THAWK_UNLOAD', hawkId });
}

/**
 * Sends aircraft home or, with `isLanding`, to the nearest base with a free place. If some can't go, the first reason
 * is shown.
 */
export function recall(fliers: readonly Unit[], isLanding: boolean): void {
  command({ action: isLanding ? 'AIR_LAND' : 'AIR_RTB', unitIds: idsOf(fliers) }, REFUSED_MS);
}

// ---------------------------------------------------------------- buildings

/** Starts repairing every building that isn't under repair yet. If all of them are, stops all repairs. */
export function toggleRepairs(damaged: readonly Building[]): void {
  const stop = damaged.every((building) => building.repairing);
  for (const { id: buildingId, repairing } of damaged) {
    if (repairing === stop) command({ action: 'REPAIR', buildingId, stop });
  }
}

/**
 * Upgrades as many buildings as the player can pay for, those of the lowest level first; returns the refusal if there
 * was no upgrade.
 */
export function upgradeLowestFirst(buildings: readonly Building[]): Refusal | null {
  clock.uiDirty = true;
  const inOrder = [...buildings].sort((a, b) => a.upgradeLevel - b.upgradeLevel);
  let bought = 0;
  let refusal: Refusal | null = null;
  for (const { id: buildingId } of inOrder) {
    refusal = giveOrder({ action: 'UPGRADE', buildingId }).refusal;
    if (refusal) break;
    bought++;
  }
  // Launchers can't fire during an upgrade, so aiming them ends.
  standDown((id) => getLivingBuilding(id)?.upgrading === true);
  return bought === 0 ? refusal : null;
}

// ---------------------------------------------------------------- last orders

export function detonate(dogs: readonly Unit[]): void {
  command({ action: 'SELF_DESTRUCT', unitIds: idsOf(dogs) });
}

/** Kills the soldiers and clears the selection. */
export function killSoldiers(soldiers: readonly Unit[]): void {
  command({ action: 'KILL_UNITS', unitIds: idsOf(soldiers) });
  selection.selectedIds.clear();
  selectionChanged();
}
