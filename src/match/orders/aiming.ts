import { carrierWingScan } from '../air/bases';
import { AIR_EDGE_IN } from '../air/recovery';
import { distBetween } from '../combat/attack-rules';
import { clearTacticalStrikes } from '../strikes/tactical-launcher';
import { type Building, type Entity, getLivingBuilding, getLivingUnit, type Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import type { Point } from '../world/records/geometry';
import type { GhostTarget } from '../world/records/orders';
import { clock, ground, match, modes, selection, view } from '../world/state';
import { STRIKE_SPREAD_MAX, selRings } from '../world/type-sets';
import { UDEF } from '../world/units';

// ---------------------------------------------------------------- putting an armed click away

/** Drops an armed placement. The cursor stays: the caller is about to arm something else. */
export function cancelBuildMode(): void {
  if (!modes.buildMode) return;
  modes.buildMode = null;
  modes.wallDragStart = null;
  modes.wallDragTiles = [];
  clock.uiDirty = true;
}

/** Disarms every order that waits for a right click. */
export function disarmPositionOrders(): void {
  disarmPatrol();
  disarmAttackMove();
  disarmCarrierStrike();
}

/** Disarms PATROL. */
export function disarmPatrol(): void {
  disarm('patrolMode');
}

/** Disarms ATTACK MOVE. */
export function disarmAttackMove(): void {
  disarm('attackMoveMode');
}

/** Disarms STRIKE AT. */
export function disarmCarrierStrike(): void {
  disarm('carrierStrikeMode');
}

function disarm(mode: 'patrolMode' | 'attackMoveMode' | 'carrierStrikeMode'): void {
  if (!modes[mode]) return;
  modes[mode] = false;
  showNothingArmed();
}

/** Drops the aiming of a carpet run. */
export function carpetDisarm(): void {
  modes.carpetMode = false;
  modes.carpetUnitIds = [];
  modes.carpetDrag = null;
  showNothingArmed();
}

/** The plain arrow, and the order buttons unlit. */
export function showNothingArmed(): void {
  hooks.setMapCursor?.('default');
  clock.uiDirty = true;
}

// ---------------------------------------------------------------- who is selected

/** The selected living units of the local side, in the order of selecting. */
export function selectedOwnUnits(): Unit[] {
  const units: Unit[] = [];
  for (const id of selection.selectedIds) {
    const unit = getLivingUnit(id);
    if (unit?.side === match.localSide) units.push(unit);
  }
  return units;
}

/** The selected own carpet bombers, in selection order. */
export function carpetSelected(): number[] {
  return selectedOwnUnits()
    .filter((unit) => UDEF[unit.type].carpetBomb)
    .map((unit) => unit.id);
}

/** The aircraft that STRIKE AT sends. */
export function carrierStrikeWing(): Unit[] {
  return selectedOwnUnits()
    .filter((unit) => UDEF[unit.type].carrier)
    .flatMap((carrier) => carrierWingScan(carrier));
}

// ---------------------------------------------------------------- Tactical Launchers

/** The selected own Tactical Launchers that could fire now. */
export function tacticalArmableIds(): number[] {
  return ownLaunchers(selection.selectedIds)
    .filter((launcher) => !launcher.constructing && !launcher.upgrading && (launcher.ammo ?? 0) >= 1)
    .map((launcher) => launcher.id);
}

/** Names the selected own Tactical Launchers, whatever the order of selection. */
export function tacticalSelKey(): string {
  return ownLaunchers(selection.selectedIds)
    .map((launcher) => String(launcher.id))
    .sort()
    .join(',');
}

/**
 * Clears the strikes queued on the local side's launchers among `ids`; answers those launchers. A guest names them all
 * to the host, since it learns of a queue a little late.
 */
export function tacticalStopLocal(ids: Iterable<number>): number[] {
  return ownLaunchers(ids).map((launcher) => {
    if (clearTacticalStrikes(launcher)) clock.uiDirty = true;
    return launcher.id;
  });
}

function ownLaunchers(ids: Iterable<number>): Building[] {
  const launchers: Building[] = [];
  for (const id of ids) {
    const building = getLivingBuilding(id);
    if (building?.type === 'TACTICAL_LAUNCHER' && building.side === match.localSide) launchers.push(building);
  }
  return launchers;
}

// ---------------------------------------------------------------- places

/** The world point under a point of the playfield. */
export function screenToWorld(sx: number, sy: number): Point {
  return { x: sx / view.camZoom + view.camX, y: sy / view.camZoom + view.camY };
}

/** Holds a bomber's aim point inside the map, where it can be steered to. */
export function moabClampPoint(x: number, y: number): Point {
  return {
    x: Math.max(AIR_EDGE_IN, Math.min(x, ground.WORLD_W - AIR_EDGE_IN)),
    y: Math.max(AIR_EDGE_IN, Math.min(y, ground.WORLD_H - AIR_EDGE_IN)),
  };
}

/** The spacing of a group strike's pattern; 1 is the pattern's own, 0 puts everything on one spot. */
export function strikeSpreadNow(): number {
  if (!Number.isFinite(modes.strikeSpread)) return 1;
  return Math.max(0, Math.min(modes.strikeSpread, STRIKE_SPREAD_MAX));
}

/** The unit reaches the remembered building from where it stands. A parked aircraft has to take off first. */
export function ghostInReach(unit: Unit, g: GhostTarget): boolean {
  return unit.state !== 'docked' && distBetween(unit, g) <= unit.range;
}

// ---------------------------------------------------------------- picking

/** The least radius, px: soldiers are small. */
const MIN_PICK_RADIUS = 18;
/** The ring around a selected unit is drawn wider than the unit. */
const PICK_SHARE_OF_RING = 0.7;

/** How near a click must be to pick the unit, world px. */
export function unitPickRadius(e: Entity): number {
  return pickRadius(selRings[e.type]);
}

let unitPickMaxR = 0;

/** The largest of these radii. */
export function unitPickReach(): number {
  if (unitPickMaxR === 0) unitPickMaxR = Math.max(...Object.values(selRings).map(pickRadius));
  return unitPickMaxR;
}

function pickRadius(ring = 0): number {
  return Math.max(MIN_PICK_RADIUS, ring * PICK_SHARE_OF_RING);
}
