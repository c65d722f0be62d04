import { airLandNearest, airRtb } from '../../match/air/missions';
import { selfKillFoot, triggerSelfDestruct } from '../../match/combat/self-destruct';
import { thunderhawkUnload } from '../../match/economy/selling';
import { packUp, setUp } from '../../match/movement/deploying';
import { beginSwitch } from '../../match/movement/submarines';
import { disarmPositionOrders, showNothingArmed } from '../../match/orders/aiming';
import { deployedFlag, type Entity, type Unit } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { clock, modes, selection } from '../../match/world/state';
import { UDEF } from '../../match/world/units';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { disarmClickModes } from './click-modes';
import { isGuest } from './left-click';
import { selectionChanged } from './selection';

/*
 * Orders that a group of living units takes alike from a key and from a button. A guest asks its host, everybody else
 * sees to it at once.
 */

const REFUSED = '#ffaa44';
const REFUSAL_MS = 2500;

export function idsOf(entities: readonly Entity[]): number[] {
  return entities.map((entity) => entity.id);
}

// ---------------------------------------------------------------- aiming

type Crosshair = 'missileMode' | 'shadowDroneMode' | 'tacticalMode' | 'salvoTargetMode';
type Shooters = 'missileLauncherIds' | 'shadowLauncherIds' | 'tacticalLauncherIds' | 'salvoTargetUnitIds';

/** Lets the next left click on the map say where these fire. */
export function aim(crosshair: Crosshair, shooters: Shooters, ids: number[]): void {
  disarmPositionOrders();
  disarmClickModes();
  modes[crosshair] = true;
  modes[shooters] = ids;
  showArmed();
}

export function putAway(crosshair: Crosshair, shooters: Shooters): void {
  modes[crosshair] = false;
  modes[shooters] = null;
  showNothingArmed();
}

/** The crosshair of rockets and heavy bombs waits for one of these. */
export function isSalvoAimed(units: readonly Unit[]): boolean {
  return modes.salvoTargetMode && units.some((unit) => modes.salvoTargetUnitIds?.includes(unit.id));
}

/** Arms or disarms the crosshair of rockets and heavy bombs. */
export function toggleSalvo(units: readonly Unit[]): void {
  if (isSalvoAimed(units)) putAway('salvoTargetMode', 'salvoTargetUnitIds');
  else aim('salvoTargetMode', 'salvoTargetUnitIds', idsOf(units));
}

export function isLoadedMoab(unit: Unit): boolean {
  return UDEF[unit.type].moab !== undefined && (unit.ammo ?? 0) > 0;
}

const POSITION_ORDERS = {
  patrolMode: ['Click destination to patrol to', '#88ccff'],
  attackMoveMode: ['Right-click where to attack-move to', '#ff8844'],
  carrierStrikeMode: ['Right-click where to send the air wing', '#ff8844'],
} as const;

/** Arms an order that waits for a right click on the map, or puts it away again. */
export function togglePositionOrder(order: keyof typeof POSITION_ORDERS): void {
  const wasArmed = modes[order];
  disarmPositionOrders();
  if (wasArmed) return;
  disarmClickModes();
  modes[order] = true;
  showArmed();
  const [prompt, colour] = POSITION_ORDERS[order];
  hooks.showNotification?.(prompt, colour);
}

function showArmed(): void {
  hooks.setMapCursor?.('crosshair');
  clock.uiDirty = true;
}

// ---------------------------------------------------------------- postures

/** While one of them is on its way up or down, all of them wait for it. */
export function toggleDeployed(units: readonly Unit[], action: 'SCUD_DEPLOY' | 'RADAR_DEPLOY'): void {
  if (units.length === 0 || units.some((unit) => unit.deployPhase)) return;
  const deploy = !units.some(isDeployed);
  if (isGuest()) mpSendCmd({ action, unitIds: idsOf(units), deploy });
  else if (deploy) units.forEach(deployHere);
  else units.filter(isDeployed).forEach(packUp);
  clock.uiDirty = true;
}

export function isDeployed(unit: Unit): boolean {
  return unit[deployedFlag(unit)];
}

function deployHere(unit: Unit): void {
  setUp(unit);
  unit.state = 'idle';
}

/** Boats on the surface go down first. One that is between its postures keeps the whole group waiting. */
export function diveOrSurface(boats: readonly Unit[]): void {
  clock.uiDirty = true;
  if (boats.length === 0 || boats.some((boat) => boat.subDivePhase)) return;
  const dive = boats.some((boat) => boat.subSurfaced);
  if (isGuest()) mpSendCmd({ action: 'SUB_DIVE', unitIds: idsOf(boats), dive });
  else for (const boat of boats) if (boat.subSurfaced === dive) beginSwitch(boat, dive ? 'diving' : 'surfacing');
}

// ---------------------------------------------------------------- transports and aircraft

export function unload(transports: readonly Unit[]): void {
  for (const transport of transports) {
    if (isGuest()) mpSendCmd({ action: 'THAWK_UNLOAD', hawkId: transport.id });
    else thunderhawkUnload(transport);
  }
  clock.uiDirty = true;
}

/** Sends aircraft home, or to the nearest base that takes them. The first one that can't go says why. */
export function recall(fliers: readonly Unit[], isLanding: boolean): void {
  if (isGuest()) {
    mpSendCmd({ action: isLanding ? 'AIR_LAND' : 'AIR_RTB', unitIds: idsOf(fliers) });
  } else {
    const refusals = fliers.map((flier) => (isLanding ? airLandNearest(flier) : airRtb(flier) ? '' : 'no home base'));
    const first = refusals.find((refusal) => refusal !== '');
    if (first) hooks.showNotification?.(first, REFUSED, REFUSAL_MS);
  }
  clock.uiDirty = true;
}

// ---------------------------------------------------------------- last orders

export function detonate(dogs: readonly Unit[]): void {
  if (isGuest()) mpSendCmd({ action: 'SELF_DESTRUCT', unitIds: idsOf(dogs) });
  else dogs.forEach(triggerSelfDestruct);
  clock.uiDirty = true;
}

/** Nobody is left to take another order. */
export function killSoldiers(soldiers: readonly Unit[]): void {
  if (isGuest()) mpSendCmd({ action: 'KILL_UNITS', unitIds: idsOf(soldiers) });
  else soldiers.forEach(selfKillFoot);
  selection.selectedIds.clear();
  selectionChanged();
}
