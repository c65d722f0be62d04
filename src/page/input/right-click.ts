import { carrierHomeFor, isAirBase, isFixedWing } from '../../match/air/bases';
import { isAwacs } from '../../match/air/early-warning';
import { carrierTrimSelection } from '../../match/air/wing-places';
import { spawnEffect } from '../../match/effects/pool';
import type { Order } from '../../match/order';
import { cargoTypeOf, carriesOther, freePlaces, isTransport } from '../../match/orders/boarding';
import { rememberedBuildingAt } from '../../match/vision/remembered-buildings';
import type { Entity, Unit } from '../../match/world/entity';
import { distBetween, distSq } from '../../match/world/geometry';
import { type SideKey, TILE } from '../../match/world/match-setup';
import type { Point } from '../../match/world/records/geometry';
import { field, match, selection } from '../../match/world/state';
import { areAllies } from '../../match/world/teams';
import { IMPOSSIBLE, INFO, REFUSED, REFUSED_MS } from '../../match/world/tones';
import { showNotification } from '../ui/toasts';
import { rightClickArmed } from './arming';
import { command } from './command';
import { tacticalStrike } from './launcher-clicks';
import { getEntityAt } from './picking';
import { acknowledgeOrder, fireAtGround, sendSelection, sendTo, shellGround } from './place-orders';
import { idsOf, selectedLaunchers, selectedOwnUnits, tacticalArmable, takersOf } from './selected';

/** A transport that is sent for one unit also fetches others within this distance of that unit, px. */
const PICKUP_REACH = 3 * TILE;

/**
 * Handles a right-click on the battlefield. If anything is armed, the click uses or cancels it. Otherwise, the order
 * depends on what is under the mouse and what is selected.
 */
export function orderHere(at: Point, keys: MouseEvent): void {
  const { x: wx, y: wy } = at;
  // If a base and aircraft parked on it are both selected, the order isn't meant for the aircraft.
  carrierTrimSelection(selection.selectedIds);
  if (rightClickArmed(at, keys.altKey)) return;

  const entity = baseOrSelf(getEntityAt(wx, wy));
  if (entity && (landAt(entity) || garrison(entity) || pickUp(entity) || board(entity))) return;
  const target = entity ?? ghostAt(wx, wy);
  const isFoe = target !== null && !areAllies(target.side, match.localSide);
  if (isFoe) fireTacticalMissiles(wx, wy);
  if (!target && keys.ctrlKey) shellGround(wx, wy);
  else if (isFoe) attack(target, wx, wy, keys.shiftKey);
  else sendSelection(wx, wy, keys.shiftKey, !target);
}

/**
 * The base of a parked aircraft, since a click on the aircraft can only mean the base. Any other entity is returned as
 * it is.
 */
function baseOrSelf(entity: Entity | null): Entity | null {
  return entity && !entity.isBuilding && entity.state === 'docked' ? carrierHomeFor(entity) : entity;
}

/** A remembered building that no longer stands: only its place can be attacked. */
interface GhostTarget extends Point {
  ghost: true;
  side: SideKey;
}

/** The enemy building that the player remembers at a place: its picture is still on the map. */
function ghostAt(wx: number, wy: number): GhostTarget | null {
  const seen = rememberedBuildingAt(wx, wy);
  if (!seen || areAllies(seen.side, match.localSide)) return null;
  return { ghost: true, side: seen.side, x: seen.x, y: seen.y };
}

// ---------------------------------------------------------------- getting in

/** Lands the selected jets that are in the air, when a base of the player was clicked. */
function landAt(base: Entity): boolean {
  if (base.side !== match.localSide || !isAirBase(base)) return false;
  const jets = selectedOwnUnits().filter((unit) => isFixedWing(unit) && unit.state !== 'docked');
  if (jets.length === 0) return false;
  command({ action: 'AIR_LAND', unitIds: idsOf(jets), baseId: base.id }, REFUSED_MS);
  spawnEffect('move_marker', base.x, base.y);
  acknowledgeOrder(jets);
  return true;
}

/**
 * The nearest of the selected soldiers take the free places of a bunker; the others go on with what they were doing.
 */
function garrison(bunker: Entity): boolean {
  if (!bunker.garrisoned || !areAllies(bunker.side, match.localSide)) return false;
  const { taken } = command({ action: 'GARRISON', buildingId: bunker.id, unitIds: idsOf(selectedOwnUnits()) });
  if (taken.length === 0) return false;
  spawnEffect('move_marker', bunker.x, bunker.y);
  showNotification(`Garrisoning ${unitCount(taken.length)}`, INFO);
  return true;
}

/** Sends a selected transport to pick up the clicked unit and others of its kind nearby. */
function pickUp(target: Entity): boolean {
  if (target.isBuilding || target.side !== match.localSide) return false;
  const transport = selectedOwnUnits().find(isTransport);
  return transport !== undefined && sendFor(transport, [target, ...neighboursOf(target)]);
}

/** Sends the clicked transport to pick up the selected units, the nearest first. */
function board(transport: Entity): boolean {
  if (transport.isBuilding || transport.side !== match.localSide || !isTransport(transport)) return false;
  const passengers = selectedOwnUnits().filter(cargoTypeOf);
  return sendFor(
    transport,
    passengers.sort((a, b) => distSq(a, transport) - distSq(b, transport)),
  );
}

/**
 * Sends a transport for the first unit and the others of its kind, infantry or vehicles. If the transport can't go,
 * tells the player why.
 */
function sendFor(transport: Unit, units: readonly Unit[]): boolean {
  const [first] = units;
  const loadType = first && cargoTypeOf(first);
  if (!loadType) return false;
  if (carriesOther(transport, loadType)) {
    showNotification('Cannot mix infantry and vehicles!', IMPOSSIBLE);
    return false;
  }
  if (freePlaces(transport, loadType) === 0) {
    showNotification('Cargo full!', IMPOSSIBLE);
    return false;
  }
  const { taken } = command({ action: 'THAWK_LOAD', hawkId: transport.id, unitIds: idsOf(units), loadType });
  spawnEffect('move_marker', first.x, first.y);
  showNotification(`Picking up ${unitCount(taken.length)}`, INFO);
  return true;
}

function neighboursOf(target: Unit): Unit[] {
  const isNeighbour = (e: Entity): e is Unit =>
    !e.isBuilding && e !== target && !e.dead && e.side === target.side && distSq(e, target) < PICKUP_REACH ** 2;
  return field.entities.filter(isNeighbour);
}

function unitCount(count: number): string {
  return `${count} unit${count > 1 ? 's' : ''}`;
}

// ---------------------------------------------------------------- attacking

/** Selected Tactical Launchers strike at the clicked point, whatever the rest of the selection does. */
function fireTacticalMissiles(wx: number, wy: number): void {
  const loaded = tacticalArmable();
  if (loaded.length > 0) tacticalStrike(idsOf(loaded), wx, wy);
  else if (selectedLaunchers('tactical').some(({ constructing }) => !constructing)) {
    showNotification('No missiles! Buy one first.', REFUSED);
  }
}

/** Attacks the target. HIMARS fire at its place from where they stand, and carriers keep their orders. */
function attack(foe: Entity | GhostTarget, wx: number, wy: number, asNextLeg: boolean): void {
  const units = selectedOwnUnits().filter((unit) => !unit.def.carrier);
  const launchers = units.filter((unit) => unit.def.rocketSalvo);
  if (launchers.length > 0) fireAtGround(launchers, foe.x, foe.y);
  const attackers = units.filter((unit) => !unit.def.rocketSalvo);
  if (attackers.length === 0) return;
  const going = 'ghost' in foe ? attackGhost(attackers, foe, asNextLeg) : sendAt(foe, attackers, wx, wy, asNextLeg);
  if (going.length === 0) return;
  spawnEffect('attack_marker', foe.x, foe.y);
  acknowledgeOrder(going);
}

function sendAt({ id: targetId }: Entity, attackers: Unit[], wx: number, wy: number, asNextLeg: boolean): Unit[] {
  const unitIds = idsOf(attackers);
  const order: Order = asNextLeg
    ? { action: 'WAYPOINT', unitIds, wpType: 'attack', targetId, wx, wy }
    : { action: 'ATTACK', unitIds, targetId };
  return takersOf(attackers, command(order, REFUSED_MS));
}

/**
 * Attacks the place of a remembered building: bombers fly a carpet run over it, units in range of it stop, the others
 * go there. Returns the units that obey.
 */
function attackGhost(attackers: readonly Unit[], { x, y }: GhostTarget, asNextLeg: boolean): Unit[] {
  if (asNextLeg) {
    const leg = { action: 'WAYPOINT', unitIds: idsOf(attackers), wpType: 'move', wx: x, wy: y, atk: true } as const;
    return takersOf(attackers, command(leg, REFUSED_MS));
  }
  const armed = attackers.filter((unit) => !isAwacs(unit));
  const [bombers, others] = split(armed, (unit) => unit.def.carpetBomb !== undefined);
  for (const bomber of bombers) {
    const ang = Math.atan2(y - bomber.y, x - bomber.x);
    command({ action: 'CARPET_BOMB', unitIds: [bomber.id], cx: x, cy: y, ang });
  }
  const isInReach = (unit: Unit) => unit.state !== 'docked' && distBetween(unit, { x, y }) <= unit.range;
  const [near, far] = split(others, isInReach);
  if (near.length > 0) command({ action: 'STOP', unitIds: idsOf(near) });
  return [...bombers, ...near, ...sendTo(far, x, y, false)];
}

function split(units: readonly Unit[], belongs: (unit: Unit) => boolean): [those: Unit[], others: Unit[]] {
  return [units.filter(belongs), units.filter((unit) => !belongs(unit))];
}
