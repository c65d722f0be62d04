import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { LaunchOrder } from '../world/records/orders';

/** Takes an order given to a docked aircraft; true when its base has it and the caller is done. */
export function carrierDeferOrder(a: Unit, order: LaunchOrder): boolean {
  return pending('carrierDeferOrder', false);
}

/** Stop or Hold on a docked aircraft; false when it isn't docked. */
export function carrierCancelLaunch(a: Unit): boolean {
  return pending('carrierCancelLaunch', false);
}

/** LAUNCH ALL. */
export function carrierLaunchAll(c: Entity): void {
  pending('carrierLaunchAll');
}

/** RTB ALL; answers the number of aircraft recalled. */
export function carrierRecallAll(c: Entity): number {
  return pending('carrierRecallAll', 0);
}

/** The base has room for another aircraft, with `extra` more already sent for. */
export function carrierCanQueue(c: Entity, extra = 0): boolean {
  return pending('carrierCanQueue', true);
}

/** Which of several selected bases builds the next aircraft. */
export function carrierPickForBuild(carriers: readonly Entity[]): Entity | null {
  return pending('carrierPickForBuild', null);
}

/** The panel's line about the wing. */
export function carrierStatusText(c: Entity): string {
  return pending('carrierStatusText', '');
}

/** The world point lies on the drawn hull. */
export function carrierHullHit(c: Entity, wx: number, wy: number): boolean {
  return pending('carrierHullHit', false);
}

/** The drawn hull overlaps a box, world px. */
export function carrierHullInRect(c: Entity, minX: number, minY: number, maxX: number, maxY: number): boolean {
  return pending('carrierHullInRect', false);
}

/** Drops the docked aircraft whose base is selected too; answers how many. */
export function carrierTrimSelection(sel: Set<number>): number {
  return pending('carrierTrimSelection', 0);
}
