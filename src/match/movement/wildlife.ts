import { blastNear } from '../effects/blasts';
import { issueMove } from '../orders/moves';
import type { Building, Stray, Unit } from '../world/entity';
import { TILE } from '../world/match-setup';
import { random } from '../world/random';
import { frame } from '../world/state';
import { isWalkable } from '../world/tiles';
import type { UnitDef } from '../world/units';

/** Animals and civilians keep this far from a side's buildings, in world pixels. */
const SHY_OF_BASES = 160;
/** How far and how long animals run from a base, in world pixels and seconds. */
const BASE_FLIGHT = 250;
const BASE_FLIGHT_SECONDS = 3;

/** An explosion nearer than this scares an animal, in world pixels. */
const SHY_OF_BLASTS = 120;
const BLAST_LOOK_EVERY = 0.25;

/** Animals graze and run from danger; they and the civilians keep away from the sides' bases. */
export function stepWildlife(unit: Stray, def: UnitDef, dt: number): void {
  fleeBases(unit, def, dt);
  if (!def.critter) return;
  if (!unit.creature.critterFleeing) fleeBlasts(unit, dt);
  if (unit.creature.critterFleeing) {
    unit.creature.critterFleeTimer -= dt;
    if (unit.creature.critterFleeTimer <= 0) unit.creature.critterFleeing = false;
  }
  if (unit.state === 'idle' && !unit.creature.critterFleeing) graze(unit, dt);
}

/** The first building found whose middle is within `reach` px of a place. Dead and neutral buildings don't count. */
export function baseNear(x: number, y: number, reach: number): Building | null {
  const buildings = frame.frameBuildings;
  for (let i = 0; i < buildings.length; i++) {
    const building = buildings[i];
    if (building.dead || building.side === 'neutral') continue;
    if ((building.x - x) ** 2 + (building.y - y) ** 2 < reach * reach) return building;
  }
  return null;
}

/** True where somebody on foot can stand. */
export function isOpenLand(x: number, y: number): boolean {
  return isWalkable(Math.floor(x / TILE), Math.floor(y / TILE), 'land');
}

function fleeBases(unit: Stray, def: UnitDef, dt: number): void {
  unit.creature.bldgFleeScan -= dt;
  if (unit.creature.bldgFleeScan > 0) return;
  unit.creature.bldgFleeScan = 1 + random();
  const building = baseNear(unit.x, unit.y, SHY_OF_BASES);
  if (building && runFrom(unit, building.x, building.y, BASE_FLIGHT) && def.critter) {
    bolt(unit, BASE_FLIGHT_SECONDS);
  }
}

function fleeBlasts(unit: Stray, dt: number): void {
  unit.creature.critterFleeScan -= dt;
  if (unit.creature.critterFleeScan > 0) return;
  unit.creature.critterFleeScan = BLAST_LOOK_EVERY;
  const blast = blastNear(unit, SHY_OF_BLASTS);
  if (blast && runFrom(unit, blast.x, blast.y, 80 + 60 * random())) bolt(unit, 3 + 2 * random());
}

/** Sends an animal or civilian directly away from a place; false if there is nothing to stand on. */
function runFrom(unit: Unit, x: number, y: number, distance: number): boolean {
  const angle = Math.atan2(unit.y - y, unit.x - x);
  const toX = unit.x + Math.cos(angle) * distance;
  const toY = unit.y + Math.sin(angle) * distance;
  if (!isOpenLand(toX, toY)) return false;
  issueMove(unit, toX, toY);
  return true;
}

function bolt(unit: Stray, seconds: number): void {
  unit.creature.critterFleeing = true;
  unit.creature.critterFleeTimer = seconds;
}

function graze(unit: Stray, dt: number): void {
  if (unit.creature.critterWanderTimer === 0) unit.creature.critterWanderTimer = 5 + 8 * random();
  unit.creature.critterWanderTimer -= dt;
  if (unit.creature.critterWanderTimer > 0) return;
  unit.creature.critterWanderTimer = 6 + 12 * random();
  const angle = random() * 2 * Math.PI;
  const distance = 40 + 80 * random();
  const x = unit.x + Math.cos(angle) * distance;
  const y = unit.y + Math.sin(angle) * distance;
  if (isOpenLand(x, y) && !baseNear(x, y, SHY_OF_BASES)) issueMove(unit, x, y);
}
