import { TILE } from '../../match/world/match-setup';
import { clock, ground, options, pointer, view } from '../../match/world/state';
import { getSidebarW } from '../ui/scale';

/** Layout pixels a second, at every zoom. */
const PAN_SPEED = 400;
const SHIFT_FACTOR = 2;
/** The mouse scrolls the map when it is this near to an edge, in layout pixels. */
const SCROLL_EDGE = 14;
/** How much ground past the map's edges can be brought into view. */
const MARGIN = 10 * TILE;

/** Moves the camera while pan keys are held or the mouse is at an edge. `dt` is in real seconds. */
export function updateCamera(dt: number): void {
  const { panKeys } = pointer;
  const speed = PAN_SPEED / view.camZoom;
  const step = speed * dt * (panKeys.shift ? SHIFT_FACTOR : 1);
  if (panKeys.w || panKeys.up) view.camY -= step;
  if (panKeys.s || panKeys.down) view.camY += step;
  if (panKeys.a || panKeys.left) view.camX -= step;
  if (panKeys.d || panKeys.right) view.camX += step;
  if (mayScrollAtEdges()) scrollAtEdges(speed * dt);
  clampCamera();
}

function mayScrollAtEdges(): boolean {
  if (!options.edgeScrollEnabled || clock.gamePaused) return false;
  if (pointer.isDragging || pointer.middleMousePan || pointer.minimapDragging) return false;
  return document.hasFocus();
}

/** Scrolls the map at the edges of the canvas, and at those of the window, where panels may cover the canvas. */
function scrollAtEdges(step: number): void {
  const { mouseScreen, mouseWindow, mouseOnCanvas } = pointer;
  const { inside } = mouseWindow;
  const { viewW, viewH } = view;
  if ((mouseOnCanvas && mouseScreen.x < SCROLL_EDGE) || (inside && mouseWindow.x < SCROLL_EDGE)) {
    view.camX -= step;
  } else if (
    (mouseOnCanvas && mouseScreen.x > viewW - SCROLL_EDGE) ||
    (inside && mouseWindow.x > window.innerWidth - SCROLL_EDGE)
  ) {
    view.camX += step;
  }
  if ((mouseOnCanvas && mouseScreen.y < SCROLL_EDGE) || (inside && mouseWindow.y < SCROLL_EDGE)) {
    view.camY -= step;
  } else if (
    (mouseOnCanvas && mouseScreen.y > viewH - SCROLL_EDGE) ||
    (inside && mouseWindow.y > window.innerHeight - SCROLL_EDGE)
  ) {
    view.camY += step;
  }
}

/**
 * Moves the camera so that a world point is in the middle of the visible part of the map, as far as the map's edges
 * allow. `pastEdge` is how much ground past the edges may come into view.
 */
export function centreCameraOn(wx: number, wy: number, pastEdge = MARGIN): void {
  view.camX = wx - playfieldCX() / view.camZoom;
  view.camY = wy - view.viewH / (2 * view.camZoom);
  clampCamera(pastEdge);
}

/** The screen x of the middle of the visible map, in layout pixels. The build menu covers the left part of the map. */
export function playfieldCX(): number {
  return (Math.min(getSidebarW(), view.viewW) + view.viewW) / 2;
}

/** Keeps the camera on the map. A map that fits beside the build menu is centred in the free part. */
export function clampCamera(pastEdge = MARGIN): void {
  const { WORLD_W, WORLD_H } = ground;
  const width = view.viewW / view.camZoom;
  const height = view.viewH / view.camZoom;
  const sidebar = getSidebarW() / view.camZoom;
  if (width - sidebar >= WORLD_W) view.camX = (WORLD_W - width - sidebar) / 2;
  else view.camX = Math.max(-pastEdge - sidebar, Math.min(view.camX, WORLD_W - width + pastEdge));
  if (height >= WORLD_H) view.camY = (WORLD_H - height) / 2;
  else view.camY = Math.max(-pastEdge, Math.min(view.camY, WORLD_H - height + pastEdge));
  placePointer();
}

/** Updates the world point under the mouse. It also changes when the view moves under a still mouse. */
export function placePointer(): void {
  const { mouseScreen, mouseWorld } = pointer;
  mouseWorld.x = mouseScreen.x / view.camZoom + view.camX;
  mouseWorld.y = mouseScreen.y / view.camZoom + view.camY;
}

// ---------------------------------------------------------------- wheel

/** What `wheelZoomSteps` remembers of a trackpad's scroll from one wheel event to the next. */
export interface WheelStepState {
  /** Pixels that have not yet become a step. */
  acc: number;
  /** When the last counted event came, in ms. */
  at: number;
}

/** How far a trackpad scrolls for one step, and the pause after which counting starts again. */
const ZOOM_WHEEL_PX = 100;
const ZOOM_WHEEL_IDLE_MS = 300;
/** The `wheelDeltaY` of one notch of a mouse wheel. */
const NOTCH = 120;
/** This difference from a whole number of notches is ignored, since the page's zoom is only known roughly. */
const NOTCH_SLACK = 0.03;

/**
 * Whole zoom steps of a wheel event: positive zooms in. One notch of a mouse wheel is one step, however far it scrolls.
 */
export function wheelZoomSteps(e: WheelEvent, st: WheelStepState): number {
  const dy = e.deltaY || 0;
  if (dy === 0) return 0;
  const now = e.timeStamp > 0 ? e.timeStamp : Date.now();
  if (isNotch(e, dy)) {
    st.acc = 0;
    st.at = now;
    return dy < 0 ? 1 : -1;
  }
  if (now - st.at > ZOOM_WHEEL_IDLE_MS || st.acc * dy < 0) st.acc = 0;
  st.at = now;
  st.acc += dy;
  const steps = Math.trunc(st.acc / ZOOM_WHEEL_PX);
  st.acc -= steps * ZOOM_WHEEL_PX;
  return 0 - steps;
}

/**
 * Whether the event comes from a mouse wheel with notches. Only mouse wheels report lines or pages (`deltaMode`). A
 * trackpad's `wheelDeltaY` is always −3 times its `deltaY`.
 */
function isNotch(e: WheelEvent & { wheelDeltaY?: number }, dy: number): boolean {
  if (e.deltaMode !== 0) return true;
  const older = Math.abs(e.wheelDeltaY || 0);
  if (Math.abs(older - 3 * Math.abs(dy)) < 1) return false;
  // If the browser's zoom enlarges the page, `wheelDeltaY` is smaller, which `pageZoom` corrects. But `pageZoom` is too
  // large while a side panel of the browser is open, so the uncorrected value is tried as well.
  const pageZoom = globalThis.outerWidth / globalThis.innerWidth || 1;
  return isWhole(older / NOTCH) || isWhole((older * pageZoom) / NOTCH);
}

function isWhole(notches: number): boolean {
  const nearest = Math.round(notches);
  return nearest > 0 && Math.abs(notches - nearest) < NOTCH_SLACK;
}
