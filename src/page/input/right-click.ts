import { isAirBase, isFixedWing } from '../../match/air/bases';
import { carrierTrimSelection } from '../../match/air/carrier-deck';
import { airLandAt } from '../../match/air/missions';
import { distSq } from '../../match/combat/attack-rules';
import { spawnEffect } from '../../match/effects/pool';
import { ghostInReach, screenToWorld, selectedOwnUnits, tacticalArmableIds } from '../../match/orders/aiming';
import { issueAttack, issueAttackGroundCommand, issueGhostAttack, issueSalvoFire } from '../../match/orders/attacks';
import { issueMoveFormation, queueWaypoint } from '../../match/orders/formations';
import { issueMove } from '../../match/orders/moves';
import { tacticalStrike } from '../../match/orders/tactical-strikes';
import { rememberedBuildingAt } from '../../match/vision/queries';
import { BDEF } from '../../match/world/buildings';
import { type Entity, getLivingBuilding, type Unit } from '../../match/world/entity';
import { TILE } from '../../match/world/match-setup';
import type { GhostTarget } from '../../match/world/records/orders';
import { field, match, pointer, selection, sides, view } from '../../match/world/state';
import { areAllies } from '../../match/world/teams';
import { FOOT_SOLDIERS, TRANSPORT_TYPES } from '../../match/world/type-sets';
import { UDEF } from '../../match/world/units';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { showNotification } from '../hud/toasts';
import { sbMouseDown } from '../sandbox/input';
import { resumeAudio } from '../sound/engine';
import { HUD_H } from '../ui/scale';
import { acknowledgeOrder, cancelArmedMode, setRallyPoints, spendPositionOrder, tellBingo } from './armed-orders';
import { isGuest, pressLeft } from './left-click';
import { getEntityAt } from './picking';

const LEFT = 0;
const MIDDLE = 1;
const RIGHT = 2;

/** A transport that is sent for one unit fetches those around it as well, px. */
const PICKUP_REACH = 3 * TILE;

/** So many attackers have their way searched for within the click; the rest of a large group takes its turn. */
const SET_OFF_AT_ONCE = 3;

const CANNOT = '#ff4444';
const REFUSED = '#ffaa44';
const REFUSED_MS = 2500;
const FIRING = '#ff8844';
const BOARDING = '#88ccff';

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
  } else if (!sbMouseDown(e.button, wx, wy)) {
    if (e.button === RIGHT) orderHere(wx, wy, e);
    else if (e.button === LEFT) pressLeft({ sx, sy, wx, wy }, e.shiftKey);
  }
}

function beginPan(e: MouseEvent): void {
  pointer.middleMousePan = true;
  pointer.middlePanStart = { x: e.clientX, y: e.clientY };
  pointer.camPanStart = { x: view.camX, y: view.camY };
}

/** A right-click takes back or spends what is armed; else what it hits and who is selected make the order. */
function orderHere(wx: number, wy: number, keys: MouseEvent): void {
  // Whoever orders a base about doesn't mean the aircraft parked on it.
  carrierTrimSelection(selection.selectedIds);
  if (cancelArmedMode() || spendPositionOrder(wx, wy, keys.altKey)) return;

  const entity = getEntityAt(wx, wy);
  if (entity && (landAt(entity) || garrison(entity) || pickUp(entity))) return;
  const target = entity ?? ghostAt(wx, wy);
  const isFoe = target !== null && !areAllies(target.side, match.localSide);
  if (isFoe) fireTacticalMissiles(wx, wy);
  if (!target && keys.ctrlKey) issueAttackGroundCommand(wx, wy);
  else if (isFoe) attack(target, wx, wy, keys.shiftKey);
  else move(wx, wy, keys.shiftKey, !target);
}

/** The picture of an enemy building that is remembered there: the player goes by what he sees. */
function ghostAt(wx: number, wy: number): GhostTarget | null {
  const seen = rememberedBuildingAt(wx, wy);
  if (!seen || areAllies(seen.side, match.localSide)) return null;
  return { ghost: true, side: seen.side, x: seen.x, y: seen.y };
}

// ---------------------------------------------------------------- getting in

/** Selected jets in the air go down on an own base. */
function landAt(base: Entity): boolean {
  if (base.side !== match.localSide || !isAirBase(base)) return false;
  const jets = selectedOwnUnits().filter((unit) => isFixedWing(unit) && unit.state !== 'docked');
  if (jets.length === 0) return false;
  if (isGuest()) {
    mpSendCmd({ action: 'AIR_LAND', unitIds: idsOf(jets), baseId: base.id });
  } else {
    const refusal = jets.map((jet) => airLandAt(jet, base)).find((answer) => answer);
    if (refusal) showNotification(refusal, REFUSED, REFUSED_MS);
  }
  spawnEffect('move_marker', base.x, base.y);
  acknowledgeOrder(jets);
  return true;
}

/** The nearest of the selected soldiers take the free places of a bunker; the others go on with what they did. */
function garrison(bunker: Entity): boolean {
  if (bunker.type !== 'BUNKER' || bunker.constructing || !bunker.garrisoned) return false;
  if (!areAllies(bunker.side, match.localSide)) return false;
  const isOnItsWay = (e: Entity) => !e.dead && e.garrisonTarget === bunker.id && e.state === 'moving';
  const taken = bunker.garrisoned.length + field.entities.filter(isOnItsWay).length;
  const free = Math.max(0, (BDEF.BUNKER.garrisonCap ?? 0) - taken);

  const soldiers = selectedOwnUnits().filter((unit) => FOOT_SOLDIERS.has(unit.type) && unit.state !== 'garrisoned');
  const waiting = soldiers.filter((soldier) => !isOnItsWay(soldier));
  const sent = waiting.sort((a, b) => distSq(a, bunker) - distSq(b, bunker)).slice(0, free);
  const coming = soldiers.length - waiting.length + sent.length;
  if (coming === 0) return false;
  for (const soldier of sent) {
    soldier.garrisonTarget = bunker.id;
    issueMove(soldier, bunker.x, bunker.y);
  }
  if (sent.length > 0) mpSendCmd({ action: 'GARRISON', unitIds: idsOf(sent), buildingId: bunker.id });
  spawnEffect('move_marker', bunker.x, bunker.y);
  showNotification(`Garrisoning ${unitCount(coming)}`, BOARDING);
  return true;
}

/** A selected transport fetches the unit and those of its kind around it. */
function pickUp(target: Entity): boolean {
  if (target.isBuilding || target.side !== match.localSide) return false;
  const transport = selectedOwnUnits().find((unit) => TRANSPORT_TYPES.has(unit.type) && unit.cargo);
  const kind = loadKindOf(target);
  if (!transport?.cargo || !kind) return false;
  if (transport.cargo.length > 0 && transport.cargoType !== kind) {
    showNotification('Cannot mix infantry and vehicles!', CANNOT);
    return false;
  }
  const { carryCapInf = 0, carryCapVeh = 0 } = UDEF[transport.type];
  const free = (kind === 'infantry' ? carryCapInf : carryCapVeh) - transport.cargo.length;
  if (free <= 0) {
    showNotification('Cargo full!', CANNOT);
    return false;
  }
  const passengers = passengersAround(target, kind, free);
  transport.loadTargets = passengers;
  transport.loadType = kind;
  issueMove(transport, target.x, target.y);
  mpSendCmd({ action: 'THAWK_LOAD', hawkId: transport.id, unitIds: passengers, loadType: kind });
  spawnEffect('move_marker', target.x, target.y);
  showNotification(`Picking up ${unitCount(passengers.length)}`, BOARDING);
  return true;
}

function loadKindOf(unit: Unit): 'infantry' | 'vehicle' | null {
  if (FOOT_SOLDIERS.has(unit.type)) return 'infantry';
  return unit.moveType === 'land' ? 'vehicle' : null;
}

function passengersAround(target: Unit, kind: 'infantry' | 'vehicle', places: number): number[] {
  const ids = [target.id];
  for (const unit of field.entities) {
    if (ids.length >= places) break;
    if (unit.dead || unit.isBuilding || unit === target || unit.side !== match.localSide) continue;
    if (unit.state === 'garrisoned' || loadKindOf(unit) !== kind) continue;
    if (distSq(unit, target) < PICKUP_REACH * PICKUP_REACH) ids.push(unit.id);
  }
  return ids;
}

function unitCount(count: number): string {
  return `${count} unit${count > 1 ? 's' : ''}`;
}

function idsOf(units: readonly Unit[]): number[] {
  return units.map((unit) => unit.id);
}

// ---------------------------------------------------------------- attacking

/** Selected Tactical Launchers strike at the very point, whatever the rest of the selection does. */
function fireTacticalMissiles(wx: number, wy: number): void {
  const loaded = tacticalArmableIds();
  if (loaded.length > 0) tacticalStrike(loaded, wx, wy);
  else if (hasFinishedLauncher()) showNotification('No missiles! Buy one first.', REFUSED);
}

function hasFinishedLauncher(): boolean {
  for (const id of selection.selectedIds) {
    const building = getLivingBuilding(id);
    if (building?.type !== 'TACTICAL_LAUNCHER' || building.constructing) continue;
    if (building.side === match.localSide) return true;
  }
  return false;
}

/** Rocket launchers fire from where they stand; everybody else goes for the target. Carriers keep their orders. */
function attack(foe: Entity | GhostTarget, wx: number, wy: number, asNextLeg: boolean): void {
  const units = selectedOwnUnits().filter((unit) => !UDEF[unit.type].carrier);
  fireSalvos(
    units.filter((unit) => UDEF[unit.type].rocketSalvo),
    foe,
  );
  const attackers = units.filter((unit) => !UDEF[unit.type].rocketSalvo);
  if (attackers.length === 0) return;
  if (asNextLeg) queueAttack(attackers, foe, wx, wy);
  else attackNow(attackers, foe);
  spawnEffect('attack_marker', foe.x, foe.y);
  tellBingo(attackers);
  acknowledgeOrder(attackers);
}

function fireSalvos(launchers: readonly Unit[], { x, y }: Entity | GhostTarget): void {
  const taken: Unit[] = [];
  let firstRefusal = '';
  for (const launcher of launchers) {
    const refusal = issueSalvoFire(launcher, x, y);
    if (refusal) firstRefusal ||= refusal;
    else taken.push(launcher);
  }
  if (firstRefusal) showNotification(firstRefusal, REFUSED, REFUSED_MS);
  if (taken.length === 0) return;
  for (const launcher of taken) launcher.playerOrder = true;
  spawnEffect('attack_marker', x, y);
  showNotification('Attack ground', FIRING);
  mpSendCmd({ action: 'ATTACK_GROUND', unitIds: idsOf(taken), wx: x, wy: y });
}

/** A building that is only remembered can't be aimed at: the leg goes to where it stood. */
function queueAttack(attackers: readonly Unit[], foe: Entity | GhostTarget, wx: number, wy: number): void {
  const unitIds = idsOf(attackers);
  if (isGhost(foe)) {
    for (const unit of attackers) queueWaypoint(unit, { type: 'move', x: foe.x, y: foe.y, atk: true });
    mpSendCmd({ action: 'WAYPOINT', unitIds, wpType: 'move', wx: foe.x, wy: foe.y });
  } else {
    for (const unit of attackers) queueWaypoint(unit, { type: 'attack', targetId: foe.id });
    mpSendCmd({ action: 'WAYPOINT', unitIds, wpType: 'attack', targetId: foe.id, wx, wy });
  }
}

function attackNow(attackers: readonly Unit[], foe: Entity | GhostTarget): void {
  for (const [i, unit] of attackers.entries()) {
    if (isGhost(foe)) {
      const unitIds = [unit.id];
      if (ghostInReach(unit, foe)) mpSendCmd({ action: 'STOP', unitIds });
      else mpSendCmd({ action: 'MOVE', unitIds, wx: foe.x, wy: foe.y });
      issueGhostAttack(unit, foe);
    } else {
      mpSendCmd({ action: 'ATTACK', unitId: unit.id, targetId: foe.id });
      issueAttack(unit, foe.id, i >= SET_OFF_AT_ONCE && unit.moveType !== 'air');
    }
    unit.playerOrder = true;
  }
}

function isGhost(target: Entity | GhostTarget): target is GhostTarget {
  return 'ghost' in target;
}

// ---------------------------------------------------------------- moving

/** The selected units go there, and what the selected factories make will follow them. */
function move(wx: number, wy: number, asNextLeg: boolean, onOpenGround: boolean): void {
  const movers = selectedOwnUnits();
  if (asNextLeg) for (const unit of movers) queueWaypoint(unit, { type: 'move', x: wx, y: wy });
  else issueMoveFormation(movers, wx, wy, true);
  if (movers.length > 0 && onOpenGround) spawnEffect('move_marker', wx, wy);
  tellBingo(movers);
  acknowledgeOrder(movers);

  const unitIds = idsOf(movers);
  // The queued leg is the whole order: a move on top would have the host drop the legs before it.
  if (movers.length > 0 && asNextLeg) mpSendCmd({ action: 'WAYPOINT', unitIds, wpType: 'move', wx, wy });
  setRallyPoints(wx, wy, asNextLeg);
  if (movers.length > 0 && !asNextLeg) mpSendCmd({ action: 'MOVE', unitIds, wx, wy });
}
