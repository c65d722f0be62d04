import { forgetBoarding } from '../orders/moves';
import type { Unit } from '../world/entity';
import { fog } from '../world/state';
import type { UnitDef, UnitType } from '../world/units';
import { dropRoute } from './route';
import { resumeRetractMove } from './special-movers';

/*
 * Some units work only where they are set up: the SCUD and the HIMARS fire, the Mobile Radar looks and a battery
 * intercepts only while deployed. All of them stand while they are raised, while they are up and while they come
 * down. A move order always wins: the unit packs up by itself and drives off when it is done.
 */

/** Seconds to raise and to lower what the unit carries. */
interface DeployTimes {
  raise: number;
  lower: number;
}

const TIMES: { readonly [type in UnitType]?: Readonly<DeployTimes> } = {
  SCUD: { raise: 1.2, lower: 1 },
  HIMARS: { raise: 1.5, lower: 1.2 },
  MOBILE_RADAR: { raise: 1.5, lower: 1 },
};

/** Before its step: whoever is being set up or packed up takes none. */
export function freezeWhileDeploying(unit: Unit): void {
  if (unit.deployPhase) holdStill(unit);
}

/** The missile launchers' turn, before their salvos go on. */
export function deployLaunchers(unit: Unit, dt: number): void {
  if (unit.type === 'SCUD') {
    runByTimer(unit, TIMES.SCUD!, dt);
    reloadScud(unit, dt);
  } else if (unit.type === 'HIMARS') {
    // A launcher that lowers its pod to drive away has stopped firing.
    if (unit.deployPhase === 'retracting') unit.salvoLeft = 0;
    runByTimer(unit, TIMES.HIMARS!, dt);
  }
}

/** The turn of the Mobile Radar and of the batteries. */
export function deployStations(unit: Unit, def: UnitDef, dt: number): void {
  if (unit.type === 'MOBILE_RADAR') runByTimer(unit, TIMES.MOBILE_RADAR!, dt);
  else if (def.deployTime) runByRate(unit, def.deployTime, def.retractTime ?? def.deployTime, dt);
}

/** It stands set up, or is on the way there or back: it can't drive. */
export function isPlanted(unit: Unit): boolean {
  return unit.deployPhase !== null || unit.deployed;
}

/** Tells a unit to stand set up, or to pack up; false when it does so already or can't now. */
export function setDeployed(unit: Unit, deploy: boolean): boolean {
  if (unit.deployPhase || unit.state === 'garrisoned' || unit.deployed === deploy) return false;
  if (deploy) {
    setUp(unit);
    endMarch(unit);
  } else {
    packUp(unit);
  }
  return true;
}

/** Begins to raise what the unit carries, where it stands. */
export function setUp(unit: Unit): void {
  unit.deployPhase = 'deploying';
  unit.deployTimer = 0;
  unit.deployProgress = 0;
  holdStill(unit);
}

/** Begins to lower it again. */
function packUp(unit: Unit): void {
  unit.deployed = false;
  unit.deployPhase = 'retracting';
  unit.deployTimer = 0;
  noteRadar(unit);
}

/** Ends what a unit was on its way to. For a leg that is left it would set off again at once, and pack up for that. */
export function endMarch(unit: Unit): void {
  unit.state = 'idle';
  unit.order.waypoints = null;
  unit.interrupted = null;
  forgetBoarding(unit);
}

/** Takes a unit's way and its speed; its order stays. */
export function holdStill(unit: Unit): void {
  dropRoute(unit);
  unit.vx = 0;
  unit.vy = 0;
}

/** Comes down in full time, from wherever the raise had got to. */
function runByTimer(unit: Unit, times: Readonly<DeployTimes>, dt: number): void {
  if (unit.deployPhase) {
    unit.deployTimer += dt;
    if (unit.deployPhase === 'deploying') advance(unit, unit.deployTimer / times.raise);
    else advance(unit, 1 - unit.deployTimer / times.lower);
  }
  standOrPackUp(unit);
}

/** Comes down from the height that it had reached. */
function runByRate(unit: Unit, raise: number, lower: number, dt: number): void {
  if (unit.deployPhase) {
    unit.deployTimer += dt;
    advance(unit, unit.deployProgress + (unit.deployPhase === 'deploying' ? dt / raise : -dt / lower));
  }
  standOrPackUp(unit);
}

/** Sets how far up it is and ends the phase at either end. */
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
  if (unit.state === 'moving' && (isUp || unit.deployPhase === 'deploying')) packUp(unit);
}

/** What a radar covers has changed. */
function noteRadar(unit: Unit): void {
  if (unit.type === 'MOBILE_RADAR') fog.radarCacheDirty = true;
}

function reloadScud(unit: Unit, dt: number): void {
  unit.scudReloadLeft = Math.max(0, unit.scudReloadLeft - dt);
  if (unit.scudLoaded || unit.attackTimer > 0) return;
  unit.scudLoaded = true;
  unit.scudReloadLeft = 0;
}
