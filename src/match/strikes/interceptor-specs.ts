import type { Entity } from '../world/entity';
import { TILE } from '../world/match-setup';
import { researchInterceptorMult, researchRangeMult } from '../world/research';
import type { InterceptorBattery } from '../world/units';

/** The battery that an entity carries. */
export function interceptorSpec(e: Entity | null | undefined): Readonly<InterceptorBattery> | null {
  return (e && !e.isBuilding && e.def.interceptors) || null;
}

/** True while the battery can work: alive, and deployed if it has to be. */
export function interceptorOnline(e: Entity | null | undefined): boolean {
  return !!e && !e.dead && (e.isBuilding || !e.def.deployable || e.deployed);
}

/** Reach in px, research included. */
export function interceptReach(e: Entity, spec: Readonly<InterceptorBattery>, field: 'range' | 'detectRange'): number {
  return (spec[field] ?? 0) * TILE * researchRangeMult(e.side, spec.rangeResearch);
}

/** Seconds between two launches, research included. */
export function interceptInterval(e: Entity, spec: Readonly<InterceptorBattery>): number {
  return spec.interval * researchInterceptorMult(e.side, spec.rateResearch);
}

/** How much research speeds the interceptors up. */
export function interceptorSpeedMult(e: Entity, spec: Readonly<InterceptorBattery>): number {
  return researchInterceptorMult(e.side, spec.speedResearch);
}
