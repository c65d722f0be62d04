import { blastNear } from '../effects/blasts';
import { issueMove } from '../orders/moves';
import type { Building, Unit } from '../world/entity';
import { TILE } from '../world/match-setup';
import { random } from '../world/random';
import { frame } from '../world/state';
import { isWalkable } from '../world/tiles';
import type { UnitDef } from '../world/units';

/** Nearer than this to a side's building is too near, in world pixels. */
const SHY_OF_BASES = 160;
/** How far they run from one. */
const BASE_FLIGHT = 250;
const BASE_FLIGHT_SECONDS = 3;

/** An explosion within this scares an animal. */
const SHY_OF_BLASTS = 120;
const BLAST_LOOK_EVERY = 0.25;

/** Animals graze and bolt; they and the civilians keep away from the sides' bases. */
export function stepWildlife(unit: Unit, def: UnitDef, dt: number): void {
  if (!def.critter && unit.type !== 'CIVILIAN') return;
  fleeBases(unit, def, dt);
  if (!def.critter) return;
  if (!unit.critterFleeing) fleeBlasts(unit, dt);
  if (unit.critterFleeing) {
    unit.critterFleeTimer -= dt;
    if (unit.critterFleeTimer <= 0) unit.critterFleeing = false;
  }
  if (unit.state === 'idle' && !unit.critterFleeing) graze(unit, dt);
}

/** The first living building of a side whose middle is within `reach` of a place. */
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

function fleeBases(unit: Unit, def: UnitDef, dt: number): void {
  unit.bldgFleeScan -= dt;
  if (unit.bldgFleeScan > 0) return;
  unit.bldgFleeScan = 1 + random();
  const building = baseNear(unit.x, unit.y, SHY_OF_BASES);
  if (building && runFrom(unit, building.x, building.y, BASE_FLIGHT) && def.critter) {
    bolt(unit, BASE_FLIGHT_SECONDS);
  }
}

function fleeBlasts(unit: Unit, dt: number): void {
  unit.critterFleeScan -= dt;
  if (unit.critterFleeScan > 0) return;
  unit.critterFleeScan = BLAST_LOOK_EVERY;
  const blast = blastNear(unit, SHY_OF_BLASTS);
  if (blast && runFrom(unit, blast.x, blast.y, 80 + 60 * random())) bolt(unit, 3 + 2 * random());
}

/** Sends it straight away from a place, unless there is nothing to stand on. */
function runFrom(unit: Unit, x: number, y: number, distance: number): boolean {
  const angle = Math.atan2(unit.y - y, unit.x - x);
  const toX = unit.x + Math.cos(angle) * distance;
  const toY = unit.y + Math.sin(angle) * distance;
  if (!isOpenLand(toX, toY)) return false;
  issueMove(unit, toX, toY);
  return true;
}

function bolt(unit: Unit, seconds: number): void {
  unit.critterFleeing = true;
  unit.critterFleeTimer = seconds;
}

function graze(unit: Unit, dt: number): void {
  if (unit.critterWanderTimer === 0) unit.critterWanderTimer = 5 + 8 * random();
  unit.critterWanderTimer -= dt;
  if (unit.critterWanderTimer > 0) return;
  unit.critterWanderTimer = 6 + 12 * random();
  const angle = random() * 2 * Math.PI;
  const distance = 40 + 80 * random();
  const x = unit.x + Math.cos(angle) * distance;
  const y = unit.y + Math.sin(angle) * distance;
  if (isOpenLand(x, y) && !baseNear(x, y, SHY_OF_BASES)) issueMove(unit, x, y);
}
