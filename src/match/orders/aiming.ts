import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { Point } from '../world/records/geometry';
import type { GhostTarget } from '../world/records/orders';

/** Drops an armed placement; the caller is about to arm something else. */
export function _cancelBuildMode(): void {
  pending('_cancelBuildMode');
}

/** Disarms PATROL. */
export function _disarmPatrol(): void {
  pending('_disarmPatrol');
}

/** Disarms ATTACK MOVE. */
export function _disarmAttackMove(): void {
  pending('_disarmAttackMove');
}

/** Disarms STRIKE AT. */
export function _disarmCarrierStrike(): void {
  pending('_disarmCarrierStrike');
}

/** Disarms every order that waits for a right click. */
export function _disarmPositionOrders(): void {
  pending('_disarmPositionOrders');
}

/** Drops the aiming of a carpet run. */
export function _carpetDisarm(): void {
  pending('_carpetDisarm');
}

/** The selected own carpet bombers, in selection order. */
export function _carpetSelected(): number[] {
  return pending('_carpetSelected', []);
}

/** The aircraft that STRIKE AT sends. */
export function carrierStrikeWing(): Unit[] {
  return pending('carrierStrikeWing', []);
}

/** Holds a bomber's aim point inside the map. */
export function moabClampPoint(x: number, y: number): Point {
  return pending('moabClampPoint', { x, y });
}

/** The spacing of a group strike's pattern; 1 is the pattern's own. */
export function strikeSpreadNow(): number {
  return pending('strikeSpreadNow', 1);
}

/** The unit reaches the remembered building from where it stands. */
export function _ghostInReach(unit: Unit, g: GhostTarget): boolean {
  return pending('_ghostInReach', false);
}

/** The selected own Tactical Launchers that could fire now. */
export function _tacticalArmableIds(): number[] {
  return pending('_tacticalArmableIds', []);
}

/** Names the selected own Tactical Launchers, whatever the order of selection. */
export function _tacticalSelKey(): string {
  return pending('_tacticalSelKey', '');
}

/** Clears the strikes queued on the local side's launchers among `ids`; answers those launchers. */
export function _tacticalStopLocal(ids: Iterable<number>): number[] {
  return pending('_tacticalStopLocal', []);
}

/** The world point under a point of the playfield. */
export function screenToWorld(sx: number, sy: number): Point {
  return pending('screenToWorld', { x: sx, y: sy });
}

/** How near a click must be to pick the unit, world px. */
export function _unitPickRadius(e: Entity): number {
  return pending('_unitPickRadius', 18);
}

/** The largest of these radii. */
export function _unitPickReach(): number {
  return pending('_unitPickReach', 18);
}
