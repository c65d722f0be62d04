import { view } from '../../../match/world/state';

/** Up to this zoom, a unit's picture is sharp enough with one pixel for each world pixel. */
const PLAIN_ZOOM = 0.75;

/**
 * How many pixels a unit's picture has for each world pixel. Near its full size, a picture needs more of them: it is
 * turned and drawn between the screen's pixels, which would blur a plain picture.
 */
export function unitDensity(): number {
  return view.camZoom > PLAIN_ZOOM ? sharpDensity() : 1;
}

/** The density that unit pictures have on the other side of `PLAIN_ZOOM`. */
export function otherDensity(): number {
  return view.camZoom > PLAIN_ZOOM ? 1 : sharpDensity();
}

function sharpDensity(): number {
  return 1 + Math.max(1, view.renderDpr);
}
