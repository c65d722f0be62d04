import { BDEF } from '../world/buildings';
import type { Entity } from '../world/entity';
import { type Building, getById, getLivingUnit, type Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { type SideKey, TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import { field, match } from '../world/state';
import { walkableDropNear } from '../world/tiles';
import { REFUSED } from '../world/tones';

/** How many live units of a side sit in a bunker. */
export function garrisonCountOf(bunker: Building | null | undefined, side: SideKey): number {
  let count = 0;
  for (const id of bunker?.garrisoned ?? []) if (getLivingUnit(id)?.side === side) count++;
  return count;
}

/**
 * Lets all units out of a bunker, or only those of `onlySide`, and returns how many left. Units without free ground
 * nearby stay inside. If the bunker is being sold, they are put on its own tiles instead.
 */
export function ejectGarrison(bunker: Building, selling?: boolean, onlySide?: SideKey | null): number {
  const occupants = occupantsOf(bunker);
  const staying: number[] = [];
  let stranded = false;
  occupants.forEach((unit, i) => {
    const leaves = !onlySide || unit.side === onlySide;
    const spot = leaves
      ? (exitSpot(bunker, unit, i, occupants.length) ?? (selling ? footprintCell(bunker, i) : null))
      : null;
    if (spot) {
      stepOut(unit, spot);
      return;
    }
    staying.push(unit.id);
    stranded ||= leaves;
  });
  bunker.garrisoned = staying;
  if (stranded) tellNoGround(bunker, onlySide);
  return occupants.length - staying.length;
}

/** On a guest's machine: warns the player when a unit can't leave the bunker. The host moves the units. */
export function warnIfEjectBlocked(bunker: Building, onlySide?: SideKey | null): void {
  const occupants = occupantsOf(bunker);
  const stranded = occupants.some(
    (unit, i) => (!onlySide || unit.side === onlySide) && !exitSpot(bunker, unit, i, occupants.length),
  );
  if (stranded) tellNoGround(bunker, onlySide);
}

function occupantsOf(bunker: Building): Unit[] {
  return (bunker.garrisoned ?? []).map(getLivingUnit).filter((unit) => unit !== null);
}

/** Ground near the unit's place in a ring around the bunker. */
function exitSpot(bunker: Building, unit: Unit, place: number, places: number): Point | null {
  const angle = (2 * Math.PI * place) / places;
  const x = bunker.x + Math.cos(angle) * 50;
  const y = bunker.y + Math.sin(angle) * 50;
  return walkableDropNear(x, y, unit.moveType, 5, unit.side);
}

function footprintCell(bunker: Building, place: number): Point {
  const { w, h } = BDEF[bunker.type];
  const cell = place % (w * h);
  return { x: (bunker.tx + (cell % w) + 0.5) * TILE, y: (bunker.ty + Math.floor(cell / w) + 0.5) * TILE };
}

/** Sets down a unit that was in a transport or a bunker. The unit is idle then. */
export function stepOut(unit: Unit, spot: Point): void {
  unit.x = spot.x;
  unit.y = spot.y;
  unit.state = 'idle';
  unit.path = [];
  unit.pathIdx = 0;
  unit.targetId = null;
  unit.vx = 0;
  unit.vy = 0;
}

function tellNoGround(bunker: Building, onlySide: SideKey | null | undefined): void {
  if (bunker.side === match.localSide || onlySide === match.localSide) {
    hooks.showNotification?.('No ground to eject onto!', REFUSED);
  }
}

/**
 * The bunker, transport or carrier that a unit is in. This searches all entities, so call it only for units that are
 * inside something.
 */
export function garrisonHost(u: Entity): Entity | null {
  const carrier = getById(u.carrierId);
  if (carrier && !carrier.dead) return carrier;
  for (const host of field.entities) {
    if (!host.dead && (host.garrisoned?.includes(u.id) || host.cargo?.includes(u.id))) return host;
  }
  return null;
}
