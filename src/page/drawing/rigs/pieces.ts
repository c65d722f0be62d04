import type { SlotColor } from '../../../match/world/match-setup';
import type { UnitType } from '../../../match/world/units';
import type { Surface2D } from '../types';
import { FLYING_WING, HEAVY_BOMBER } from './bombers';
import { F6 } from './f6';
import { paintPart, type Rig } from './mesh';
import { RAPIER } from './rapier';
import { CRUISING_TILTROTOR } from './rotorcraft';

const RIGS: { readonly [type in UnitType]?: Rig } = {
  FIGHTER: F6,
  RAPIER,
  BOMBER: HEAVY_BOMBER,
  B2: FLYING_WING,
  THUNDERHAWK: CRUISING_TILTROTOR,
};

/**
 * Draws a piece around the surface's origin, as it looked on its aircraft. Returns false when the type has no model
 * with this piece.
 */
export function drawRigPiece(ctx: Surface2D, type: UnitType, piece: string, team: SlotColor): boolean {
  const rig = RIGS[type];
  if (!rig?.parts.includes(piece)) return false;
  paintPart(ctx, rig, piece, team);
  return true;
}
