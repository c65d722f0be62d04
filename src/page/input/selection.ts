import { carrierTrimSelection } from '../../match/air/carrier-deck';
import { disarmPatrol, screenToWorld } from '../../match/orders/aiming';
import { rememberedBuildingAt } from '../../match/vision/queries';
import { BDEF } from '../../match/world/buildings';
import { type Entity, getLivingUnit } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { TILE } from '../../match/world/match-setup';
import { canAfford } from '../../match/world/oil';
import { carrierInHangar } from '../../match/world/rules';
import { clock, field, match, modes, pointer, selection, view } from '../../match/world/state';
import { areAllies, isPlayerSide } from '../../match/world/teams';
import { surface } from '../drawing/surface';
import { showNotification } from '../hud/toasts';
import { clampCamera } from '../loop/camera';
import { sbMouseMove, sbMouseUp } from '../sandbox/input';
import { HUD_H } from '../ui/scale';
import { disarmArmedOrders } from './click-modes';
import { beginBuilding } from './left-click';
import { getEntitiesInRect, getEntityAt, getWallDragLine } from './picking';
import { carpetCommit } from './strike-clicks';

const LEFT = 0;
const MIDDLE = 1;
/** The bits of a mouse event's `buttons`. */
const LEFT_HELD = 1;
const MIDDLE_HELD = 4;

/** The mouse sets a carpet run's heading from this far on, in px on the screen: nearer, a twitch would turn it round. */
const CARPET_DRAG_MIN = 8;
/** A dragged wall's line is worked out again after this long, in ms, for what has changed under it. */
const WALL_PREVIEW_MS = 200;

const BUILT = '#44aaff';
const NOT_BUILT = '#ff4444';

// ---------------------------------------------------------------- moving

/** The mouse-move listener of the playfield. A box grows in the window's own listener: it follows the mouse anywhere. */
export function onCanvasMouseMove(e: MouseEvent): void {
  const { mouseScreen, mouseWorld } = pointer;
  mouseScreen.x = e.clientX;
  mouseScreen.y = e.clientY - HUD_H;
  mouseWorld.x = mouseScreen.x / view.camZoom + view.camX;
  mouseWorld.y = mouseScreen.y / view.camZoom + view.camY;
  pointer.mouseOnCanvas = true;
  if (sbMouseMove(mouseWorld.x, mouseWorld.y)) return;

  // The button was let go where this window heard nothing of it.
  if (!(e.buttons & LEFT_HELD)) dropLeftDrags();
  if (!(e.buttons & MIDDLE_HELD)) pointer.middleMousePan = false;

  if (modes.carpetMode && modes.carpetDrag) turnCarpetRun(modes.carpetDrag);
  if (modes.buildMode === 'WALL') previewWalls();
  if (pointer.middleMousePan) panWith(e);
  showAttackCursor();
}

/** Forgets whatever the left button was dragging on the map, with nothing done. What was armed stays armed. */
export function dropLeftDrags(): void {
  pointer.dragStart = null;
  pointer.dragEnd = null;
  pointer.isDragging = false;
  if (modes.wallDragStart) {
    modes.wallDragStart = null;
    modes.wallDragTiles = [];
  }
  modes.carpetDrag = null;
}

function turnCarpetRun(run: NonNullable<typeof modes.carpetDrag>): void {
  const dx = pointer.mouseWorld.x - run.cx;
  const dy = pointer.mouseWorld.y - run.cy;
  if (Math.hypot(dx, dy) >= CARPET_DRAG_MIN / view.camZoom) run.ang = Math.atan2(dy, dx);
}

/** Nearly every move ends in the tile of the one before, and then the line stands. */
function previewWalls(): void {
  const drag = modes.wallDragStart;
  if (!drag) return;
  const tx = Math.floor(pointer.mouseWorld.x / TILE);
  const ty = Math.floor(pointer.mouseWorld.y / TILE);
  const shown = drag.preview;
  const at = performance.now();
  const isCurrent = shown?.tx === tx && shown.ty === ty && shown.tiles === modes.wallDragTiles;
  if (isCurrent && at - shown.at < WALL_PREVIEW_MS) return;
  const tiles = getWallDragLine(drag.tx, drag.ty, tx, ty, true);
  modes.wallDragTiles = tiles;
  drag.preview = { tx, ty, tiles, at };
}

function panWith(e: MouseEvent): void {
  const { middlePanStart, camPanStart } = pointer;
  if (!middlePanStart || !camPanStart) return;
  view.camX = camPanStart.x - (e.clientX - middlePanStart.x) / view.camZoom;
  view.camY = camPanStart.y - (e.clientY - middlePanStart.y) / view.camZoom;
  clampCamera();
}

/** A crosshair over what a right-click would attack; an armed click keeps the cursor that it set. */
function showAttackCursor(): void {
  if (isClickArmed()) return;
  const { x, y } = pointer.mouseWorld;
  const cursor = hasOwnUnitSelected() && isFoeAt(x, y) ? 'crosshair' : 'default';
  const { style } = surface.canvas;
  if (style.cursor !== cursor) style.cursor = cursor;
}

function isClickArmed(): boolean {
  return (
    modes.carpetMode ||
    modes.carrierStrikeMode ||
    modes.airPlanMode ||
    modes.missileMode ||
    modes.shadowDroneMode ||
    modes.tacticalMode ||
    modes.salvoTargetMode ||
    modes.buildMode !== null ||
    modes.patrolMode ||
    modes.attackMoveMode
  );
}

function hasOwnUnitSelected(): boolean {
  for (const id of selection.selectedIds) if (getLivingUnit(id)?.side === match.localSide) return true;
  return false;
}

function isFoeAt(wx: number, wy: number): boolean {
  const there = getEntityAt(wx, wy) ?? rememberedBuildingAt(wx, wy);
  return there !== null && !areAllies(there.side, match.localSide);
}

// ---------------------------------------------------------------- letting go

/** The mouse-release listener of the playfield. */
export function onCanvasMouseUp(e: MouseEvent): void {
  if (e.button === MIDDLE) pointer.middleMousePan = false;
  if (e.button !== LEFT) return;
  const { x, y } = screenToWorld(e.clientX, e.clientY - HUD_H);
  if (sbMouseUp(e.button, x, y)) return;
  if (modes.carpetMode && modes.carpetDrag) {
    carpetCommit();
    return;
  }
  if (modes.wallDragStart) {
    commitWallDrag(Math.floor(x / TILE), Math.floor(y / TILE), e.shiftKey);
    return;
  }
  if (pointer.isDragging && pointer.dragStart && pointer.dragEnd) commitBoxSelect(e.shiftKey);
  else if (pointer.dragStart) selectByClick(pointer.dragStart.wx, pointer.dragStart.wy, e.shiftKey);
  forgetBox();
}

function forgetBox(): void {
  pointer.dragStart = null;
  pointer.dragEnd = null;
  pointer.isDragging = false;
}

/** What the press was on counts: units drive on while the button is down. */
function selectByClick(wx: number, wy: number, shiftKey: boolean): void {
  const { selectedIds } = selection;
  const entity = getEntityAt(wx, wy);
  if (!shiftKey) selectedIds.clear();
  if (entity && isPlayerSide(entity.side)) {
    if (!selectedIds.delete(entity.id)) {
      selectedIds.add(entity.id);
      hooks.playUI?.('select');
    }
  }
  selectionChanged();
}

/** Puts away what was armed for the old selection, and has the order buttons made for the new one. */
export function selectionChanged(): void {
  disarmPatrol();
  disarmArmedOrders();
  clock.uiDirty = true;
}

/** Selects what the finished box holds; Shift adds to the selection. */
export function commitBoxSelect(shiftKey: boolean): void {
  const { dragStart, dragEnd } = pointer;
  if (!dragStart || !dragEnd) return;
  // The camera may have moved since the press: the box is what the player sees of it now.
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

// ---------------------------------------------------------------- walls

/** Lays the wall line from the drag's start toward this tile, as far as the oil goes. */
export function commitWallDrag(tx: number, ty: number, shiftKey: boolean): void {
  const start = modes.wallDragStart;
  if (!start) return;
  let laid = 0;
  for (const tile of getWallDragLine(start.tx, start.ty, tx, ty)) {
    if (!tile.valid) continue;
    if (!canAfford(BDEF.WALL.cost)) break;
    beginBuilding('WALL', tile.tx, tile.ty);
    laid++;
  }
  if (laid > 0) {
    showNotification(`Building ${laid} wall${laid > 1 ? 's' : ''}`, BUILT);
  } else {
    showNotification('Cannot place walls here', NOT_BUILT);
    hooks.playUI?.('error');
  }
  modes.wallDragStart = null;
  modes.wallDragTiles = [];
  if (!shiftKey) {
    modes.buildMode = null;
  }
  clock.uiDirty = true;
  forgetBox();
}

// ---------------------------------------------------------------- double click

/** The double-click listener of the playfield: every own entity of that type on the screen. */
export function onCanvasDblClick(e: MouseEvent): void {
  if (e.button !== LEFT) return;
  const { x, y } = screenToWorld(e.clientX, e.clientY - HUD_H);
  const clicked = getEntityAt(x, y);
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
  // Whoever clicks a flying one means those in the air.
  if (entity.state === 'docked' && clicked.state !== 'docked') return false;
  const { camX, camY, camZoom, viewW, viewH } = view;
  const { x, y } = entity;
  return x >= camX && x <= camX + viewW / camZoom && y >= camY && y <= camY + viewH / camZoom;
}
