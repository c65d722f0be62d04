import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitType } from '../../../match/world/units';
import type { Surface2D } from '../types';

/** The type has sprite sheets and they are in. */
export function vsReady(type: UnitType): boolean {
  return pending('vsReady', false);
}

/** Draws a live vehicle from its sheets; false when there are none and its painter is wanted. */
export function vsDraw(ctx: Surface2D, e: Unit, s: Point, sc: SlotColor, noTurret: boolean): boolean {
  return pending('vsDraw', false);
}

/** Draws a whole wreck around the current origin, not turned; false when there are no sheets. */
export function vsWreck(ctx: Surface2D, e: Unit, sc: SlotColor): boolean {
  return pending('vsWreck', false);
}

/** Draws one thrown part around the current origin; false when the sheets lack it. */
export function vsPiece(ctx: Surface2D, type: UnitType, partId: string, sc: SlotColor, scale = 1): boolean {
  return pending('vsPiece', false);
}
