import { pending } from '../../match/world/pending';

/** Drops every fire crosshair. */
export function _disarmFireModes(): void {
  pending('_disarmFireModes');
}

/** Drops the armed orders that belonged to the selection that has just changed. */
export function _disarmArmedOrders(): void {
  pending('_disarmArmedOrders');
}

/** Arms carpet-bomb targeting for these bombers; false for an empty list. */
export function _carpetArm(ids: number[]): boolean {
  return pending('_carpetArm', false);
}

/** Ends a middle-button pan wherever the button was let go. */
export function onWindowMouseUpPan(e: MouseEvent): void {
  pending('onWindowMouseUpPan');
}

/** Lays a wall line whose drag ended off the map. */
export function _onWindowMouseUpWall(e: MouseEvent): void {
  pending('_onWindowMouseUpWall');
}

/** Drops placement and every fire crosshair. */
export function _disarmClickModes(): void {
  pending('_disarmClickModes');
}

/** Sends the selection to a world point, fighting on its way; true when anything went. */
export function issueAttackMoveCommand(wx: number, wy: number): boolean {
  return pending('issueAttackMoveCommand', false);
}

/** STOP on launchers; answers how many were named. */
export function tacticalStop(ids: Iterable<number>): number {
  return pending('tacticalStop', 0);
}

/** The order panel shows the deploy key on a button of this kind. */
export function _deployKeyShows(kind: string, id?: number): boolean {
  return pending('_deployKeyShows', false);
}

/** The pause menu is open over a match that goes on. */
export function _localPauseMenuUp(): boolean {
  return pending('_localPauseMenuUp', false);
}

/** Works out the dragged wall's tiles again for this frame. */
export function refreshWallDragPreview(): void {
  pending('refreshWallDragPreview');
}
