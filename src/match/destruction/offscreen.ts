import { view } from '../world/state';

/** Fragments travel, so the view is taken this much wider on every side, in world px. */
const OFFSCREEN_MARGIN = 260;

/** True when the point lies so far outside the view that its optional effects are wasted. */
export function deathOffscreen(x: number, y: number): boolean {
  return (
    x < view.camX - OFFSCREEN_MARGIN ||
    x > view.camX + view.viewW / view.camZoom + OFFSCREEN_MARGIN ||
    y < view.camY - OFFSCREEN_MARGIN ||
    y > view.camY + view.viewH / view.camZoom + OFFSCREEN_MARGIN
  );
}
