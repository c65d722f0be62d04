import type { Aircraft, Unit } from '../world/entity';
import { turnBetween } from '../world/geometry';
import { ground } from '../world/state';
import { keepInsideWorld } from '../world/tiles';
import type { UnitDef } from '../world/units';
import { B120_STRAIGHT_MULT, b120SpeedMult, carpetSpeedMult } from './swept-wings';

/** A jet's hardest turn is this many times as fast as its turn at cruise. */
export const AIR_RUN_TURN_MULT = 4;
/** A jet turns back early enough to stay about this far from the map's edge, px. */
const AIR_EDGE_PAD = 16;

/**
 * Sets this frame's step: full speed ahead, after a turn toward heading `want` at `turnMult` times the cruise rate.
 * With a `turnMult` of 0 the jet holds its heading.
 */
export function airJetStep(e: Aircraft, ud: UnitDef, want: number, turnMult: number, dt: number): void {
  const inward = airEdgeWant(e, ud);
  let error = 0;
  if (!Number.isNaN(inward)) error = turnToward(e, ud, inward, AIR_RUN_TURN_MULT, dt);
  else if (turnMult > 0) error = turnToward(e, ud, want, turnMult, dt);
  const step = jetSpeed(e, ud, error) * dt;
  e.vx = Math.cos(e.facingAngle) * step;
  e.vy = Math.sin(e.facingAngle) * step;
}

/** Turns the jet toward `want` as far as it can in this frame; returns how far off its heading was before. */
function turnToward(e: Aircraft, ud: UnitDef, want: number, turnMult: number, dt: number): number {
  const error = turnBetween(e.facingAngle, want);
  const most = ud.turnRate * turnMult * dt;
  e.facingAngle += Math.max(-most, Math.min(most, error));
  return error;
}

/** The carpet bomber's speed depends on its wings and on how straight it flies. */
function jetSpeed(e: Aircraft, ud: UnitDef, error: number): number {
  return ud.carpetBomb ? ud.speed * carpetSpeedMult(e) * b120SpeedMult(error) : ud.speed;
}

/** Moves the jet by its step (`vx`, `vy`). Needed only where the ordinary update of the unit doesn't do it. */
export function moveOn(e: Unit): void {
  e.x += e.vx;
  e.y += e.vy;
  keepInsideWorld(e);
}

// ---------------------------------------------------------------- the edge of the map

/** Room in px that a jet of this type needs to turn back from the map's edge. */
export function airEdgeRoom(ud: UnitDef): number {
  return fastTurnRadius(ud) * (ud.carpetBomb ? B120_STRAIGHT_MULT : 1) + AIR_EDGE_PAD;
}

/** The heading to the middle of the map for a jet about to leave it; `NaN` for the others. */
export function airEdgeWant(e: Unit, ud: UnitDef): number {
  const room = airEdgeRoom(ud);
  const { WORLD_W, WORLD_H } = ground;
  if (e.x >= room && e.x <= WORLD_W - room && e.y >= room && e.y <= WORLD_H - room) return Number.NaN;
  const east = Math.cos(e.facingAngle);
  const south = Math.sin(e.facingAngle);
  const isLeaving =
    (e.x < room && east < 0) ||
    (e.x > WORLD_W - room && east > 0) ||
    (e.y < room && south < 0) ||
    (e.y > WORLD_H - room && south > 0);
  return isLeaving ? Math.atan2(WORLD_H / 2 - e.y, WORLD_W / 2 - e.x) : Number.NaN;
}

/** The radius of a type's hardest turn at cruising speed, px. */
export function fastTurnRadius(ud: UnitDef): number {
  return ud.speed / (ud.turnRate * AIR_RUN_TURN_MULT);
}
