/**
 * `scale` is screen pixels per world pixel while the world is drawn; 0 at other times, and while a strong shake turns
 * the view. Above 0, pictures are drawn on whole pixels, which is several times faster. `lean` is how far a strong
 * shake turns the view to either side, in radians.
 */
export const grid = { scale: 0, lean: 0 };

/** Moves a coordinate relative to the camera to the nearest whole screen pixel. */
export function snap(at: number): number {
  const { scale } = grid;
  return scale > 0 ? Math.round(at * scale) / scale : at;
}

/** Differences below this are rounding errors, in screen pixels. */
const ROUNDING = 0.001;

/** Whether a coordinate relative to the camera is on a whole screen pixel. */
export function isOnPixel(at: number): boolean {
  return Math.abs(at - snap(at)) * grid.scale < ROUNDING;
}
