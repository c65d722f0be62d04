import { pending } from '../../../match/world/pending';
import type { RingGroups } from '../types';

/** The rings queued by the unit passes of this frame; null while no batch is open. */
export const selRingBatch = { _selRingGroups: null as RingGroups | null };

/** The range rings of selected buildings and interceptor batteries. */
export function drawSelectionRangeRings(): void {
  pending('drawSelectionRangeRings');
}

/** The firing reach of selected units. */
export function drawSelectedUnitRangeRings(): void {
  pending('drawSelectedUnitRangeRings');
}

/** Opens the batch of selection rings. */
export function _selRingsBegin(): void {
  pending('_selRingsBegin');
}

/** Draws the rings queued since the last flush as merged outlines. */
export function _flushSelRings(): void {
  pending('_flushSelRings');
}

/** Draws what is left and closes the batch. */
export function _selRingsEnd(): void {
  pending('_selRingsEnd');
}
