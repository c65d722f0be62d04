import type { Entity, Submarine, Unit } from '../world/entity';
import { isSubmarine } from '../world/entity';
import { distSq } from '../world/geometry';
import { combatQuery, combatQueryHostile } from '../world/grids';
import { TILE } from '../world/match-setup';
import { random } from '../world/random';
import { isAISlot } from '../world/seats';
import { areAllies } from '../world/teams';
import type { UnitDef } from '../world/units';
import { endMarch, holdStill } from './deploying';
import { resumeRetractMove } from './special-movers';

/*
 * Under water, a submarine is fast, sees little and is safe from missiles. On the surface, it is slow, sees far, fires
 * its own missiles and can be hit by everything.
 */

/** Seconds that diving or surfacing takes. */
export const SWITCH_TIME = 1.5;
/** A computer opponent's submarine dives and stays down while an enemy surface ship is this near, in px. */
const SHY_OF_SHIPS = 8 * TILE;
/** The chance per 60 Hz frame that a computer opponent's submarine surfaces when it has something to fire at. */
const SURFACING_CHANCE = 0.005;

/** Updates a submarine: diving and surfacing, the reloads, and the decisions of a computer opponent. */
export function stepSubmarine(boat: Unit, def: UnitDef, dt: number): void {
  if (!isSubmarine(boat)) return;
  if (boat.subDivePhase) switchPosture(boat, def, dt);
  if (boat.subSurfaced && !boat.submarine.subMissileLoaded && boat.attackTimer <= 0)
    boat.submarine.subMissileLoaded = true;
  if (def.zeusSub) {
    reloadTubes(boat, def.siloCount ?? 6, dt);
    reloadTorpedoes(boat, def, dt);
  }
  if (boat.subDivePhase || !isAISlot(boat.side)) return;
  if (boat.subSurfaced) considerDiving(boat);
  else considerSurfacing(boat, def, dt);
}

// ---------------------------------------------------------------- the two postures

/** Makes a submarine dive or surface; false when it has done so already or is still changing. */
export function setDived(boat: Submarine, dive: boolean): boolean {
  if (boat.subDivePhase || boat.subSurfaced !== dive) return false;
  beginSwitch(boat, dive ? 'diving' : 'surfacing');
  return true;
}

/** A Zeus that holds its fire attacks only what it is ordered to. */
export function holdFire(boat: Submarine, hold: boolean): void {
  boat.submarine.weaponsHold = hold;
}

/**
 * Starts to dive or surface. A boat that dives is safe from missiles at once; one that surfaces stays safe until it is
 * up. The boat drops its present order, and then goes on with its queued legs.
 */
function beginSwitch(boat: Submarine, phase: 'diving' | 'surfacing'): void {
  boat.subSurfaced = false;
  boat.subDivePhase = phase;
  boat.submarine.subDiveTimer = 0;
  boat.submarine.subDiveProgress = phase === 'diving' ? 1 : 0;
  holdStill(boat);
  const legs = boat.order.waypoints ?? boat.interrupted?.waypoints ?? null;
  endMarch(boat);
  boat.order.waypoints = legs;
  boat.targetId = null;
}

function switchPosture(boat: Submarine, def: UnitDef, dt: number): void {
  boat.submarine.subDiveTimer += dt;
  holdStill(boat);
  const isSurfacing = boat.subDivePhase === 'surfacing';
  const done = Math.min(1, boat.submarine.subDiveTimer / SWITCH_TIME);
  boat.submarine.subDiveProgress = isSurfacing ? done : 1 - done;
  if (done < 1) return;
  boat.subDivePhase = null;
  boat.subSurfaced = isSurfacing;
  takePosture(boat, def);
  // A move that was ordered while the boat dived or surfaced has a goal, but no path yet.
  resumeRetractMove(boat);
}

/** Sets speed, sight and range. Guests also call this while a boat dives or surfaces: a diving boat still sees far. */
export function takePosture(boat: Unit, def: UnitDef): void {
  const isUp = boat.subSurfaced;
  const seesFar = isUp || boat.subDivePhase === 'diving';
  boat.speed = isUp ? (def.surfaceSpeed ?? def.speed) : def.speed;
  boat.vision = (seesFar ? (def.surfaceVision ?? def.vision) : def.vision) * TILE + boat.visionBonus;
  boat.range = (isUp ? (def.surfaceRange ?? def.range) : def.range) * TILE;
}

// ---------------------------------------------------------------- tubes

/** Seconds to load one tube of a Zeus. */
export const ZEUS_SILO_RELOAD_S = 15;

/** Reloads one tube after the other, above and below the surface. */
function reloadTubes(boat: Submarine, silos: number, dt: number): void {
  let loaded = boat.submarine.zeusLoaded ?? silos;
  if (loaded < silos) {
    boat.submarine.zeusReload += dt;
    if (boat.submarine.zeusReload >= ZEUS_SILO_RELOAD_S) {
      boat.submarine.zeusReload = 0;
      loaded++;
    }
  } else boat.submarine.zeusReload = 0;
  boat.submarine.zeusLoaded = loaded;
  boat.submarine.subMissileLoaded = loaded > 0;
}

function reloadTorpedoes(boat: Submarine, def: UnitDef, dt: number): void {
  const magazine = def.torpMag ?? 0;
  let loaded = boat.submarine.torpLoaded ?? magazine;
  if (loaded < magazine) {
    boat.submarine.torpReload += dt;
    if (boat.submarine.torpReload >= (def.torpReload ?? 0)) {
      boat.submarine.torpReload = 0;
      loaded++;
    }
  } else boat.submarine.torpReload = 0;
  boat.submarine.torpLoaded = loaded;
}

// ---------------------------------------------------------------- a computer's boat

/** A computer's boat dives when its tubes are empty or an enemy ship is near. */
function considerDiving(boat: Submarine): void {
  if (isSpent(boat)) {
    beginSwitch(boat, 'diving');
    return;
  }
  const near = combatQuery(boat.x, boat.y, SHY_OF_SHIPS);
  for (let i = 0; i < near.length; i++) {
    if (!isSurfaceShip(near[i]) || !isHostile(boat, near[i])) continue;
    beginSwitch(boat, 'diving');
    return;
  }
}

function considerSurfacing(boat: Submarine, def: UnitDef, dt: number): void {
  if (isSpent(boat) || hasShipNear(boat)) return;
  if (!hasPrey(boat, (def.surfaceRange ?? def.range) * TILE)) return;
  if (random() < 1 - (1 - SURFACING_CHANCE) ** (60 * dt)) beginSwitch(boat, 'surfacing');
}

/** A Zeus with no missile loaded and no salvo under way. */
function isSpent(boat: Submarine): boolean {
  return boat.def.zeusSub === true && boat.submarine.zeusSalvoLeft === 0 && boat.submarine.zeusLoaded === 0;
}

function hasShipNear(boat: Unit): boolean {
  const near = combatQueryHostile(boat.x, boat.y, SHY_OF_SHIPS, boat.tk);
  for (let i = 0; i < near.length; i++) {
    if (isSurfaceShip(near[i]) && isWithin(boat, near[i], SHY_OF_SHIPS) && isHostile(boat, near[i])) return true;
  }
  return false;
}

function hasPrey(boat: Unit, reach: number): boolean {
  const near = combatQueryHostile(boat.x, boat.y, reach, boat.tk);
  for (let i = 0; i < near.length; i++) {
    if (isPrey(boat, near[i]) && isWithin(boat, near[i], reach) && isHostile(boat, near[i])) return true;
  }
  return false;
}

/** Whether the boat surfaces to fire its missiles at this target. */
function isPrey(boat: Unit, target: Entity): boolean {
  if (target.isBuilding || target.moveType === 'land') return true;
  return boat.def.zeusSub === true && target.moveType === 'sea' && (target.subSurfaced || !isSubmarine(target));
}

function isSurfaceShip(entity: Entity): boolean {
  return entity.moveType === 'sea' && !isSubmarine(entity);
}

function isWithin(boat: Unit, target: Entity, reach: number): boolean {
  return distSq(target, boat) < reach * reach;
}

function isHostile(boat: Unit, other: Entity): boolean {
  if (other.dead) return false;
  if (boat.tk === undefined || other.tk === undefined) return !areAllies(boat.side, other.side);
  return boat.tk !== other.tk && boat.tk !== 0 && other.tk !== 0;
}

// ---------------------------------------------------------------- what others ask

export function isSubmergedSub(unit: Entity | null | undefined): boolean {
  return !!unit?.submarine && unit.submarine.subDiveProgress < 0.5;
}

/** Missiles reach a boat only while it is fully surfaced. */
export function isMissileProofSub(unit: Entity | null | undefined): boolean {
  return !!unit?.submarine && !unit.subSurfaced;
}
