import { spawnEffect } from '../../match/effects/pool';
import {
  cancelBuildMode,
  carrierStrikeWing,
  disarmAttackMove,
  disarmCarrierStrike,
  disarmPositionOrders,
  selectedOwnUnits,
  showNothingArmed,
  tacticalStopLocal,
} from '../../match/orders/aiming';
import { issueMoveFormation } from '../../match/orders/formations';
import { hooks } from '../../match/world/hooks';
import { clock, modes, pointer, selection } from '../../match/world/state';
import { UDEF } from '../../match/world/units';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { airPlanDisarm } from '../hud/airfield-panel';
import { deployKeyAction } from './order-keys';
import { getWallDragLine } from './picking';
import { commitWallDrag } from './selection';
import { issueCarrierStrikeCommand } from './strike-clicks';

/*
 * What the next click on the map will do. Only one thing is armed at a time, and it belongs to the selection it was
 * armed for.
 */

const LEFT = 0;
const MIDDLE = 1;

/** A dragged wall's line is worked out again after this long, in ms, for what has changed under it. */
const WALL_PREVIEW_MS = 200;

// ---------------------------------------------------------------- arming and disarming

/** The crosshairs that hold a list of who fires; the carpet run's and the mission planner's hold more. */
const CROSSHAIRS = [
  ['missileMode', 'missileLauncherIds'],
  ['shadowDroneMode', 'shadowLauncherIds'],
  ['tacticalMode', 'tacticalLauncherIds'],
  ['salvoTargetMode', 'salvoTargetUnitIds'],
] as const;

/** Drops placement and every fire crosshair: whatever waits for a left click. */
export function disarmClickModes(): void {
  cancelBuildMode();
  disarmFireModes();
}

/** Drops every fire crosshair. The cursor stays: the caller is about to arm something else. */
export function disarmFireModes(): void {
  if (modes.airPlanMode) airPlanDisarm();
  if (dropCrosshairs(() => true)) clock.uiDirty = true;
}

/** Drops the armed orders that belonged to the selection that has just changed. */
export function disarmArmedOrders(): void {
  keepPlannerToSelection();
  const isSelected = (id: number) => selection.selectedIds.has(id);
  if (dropCrosshairs((shooters) => !shooters.some(isSelected))) showNothingArmed();
  disarmAttackMove();
  if (modes.carrierStrikeMode && !selectedOwnUnits().some((unit) => UDEF[unit.type].carrier)) disarmCarrierStrike();
}

/** Arms carpet-bomb targeting for these bombers; false for an empty list. */
export function carpetArm(ids: readonly number[]): boolean {
  if (ids.length === 0) return false;
  disarmPositionOrders();
  disarmClickModes();
  modes.carpetMode = true;
  modes.carpetUnitIds = [...ids];
  modes.carpetDrag = null;
  hooks.setMapCursor?.('crosshair');
  clock.uiDirty = true;
  hooks.showNotification?.('Press to set the centre of the run, drag to turn it, release to bomb', '#ffcc88', 3000);
  return true;
}

/** Turns off the armed crosshairs whose shooters are out of it; true when there was one. */
export function dropCrosshairs(areOut: (shooters: readonly number[]) => boolean): boolean {
  let dropped = false;
  for (const [armed, shooters] of CROSSHAIRS) {
    if (!modes[armed] || !areOut(modes[shooters] ?? [])) continue;
    modes[armed] = false;
    modes[shooters] = null;
    dropped = true;
  }
  if (modes.carpetMode && areOut(modes.carpetUnitIds)) {
    modes.carpetMode = false;
    modes.carpetUnitIds = [];
    modes.carpetDrag = null;
    dropped = true;
  }
  return dropped;
}

/** The mission planner goes with its base; an Air Operation of several bases keeps those still selected. */
function keepPlannerToSelection(): void {
  if (!modes.airPlanMode) return;
  const { selectedIds } = selection;
  if (modes.airPlanBaseId === null || !selectedIds.has(modes.airPlanBaseId)) {
    airPlanDisarm();
    return;
  }
  const bases = modes.airOpBaseIds;
  const kept = bases?.filter((id) => selectedIds.has(id));
  if (!kept || kept.length === bases?.length) return;
  modes.airOpBaseIds = kept.length > 1 ? kept : null;
  clock.uiDirty = true;
}

// ---------------------------------------------------------------- orders

/**
 * Sends the selection to a world point, fighting on its way; true when anything went. Carriers send their aircraft in
 * their place when they are alone.
 */
export function issueAttackMoveCommand(wx: number, wy: number): boolean {
  const units = selectedOwnUnits().filter((unit) => !UDEF[unit.type].carrier);
  if (units.length === 0) return carrierStrikeWing().length > 0 && issueCarrierStrikeCommand(wx, wy);
  issueMoveFormation(units, wx, wy);
  // Units under a player's order leave alone what they meet.
  for (const unit of units) unit.playerOrder = false;
  mpSendCmd({ action: 'MOVE', unitIds: units.map((unit) => unit.id), wx, wy, attackMove: true });
  spawnEffect('attack_marker', wx, wy);
  hooks.showNotification?.('Attack-move', '#ff8844');
  return true;
}

/** STOP on launchers; answers how many were named. */
export function tacticalStop(ids: Iterable<number>): number {
  const launchers = tacticalStopLocal(ids);
  if (launchers.length > 0) mpSendCmd({ action: 'STOP', unitIds: launchers });
  clock.uiDirty = true;
  return launchers.length;
}

// ---------------------------------------------------------------- buttons let go anywhere in the window

/** Ends a middle-button pan wherever the button was let go. */
export function onWindowMouseUpPan(e: MouseEvent): void {
  if (e.button === MIDDLE) pointer.middleMousePan = false;
}

/** Lays a wall line whose drag ended off the map, up to the last tile that it crossed there. */
export function onWindowMouseUpWall(e: MouseEvent): void {
  const drag = modes.wallDragStart;
  if (e.button !== LEFT || modes.buildMode !== 'WALL' || !drag) return;
  const end = drag.preview ?? drag;
  commitWallDrag(end.tx, end.ty, e.shiftKey);
}

/** Works out the dragged wall's tiles again once they are old: a mouse that is held still sends no events. */
export function refreshWallDragPreview(): void {
  const drag = modes.wallDragStart;
  const shown = drag?.preview;
  if (modes.buildMode !== 'WALL' || !shown || modes.wallDragTiles !== shown.tiles) return;
  const at = performance.now();
  if (at - shown.at < WALL_PREVIEW_MS) return;
  const { tx, ty } = shown;
  const tiles = getWallDragLine(drag.tx, drag.ty, tx, ty, true);
  modes.wallDragTiles = tiles;
  drag.preview = { tx, ty, tiles, at };
}

// ---------------------------------------------------------------- questions

/** The order panel shows the deploy key on a button of this kind. */
export function deployKeyShows(kind: string, id?: number): boolean {
  const action = deployKeyAction(false) ?? deployKeyAction(true);
  if (!action) return true;
  return action.kind === kind && (id === undefined || action.baseId === null || action.baseId === id);
}

/** The pause menu is open over a match that goes on. */
export function localPauseMenuUp(): boolean {
  return !clock.gamePaused && document.getElementById('pause-overlay')?.className === 'show';
}
