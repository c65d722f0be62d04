import { ZOOM_BLIP, ZOOM_MAX, ZOOM_MIN } from './match-setup';
import { clamp } from './numbers';
import { view } from './state';

/** A place lies in view, or no further out than `margin`, in world px. */
export function isInView(x: number, y: number, margin = 0): boolean {
  const { camX, camY, camZoom, viewW, viewH } = view;
  if (x < camX - margin || y < camY - margin) return false;
  return x <= camX + viewW / camZoom + margin && y <= camY + viewH / camZoom + margin;
}

/** Some of the box between two places lies in view. */
export function isBoxInView(x0: number, y0: number, x1: number, y1: number, margin = 0): boolean {
  const { camX, camY, camZoom, viewW, viewH } = view;
  if (Math.max(x0, x1) < camX - margin || Math.max(y0, y1) < camY - margin) return false;
  return Math.min(x0, x1) <= camX + viewW / camZoom + margin && Math.min(y0, y1) <= camY + viewH / camZoom + margin;
}

/** The nearest zoom that a player may have. */
export function clampZoom(zoom: number): number {
  return clamp(zoom, ZOOM_MIN, ZOOM_MAX);
}

/** At this zoom, units and buildings are drawn as marks in the colours of their sides. */
export function isMapView(): boolean {
  return view.camZoom < ZOOM_BLIP;
}
