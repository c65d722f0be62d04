import type { Point } from './world/records/geometry';
import { view } from './world/state';

/** Units this far outside the view still reach into it with their pictures. */
const MARGIN = 100;

/** What the camera saw when the frame's lists were made, in world px. */
const box = { left: 0, top: 0, right: 0, bottom: 0 };

export function setCullBox(): void {
  box.left = view.camX - MARGIN;
  box.top = view.camY - MARGIN;
  box.right = view.camX + view.viewW / view.camZoom + MARGIN;
  box.bottom = view.camY + view.viewH / view.camZoom + MARGIN;
}

/** What is centred here may be seen. */
export function isInCullBox(place: Point): boolean {
  return place.x >= box.left && place.x <= box.right && place.y >= box.top && place.y <= box.bottom;
}
