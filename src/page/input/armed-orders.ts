import { isAwacs } from '../../match/air/early-warning';
import { airOrderRefused } from '../../match/air/fuel';
import { spawnEffect } from '../../match/effects/pool';
import {
  cancelBuildMode,
  carpetDisarm,
  disarmAttackMove,
  disarmCarrierStrike,
  disarmPatrol,
  selectedOwnUnits,
} from '../../match/orders/aiming';
import { setPatrol } from '../../match/orders/formations';
import type { BuildingType } from '../../match/world/buildings';
import { type Building, getLivingBuilding, type Unit } from '../../match/world/entity';
import { usesNavalVoice } from '../../match/world/rules';
import { clock, match, modes, selection } from '../../match/world/state';
import { FOOT_SOLDIERS, RALLY_MAX_LEGS } from '../../match/world/type-sets';
import { UDEF } from '../../match/world/units';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { surface } from '../drawing/surface';
import { airPlanDisarm } from '../hud/airfield-panel';
import { showNotification } from '../hud/toasts';
import * as voices from '../sound/voices';
import { issueAttackMoveCommand } from './click-modes';
import { issueCarrierStrikeCommand } from './strike-clicks';

/* What a right-click means alike on the playfield and on the minimap. */

/** The crosshairs that a right-click puts away, in the order in which it looks for them. */
const CROSSHAIRS = [
  ['salvoTargetMode', 'salvoTargetUnitIds'],
  ['missileMode', 'missileLauncherIds'],
  ['shadowDroneMode', 'shadowLauncherIds'],
  ['tacticalMode', 'tacticalLauncherIds'],
] as const;

/** Takes back what a right-click takes back: a waypoint, a crosshair or a placement. False when none was armed. */
export function cancelArmedMode(): boolean {
  if (modes.airPlanMode) {
    if (modes.airPlanWps.length > 0) modes.airPlanWps.pop();
    else airPlanDisarm();
    clock.uiDirty = true;
    return true;
  }
  if (modes.carpetMode) {
    carpetDisarm();
    return true;
  }
  for (const [armed, shooters] of CROSSHAIRS) {
    if (!modes[armed]) continue;
    modes[armed] = false;
    modes[shooters] = null;
    showPlainCursor();
    return true;
  }
  if (!modes.buildMode) return false;
  cancelBuildMode();
  showPlainCursor();
  return true;
}

function showPlainCursor(): void {
  surface.canvas.style.cursor = 'default';
  clock.uiDirty = true;
}

/** Gives the armed order that waits for a place, or the attack-move that Alt stands for. False when there is none. */
export function spendPositionOrder(wx: number, wy: number, altKey: boolean): boolean {
  if (modes.carrierStrikeMode) {
    disarmCarrierStrike();
    disarmAttackMove();
    disarmPatrol();
    issueCarrierStrikeCommand(wx, wy);
  } else if (modes.attackMoveMode || altKey) {
    disarmAttackMove();
    disarmPatrol();
    tellBingo(selectedOwnUnits());
    issueAttackMoveCommand(wx, wy);
  } else if (modes.patrolMode) {
    disarmPatrol();
    sendOnPatrol(wx, wy);
  } else {
    return false;
  }
  return true;
}

function sendOnPatrol(wx: number, wy: number): void {
  const units = selectedOwnUnits();
  tellBingo(units);
  for (const unit of units) setPatrol(unit, wx, wy);
  if (units.length > 0) mpSendCmd({ action: 'PATROL_SET', unitIds: units.map((unit) => unit.id), wx, wy });
  spawnEffect('move_marker', wx, wy);
}

/** The buildings whose new units go to a rally point. */
const PROD_TYPES: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'BARRACKS',
  'VEHICLE_FACTORY',
  'AIRFIELD',
  'NAVAL_DOCK',
  'EXPERIMENTAL_FACTORY',
]);

/** Sends what the selected buildings will make to a world point, or from their present rally path on to it. */
export function setRallyPoints(wx: number, wy: number, asNextLeg: boolean): void {
  let first: Building | null = null;
  for (const id of selection.selectedIds) {
    const building = getLivingBuilding(id);
    if (!building || building.side !== match.localSide || !PROD_TYPES.has(building.type)) continue;
    first ??= building;
    layRally(building, wx, wy, asNextLeg);
  }
  if (!first) return;
  const legs = first.rallyPath?.length ?? 1;
  showNotification(legs > 1 ? `Rally leg ${legs} added` : 'Rally point set', '#ffdd44');
  clock.uiDirty = true;
}

function layRally(building: Building, x: number, y: number, append: boolean): void {
  const old = building.rallyPath;
  const path = append && old && old.length > 0 ? old : [];
  if (path.length < RALLY_MAX_LEGS) path.push({ x, y });
  building.rallyPath = path;
  building.rallyPoint = path[0];
  mpSendCmd({ action: 'SET_RALLY', buildingId: building.id, x, y, path, append });
}

/** Says why a jet on its last fuel flies on home. An early-warning aircraft remembers where it was sent. */
export function tellBingo(units: readonly Unit[]): void {
  const isDeaf = (unit: Unit) => airOrderRefused(unit) && !isAwacs(unit);
  if (units.some(isDeaf)) showNotification('Bingo fuel: it must land first', '#ffaa44', 2500);
}

/** Who answers an order before whom; one voice speaks for the whole group. */
const SPOKESMEN: readonly [speaks: (unit: Unit) => boolean, answer: () => void][] = [
  [(unit) => unit.type === 'SPIDER_ARTILLERY', voices.playSpiderCommand],
  [(unit) => unit.type === 'ZEUS_SUB', voices.playZeusCommand],
  [(unit) => UDEF[unit.type].voice === 'b120', voices.playB120Command],
  [(unit) => UDEF[unit.type].voice === 'f44', voices.playF44Command],
  [(unit) => UDEF[unit.type].voice === 'aegis', voices.playAegisCommand],
  [(unit) => UDEF[unit.type].voice === 'sentinel', voices.playSentinelCommand],
  [(unit) => FOOT_SOLDIERS.has(unit.type) && unit.type !== 'ROBOT_DOG', voices.playInfantryCommand],
  [(unit) => unit.type === 'SCUD', voices.playScudCommand],
  [(unit) => unit.type === 'TANK' || unit.type === 'HEAVY_TANK', voices.playTankCommand],
  [(unit) => usesNavalVoice(unit.type), voices.playNavalCommand],
];

/** Lets one of the units answer its order. */
export function acknowledgeOrder(units: readonly Unit[]): void {
  SPOKESMEN.find(([speaks]) => units.some(speaks))?.[1]();
}
