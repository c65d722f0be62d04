import { isAirBase, isFixedWing } from '../../match/air/bases';
import { canUpgrade } from '../../match/economy/purchases';
import { garrisonCountOf } from '../../match/movement/garrison';
import type { BuildingType } from '../../match/world/buildings';
import { type Building, type Entity, getById, getLivingBuilding, type Unit } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { clock, match, selection } from '../../match/world/state';
import { areAllies } from '../../match/world/teams';
import { REFUSED, REFUSED_MS } from '../../match/world/tones';
import { FOOT_SOLDIERS, TRANSPORT_TYPES } from '../../match/world/type-sets';
import { UDEF } from '../../match/world/units';
import { hand, isAimed } from './armed';
import { arm, toggleAim, togglePlaceOrder } from './arming';
import { command, tell } from './command';
import {
  detonate,
  diveOrSurface,
  isLoadedMoab,
  killSoldiers,
  recall,
  toggleDeployed,
  toggleRepairs,
  unload,
  upgradeLowestFirst,
} from './group-orders';
import { type ActionId, keyIs } from './key-bindings';
import { launchMission, newMission, readyPicks, togglePatrolEnd } from './mission-planner';
import { idsOf, selectedOwnBuildings, selectedOwnUnits, tacticalArmable } from './selected';

/*
 * The keys that tell the selection what to do. An order that finds nobody to carry it out leaves its key alone, so
 * the same key can still place a building.
 */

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

// ---------------------------------------------------------------- buildings and who sits in them

function toggleRepair(): boolean {
  const damaged = selectedOwnBuildings().filter((building) => building.hp < building.maxHp && !building.constructing);
  if (damaged.length > 0) toggleRepairs(damaged);
  return damaged.length > 0;
}

/** STOP also calls off the strikes that wait on Tactical Launchers. */
function halt(id: ActionId): boolean {
  const isHold = id === 'hold';
  const launchers = isHold ? [] : selectedOwnBuildings().filter(({ type }) => type === 'TACTICAL_LAUNCHER');
  const unitIds = idsOf([...selectedOwnUnits(), ...launchers]);
  if (unitIds.length > 0) command({ action: isHold ? 'HOLD' : 'STOP', unitIds });
  return unitIds.length > 0;
}

/** The player's own bunkers are emptied; from an ally's come only the player's soldiers. */
function ejectSquads(): boolean {
  const bunkers = [...selection.selectedIds].map(getLivingBuilding).filter(hasSquadToCall);
  for (const { id: buildingId } of bunkers) command({ action: 'EJECT', buildingId });
  return bunkers.length > 0;
}

function hasSquadToCall(bunker: Building | null): bunker is Building {
  if (!bunker?.garrisoned?.length) return false;
  if (bunker.side === match.localSide) return true;
  return areAllies(bunker.side, match.localSide) && garrisonCountOf(bunker, match.localSide) > 0;
}

function upgradeBuildings(): boolean {
  const candidates = selectedOwnBuildings().filter(canUpgrade);
  if (candidates.length > 0) tell(upgradeLowestFirst(candidates));
  return candidates.length > 0;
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
  const { armed } = hand;
  const isPatrol = id === 'patrol';
  // The point of an Air Operation takes a click, and no key.
  if (armed?.kind === 'airOperation') return true;
  if (armed?.kind === 'mission') {
    if (isPatrol) togglePatrolEnd(armed);
    else launchMission(armed);
    return true;
  }
  if (readyPicks(base.id).length === 0) return false;
  arm(newMission(base.id, isPatrol));
  return true;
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

// ---------------------------------------------------------------- patrol

function togglePatrol(): boolean {
  if (hand.armed?.kind !== 'patrol' && selectedOwnUnits().length === 0) return false;
  togglePlaceOrder('patrol');
  return true;
}

// ---------------------------------------------------------------- deploy and fire

/** What buildings fire, in the order in which the key looks for someone to do it. */
const LAUNCHERS = [
  ['silo', () => finished('MISSILE_LAUNCHER')],
  ['drone', () => finished('SHADOW_LAUNCHER')],
  ['tactical', tacticalArmable],
] as const;

/** Arms what the selection fires at a place, or sets up what works only while it stands. */
function deployOrAim(): boolean {
  const units = selectedOwnUnits();
  const carpetBombers = units.filter((unit) => UDEF[unit.type].carpetBomb);
  if (carpetBombers.length > 0) {
    toggleAim('carpet', carpetBombers);
    return true;
  }
  const moabBombers = units.filter((unit) => UDEF[unit.type].moab);
  if (moabBombers.length > 0) {
    aimMoabs(moabBombers);
    return true;
  }
  for (const [kind, findLaunchers] of LAUNCHERS) {
    const launchers = findLaunchers();
    if (launchers.length === 0) continue;
    toggleAim(kind, launchers);
    return false;
  }
  const deployables = units.filter((unit) => UDEF[unit.type].deployable);
  if (deployables.length > 0) toggleDeployed(deployables, 'SCUD_DEPLOY');
  else toggleDeployed(units.filter(isMobileRadar), 'RADAR_DEPLOY');
  return false;
}

function finished(type: BuildingType): Building[] {
  return selectedOwnBuildings().filter((building) => building.type === type && !building.constructing);
}

function isMobileRadar(unit: Unit): boolean {
  return unit.type === 'MOBILE_RADAR';
}

function aimMoabs(bombers: readonly Unit[]): void {
  if (isAimed('salvo', bombers) || bombers.some(isLoadedMoab)) {
    toggleAim('salvo', bombers);
    return;
  }
  const { name } = UDEF[bombers[0]!.type];
  hooks.showNotification?.(`${name} has no MOAB: it rearms at its Airfield`, REFUSED, REFUSED_MS);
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
  const plans = countWaiting || hand.armed?.kind === 'mission';
  if (base && (plans || readyPicks(base.id).length > 0)) return { kind: 'plan', baseId: base.id };
  const kind = firingKind(countWaiting);
  return kind && { kind, baseId: null };
}

function firingKind(countWaiting: boolean): DeployKeyAction['kind'] | null {
  const units = selectedOwnUnits();
  const has = (type: BuildingType) =>
    selectedOwnBuildings().some((building) => building.type === type && (countWaiting || !building.constructing));
  if (units.some((unit) => UDEF[unit.type].carpetBomb)) return 'carpet';
  if (units.some((unit) => UDEF[unit.type].moab)) return 'moab';
  if (has('MISSILE_LAUNCHER')) return 'missile';
  if (has('SHADOW_LAUNCHER')) return 'shadow';
  if (countWaiting ? has('TACTICAL_LAUNCHER') : tacticalArmable().length > 0) return 'tactical';
  if (units.some((unit) => UDEF[unit.type].deployable)) return 'deploy';
  return units.some(isMobileRadar) ? 'radar' : null;
}

/** The order panel shows the deploy key on a button of this kind. */
export function deployKeyShows(kind: string, id?: number): boolean {
  const action = deployKeyAction(false) ?? deployKeyAction(true);
  if (!action) return true;
  return action.kind === kind && (id === undefined || action.baseId === null || action.baseId === id);
}
