import { getAttackRange } from '../combat/attack-rules';
import { forgetBoarding, forgetParticulars } from '../orders/moves';
import type { Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { fog } from '../world/state';
import type { UnitDef } from '../world/units';
import { dropRoute } from './route';
import { resumeRetractMove } from './special-movers';

/*
 * Some units work only while deployed: the SCUD and the HIMARS fire, the Mobile Radar reveals the ground around it, and
 * the Sentinel intercepts missiles. They stand still from the start of setting up to the end of packing up. An order to
 * move or patrol always comes first: the unit packs up by itself and then drives off.
 */

/** Called before a unit's step: stops a unit that is setting up or packing up. */
export function freezeWhileDeploying(unit: Unit): void {
  if (unit.deployPhase) holdStill(unit);
}

/** Continues setting up or packing up. A deployed unit that has an order to drive begins to pack up. */
export function stepDeploying(unit: Unit, def: UnitDef, dt: number): void {
  if (!isPlanted(unit)) return;
  if (unit.deployPhase) {
    unit.deployTimer += dt;
    if (unit.deployPhase === 'deploying') advance(unit, unit.deployTimer / raiseSeconds(def));
    else advance(unit, 1 - unit.deployTimer / lowerSeconds(def));
  }
  standOrPackUp(unit);
}

/** Seconds to set up, and to pack up, for types without times of their own. */
const USUAL_SECONDS = 1.5;

function raiseSeconds(def: UnitDef): number {
  return def.deployTime ?? USUAL_SECONDS;
}

function lowerSeconds(def: UnitDef): number {
  return def.retractTime ?? raiseSeconds(def);
}

/** Whether a unit can't drive: it is deployed, sets up or packs up, or is a boat that dives or surfaces. */
export function isPlanted(unit: Unit): boolean {
  return unit.deployPhase !== null || unit.deployed || unit.subDivePhase !== null;
}

/** Makes a unit set up or pack up; false when it has done so already or can't now. */
export function setDeployed(unit: Unit, deploy: boolean): boolean {
  if (unit.deployPhase || unit.state === 'garrisoned' || unit.deployed === deploy) return false;
  if (deploy) {
    setUp(unit);
    if (!aimsAtGroundInReach(unit)) endMarch(unit);
  } else {
    packUp(unit);
    if (unit.state === 'attackground') {
      // Otherwise, the unit would fire at the same place again once it is set up again.
      forgetParticulars(unit);
      unit.state = 'idle';
    }
  }
  return true;
}

/** Whether the unit was told to fire at a place, and needn't drive there. */
export function aimsAtGroundInReach(unit: Unit): boolean {
  const { attackGroundX: x, attackGroundY: y } = unit.order;
  if (unit.state !== 'attackground' || x === null || y === null) return false;
  return distSq(unit, { x, y }) <= getAttackRange(unit) ** 2;
}

/** Starts to set up the unit where it stands. */
export function setUp(unit: Unit): void {
  unit.deployPhase = 'deploying';
  unit.deployTimer = 0;
  unit.deployProgress = 0;
  holdStill(unit);
}

/**
 * Starts to pack up the unit: from the progress that it has reached or, with `retractsFromTop`, as if it were fully
 * deployed.
 */
function packUp(unit: Unit): void {
  const { def } = unit;
  const isUp = unit.deployed || def.retractsFromTop;
  unit.deployed = false;
  unit.deployPhase = 'retracting';
  unit.deployTimer = isUp ? 0 : (1 - unit.deployProgress) * lowerSeconds(def);
  // A launcher that lowers its pod fires no more rockets of its salvo.
  unit.salvoLeft = 0;
  noteRadar(unit);
}

/** Ends a unit's order and clears its queue: with an order left, the unit would pack up again at once to drive off. */
export function endMarch(unit: Unit): void {
  unit.state = 'idle';
  unit.order.waypoints = null;
  unit.interrupted = null;
  forgetBoarding(unit);
}

/** Stops a unit and drops its route; its order stays. */
export function holdStill(unit: Unit): void {
  dropRoute(unit);
  unit.vx = 0;
  unit.vy = 0;
}

/** Sets `deployProgress` and ends the phase once it is complete. */
function advance(unit: Unit, progress: number): void {
  holdStill(unit);
  unit.deployProgress = Math.max(0, Math.min(1, progress));
  const isRaising = unit.deployPhase === 'deploying';
  if (isRaising ? progress < 1 : progress > 0) return;
  unit.deployPhase = null;
  unit.deployed = isRaising;
  noteRadar(unit);
  if (!isRaising) resumeRetractMove(unit);
}

function standOrPackUp(unit: Unit): void {
  const isUp = unit.deployed;
  if (isUp) holdStill(unit);
  if (wantsToDrive(unit) && (isUp || unit.deployPhase === 'deploying')) packUp(unit);
}

/** A patrolling unit that meets a target fires at it from where it stands. */
function wantsToDrive({ state, targetId }: Unit): boolean {
  return state === 'moving' || (state === 'patrol' && targetId === null);
}

/** Makes the fog recalculate what the radars reveal. */
function noteRadar(unit: Unit): void {
  if (unit.def.mobileRadar) fog.radarCacheDirty = true;
}
