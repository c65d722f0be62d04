import { pending } from '../../../match/world/pending';

/** The strips of carpet runs, armed and in flight. */
export function _drawCarpetPreview(): void {
  pending('_drawCarpetPreview');
}

/** Where the great bomb is going to fall. */
export function drawMoabStrikePreview(): void {
  pending('drawMoabStrikePreview');
}

/** The route of the air mission being planned. */
export function _drawAirPlan(): void {
  pending('_drawAirPlan');
}

/** The crosshairs of armed launchers. */
export function drawTargetingUI(): void {
  pending('drawTargetingUI');
}

/** The marks over targets of the player's tactical rounds. */
export function drawTacticalOrders(): void {
  pending('drawTacticalOrders');
}
