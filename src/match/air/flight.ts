import { vehicleExhaustFx } from '../movement/ground-marks';
import { routeEnded } from '../movement/route';
import { type Aircraft, getById, type Unit } from '../world/entity';
import type { Point } from '../world/records/geometry';
import { frame, ground } from '../world/state';
import type { UnitDef } from '../world/units';
import { airRunPath, airRunSteer } from './attack-passes';
import { AIR_RUN_TURN_MULT, airEdgeRoom, airEdgeWant, airJetStep, moveOn } from './jet-step';
import { airMissionDone } from './missions';

/*
 * A jet in the air never stands still. It flies passes at a target, circles when it has nothing to do, and turns back
 * before the edge of the map. On a move, it is steered like any other unit; on its way home, its base steers it.
 */

/** Radius of an idle jet's circle, px, and how far ahead on it the jet aims, radians. */
export const AIR_LOITER_R = 64;
const CIRCLE_LEAD = 0.55;
/** The least share of its speed that a jet keeps when its next point lies inside its tightest turn. */
const MIN_TURN_SPEED = 0.25;

/** Flies a jet that is neither on a move nor on its way home; true when this frame's step is set. */
export function airJetFly(e: Aircraft, ud: UnitDef, dt: number): boolean {
  if (!ud.fixedWing || e.dead || e.state === 'docked' || e.returningToBase || e.flight.carpetRun) return false;
  if (airLoiters(e, ud)) {
    // `airLoiterPass` flies the circle after all units have moved.
    e.vx = 0;
    e.vy = 0;
    return true;
  }
  const target = getById(e.targetId);
  if (target && !target.dead) {
    airRunSteer(e, ud, target.x, target.y, target.id, dt);
  } else if (e.state === 'attackground' && e.order.attackGroundX !== null && e.order.attackGroundY !== null) {
    flyAtGround(e, ud, e.order.attackGroundX, e.order.attackGroundY, dt);
  } else {
    if (!routeEnded(e)) return false;
    airJetStep(e, ud, e.facingAngle, 0, dt);
  }
  return true;
}

/** The jet has nothing to do and circles. */
export function airLoiters(e: Unit, ud: UnitDef): boolean {
  if (!ud.fixedWing || e.dead || e.state !== 'idle') return false;
  return !e.returningToBase && !e.order.waypoints?.length && !e.flight?.carpetRun;
}

/** Bombers fly passes over the point. Carpet bombers and jets without bombs circle around it. */
function flyAtGround(e: Aircraft, ud: UnitDef, x: number, y: number, dt: number): void {
  if (ud.bombDrop && !ud.carpetBomb) {
    airRunSteer(e, ud, x, y, -1, dt);
    return;
  }
  airJetStep(e, ud, headingAround(e, x, y, AIR_LOITER_R), 1, dt);
  airRunPath(e, x, y);
}

/** The heading that keeps a jet on a circle around (x, y), or brings it there. */
function headingAround(e: Aircraft, x: number, y: number, radius: number): number {
  const ahead = Math.atan2(e.y - y, e.x - x) + CIRCLE_LEAD;
  return Math.atan2(y + Math.sin(ahead) * radius - e.y, x + Math.cos(ahead) * radius - e.x);
}

/** Repeats the last step: a jet can't stand still. */
export function airStraightOn(e: Unit, ud: UnitDef): void {
  if (!ud.fixedWing || e.state === 'idle' || e.state === 'docked') return;
  moveOn(e);
}

/** One straight-on step for a jet that was called home while it circled. */
export function airRecalledStep(e: Aircraft, dt: number): void {
  const ud = e.def;
  if (!ud.fixedWing || e.state === 'docked' || dt <= 0) return;
  airJetStep(e, ud, e.facingAngle, 0, dt);
  moveOn(e);
}

// ---------------------------------------------------------------- moves

/**
 * Turns a jet harder when its next path point lies inside its turning circle, and returns the share of its speed that
 * the jet keeps. `diff` is the angle from the jet's heading to that point, taken before this frame's ordinary turn;
 * `spd` is the jet's speed in px/s.
 */
export function airPathTurn(e: Unit, ud: UnitDef, diff: number, dist: number, spd: number, dt: number): number {
  const off = Math.abs(diff);
  const across = 2 * Math.sin(off);
  // The radius of the circle that starts along the nose and passes through the point.
  const radius = across > 2e-6 ? dist / across : Number.POSITIVE_INFINITY;
  const harder = spd / ud.turnRate / radius;
  // A jet about to leave the map always turns as tightly as it can.
  const isLeaving = !Number.isNaN(airEdgeWant(e, ud));
  if (harder <= 1 && !isLeaving) return 1;
  const mult = isLeaving ? AIR_RUN_TURN_MULT : Math.min(harder, AIR_RUN_TURN_MULT);
  const turned = Math.min(off, ud.turnRate * dt);
  const more = Math.min(off - turned, ud.turnRate * (mult - 1) * dt);
  e.facingAngle += diff > 0 ? more : -more;
  return Math.max(MIN_TURN_SPEED, Math.min(1, AIR_RUN_TURN_MULT / harder));
}

// ---------------------------------------------------------------- circles

/** Flies the circles of the idle jets. */
export function airLoiterPass(dt: number): void {
  const air = frame.frameAirUnits;
  for (let i = 0; i < air.length; i++) {
    const jet = air[i];
    if (jet.state !== 'idle') continue;
    const { def } = jet;
    if (!airLoiters(jet, def)) continue;
    if (jet.flight.airMission) airMissionDone(jet);
    // The jet may just have begun a patrol.
    if (jet.state === 'idle') circle(jet, def, dt);
  }
}

function circle(jet: Aircraft, def: UnitDef, dt: number): void {
  jet.flight.airLoiter ??= { x: jet.x, y: jet.y };
  const radius = def.orbitR || AIR_LOITER_R;
  const inside = Math.max(radius, def.speed / def.turnRate) + airEdgeRoom(def);
  const centre: Point = jet.flight.airLoiter;
  const x = Math.min(Math.max(centre.x, inside), ground.WORLD_W - inside);
  const y = Math.min(Math.max(centre.y, inside), ground.WORLD_H - inside);
  airJetStep(jet, def, headingAround(jet, x, y, radius), 1, dt);
  moveOn(jet);
  // The ordinary update took the jet for one that stands still.
  vehicleExhaustFx(jet, dt);
}
