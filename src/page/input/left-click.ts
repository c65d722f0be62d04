import { canPlaceBuilding, placementRefusalText, type ReasonRecord } from '../../match/economy/placement';
import { showNothingArmed } from '../../match/orders/aiming';
import { issueMoabStrike } from '../../match/orders/air-strikes';
import { issueSalvoFire } from '../../match/orders/attacks';
import { tacticalStrike } from '../../match/orders/tactical-strikes';
import { launchersOfType } from '../../match/strikes/launchers';
import { fireShadowDrone, shadowStrikeRefusal } from '../../match/strikes/shadow-launcher';
import { fireMissiles, siloStrikeRefusal } from '../../match/strikes/silo';
import { BDEF, type BuildingType } from '../../match/world/buildings';
import { beginConstruction, getById, getLivingBuilding, getLivingUnit, makeBuilding } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { TILE } from '../../match/world/match-setup';
import { spendOil } from '../../match/world/oil';
import { clock, type DragStart, match, modes, pointer } from '../../match/world/state';
import { statsBuildingPlaced } from '../../match/world/statistics';
import { UDEF } from '../../match/world/units';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { airPlanAddWp, airPlanDisarm } from '../hud/airfield-panel';
import { showNotification } from '../hud/toasts';
import { dropCrosshairs } from './click-modes';

const REFUSED = '#ffaa44';
const REFUSED_MS = 2500;
const CANNOT_BUILD = '#ff4444';
const BUILDING = '#44aaff';
const CANCELLED = '#ff6644';

/** A left press completes what is armed; without that it begins a click or a box, which the release decides. */
export function pressLeft(press: DragStart, shiftKey: boolean): void {
  const { sx, sy, wx, wy } = press;
  if (modes.airPlanMode) airPlanAddWp(wx, wy);
  else if (modes.carpetMode) modes.carpetDrag = { cx: wx, cy: wy, ang: null };
  else if (modes.salvoTargetMode) orderSalvo(wx, wy);
  else if (modes.missileMode) launch(SILOS, wx, wy);
  else if (modes.shadowDroneMode) launch(SHADOW_LAUNCHERS, wx, wy);
  else if (modes.tacticalMode) strikeTactically(wx, wy);
  else if (modes.buildMode) build(modes.buildMode, Math.floor(wx / TILE), Math.floor(wy / TILE), shiftKey);
  else {
    pointer.dragStart = press;
    pointer.dragEnd = { sx, sy };
    pointer.isDragging = false;
  }
}

/** This machine shows the match that another one runs: what costs or fires is asked for there. */
export function isGuest(): boolean {
  return match.isMultiplayer && !match.isHost;
}

// ---------------------------------------------------------------- strikes

/** Heavy bombers and rocket launchers fire at the point together, and the crosshair goes whoever refused. */
function orderSalvo(wx: number, wy: number): void {
  const units = (modes.salvoTargetUnitIds ?? []).map(getLivingUnit).filter((unit) => unit !== null);
  const bombers = units.filter((unit) => UDEF[unit.type].moab);
  if (bombers.length > 0) issueMoabStrike(bombers, wx, wy);

  const taken: number[] = [];
  let firstRefusal = '';
  for (const unit of units) {
    if (UDEF[unit.type].moab) continue;
    const refusal = issueSalvoFire(unit, wx, wy);
    if (refusal) firstRefusal ||= refusal;
    else taken.push(unit.id);
  }
  if (firstRefusal) showNotification(firstRefusal, REFUSED, REFUSED_MS);
  if (taken.length > 0) mpSendCmd({ action: 'ATTACK_GROUND', unitIds: taken, wx, wy });
  modes.salvoTargetMode = false;
  modes.salvoTargetUnitIds = null;
  showNothingArmed();
}

/** The two crosshairs that send something from launchers of one type. */
interface LaunchCrosshair {
  armed: 'missileMode' | 'shadowDroneMode';
  launcherIds: 'missileLauncherIds' | 'shadowLauncherIds';
  type: BuildingType;
  fire: typeof fireMissiles;
  refusalOf: typeof siloStrikeRefusal;
  action: string;
}

const SILOS: LaunchCrosshair = {
  armed: 'missileMode',
  launcherIds: 'missileLauncherIds',
  type: 'MISSILE_LAUNCHER',
  fire: fireMissiles,
  refusalOf: siloStrikeRefusal,
  action: 'MISSILE',
};

const SHADOW_LAUNCHERS: LaunchCrosshair = {
  armed: 'shadowDroneMode',
  launcherIds: 'shadowLauncherIds',
  type: 'SHADOW_LAUNCHER',
  fire: fireShadowDrone,
  refusalOf: shadowStrikeRefusal,
  action: 'SHADOW_DRONE',
};

/** A refusal leaves the crosshair armed for another try; a launch puts it away. */
function launch(crosshair: LaunchCrosshair, wx: number, wy: number): void {
  const launcherIds = modes[crosshair.launcherIds] ?? [];
  clock.uiDirty = true;
  if (!isGuest()) {
    crosshair.fire(launcherIds, wx, wy);
    return;
  }
  const { launchers, side } = launchersOfType(launcherIds, crosshair.type);
  const refusal = crosshair.refusalOf(launchers, side, wx, wy);
  if (refusal) {
    showNotification(refusal.text, refusal.color);
    return;
  }
  mpSendCmd({ action: crosshair.action, launcherIds, wx, wy });
  modes[crosshair.armed] = false;
  modes[crosshair.launcherIds] = null;
  showNothingArmed();
}

/** One missile a press. The launch itself puts the crosshair away with the last one, where the match runs. */
function strikeTactically(wx: number, wy: number): void {
  const launcherIds = modes.tacticalLauncherIds ?? [];
  const answer = tacticalStrike(launcherIds, wx, wy);
  if (answer === 'sent' && freeMissiles(launcherIds) <= 1) {
    modes.tacticalMode = false;
    modes.tacticalLauncherIds = null;
    showNothingArmed();
  }
  clock.uiDirty = true;
}

/** The missiles that no strike has claimed yet, as this machine last heard of them. */
function freeMissiles(launcherIds: readonly number[]): number {
  let free = 0;
  for (const id of launcherIds) {
    const launcher = getLivingBuilding(id);
    if (launcher?.side !== match.localSide) continue;
    free += Math.max(0, (launcher.ammo ?? 0) - launcher.strikeQueue.length);
  }
  return free;
}

// ---------------------------------------------------------------- buildings

/** Walls are dragged out and built at the release; anything else begins at once. Shift keeps the type armed. */
function build(type: BuildingType, tx: number, ty: number, shiftKey: boolean): void {
  clock.uiDirty = true;
  if (type === 'WALL') {
    modes.wallDragStart = { tx, ty, preview: null };
    modes.wallDragTiles = [];
    return;
  }
  const why: ReasonRecord = {};
  if (!canPlaceBuilding(type, tx, ty, match.localSide, false, null, why)) {
    showNotification(placementRefusalText(why.reason, type), CANNOT_BUILD);
    hooks.playUI?.('error');
    return;
  }
  beginBuilding(type, tx, ty);
  showNotification(`Constructing ${BDEF[type].name}${shiftKey ? ' [SHIFT]' : ''}`, BUILDING);
  if (shiftKey) return;
  modes.buildMode = null;
  showNothingArmed();
}

/** Pays for a building and begins it. A guest pays at once as well, so that it can't promise its oil twice. */
export function beginBuilding(type: BuildingType, tx: number, ty: number): void {
  const { cost } = BDEF[type];
  spendOil(cost);
  if (isGuest()) {
    mpSendCmd({ action: 'BUILD', btype: type, tx, ty, cost });
    return;
  }
  beginConstruction(makeBuilding(type, tx, ty, match.localSide));
  statsBuildingPlaced(match.localSide);
}

// ---------------------------------------------------------------- nothing left to fire

/** Drops the targeting modes whose last shooter has died. */
export function dropDeadTargetingModes(): void {
  let dropped = dropCrosshairs(areGone);
  if (modes.airPlanMode && !isOwnAndAlive(modes.airPlanBaseId)) {
    airPlanDisarm();
    dropped = true;
  }
  if (!dropped) return;
  showNothingArmed();
  showNotification('Targeting cancelled — nothing left to fire', CANCELLED);
}

function areGone(shooters: readonly number[]): boolean {
  return !shooters.some(isOwnAndAlive);
}

function isOwnAndAlive(id: number | null): boolean {
  const entity = getById(id);
  return entity !== null && !entity.dead && entity.side === match.localSide;
}
