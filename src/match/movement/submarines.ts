import type { Entity, Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { combatQuery, combatQueryHostile } from '../world/grids';
import { TILE } from '../world/match-setup';
import { random } from '../world/random';
import { isAISlot } from '../world/seats';
import { areAllies } from '../world/teams';
import type { UnitDef } from '../world/units';
import { holdStill } from './deploying';
import { resumeRetractMove } from './special-movers';

/*
 * A boat is fast, short-sighted and safe from missiles under water; on the surface it is slow, sees far, fires its
 * own missiles and can be hit by everything.
 */

/** Seconds from one posture to the other. */
export const SWITCH_TIME = 1.5;
/** Surface ships as near as this make a computer's boat dive and keep it down. */
const SHY_OF_SHIPS = 8 * TILE;
/** The chance a 60 Hz frame that a boat with something to fire at comes up. */
const SURFACING_CHANCE = 0.005;

/** The turn of whatever dives: the switch of posture, the reloads, and a computer's decision. */
export function stepSubmarine(boat: Unit, def: UnitDef, dt: number): void {
  if (!def.subDive) return;
  if (boat.subDivePhase) switchPosture(boat, def, dt);
  if (boat.subSurfaced && !boat.subMissileLoaded && boat.attackTimer <= 0) boat.subMissileLoaded = true;
  if (boat.type === 'ZEUS_SUB') {
    reloadTubes(boat, def.siloCount ?? 6, dt);
    reloadTorpedoes(boat, def, dt);
  }
  if (boat.subDivePhase || !isAISlot(boat.side)) return;
  if (boat.subSurfaced) considerDiving(boat);
  else considerSurfacing(boat, def, dt);
}

// ---------------------------------------------------------------- the two postures

/** Tells a boat to dive or to come up; false when it is there already or between the two. */
export function setDived(boat: Unit, dive: boolean): boolean {
  if (boat.subDivePhase || boat.subSurfaced !== dive) return false;
  beginSwitch(boat, dive ? 'diving' : 'surfacing');
  return true;
}

/** A Zeus that holds its fire keeps its salvo for a target that it is given. */
export function holdFire(boat: Unit, hold: boolean): void {
  boat.weaponsHold = hold;
}

/** Starts the switch. A boat that dives is safe from missiles at once; one that comes up is so until it is up. */
function beginSwitch(boat: Unit, phase: 'diving' | 'surfacing'): void {
  boat.subSurfaced = false;
  boat.subDivePhase = phase;
  boat.subDiveTimer = 0;
  boat.subDiveProgress = phase === 'diving' ? 1 : 0;
  holdStill(boat);
  boat.state = 'idle';
  boat.targetId = null;
}

function switchPosture(boat: Unit, def: UnitDef, dt: number): void {
  boat.subDiveTimer += dt;
  holdStill(boat);
  const isSurfacing = boat.subDivePhase === 'surfacing';
  const done = Math.min(1, boat.subDiveTimer / SWITCH_TIME);
  boat.subDiveProgress = isSurfacing ? done : 1 - done;
  if (done < 1) return;
  boat.subDivePhase = null;
  boat.subSurfaced = isSurfacing;
  takePosture(boat, def);
  // A move given meanwhile has kept only its goal.
  resumeRetractMove(boat);
}

/** Speed, sight and reach follow once the switch is complete. A guest asks all the while: it still sees far until then. */
export function takePosture(boat: Unit, def: UnitDef): void {
  const isUp = boat.subSurfaced;
  const seesFar = isUp || boat.subDivePhase === 'diving';
  boat.speed = isUp ? (def.surfaceSpeed ?? def.speed) : def.speed;
  boat.vision = (seesFar ? (def.surfaceVision ?? def.vision) : def.vision) * TILE + boat.visionBonus;
  boat.range = (isUp ? (def.surfaceRange ?? def.range) : def.range) * TILE;
}

// ---------------------------------------------------------------- tubes

/** Seconds for one tube of a Zeus. */
export const ZEUS_SILO_RELOAD_S = 15;

/** One tube after the other, above and below the surface. */
function reloadTubes(boat: Unit, silos: number, dt: number): void {
  let loaded = boat.zeusLoaded ?? silos;
  if (loaded < silos) {
    boat.zeusReload += dt;
    if (boat.zeusReload >= ZEUS_SILO_RELOAD_S) {
      boat.zeusReload = 0;
      loaded++;
    }
  } else boat.zeusReload = 0;
  boat.zeusLoaded = loaded;
  boat.subMissileLoaded = loaded > 0;
}

function reloadTorpedoes(boat: Unit, def: UnitDef, dt: number): void {
  const magazine = def.torpMag ?? 0;
  let loaded = boat.torpLoaded ?? magazine;
  if (loaded < magazine) {
    boat.torpReload += dt;
    if (boat.torpReload >= (def.torpReload ?? 0)) {
      boat.torpReload = 0;
      loaded++;
    }
  } else boat.torpReload = 0;
  boat.torpLoaded = loaded;
}

// ---------------------------------------------------------------- a computer's boat

/** It doesn't wait for a reload where everybody can hit it, nor for a ship that hunts it. */
function considerDiving(boat: Unit): void {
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

function considerSurfacing(boat: Unit, def: UnitDef, dt: number): void {
  if (isSpent(boat) || hasShipNear(boat)) return;
  if (!hasPrey(boat, (def.surfaceRange ?? def.range) * TILE)) return;
  if (random() < 1 - (1 - SURFACING_CHANCE) ** (60 * dt)) beginSwitch(boat, 'surfacing');
}

/** All tubes are empty and nothing is under way. */
function isSpent(boat: Unit): boolean {
  return boat.type === 'ZEUS_SUB' && boat.zeusSalvoLeft === 0 && boat.zeusLoaded === 0;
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

/** What the boat's missiles are for. */
function isPrey(boat: Unit, target: Entity): boolean {
  if (target.isBuilding || target.moveType === 'land') return true;
  return boat.type === 'ZEUS_SUB' && target.moveType === 'sea' && (target.subSurfaced || !isSubmarine(target));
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
  return isSubmarine(unit) && (unit.subDiveProgress ?? 1) < 0.5;
}

/** Missiles reach a boat only while it is fully surfaced. */
export function isMissileProofSub(unit: Entity | null | undefined): boolean {
  return isSubmarine(unit) && !unit.subSurfaced;
}

function isSubmarine(unit: Entity | null | undefined): unit is Unit {
  return unit?.type === 'SUBMARINE' || unit?.type === 'ZEUS_SUB';
}
