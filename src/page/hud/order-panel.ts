import { carrierCounts, isAirBase } from '../../match/air/bases';
import { garrisonCountOf } from '../../match/movement/garrison';
import { BDEF } from '../../match/world/buildings';
import { type Building, type Entity, getById, type Unit } from '../../match/world/entity';
import { match, selection } from '../../match/world/state';
import { areAllies } from '../../match/world/teams';
import { UDEF } from '../../match/world/units';
import { hand } from '../input/armed';
import { byId } from '../ui/element';
import { airRosterSig } from './air-roster';
import {
  ensureBuildMenu,
  isActionAreaHeld,
  updateActionAffordability,
  updateBuildMenuAffordability,
} from './build-menu';
import { appendAllyBunker, appendBuildingGroup, appendOwnBuilding } from './building-buttons';
import { appendLaunchers } from './launcher-panels';
import { forgetLiveLabels, updateLiveLabels } from './live-labels';
import { appendProduction, tqStrips } from './production-panel';
import { appendResearchConsole, researchSig, updateTechCenterProgress } from './research-panel';
import { remakeUnderTooltip } from './tooltip';
import { appendUnitOrders } from './unit-orders';

/*
 * The buttons for what the selection can do. They are made anew only when something that they show has changed: if they
 * were made in every frame, they would vanish under the player's click.
 */

/** The state for which the panel was last made. */
let lastActionKey = '';
/** The ids of the entities for which the panel was last made. */
let lastIds = '';

/** Refreshes the order panel for the current selection. */
export function updateActions(): void {
  if (isActionAreaHeld()) return;
  ensureBuildMenu();
  updateBuildMenuAffordability();

  const panel = byId('unit-actions');
  const selected = selectedEntities();
  const key = `${selKey(selected)}|${armedKey()}${researchSig(selected)}`;
  if (key === lastActionKey && (selected.length === 0 || panel.hasChildNodes())) {
    updateTechCenterProgress(selected);
    updateActionAffordability();
    updateLiveLabels();
    return;
  }
  lastActionKey = key;
  const ids = selected.map(({ id }) => id).join();
  const scrolled = ids === lastIds ? scrolledLists(panel) : [];
  lastIds = ids;
  remakeUnderTooltip(panel, () => {
    clear(panel);
    appendSections(panel, selected);
    scrollBack(panel, scrolled);
  });
}

/** Makes the next refresh rebuild the panel, whatever is selected. */
export function rebuildOrderPanel(): void {
  lastActionKey = '';
}

/** Includes allies' units, which the player may select to look at. */
function selectedEntities(): Entity[] {
  const entities: Entity[] = [];
  for (const id of selection.selectedIds) {
    const entity = getById(id);
    if (entity && !entity.dead) entities.push(entity);
  }
  return entities;
}

function clear(panel: HTMLElement): void {
  forgetLiveLabels();
  panel.replaceChildren();
  tqStrips.refs.clear();
}

// ---------------------------------------------------------------- lists that are longer than the panel

type ScrolledList = readonly [className: string, scrollTop: number];

/** While factories work, the panel is rebuilt all the time. A list that the player has scrolled must not jump back. */
function scrolledLists(panel: HTMLElement): ScrolledList[] {
  const lists = [...panel.querySelectorAll('*')].filter(({ scrollTop }) => scrollTop > 0);
  return lists.map(({ className, scrollTop }) => [className, scrollTop]);
}

function scrollBack(panel: HTMLElement, lists: readonly ScrolledList[]): void {
  for (const [className, scrollTop] of lists) {
    const list = panel.getElementsByClassName(className)[0];
    if (list) list.scrollTop = scrollTop;
  }
}

// ---------------------------------------------------------------- the sections

/** Launchers and research come first. Of the other sections, only the first that fits the selection is shown. */
function appendSections(panel: HTMLElement, selected: readonly Entity[]): void {
  appendLaunchers(panel, selected);
  appendResearchConsole(panel, selected);

  const own = selected.filter((entity) => entity.side === match.localSide);
  const buildings = own.filter((entity) => entity.isBuilding);
  const factories = buildings.filter(({ type }) => BDEF[type].canTrain?.length);
  const finished = buildings.filter((building) => !building.constructing);
  const only = selected.length === 1 ? selected[0] : null;
  if (areOfOneType(factories)) appendProduction(panel, factories);
  else if (finished.length > 1 && areOfOneType(finished)) appendBuildingGroup(panel, finished);
  else if (only && only === buildings[0]) appendOwnBuilding(panel, buildings[0]);
  else if (only && isAllyBunkerWithOurs(only)) appendAllyBunker(panel, only);
  else {
    const units = own.filter((entity) => !entity.isBuilding);
    if (units.length > 0) appendUnitOrders(panel, units);
  }
}

function areOfOneType(buildings: readonly Building[]): boolean {
  return buildings.length > 0 && buildings.every(({ type }) => type === buildings[0].type);
}

function isAllyBunkerWithOurs(entity: Entity): entity is Building {
  const { localSide } = match;
  if (!entity.isBuilding || !entity.garrisoned || entity.constructing || entity.side === localSide) return false;
  return areAllies(entity.side, localSide) && garrisonCountOf(entity, localSide) > 0;
}

// ---------------------------------------------------------------- when the panel has to be made anew

/**
 * Everything that the buttons depend on and that changes only now and then. Oil, timers and progress change all the
 * time and are refreshed in place.
 */
function selKey(selected: readonly Entity[]): string {
  return selected.length === 0 ? 'none' : selected.map(entityKey).join(',');
}

/**
 * What is armed decides which button is lit and what its next click does. Rockets and heavy bombs are armed as the same
 * kind but have a button each, so the shooters count, too.
 */
function armedKey(): string {
  const { armed } = hand;
  return armed && 'shooterIds' in armed ? `${armed.kind}:${armed.shooterIds}` : `${armed?.kind}`;
}

function entityKey(e: Entity): string {
  const { id, type, upgradeLevel, upgrading, repairing, constructing, submarine, trainQueue, powered } = e;
  const facts: unknown[] = [id, type, upgradeLevel, upgrading, repairing, constructing, submarine?.weaponsHold];
  facts.push(trainQueue.length, powered, e.garrisoned?.length, e.cargo?.length);
  if (e.isBuilding) addBuildingFacts(facts, e);
  else addUnitFacts(facts, e);
  if (isAirBase(e)) facts.push(airRosterSig(e));
  return facts.join(':');
}

function addBuildingFacts(facts: unknown[], building: Building): void {
  const { def, hp, maxHp, rallyPoint, rallyPath, ammo, ammoQueue, strikeQueue, autoTarget } = building;
  facts.push(hp < maxHp, rallyPoint ? (rallyPath?.length ?? 1) : 0);
  if (def.launcher === 'tactical') facts.push(ammo, ammoQueue, strikeQueue.length, autoTarget);
}

function addUnitFacts(facts: unknown[], unit: Unit): void {
  const { type, state, subDivePhase, subSurfaced, deployPhase, flight, ammo } = unit;
  facts.push(subDivePhase, subSurfaced, deployPhase, unit.deployed);
  facts.push(state === 'docked', flight?.awacsStation != null);
  const { carrier, moab } = UDEF[type];
  if (moab) facts.push((ammo ?? 0) > 0);
  if (!carrier) return;
  const { docked, airborne, queued } = carrierCounts(unit);
  facts.push(docked, airborne, queued);
}
