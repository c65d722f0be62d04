import { airStatus, isAirBase, isFixedWing } from '../../match/air/bases';
import {
  carpetDisarm,
  carpetSelected,
  selectedOwnUnits,
  tacticalArmableIds,
  tacticalStopLocal,
} from '../../match/orders/aiming';
import { haltUnit } from '../../match/orders/moves';
import { type BuildingType, UPGRADE_DATA } from '../../match/world/buildings';
import { type Building, type Entity, getById, getLivingBuilding, type Unit } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { getOil, setOil } from '../../match/world/oil';
import { ejectGarrison, garrisonCountOf, warnIfEjectBlocked } from '../../match/world/rules';
import { clock, match, modes, selection } from '../../match/world/state';
import { statsOilSpent } from '../../match/world/statistics';
import { areAllies } from '../../match/world/teams';
import { FOOT_SOLDIERS, TRANSPORT_TYPES } from '../../match/world/type-sets';
import { UDEF } from '../../match/world/units';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { airPlanArm, airPlanLaunch, airPlanLaunchRefused } from '../hud/airfield-panel';
import { carpetArm } from './click-modes';
import {
  aim,
  detonate,
  diveOrSurface,
  idsOf,
  isLoadedMoab,
  isSalvoAimed,
  killSoldiers,
  putAway,
  recall,
  toggleDeployed,
  togglePositionOrder,
  toggleSalvo,
  unload,
} from './group-orders';
import { type ActionId, keyIs } from './key-bindings';
import { isGuest } from './left-click';

/*
 * The keys that tell the selection what to do. An order that finds nobody to carry it out leaves its key alone, so
 * the same key can still place a building.
 */

const REFUSED = '#ffaa44';
const REFUSAL_MS = 2500;

/** Gives the order that the key stands for; true when that used the key up. */
export function giveOrderByKey(e: KeyboardEvent): boolean {
  if (selection.selectedIds.size === 0) return false;
  return ORDERS.some(([ids, give]) => {
    const id = ids.find((candidate) => keyIs(e, candidate));
    return id !== undefined && give(id);
  });
}

/** In the order in which they are asked. Of two actions in a row, the first counts where both have the same key. */
const ORDERS: readonly [ids: readonly ActionId[], give: (id: ActionId) => boolean][] = [
  [['repair'], toggleRepair],
  [['hold', 'stop'], halt],
  [['eject'], ejectSquads],
  [['unload'], unloadTransports],
  [['land', 'rtb'], recallAircraft],
  [['patrol', 'deploy'], planMission],
  [['patrol'], togglePatrol],
  [['deploy'], deployOrAim],
  [['selfDestruct'], detonateDogs],
  [['dive'], diveBoats],
  [['kill'], killFoot],
  [['upgrade'], upgradeBuildings],
];

/** The selected living buildings of the local side, in the order of selecting. */
function selectedOwnBuildings(): Building[] {
  const buildings: Building[] = [];
  for (const id of selection.selectedIds) {
    const building = getLivingBuilding(id);
    if (building?.side === match.localSide) buildings.push(building);
  }
  return buildings;
}

// ---------------------------------------------------------------- buildings and who sits in them

function toggleRepair(): boolean {
  const damaged = selectedOwnBuildings().filter((building) => building.hp < building.maxHp && !building.constructing);
  if (damaged.length === 0) return false;
  const stop = damaged.every((building) => building.repairing);
  for (const building of damaged) {
    if (building.repairing !== stop) continue;
    building.repairing = !stop;
    if (!stop) building.repairTimer = 0;
    mpSendCmd({ action: 'REPAIR', buildingId: building.id, stop });
  }
  clock.uiDirty = true;
  return true;
}

function halt(id: ActionId): boolean {
  const isHold = id === 'hold';
  const units = selectedOwnUnits();
  for (const unit of units) haltUnit(unit, isHold);
  const unitIds = idsOf(units);
  if (!isHold) unitIds.push(...tacticalStopLocal(selection.selectedIds));
  if (unitIds.length === 0) return false;
  mpSendCmd({ action: isHold ? 'HOLD' : 'STOP', unitIds });
  return true;
}

/** The player's own bunkers are emptied; from an ally's come only the player's soldiers. */
function ejectSquads(): boolean {
  let asked = false;
  for (const id of selection.selectedIds) {
    const bunker = getLivingBuilding(id);
    if (!bunker?.garrisoned?.length) continue;
    if (bunker.side === match.localSide) eject(bunker, null);
    else if (isAllyWithOurs(bunker)) eject(bunker, match.localSide);
    else continue;
    asked = true;
  }
  return asked;
}

function isAllyWithOurs(bunker: Building): boolean {
  return areAllies(bunker.side, match.localSide) && garrisonCountOf(bunker, match.localSide) > 0;
}

function eject(bunker: Building, onlySide: typeof match.localSide | null): void {
  if (isGuest()) {
    warnIfEjectBlocked(bunker, onlySide);
    mpSendCmd({ action: 'EJECT', buildingId: bunker.id });
    return;
  }
  ejectGarrison(bunker, false, onlySide);
  clock.uiDirty = true;
}

/** Buys the next level for as many as the oil lasts, the lowest first. */
function upgradeBuildings(): boolean {
  const candidates = selectedOwnBuildings()
    .filter((building) => !building.constructing && !building.upgrading && hasNextLevel(building))
    .sort((a, b) => a.upgradeLevel - b.upgradeLevel);
  if (candidates.length === 0) return false;
  const firstTooDear = candidates.findIndex((building) => !buyUpgrade(building));
  if (firstTooDear === 0) hooks.showNotification?.('Not enough oil to upgrade', '#ff6644');
  else clock.uiDirty = true;
  return true;
}

function hasNextLevel({ type, upgradeLevel }: Building): boolean {
  return upgradeLevel < (UPGRADE_DATA[type]?.maxLevel ?? 0);
}

/** Pays for the next level and begins it; false when the oil does not cover it. */
export function buyUpgrade(building: Building): boolean {
  const { side, upgradeLevel } = building;
  const cost = UPGRADE_DATA[building.type]!.upgradeCosts[upgradeLevel - 1]!;
  if (getOil(side) < cost) return false;
  setOil(side, getOil(side) - cost);
  statsOilSpent(side, cost);
  building.upgrading = true;
  building.upgradeTimer = 0;
  building.pendingUpgradeLevel = upgradeLevel + 1;
  mpSendCmd({ action: 'UPGRADE', buildingId: building.id });
  return true;
}

// ---------------------------------------------------------------- transports and aircraft

function unloadTransports(): boolean {
  const loaded = selectedOwnUnits().filter((unit) => TRANSPORT_TYPES.has(unit.type) && unit.cargo?.length);
  if (loaded.length > 0) unload(loaded);
  return loaded.length > 0;
}

function recallAircraft(id: ActionId): boolean {
  const fliers = selectedOwnUnits().filter((unit) => isFixedWing(unit) && unit.state !== 'docked');
  if (fliers.length === 0) return false;
  recall(fliers, id === 'land');
  return true;
}

/** The keys of the mission planner: one launches or opens it, the other lets the route end in a patrol. */
function planMission(id: ActionId): boolean {
  if (id === 'deploy' && hasLoadedMoab()) return false;
  const base = selectedAirBase();
  if (!base) return false;
  const isPatrol = id === 'patrol';
  if (isPatrol && modes.airPlanMode && modes.airPlanOp) return true;
  if (!modes.airPlanMode && !hasReadyPick(base)) return false;
  if (!modes.airPlanMode) airPlanArm(base.id);
  else if (!isPatrol) launchPlannedMission();
  if (isPatrol) {
    modes.airPlanPatrol = !modes.airPlanPatrol;
    clock.uiDirty = true;
  }
  return true;
}

/** Sends the aircraft along the route that was set; without one it waits for its first waypoint. */
export function launchPlannedMission(): void {
  if (modes.airPlanWps.length > 0 && airPlanLaunch() === 0) airPlanLaunchRefused();
}

/** A bomber that is loaded wants the key more than the base it stands on. */
function hasLoadedMoab(): boolean {
  return selectedOwnUnits().some(isLoadedMoab);
}

function selectedAirBase(): Entity | null {
  for (const id of selection.selectedIds) {
    const entity = getById(id);
    if (entity && !entity.dead && entity.side === match.localSide && isAirBase(entity)) return entity;
  }
  return null;
}

function hasReadyPick(base: Entity): boolean {
  for (const id of modes.airPick.get(base.id) ?? []) {
    const aircraft = getById(id);
    if (aircraft && !aircraft.isBuilding && airStatus(aircraft) === 'Ready') return true;
  }
  return false;
}

// ---------------------------------------------------------------- patrol

function togglePatrol(): boolean {
  if (!modes.patrolMode && selectedOwnUnits().length === 0) return false;
  togglePositionOrder('patrolMode');
  return true;
}

// ---------------------------------------------------------------- deploy and fire

/** Crosshairs of buildings, in the order in which the key looks for someone to fire. */
const LAUNCHERS = [
  ['missileMode', 'missileLauncherIds', () => finished('MISSILE_LAUNCHER')],
  ['shadowDroneMode', 'shadowLauncherIds', () => finished('SHADOW_LAUNCHER')],
  ['tacticalMode', 'tacticalLauncherIds', tacticalArmableIds],
] as const;

/** Arms what the selection fires at a place, or sets up what works only while it stands. */
function deployOrAim(): boolean {
  const carpetBombers = carpetSelected();
  if (carpetBombers.length > 0) {
    if (modes.carpetMode) carpetDisarm();
    else carpetArm(carpetBombers);
    return true;
  }
  const units = selectedOwnUnits();
  const moabBombers = units.filter((unit) => UDEF[unit.type].moab);
  if (moabBombers.length > 0) {
    aimMoabs(moabBombers);
    return true;
  }
  for (const [crosshair, shooters, findLaunchers] of LAUNCHERS) {
    const ids = findLaunchers();
    if (ids.length === 0) continue;
    if (modes[crosshair]) putAway(crosshair, shooters);
    else aim(crosshair, shooters, ids);
    return false;
  }
  const deployables = units.filter((unit) => UDEF[unit.type].deployable);
  if (deployables.length > 0) toggleDeployed(deployables, 'SCUD_DEPLOY');
  else toggleDeployed(units.filter(isMobileRadar), 'RADAR_DEPLOY');
  return false;
}

function finished(type: BuildingType): number[] {
  return idsOf(selectedOwnBuildings().filter((building) => building.type === type && !building.constructing));
}

function isMobileRadar(unit: Unit): boolean {
  return unit.type === 'MOBILE_RADAR';
}

function aimMoabs(bombers: readonly Unit[]): void {
  if (isSalvoAimed(bombers) || bombers.some(isLoadedMoab)) {
    toggleSalvo(bombers);
    return;
  }
  const { name } = UDEF[bombers[0]!.type];
  hooks.showNotification?.(`${name} has no MOAB: it rearms at its Airfield`, REFUSED, REFUSAL_MS);
  clock.uiDirty = true;
}

// ---------------------------------------------------------------- the rest

function detonateDogs(): boolean {
  const dogs = selectedOwnUnits().filter((unit) => unit.type === 'ROBOT_DOG');
  if (dogs.length === 0) return false;
  detonate(dogs);
  return true;
}

/** Boats that wait for each other use the key up all the same. */
function diveBoats(): boolean {
  const boats = selectedOwnUnits().filter((unit) => UDEF[unit.type].subDive);
  if (boats.length > 0) diveOrSurface(boats);
  return boats.length > 0;
}

/** Nobody is left to take another order from the key, but it may still place a building. */
function killFoot(): boolean {
  const soldiers = selectedOwnUnits().filter((unit) => FOOT_SOLDIERS.has(unit.type));
  if (soldiers.length > 0) killSoldiers(soldiers);
  return false;
}

// ---------------------------------------------------------------- the key's label

/** The button that the deploy key acts on. */
interface DeployKeyAction {
  kind: 'plan' | 'carpet' | 'moab' | 'missile' | 'shadow' | 'tactical' | 'deploy' | 'radar';
  baseId: number | null;
}

/** Which button the deploy key acts on; with `countWaiting`, buttons that are still reloading count too. */
export function deployKeyAction(countWaiting: boolean): DeployKeyAction | null {
  if (selection.selectedIds.size === 0) return null;
  const base = hasLoadedMoab() ? null : selectedAirBase();
  if (base && (countWaiting || modes.airPlanMode || hasReadyPick(base))) return { kind: 'plan', baseId: base.id };
  const kind = firingKind(countWaiting);
  return kind && { kind, baseId: null };
}

function firingKind(countWaiting: boolean): DeployKeyAction['kind'] | null {
  const units = selectedOwnUnits();
  const has = (type: BuildingType) =>
    selectedOwnBuildings().some((building) => building.type === type && (countWaiting || !building.constructing));
  if (carpetSelected().length > 0) return 'carpet';
  if (units.some((unit) => UDEF[unit.type].moab)) return 'moab';
  if (has('MISSILE_LAUNCHER')) return 'missile';
  if (has('SHADOW_LAUNCHER')) return 'shadow';
  if (countWaiting ? has('TACTICAL_LAUNCHER') : tacticalArmableIds().length > 0) return 'tactical';
  if (units.some((unit) => UDEF[unit.type].deployable)) return 'deploy';
  return units.some(isMobileRadar) ? 'radar' : null;
}
