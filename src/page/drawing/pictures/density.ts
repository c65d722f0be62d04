import { view } from '../../../match/world/state';

/** Up to this zoom a unit's plain picture has more pixels than the screen shows. */
const PLAIN_ZOOM = 0.75;

/**
 * Pixels that a unit's picture has for each world pixel. Near its full size it is drawn between the screen's pixels
 * and turned, which only twice as many survive unblurred.
 */
export function unitDensity(): number {
  return view.camZoom > PLAIN_ZOOM ? sharpDensity() : 1;
}

/** The density of the pictures for the zooms at which these aren't used. */
export function otherDensity(): number {
  return view.camZoom > PLAIN_ZOOM ? 1 : sharpDensity();
}

function sharpDensity(): number {
  return 1 + Math.max(1, view.renderDpr);
}
