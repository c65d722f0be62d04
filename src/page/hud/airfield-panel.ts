import type { Building, Entity } from '../../match/world/entity';
import { pending } from '../../match/world/pending';

/** What the airfield's two columns are made of. */
export interface AirfieldColumns {
  left: HTMLElement;
  header: HTMLElement;
  trainGrid: HTMLElement;
  wing: HTMLElement;
  queueBox: HTMLElement;
}

/** The airfield's two columns when exactly one finished air base of the local side is selected, else none. */
export function _afPanel(
  panel: HTMLElement,
  reference: Building,
  buildings: readonly Building[],
): AirfieldColumns | null {
  return pending('_afPanel', null);
}

/** The cards of a base's aircraft. */
export function _airRosterBuild(place: HTMLElement, base: Entity): void {
  pending('_airRosterBuild');
}

/** Changes whenever a roster has to be made anew. */
export function _airRosterSig(base: Entity): string {
  return pending('_airRosterSig', '');
}

/** The controls of one base. */
export function _airBaseButtons(place: HTMLElement, base: Entity): void {
  pending('_airBaseButtons');
}

/** An empty row for them. */
export function _afCmdRow(place: HTMLElement): HTMLElement {
  return pending('_afCmdRow', place);
}

/** The row that sets or clears one operation point for several airfields. */
export function _afMultiOpButtons(place: HTMLElement, airfields: readonly Building[]): void {
  pending('_afMultiOpButtons');
}

/** Refreshes the roster of the selected air base. */
export function _airRosterRefresh(): void {
  pending('_airRosterRefresh');
}

/** The toast for a planned launch that sent nothing. */
export function _airPlanLaunchRefused(): void {
  pending('_airPlanLaunchRefused');
}

/** Arms the mission planner for a base. */
export function airPlanArm(baseId: number): void {
  pending('airPlanArm');
}

/** Disarms the mission planner. */
export function airPlanDisarm(): void {
  pending('airPlanDisarm');
}

/** A map click while the planner is armed. */
export function airPlanAddWp(wx: number, wy: number): void {
  pending('airPlanAddWp');
}

/** Launches the planned mission and tells how many aircraft took off. */
export function airPlanLaunch(): number {
  return pending('airPlanLaunch', 0);
}

/** Draws the operation point of every selected air base. */
export function drawAirOpOverlay(): void {
  pending('drawAirOpOverlay');
}
