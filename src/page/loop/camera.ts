import { pending } from '../../match/world/pending';

/** What is left over of a trackpad's scroll between two wheel events. */
export interface WheelStepState {
  /** Pixels not yet paid out as steps. */
  acc: number;
  /** When the last counted event came, in ms. */
  at: number;
}

/** Moves the camera by held keys and the window's edges, `dt` in real seconds. */
export function updateCamera(dt: number): void {
  pending('updateCamera');
}

/** Whole zoom steps of a wheel event: positive zooms in. */
export function _wheelZoomSteps(e: WheelEvent, st: WheelStepState): number {
  return pending('_wheelZoomSteps', 0);
}

/** Keeps the camera on the map. */
export function clampCamera(): void {
  pending('clampCamera');
}

/** Lets go of held keys, pans and drags when the window loses the focus. */
export function _releaseHeldInput(): void {
  pending('_releaseHeldInput');
}
