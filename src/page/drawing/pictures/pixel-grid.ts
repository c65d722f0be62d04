/**
 * Screen pixels for each world pixel while the world lies straight on the screen, as it does except in the strongest
 * shakes; 0 at any other time. What is drawn on whole pixels then costs a fraction of what lies between them.
 * `lean` is how far such a shake turns the picture to either side, in radians.
 */
export const grid = { scale: 0, lean: 0 };

/** The nearest whole pixel of the screen to a place less the camera. */
export function snap(at: number): number {
  const { scale } = grid;
  return scale > 0 ? Math.round(at * scale) / scale : at;
}

/** Pixels by which a sum may miss one. */
const ROUNDING = 0.001;

/** Whether a place less the camera is such a pixel. */
export function isOnPixel(at: number): boolean {
  return Math.abs(at - snap(at)) * grid.scale < ROUNDING;
}
