import { carrierTrimSelection } from '../../match/air/wing-places';
import { isInView } from '../../match/world/camera';
import { type Entity, getById } from '../../match/world/entity';
import { carrierInHangar } from '../../match/world/hangar';
import { hooks } from '../../match/world/hooks';
import { clock, type DragStart, field, match, pointer, selection, sides, view } from '../../match/world/state';
import { isPlayerSide } from '../../match/world/teams';
import { nearestInWorld } from '../../match/world/tiles';
import { resumeAudio } from '../sound/engine';
import { LEFT, MIDDLE, RIGHT } from '../ui/mouse-buttons';
import { HUD_H } from '../ui/scale';
import { hand } from './armed';
import { dropArmedDrag, keepArmedToSelection, pressArmed } from './arming';
import { centreCameraOn, clampCamera, placePointer } from './camera';
import { getEntitiesInRect, getEntityAt, isPickable, screenToWorld } from './picking';
import { orderHere } from './right-click';

/** The bits of a mouse event's `buttons`. */
const LEFT_HELD = 1;
const MIDDLE_HELD = 4;

// ---------------------------------------------------------------- pressing

/** The mouse-press listener of the playfield. */
export function onCanvasMouseDown(e: MouseEvent): void {
  const sx = e.clientX;
  const sy = e.clientY - HUD_H;
  const { x: wx, y: wy } = screenToWorld(sx, sy);
  sides.gameStats.shared.mouseClicks++;
  // Browsers keep the sound off until the player has done something.
  resumeAudio();
  if (e.button === MIDDLE) {
    e.preventDefault();
    beginPan(e);
  } else if (e.button === RIGHT) {
    orderHere(nearestInWorld(wx, wy), e);
  } else if (e.button === LEFT && !pressArmed({ x: wx, y: wy }, e.shiftKey)) {
    beginBox({ sx, sy, wx, wy, id: getEntityAt(wx, wy)?.id });
  }
}

function beginPan(e: MouseEvent): void {
  pointer.middleMousePan = true;
  pointer.middlePanStart = { x: e.clientX, y: e.clientY };
  pointer.camPanStart = { x: view.camX, y: view.camY };
}

/** Notes a left press with nothing armed. If the mouse then moves, the press becomes a selection box, else a click. */
function beginBox(press: DragStart): void {
  pointer.dragStart = press;
  pointer.dragEnd = { sx: press.sx, sy: press.sy };
  pointer.isDragging = false;
}

// ---------------------------------------------------------------- moving

/**
 * The mouse-move listener of the playfield. Selection boxes grow in a listener of the window, since they also follow
 * the mouse outside the playfield.
 */
export function onCanvasMouseMove(e: MouseEvent): void {
  const { mouseScreen } = pointer;
  mouseScreen.x = e.clientX;
  mouseScreen.y = e.clientY - HUD_H;
  placePointer();
  pointer.mouseOnCanvas = true;

  // Ends drags whose button was released outside the window.
  if (!(e.buttons & LEFT_HELD)) dropLeftDrags();
  if (!(e.buttons & MIDDLE_HELD)) pointer.middleMousePan = false;
  if (pointer.middleMousePan) panWith(e);
}

/** Cancels whatever the left button was dragging on the map. What was armed stays armed. */
export function dropLeftDrags(): void {
  forgetBox();
  dropArmedDrag();
}

function panWith(e: MouseEvent): void {
  const { middlePanStart, camPanStart } = pointer;
  if (!middlePanStart || !camPanStart) return;
  view.camX = camPanStart.x - (e.clientX - middlePanStart.x) / view.camZoom;
  view.camY = camPanStart.y - (e.clientY - middlePanStart.y) / view.camZoom;
  clampCamera();
}

// ---------------------------------------------------------------- letting go

/** Ends a middle-button pan, wherever the button was released. */
export function onWindowMouseUpPan(e: MouseEvent): void {
  if (e.button === MIDDLE) pointer.middleMousePan = false;
}

/** The mouse-release listener of the playfield. */
export function onCanvasMouseUp(e: MouseEvent): void {
  if (e.button === MIDDLE) pointer.middleMousePan = false;
  if (e.button !== LEFT) return;
  if (e.detail < 2) pointer.clickedId = undefined;
  if (pointer.isDragging && pointer.dragStart && pointer.dragEnd) commitBoxSelect(e.shiftKey);
  else if (pointer.dragStart) selectByClick(pointer.dragStart, e.shiftKey);
  forgetBox();
}

/** Ends a selection box without selecting anything. */
export function forgetBox(): void {
  pointer.dragStart = null;
  pointer.dragEnd = null;
  pointer.isDragging = false;
}

/** Selects what was pressed, even if the view or a fast jet has moved since. */
function selectByClick(press: DragStart, shiftKey: boolean): void {
  const { selectedIds } = selection;
  const pressed = getById(press.id);
  const entity = pressed && isPickable(pressed) ? pressed : getEntityAt(press.wx, press.wy);
  if (!shiftKey) selectedIds.clear();
  if (entity && isPlayerSide(entity.side)) {
    // The second click of a double click may miss a fast unit, or hit what lies below it.
    pointer.clickedId ??= entity.id;
    if (!selectedIds.delete(entity.id)) {
      selectedIds.add(entity.id);
      hooks.playUI?.('select');
    }
  }
  selectionChanged();
}

/** Disarms what the new selection can't carry out, and has the order buttons rebuilt. */
export function selectionChanged(): void {
  keepArmedToSelection();
  clock.uiDirty = true;
}

/** Selects only this entity. With `add`, adds it to the selection or removes it. False when the entity is gone. */
export function selectOne(id: number, centre = false, add = false): boolean {
  const entity = getById(id);
  if (!entity || entity.dead) return false;
  const { selectedIds } = selection;
  if (!add) selectedIds.clear();
  if (!selectedIds.delete(id)) selectedIds.add(id);
  selectionChanged();
  hooks.playUI?.('select');
  if (centre) centreCameraOn(entity.x, entity.y);
  return true;
}

/**
 * Selects the player's units in the finished box. If there are none, selects the buildings and parked aircraft in it.
 * Shift adds to the selection.
 */
export function commitBoxSelect(shiftKey: boolean): void {
  const { dragStart, dragEnd } = pointer;
  if (!dragStart || !dragEnd) return;
  // The camera may have moved since the press: what counts is the box as the player sees it now.
  const from = screenToWorld(dragStart.sx, dragStart.sy);
  const to = screenToWorld(dragEnd.sx, dragEnd.sy);
  const own = getEntitiesInRect(from.x, from.y, to.x, to.y).filter((entity) => entity.side === match.localSide);
  const isUnitOutside = (entity: Entity) => !entity.isBuilding && entity.state !== 'docked';
  const unitsFirst = own.some(isUnitOutside) ? own.filter(isUnitOutside) : own;

  const { selectedIds } = selection;
  if (!shiftKey) selectedIds.clear();
  for (const { id } of unitsFirst) selectedIds.add(id);
  carrierTrimSelection(selectedIds);
  selectionChanged();
}

// ---------------------------------------------------------------- double click

/** The double-click listener of the playfield: selects every own entity of the clicked type on the screen. */
export function onCanvasDblClick(e: MouseEvent): void {
  // Two quick clicks with a tool that stays armed don't count as a double click.
  if (e.button !== LEFT || hand.armed) return;
  const { x, y } = screenToWorld(e.clientX, e.clientY - HUD_H);
  const clicked = getById(pointer.clickedId) ?? getEntityAt(x, y);
  if (!clicked || clicked.dead || clicked.side !== match.localSide) return;
  const { selectedIds } = selection;
  selectedIds.clear();
  for (const entity of field.entities) if (isLikeAndInView(entity, clicked)) selectedIds.add(entity.id);
  selectionChanged();
  hooks.playUI?.('select');
}

function isLikeAndInView(entity: Entity, clicked: Entity): boolean {
  if (entity.dead || entity.side !== match.localSide || entity.type !== clicked.type) return false;
  if (entity.state === 'garrisoned' || carrierInHangar(entity)) return false;
  // A double click on a flying aircraft selects only those in the air.
  if (entity.state === 'docked' && clicked.state !== 'docked') return false;
  return isInView(entity.x, entity.y);
}
