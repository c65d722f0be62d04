import type { SideKey } from '../world/match-setup';
import type { Effect } from '../world/records/effects';
import { getSlot } from '../world/seats';
import { isPlayerSide } from '../world/teams';

/** The colour in which a side's machines come apart: its seat's, or that of friend and foe. */
export function slotColourOf(side: SideKey): number {
  return getSlot(side)?.colorIdx ?? (isPlayerSide(side) ? 0 : 2);
}

/** Gives a plain piece its form; lengths are px. */
export function shapePiece(piece: Effect, form: 'rect' | 'circle', w: number, h: number, colour: string): void {
  piece.partShape = form;
  piece.partW = w;
  piece.partH = h;
  piece.partColor = colour;
}
