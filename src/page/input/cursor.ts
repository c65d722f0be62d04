import { rememberedBuildingAt } from '../../match/vision/remembered-buildings';
import { getLivingUnit } from '../../match/world/entity';
import { match, pointer, selection } from '../../match/world/state';
import { areAllies } from '../../match/world/teams';
import { surface } from '../drawing/surface';
import { hand } from './armed';
import { getEntityAt } from './picking';

/**
 * Shows a crosshair while something is armed, and over what a right-click would attack. Runs in every frame, since
 * things can also move under a still mouse.
 */
export function showCursor(): void {
  const { style } = surface.canvas;
  const cursor = hand.armed || isOverTarget() ? 'crosshair' : 'default';
  if (style.cursor !== cursor) style.cursor = cursor;
}

function isOverTarget(): boolean {
  if (!pointer.mouseOnCanvas || !hasOwnUnitSelected()) return false;
  const { x, y } = pointer.mouseWorld;
  const there = getEntityAt(x, y) ?? rememberedBuildingAt(x, y);
  return there !== null && !areAllies(there.side, match.localSide);
}

function hasOwnUnitSelected(): boolean {
  for (const id of selection.selectedIds) if (getLivingUnit(id)?.side === match.localSide) return true;
  return false;
}
