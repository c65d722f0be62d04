import { ZOOM_BLIP, ZOOM_MAX, ZOOM_MIN } from './match-setup';
import { clamp } from './numbers';
import { view } from './state';

/** Whether a place lies in view, or at most `margin` outside it, in world px. */
export function isInView(x: number, y: number, margin = 0): boolean {
  const { camX, camY, camZoom, viewW, viewH } = view;
  if (x < camX - margin || y < camY - margin) return false;
  return x <= camX + viewW / camZoom + margin && y <= camY + viewH / camZoom + margin;
}

/** Whether any part of the box between two corners lies in view. */
export function isBoxInView(x0: number, y0: number, x1: number, y1: number, margin = 0): boolean {
  const { camX, camY, camZoom, viewW, viewH } = view;
  if (Math.max(x0, x1) < camX - margin || Math.max(y0, y1) < camY - margin) return false;
  return Math.min(x0, x1) <= camX + viewW / camZoom + margin && Math.min(y0, y1) <= camY + viewH / camZoom + margin;
}

/** Limits a zoom to what players may use. */
export function clampZoom(zoom: number): number {
  return clamp(zoom, ZOOM_MIN, ZOOM_MAX);
}

/** Whether the view is zoomed out so far that units and buildings are drawn as marks in their sides' colours. */
export function isMapView(): boolean {
  return view.camZoom < ZOOM_BLIP;
}
