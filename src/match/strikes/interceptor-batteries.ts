import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { InterceptTarget } from '../world/records/effects';
import type { Point } from '../world/records/geometry';
import type { Missile } from '../world/records/strikes';
import type { InterceptorBattery } from '../world/units';

/** The battery that an entity carries. */
export function interceptorSpec(e: Entity | null | undefined): Readonly<InterceptorBattery> | null {
  return pending('interceptorSpec', null);
}

/** True when the battery may engage the missile; without a battery the test is the Missile Shield's. */
export function isInterceptableMissile(
  m: Missile | null | undefined,
  spec?: Pick<InterceptorBattery, 'extraThreats'> | null,
): boolean {
  return pending('isInterceptableMissile', false);
}

/** The threats of all batteries together: what the missile cap drops only as a last resort. */
export function _cullInterceptSpec(): Pick<InterceptorBattery, 'extraThreats'> {
  return pending('_cullInterceptSpec', { extraThreats: [] });
}

/** Reach in px, research included. */
export function interceptReach(e: Entity, spec: Readonly<InterceptorBattery>, field: 'range' | 'detectRange'): number {
  return pending('interceptReach', 0);
}

/** Seconds between two launches, research included. */
export function interceptInterval(e: Entity, spec: Readonly<InterceptorBattery>): number {
  return pending('interceptInterval', 2);
}

/** How much research speeds the interceptors up. */
export function interceptorSpeedMult(e: Entity, spec: Readonly<InterceptorBattery>): number {
  return pending('interceptorSpeedMult', 1);
}

/** True while the battery can work: alive, and deployed if it has to be. */
export function interceptorOnline(e: Entity | null | undefined): boolean {
  return pending('interceptorOnline', false);
}

/** True when two launchers share what they see: one side's, each within the other's reach. */
export function _icLinked(
  a: Entity,
  sa: Readonly<InterceptorBattery>,
  b: Entity,
  sb: Readonly<InterceptorBattery>,
): boolean {
  return pending('_icLinked', false);
}

/** The stock of a battery and what it is doing, for the selection panel; empty without a battery. */
export function interceptorStatusText(e: Entity): string {
  return pending('interceptorStatusText', '');
}

/** What the battery does against aircraft; empty when it does nothing. */
export function interceptorAirText(e: Entity): string {
  return pending('interceptorAirText', '');
}

/** The network that the battery shares its sight with; empty when it stands alone. */
export function interceptorNetworkText(e: Entity): string {
  return pending('interceptorNetworkText', '');
}

/** Launch cell `i` as a point of the hull, its bow along +x. */
export function interceptorCellOffset({ cells, max }: Readonly<InterceptorBattery>, i: number): Point {
  const rows = Math.ceil(max / cells.cols);
  const row = Math.floor(i / cells.cols);
  return { x: cells.x0 + (i % cells.cols) * cells.dx, y: (row - (rows - 1) / 2) * 2 * cells.dy };
}

/** Launches an interceptor at a missile or an aircraft. */
export function launchInterceptor(
  e: Unit,
  spec: Readonly<InterceptorBattery>,
  target: InterceptTarget,
): Missile | null {
  return pending('launchInterceptor', null);
}

/** The groups in which batteries share what they see this frame. */
export function buildInterceptorNetworks(launchers: readonly Unit[]): Unit[][] {
  return pending('buildInterceptorNetworks', []);
}

/** Takes back the claim that an interceptor holds on its target. */
export function releaseInterceptClaim(m: Missile): void {
  pending('releaseInterceptClaim');
}

/** The launchers of the last frame, whose reload goes on when they leave the lists. */
export const _icLastLaunchers: Unit[] = [];

/** One step of all batteries. */
export function updateInterceptorBatteries(dt: number): void {
  pending('updateInterceptorBatteries');
}
