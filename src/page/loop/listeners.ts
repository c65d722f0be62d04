import { clampZoom } from '../../match/world/camera';
import { ZOOM_STEP } from '../../match/world/match-setup';
import { match, pointer, view } from '../../match/world/state';
import { surface } from '../drawing/surface';
import { sbCancel } from '../hud/standings';
import { releaseArmed } from '../input/arming';
import { clampCamera, type WheelStepState, wheelZoomSteps } from '../input/camera';
import {
  initMinimapDrag,
  minimapPanel,
  onMinimapClick,
  onMinimapContextMenu,
  onMinimapMouseDown,
  onMinimapMouseMove,
  onMinimapMouseUp,
} from '../input/minimap';
import {
  commitBoxSelect,
  dropLeftDrags,
  forgetBox,
  onCanvasDblClick,
  onCanvasMouseDown,
  onCanvasMouseMove,
  onCanvasMouseUp,
  onWindowMouseUpPan,
} from '../input/selection';
import { strikeSpreadWheel } from '../input/strike-clicks';
import { LEFT } from '../ui/mouse-buttons';
import { HUD_H } from '../ui/scale';
import { isTextField, onKeyDown, onKeyUp } from './keyboard';

/** A press that moves less than this, in layout pixels, is a click and not a selection box. */
const BOX_SLACK = 5;
/** A trackpad's pinch changes the zoom by this share for each unit of `deltaY`. */
const PINCH_ZOOM = 0.01;

const wheelState: WheelStepState = { acc: 0, at: 0 };

/**
 * Hands mouse, wheel and keys to the game. For the same event, the playfield's listeners run before the window's. So if
 * a drag is still open when a release reaches the window, the button was released outside the playfield.
 */
export function setupCanvasEvents(): void {
  const { canvas } = surface;
  canvas.addEventListener('mousedown', onCanvasMouseDown);
  canvas.addEventListener('mousemove', onCanvasMouseMove);
  window.addEventListener('mousemove', onWindowMouseMoveDrag);
  window.addEventListener('mousemove', notePointer);
  document.addEventListener('mouseout', (e) => {
    if (!e.relatedTarget) pointer.mouseWindow.inside = false;
  });
  canvas.addEventListener('mouseup', onCanvasMouseUp);
  canvas.addEventListener('dblclick', onCanvasDblClick);
  window.addEventListener('mouseup', onWindowMouseUpDrag);
  window.addEventListener('mouseup', onWindowMouseUpPan);
  window.addEventListener('blur', releaseHeldInput);
  window.addEventListener('contextmenu', holdBackMenu);
  canvas.addEventListener('wheel', onCanvasWheel, { passive: false });
  canvas.addEventListener('mouseleave', () => {
    pointer.mouseOnCanvas = false;
    // If the first click closes a menu, the second one hits the map. That double click means nothing older.
    pointer.clickedId = undefined;
  });
  listenToMinimap();
  window.addEventListener('keydown', onKeyDown);
  window.addEventListener('keyup', onKeyUp);
}

function listenToMinimap(): void {
  const minimap = surface.minimapCanvas;
  minimap?.addEventListener('click', onMinimapClick);
  minimap?.addEventListener('mousedown', onMinimapMouseDown);
  minimap?.addEventListener('mousemove', onMinimapMouseMove);
  minimap?.addEventListener('mouseup', onMinimapMouseUp);
  minimap?.addEventListener('contextmenu', onMinimapContextMenu);
  // A drag that leaves the minimap goes on until the button is released, wherever that happens.
  window.addEventListener('mousemove', (e) => {
    if (pointer.minimapDragging) onMinimapMouseMove(e);
  });
  window.addEventListener('mouseup', onMinimapMouseUp);
  initMinimapDrag();
}

/** Hides the browser's menu in a match, where the right button gives orders. Text fields keep the menu, for pasting. */
function holdBackMenu(e: MouseEvent): void {
  const isOnText = e.target instanceof HTMLElement && isTextField(e.target);
  if (match.matchState === 'ingame' && !isOnText) e.preventDefault();
}

function notePointer(e: MouseEvent): void {
  pointer.mouseWindow.x = e.clientX;
  pointer.mouseWindow.y = e.clientY;
  pointer.mouseWindow.inside = true;
}

function onWindowMouseMoveDrag(e: MouseEvent): void {
  const start = pointer.dragStart;
  if (!start || !(e.buttons & 1)) return;
  pointer.dragEnd = { sx: e.clientX, sy: e.clientY - HUD_H };
  if (Math.abs(pointer.dragEnd.sx - start.sx) > BOX_SLACK || Math.abs(pointer.dragEnd.sy - start.sy) > BOX_SLACK) {
    pointer.isDragging = true;
  }
}

function onWindowMouseUpDrag(e: MouseEvent): void {
  if (e.button === LEFT) releaseArmed(e.shiftKey);
  if (!pointer.dragStart) return;
  if (pointer.isDragging && pointer.dragEnd) commitBoxSelect(e.shiftKey);
  forgetBox();
}

function onCanvasWheel(e: WheelEvent): void {
  e.preventDefault();
  if (strikeSpreadWheel(e)) return;
  // Browsers report a trackpad's pinch as a wheel event with Ctrl, although the player doesn't hold the key.
  const pinch = e.ctrlKey && !pointer.strikeCtrlHeld;
  zoomAt(
    e.clientX,
    e.clientY - HUD_H,
    pinch ? view.camZoom * (1 - e.deltaY * PINCH_ZOOM) : view.camZoom + wheelZoomSteps(e, wheelState) * ZOOM_STEP,
  );
}

/** Zooms so that the world point under the pointer stays where it is. */
function zoomAt(mx: number, my: number, wanted: number): void {
  const before = view.camZoom;
  const zoom = clampZoom(wanted);
  if (zoom === before) return;
  view.camZoom = zoom;
  view.camX += mx / before - mx / zoom;
  view.camY += my / before - my / zoom;
  clampCamera();
}

/**
 * When the window loses the focus, forgets every held key and button without acting on it: their release raises no
 * event here.
 */
function releaseHeldInput(): void {
  const { panKeys } = pointer;
  for (const key of Object.keys(panKeys) as (keyof typeof panKeys)[]) panKeys[key] = false;
  pointer.strikeCtrlHeld = false;
  pointer.middleMousePan = false;
  pointer.minimapDragging = false;
  minimapPanel.mmDragging = false;
  dropLeftDrags();
  sbCancel();
}
