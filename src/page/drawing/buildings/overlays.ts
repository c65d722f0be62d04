import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import { selection } from '../../../match/world/state';
import type { Surface2D } from '../types';

/** The control-group table: `frame` is 0 outside a frame, 1 armed, 2 filled for this frame. */
export const groupTable = { frame: 0, tab: new Map<number, number>() };

/** Health bar, badges, selection and rally marks of one building. */
export function _drawBuildingOverlays(e: Building): void {
  pending('_drawBuildingOverlays');
}

/** Queues the progress bar of a construction or upgrade, or draws it at once into a bake. */
export function _queueBuildBar(
  sx: number,
  sy: number,
  W: number,
  H: number,
  prog: number,
  color: string,
  label: string,
): void {
  pending('_queueBuildBar');
}

/** Forgets the bars of a frame that never got to draw them. */
export function _clearBuildBars(): void {
  pending('_clearBuildBars');
}

/** Draws the queued bars over every building drawn so far. */
export function _flushBuildBars(): void {
  pending('_flushBuildBars');
}

/** Green, yellow or red for a share of the hit points. */
export function getHPColor(ratio: number): string {
  if (ratio > 0.6) return '#44ff88';
  return ratio > 0.3 ? '#ffdd44' : '#ff4444';
}

/** The lowest control group that holds an entity, 0 for none. */
export function _ctlGroupOf(id: number): number {
  for (let group = 1; group <= 9; group++) if (selection.controlGroups[group]?.has(id)) return group;
  return 0;
}

/** Strength of a turret's muzzle flash, 0 to 1. */
export function _turretFlashAlpha(e: Building): number {
  return pending('_turretFlashAlpha', 0);
}

/** The muzzle flash in the turret's own frame, x along the barrel. */
export function _drawTurretFlash(ctx: Surface2D, e: Building, x: number, y: number, r: number): void {
  pending('_drawTurretFlash');
}
