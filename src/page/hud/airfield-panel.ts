import { airStatus, carrierCounts, carrierWingScan, isAirBase } from '../../match/air/bases';
import type { Building, Entity } from '../../match/world/entity';
import { clock, match } from '../../match/world/state';
import { INFO } from '../../match/world/tones';
import { type Armed, hand, putAway } from '../input/armed';
import { arm } from '../input/arming';
import { command } from '../input/command';
import {
  airOpClear,
  launchMission,
  newMission,
  pickAllReady,
  readyPicks,
  togglePatrolEnd,
} from '../input/mission-planner';
import { deployKeyShows } from '../input/order-keys';
import { idsOf } from '../input/selected';
import { el } from '../ui/element';
import { showNotification } from '../ui/toasts';
import { type ActionButton, actionButton, keyTag } from './action-button';
import { airRosterBuild } from './air-roster';

/** What the airfield's two columns are made of. */
interface AirfieldColumns {
  left: HTMLElement;
  header: HTMLElement;
  trainGrid: HTMLElement;
  wing: HTMLElement;
  queueBox: HTMLElement;
}

/** The airfield's two columns if exactly one finished air base of the local side is selected, else null. */
export function afPanel(
  panel: HTMLElement,
  reference: Building,
  buildings: readonly Building[],
): AirfieldColumns | null {
  if (buildings.length !== 1 || reference.side !== match.localSide) return null;
  if (!isAirBase(reference) || reference.constructing) return null;
  const header = el('div', { class: 'prod-header' }, el('h3', { class: 'nameplate' }, 'BUILD'));
  const trainGrid = el('div', { class: 'prod-grid' });
  const left = el('div', { class: 'prod-left' }, header, trainGrid);
  const wing = el('div', { class: 'prod-right' }, wingHeader(reference));
  airRosterBuild(wing, reference);
  const queueBox = el('div', { class: 'prod-queues' });
  wing.append(queueBox);
  airBaseButtons(afCmdRow(wing), reference);
  panel.append(el('div', { class: 'prod-panel air-panel' }, left, wing));
  return { left, header, trainGrid, wing, queueBox };
}

function wingHeader(base: Building): HTMLElement {
  const { total, capacity, ready, airborne } = carrierCounts(base);
  return el(
    'div',
    { class: 'prod-header' },
    el('h3', { class: 'nameplate' }, `WING ${total}/${capacity}`),
    el('span', { class: 'air-ready' }, `${ready} ready`),
    el('span', { class: 'air-up' }, `${airborne} up`),
  );
}

/** An empty row for the controls of a base. */
export function afCmdRow(place: HTMLElement): HTMLElement {
  const row = el('div', { class: 'air-controls' });
  place.append(row);
  return row;
}

// ---------------------------------------------------------------- one base

/** The controls of one base. A dark button still works if its action has become possible in the meantime. */
export function airBaseButtons(place: HTMLElement, base: Entity): void {
  place.append(allReadyButton(base), launchButton(base), patrolButton(base), operationButton(base), recallButton(base));
}

/** A button whose click may change what the panel says. */
function control(label: string, options: ActionButton, act: () => void): HTMLElement {
  const onClick = () => {
    act();
    clock.uiDirty = true;
  };
  return actionButton(label, { ...options, onClick });
}

/** The mission that the player is planning for this base; null when there is none. */
function plannedBy(base: Entity): Armed<'mission'> | null {
  const { armed } = hand;
  return armed?.kind === 'mission' && armed.baseId === base.id ? armed : null;
}

function allReadyButton(base: Entity): HTMLElement {
  const count = carrierWingScan(base).filter((a) => airStatus(a) === 'Ready').length;
  const title = 'Pick every aircraft that is parked, fuelled and armed.';
  return control(`ALL READY (${count})`, { dark: count === 0, title }, () => pickAllReady(base));
}

function launchButton(base: Entity): HTMLElement {
  const picked = readyPicks(base.id).length;
  const plan = plannedBy(base);
  const options = {
    // Without waypoints, the key would launch nothing.
    key: plan?.waypoints.length !== 0 && deployKeyShows('plan', base.id) ? keyTag('deploy') : undefined,
    lit: plan !== null,
    dark: picked === 0 && !plan,
    title:
      'Pick aircraft on the roster, then LAUNCH: click up to 8 waypoints on the map, LAUNCH again (or Enter). Right-click removes the last one, Escape cancels.',
  };
  return control(launchLabel(picked, plan), options, () => {
    const mission = plannedBy(base);
    if (!mission) planMission(base);
    else {
      const launched = launchMission(mission);
      if (launched > 0) showNotification(`${launched} aircraft launching`, INFO);
    }
  });
}

function launchLabel(picked: number, plan: Armed<'mission'> | null): string {
  if (!plan) return `LAUNCH (${picked})`;
  const { length } = plan.waypoints;
  return length > 0 ? `LAUNCH ${picked} (${length} wp)` : 'CLICK WAYPOINTS…';
}

/** A mission needs at least one picked aircraft. */
function planMission(base: Entity, patrol = false): void {
  if (readyPicks(base.id).length > 0) arm(newMission(base.id, patrol));
}

function patrolButton(base: Entity): HTMLElement {
  const plan = plannedBy(base);
  const options = {
    key: keyTag('patrol'),
    lit: plan?.patrol,
    dark: readyPicks(base.id).length === 0 && !plan,
    title: 'The mission ends in a patrol between the base and the last waypoint instead of a loiter.',
  };
  return control('PATROL ROUTE', options, () => {
    const mission = plannedBy(base);
    if (mission) togglePatrolEnd(mission);
    else planMission(base, true);
  });
}

const CLEAR_OPERATION = 'Clear the Air Operation point. Jets out there stay until they come home, then stay parked.';
const SET_OPERATION =
  'Air Operation: click a point on the map. Every ready F-6 Multi, F-44 Rapier and B-1 of this base flies there and holds it, and goes back out after it has rearmed, until you clear the point. A jet picked on the roster stays home. A jet you send home (RETURN TO BASE) stays parked until you launch it or move the point; RTB ALL clears the point.';

function operationButton(base: Entity): HTMLElement {
  const isPlacing = isPlacingFor([base]);
  const options = {
    lit: base.deck?.airOp != null || isPlacing,
    title: base.deck?.airOp ? CLEAR_OPERATION : SET_OPERATION,
  };
  return control(operationLabel(base, isPlacing), options, () => {
    if (base.deck?.airOp) airOpClear(base);
    else togglePlacing([base]);
  });
}

/** Whether the next click on the map sets the Air Operation of all these bases. */
function isPlacingFor(bases: readonly Entity[]): boolean {
  const { armed } = hand;
  return armed?.kind === 'airOperation' && bases.every(({ id }) => armed.baseIds.includes(id));
}

function togglePlacing(bases: readonly Entity[]): void {
  const baseIds = idsOf(bases);
  if (isPlacingFor(bases)) putAway();
  else arm({ kind: 'airOperation', baseId: baseIds[0], baseIds });
}

function operationLabel({ deck }: Entity, isPlacing: boolean): string {
  if (deck?.airOp) return 'CLEAR AIR OP';
  return isPlacing ? 'CLICK THE POINT…' : 'AIR OP';
}

function recallButton(base: Entity): HTMLElement {
  const { airborne } = carrierCounts(base);
  const title =
    'Bring every airborne aircraft of this base home to land and refuel. Clears the Air Operation point, so they stay home.';
  return control(`RTB ALL (${airborne})`, { dark: airborne === 0, title }, () => {
    command({ action: 'CARRIER_RECALL', carrierId: base.id });
  });
}

// ---------------------------------------------------------------- several airfields

/** The row that sets or clears one operation point for several airfields. */
export function afMultiOpButtons(place: HTMLElement, airfields: readonly Building[]): void {
  const count = airfields.length;
  const isPlacing = isPlacingFor(airfields);
  const withPoint = () => airfields.filter((airfield) => !airfield.dead && airfield.deck?.airOp);
  const pointCount = withPoint().length;
  afCmdRow(place).append(
    control(
      isPlacing ? 'CLICK THE POINT…' : `AIR OP (${count})`,
      {
        lit: isPlacing,
        title: `Air Operation for all ${count} Airfields: click a point on the map. Every ready F-6 Multi, F-44 Rapier and B-1 of each flies there and holds it, until you clear the point.`,
      },
      () => togglePlacing(airfields),
    ),
    control(
      `CLEAR AIR OP (${pointCount})`,
      {
        lit: pointCount > 0,
        dark: pointCount === 0,
        title:
          'Clear the Air Operation point of every selected Airfield. Jets out there stay until they come home, then stay parked.',
      },
      () => withPoint().forEach(airOpClear),
    ),
  );
}
