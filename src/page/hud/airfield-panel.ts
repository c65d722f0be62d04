import { airStatus, carrierCounts, carrierWingScan, isAirBase } from '../../match/air/bases';
import { carrierRecallAll } from '../../match/air/carrier-deck';
import { airOpRecallClear } from '../../match/air/missions';
import type { Building, Entity } from '../../match/world/entity';
import { clock, match, modes } from '../../match/world/state';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { deployKeyShows } from '../input/click-modes';
import { isGuest } from '../input/left-click';
import { el } from '../ui/element';
import { type ActionButton, actionButton, keyTag } from './action-button';
import { airRosterBuild } from './air-roster';
import {
  airOpArm,
  airOpClear,
  airPlanArm,
  airPlanDisarm,
  airPlanLaunch,
  airPlanLaunchRefused,
  readyPicks,
} from './mission-planner';
import { showNotification } from './toasts';

export { drawAirOpOverlay } from '../drawing/overlays/air-missions';
export { airRosterBuild, airRosterRefresh, airRosterSig } from './air-roster';
export { airPlanAddWp, airPlanArm, airPlanDisarm, airPlanLaunch, airPlanLaunchRefused } from './mission-planner';

/** What the airfield's two columns are made of. */
interface AirfieldColumns {
  left: HTMLElement;
  header: HTMLElement;
  trainGrid: HTMLElement;
  wing: HTMLElement;
  queueBox: HTMLElement;
}

/** The airfield's two columns when exactly one finished air base of the local side is selected, else none. */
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

/** The controls of one base. A dark one takes clicks as well, and asks again whether it can act. */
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

function readyIds(base: Entity): number[] {
  return carrierWingScan(base)
    .filter((a) => airStatus(a) === 'Ready')
    .map((a) => a.id);
}

/** The planner waits for clicks of this base: for waypoints, or for its Air Operation point. */
function isPlanning(base: Entity, forPoint = false): boolean {
  return modes.airPlanMode && modes.airPlanBaseId === base.id && modes.airPlanOp === forPoint;
}

function allReadyButton(base: Entity): HTMLElement {
  const count = readyIds(base).length;
  const title = 'Pick every aircraft that is parked, fuelled and armed.';
  return control(`ALL READY (${count})`, { dark: count === 0, title }, () => {
    const ready = readyIds(base);
    if (ready.length > 0) modes.airPick.set(base.id, new Set(ready));
  });
}

function launchButton(base: Entity): HTMLElement {
  const picked = readyPicks(base.id).length;
  const armed = isPlanning(base);
  const options = {
    key: deployKeyShows('plan', base.id) ? keyTag('deploy', 'F') : undefined,
    lit: armed,
    dark: picked === 0 && !armed,
    title:
      'Pick aircraft on the roster, then LAUNCH: click up to 8 waypoints on the map, LAUNCH again (or Enter). Right-click removes the last one, Escape cancels.',
  };
  return control(launchLabel(picked, armed), options, () => {
    if (isPlanning(base)) launchPlan();
    else if (readyPicks(base.id).length > 0) airPlanArm(base.id);
  });
}

function launchLabel(picked: number, armed: boolean): string {
  if (!armed) return `LAUNCH (${picked})`;
  const { length } = modes.airPlanWps;
  return length > 0 ? `LAUNCH ${picked} (${length} wp)` : 'CLICK WAYPOINTS…';
}

function launchPlan(): void {
  if (modes.airPlanWps.length === 0) return;
  const launched = airPlanLaunch();
  if (launched > 0) showNotification(`${launched} aircraft launching`, '#88ccff');
  else airPlanLaunchRefused();
}

function patrolButton(base: Entity): HTMLElement {
  const armed = isPlanning(base);
  const options = {
    key: keyTag('patrol', 'P'),
    lit: armed && modes.airPlanPatrol,
    dark: readyPicks(base.id).length === 0 && !armed,
    title: 'The mission ends in a patrol between the base and the last waypoint instead of a loiter.',
  };
  return control('PATROL ROUTE', options, () => {
    if (!isPlanning(base)) {
      if (readyPicks(base.id).length === 0) return;
      airPlanArm(base.id);
    }
    modes.airPlanPatrol = !modes.airPlanPatrol;
  });
}

const CLEAR_OPERATION = 'Clear the Air Operation point. Jets out there stay until they come home, then stay parked.';
const SET_OPERATION =
  'Air Operation: click a point on the map. Every ready F-6 Multi, F-44 Rapier and B-1 of this base flies there and holds it, and goes back out after it has rearmed, until you clear the point. A jet picked on the roster stays home (as a guest in multiplayer it does not: send it home instead). A jet you send home (RETURN TO BASE) stays parked until you launch it or move the point; RTB ALL clears the point.';

function operationButton(base: Entity): HTMLElement {
  const isPlacing = isPlanning(base, true);
  const options = { lit: base.airOp !== null || isPlacing, title: base.airOp ? CLEAR_OPERATION : SET_OPERATION };
  return control(operationLabel(base, isPlacing), options, () => {
    if (base.airOp) airOpClear(base);
    else if (isPlanning(base, true)) airPlanDisarm();
    else airOpArm(base.id);
  });
}

function operationLabel({ airOp }: Entity, isPlacing: boolean): string {
  if (airOp) return 'CLEAR AIR OP';
  return isPlacing ? 'CLICK THE POINT…' : 'AIR OP';
}

function recallButton(base: Entity): HTMLElement {
  const { airborne } = carrierCounts(base);
  const title =
    'Bring every airborne aircraft of this base home to land and refuel. Clears the Air Operation point, so they stay home.';
  return control(`RTB ALL (${airborne})`, { dark: airborne === 0, title }, () => {
    if (isGuest()) {
      mpSendCmd({ action: 'CARRIER_RECALL', carrierId: base.id });
      // The host clears the point; this machine's own copy would show it until the next frame arrives.
      airOpRecallClear(base);
    } else {
      carrierRecallAll(base);
    }
  });
}

// ---------------------------------------------------------------- several airfields

/** The row that sets or clears one operation point for several airfields. */
export function afMultiOpButtons(place: HTMLElement, airfields: readonly Building[]): void {
  const count = airfields.length;
  const isPlacing = () =>
    modes.airPlanMode && modes.airPlanOp && airfields.every(({ id }) => modes.airOpBaseIds?.includes(id));
  const withPoint = () => airfields.filter((airfield) => !airfield.dead && airfield.airOp);
  const pointCount = withPoint().length;
  afCmdRow(place).append(
    control(
      isPlacing() ? 'CLICK THE POINT…' : `AIR OP (${count})`,
      {
        lit: isPlacing(),
        title: `Air Operation for all ${count} Airfields: click a point on the map. Every ready F-6 Multi, F-44 Rapier and B-1 of each flies there and holds it, until you clear the point.`,
      },
      () => {
        if (isPlacing()) airPlanDisarm();
        else
          airOpArm(
            airfields[0]!.id,
            airfields.map(({ id }) => id),
          );
      },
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
