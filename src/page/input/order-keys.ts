import { isAirBase, isFixedWing } from '../../match/air/bases';
import { canUpgrade } from '../../match/economy/purchases';
import { garrisonCountOf } from '../../match/movement/garrison';
import type { LauncherKind } from '../../match/world/buildings';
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
import { type ActionId, keyIs, keyOf } from './key-bindings';
import { launchMission, newMission, readyPicks, togglePatrolEnd } from './mission-planner';
import { idsOf, selectedLaunchers, selectedOwnBuildings, selectedOwnUnits, tacticalArmable } from './selected';

/*
 * The keys that give orders to the selection. If nothing selected can carry out a key's order, the key can still place
 * a building.
 */

/** What a key would do with the present selection. */
type Deed = () => void;

interface OrderKey {
  /** If two of these actions have the same key, the first counts. */
  ids: readonly ActionId[];
  /** Finds what the key would do; null when nothing selected can do it. */
  find: (id: ActionId) => Deed | null;
  /** The key press is passed on, so that it can also place a building. */
  sharesKey?: true;
}

/** In the order in which they are tried. */
const ORDERS: readonly OrderKey[] = [
  { ids: ['repair'], find: toggleRepair },
  { ids: ['hold', 'stop'], find: halt },
  { ids: ['eject'], find: ejectSquads },
  { ids: ['unload'], find: unloadTransports },
  { ids: ['land', 'rtb'], find: recallAircraft },
  { ids: ['patrol', 'deploy'], find: planMission },
  { ids: ['patrol'], find: togglePatrol },
  { ids: ['deploy'], find: aimBombers },
  { ids: ['deploy'], find: deployOrAim, sharesKey: true },
  { ids: ['selfDestruct'], find: detonateDogs },
  { ids: ['dive'], find: diveBoats },
  { ids: ['kill'], find: killFoot, sharesKey: true },
  { ids: ['upgrade'], find: upgradeBuildings },
];

/** Gives the order that belongs to the key. True if the key must do nothing else. */
export function giveOrderByKey(e: KeyboardEvent): boolean {
  if (selection.selectedIds.size === 0) return false;
  return ORDERS.some(({ ids, find, sharesKey }) => {
    const id = ids.find((candidate) => keyIs(e, candidate));
    const deed = id ? find(id) : null;
    deed?.();
    return deed !== null && !sharesKey;
  });
}

/** Whether this action's key also gives an order to the present selection. */
export function isOrderKey(action: string): boolean {
  const key = keyOf(action);
  if (key === '' || selection.selectedIds.size === 0) return false;
  return ORDERS.some(({ ids, find }) => ids.some((id) => keyOf(id) === key && find(id) !== null));
}

/** A deed that acts on all of `able`; null if `able` is empty. */
function forAll<T>(able: readonly T[], act: (able: readonly T[]) => unknown): Deed | null {
  return able.length > 0 ? () => act(able) : null;
}

function forUnits(isAble: (unit: Unit) => unknown, act: (able: readonly Unit[]) => unknown): Deed | null {
  return forAll(selectedOwnUnits().filter(isAble), act);
}

// ---------------------------------------------------------------- buildings and who sits in them

function toggleRepair(): Deed | null {
  const isDamaged = (building: Building) => building.hp < building.maxHp && !building.constructing;
  return forAll(selectedOwnBuildings().filter(isDamaged), toggleRepairs);
}

/** STOP also cancels the queued strikes of Tactical Launchers. */
function halt(id: ActionId): Deed | null {
  const isHold = id === 'hold';
  const launchers = isHold ? [] : selectedLaunchers('tactical');
  return forAll([...selectedOwnUnits(), ...launchers], (able) =>
    command({ action: isHold ? 'HOLD' : 'STOP', unitIds: idsOf(able) }),
  );
}

/** Empties the player's own bunkers. From an ally's bunker, only the player's soldiers come out. */
function ejectSquads(): Deed | null {
  return forAll([...selection.selectedIds].map(getLivingBuilding).filter(hasSquadToCall), (bunkers) => {
    for (const { id: buildingId } of bunkers) command({ action: 'EJECT', buildingId });
  });
}

function hasSquadToCall(bunker: Building | null): bunker is Building {
  if (!bunker?.garrisoned?.length) return false;
  if (bunker.side === match.localSide) return true;
  return areAllies(bunker.side, match.localSide) && garrisonCountOf(bunker, match.localSide) > 0;
}

function upgradeBuildings(): Deed | null {
  return forAll(selectedOwnBuildings().filter(canUpgrade), (candidates) => tell(upgradeLowestFirst(candidates)));
}

// ---------------------------------------------------------------- transports and aircraft

function unloadTransports(): Deed | null {
  return forUnits((unit) => TRANSPORT_TYPES.has(unit.type) && unit.cargo?.length, unload);
}

function recallAircraft(id: ActionId): Deed | null {
  return forUnits(
    (unit) => isFixedWing(unit) && unit.state !== 'docked',
    (fliers) => recall(fliers, id === 'land'),
  );
}

/**
 * Both `deploy` and `patrol` open the mission planner. While it is open, `deploy` launches the mission, and `patrol`
 * switches what the aircraft do after the route.
 */
function planMission(id: ActionId): Deed | null {
  if (id === 'deploy' && hasLoadedMoab()) return null;
  const base = selectedAirBase();
  if (!base) return null;
  const { armed } = hand;
  const isPatrol = id === 'patrol';
  // While an Air Operation waits for its click, the keys do nothing.
  if (armed?.kind === 'airOperation') return () => {};
  if (armed?.kind === 'mission') return () => (isPatrol ? togglePatrolEnd(armed) : launchMission(armed));
  return readyPicks(base.id).length > 0 ? () => arm(newMission(base.id, isPatrol)) : null;
}

/**
 * Whether a loaded MOAB bomber is selected. The deploy key then aims the bomber, even if an air base is selected, too.
 */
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

function togglePatrol(): Deed | null {
  if (hand.armed?.kind !== 'patrol' && selectedOwnUnits().length === 0) return null;
  return () => togglePlaceOrder('patrol');
}

// ---------------------------------------------------------------- deploy and fire

function aimBombers(): Deed | null {
  const aimCarpets = (bombers: readonly Unit[]) => toggleAim('carpet', bombers);
  return forUnits(({ type }) => UDEF[type].carpetBomb, aimCarpets) ?? forUnits(({ type }) => UDEF[type].moab, aimMoabs);
}

function aimMoabs(bombers: readonly Unit[]): void {
  if (isAimed('salvo', bombers) || bombers.some(isLoadedMoab)) {
    toggleAim('salvo', bombers);
    return;
  }
  const { name } = bombers[0].def;
  hooks.showNotification?.(`${name} has no MOAB: it rearms at its Airfield`, REFUSED, REFUSED_MS);
  clock.uiDirty = true;
}

/** The kinds of launchers, in the order in which the deploy key looks for them. */
const LAUNCHERS = [
  ['silo', () => finished('silo')],
  ['drone', () => finished('drone')],
  ['tactical', tacticalArmable],
] as const;

/**
 * Aims the selected launcher buildings; if there are none, deploys or packs up the launcher units; if there are none
 * either, the Mobile Radars.
 */
function deployOrAim(): Deed | null {
  for (const [kind, findLaunchers] of LAUNCHERS) {
    const launchers = findLaunchers();
    if (launchers.length > 0) return () => toggleAim(kind, launchers);
  }
  return (
    forUnits(({ def }) => def.deployable, toggleDeployed) ?? forUnits(({ def }) => def.mobileRadar, toggleDeployed)
  );
}

function finished(kind: LauncherKind): Building[] {
  return selectedLaunchers(kind).filter((launcher) => !launcher.constructing);
}

// ---------------------------------------------------------------- the rest

function detonateDogs(): Deed | null {
  return forUnits(({ type }) => UDEF[type].robotDog, detonate);
}

/** While submarines are selected, the key does nothing else, even if they can't dive or surface yet. */
function diveBoats(): Deed | null {
  return forUnits(({ type }) => UDEF[type].subDive, diveOrSurface);
}

function killFoot(): Deed | null {
  return forUnits(({ type }) => FOOT_SOLDIERS.has(type), killSoldiers);
}

// ---------------------------------------------------------------- the key's label

/** The button that the deploy key acts on. */
interface DeployKeyAction {
  kind: 'plan' | 'carpet' | 'moab' | 'missile' | 'shadow' | 'tactical' | 'deploy' | 'radar';
  baseId: number | null;
}

/** Which button the deploy key acts on. With `countWaiting`, also one whose aircraft or launchers aren't ready yet. */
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
  const has = (kind: LauncherKind) => (countWaiting ? selectedLaunchers : finished)(kind).length > 0;
  if (units.some((unit) => unit.def.carpetBomb)) return 'carpet';
  if (units.some((unit) => unit.def.moab)) return 'moab';
  if (has('silo')) return 'missile';
  if (has('drone')) return 'shadow';
  if (countWaiting ? has('tactical') : tacticalArmable().length > 0) return 'tactical';
  if (units.some((unit) => unit.def.deployable)) return 'deploy';
  return units.some((unit) => unit.def.mobileRadar) ? 'radar' : null;
}

/** Whether the order panel shows the deploy key on a button of this kind. */
export function deployKeyShows(kind: string, id?: number): boolean {
  const action = deployKeyAction(false) ?? deployKeyAction(true);
  if (!action) return true;
  return action.kind === kind && (id === undefined || action.baseId === null || action.baseId === id);
}
