import { hasArrived } from '../movement/route';
import type { Aircraft, Entity, Unit } from '../world/entity';
import { frame } from '../world/state';
import type { UnitDef } from '../world/units';

/*
 * When the carpet bomber has somewhere to go, it sweeps its wings back, which makes it faster.
 */

/** Seconds to sweep the wings back, and to spread them. With spread wings the bomber has this share of its speed. */
const CARPET_SWEEP_BACK_S = 3;
const CARPET_SWEEP_OUT_S = 1.8;
const CARPET_SPREAD_SPEED = 0.6;

/** The carpet bomber flies at this many times its table speed straight ahead, and in a turn. */
export const B120_STRAIGHT_MULT = 2.5;
const B120_TURN_MULT = 2;
/** Up to the first heading error, radians, the bomber has its straight speed; from the second on, its turning speed. */
const B120_STRAIGHT_TOL = 0.06;
const B120_TURN_FULL = 0.35;
/**
 * On its way home, the bomber turns this many times as hard, to line up with the runway, and keeps at least this share
 * of its speed in a turn. At other times it keeps at least `MIN_ALIGN`.
 */
const B120_RETURN_TURN_MULT = 2;
const B120_RETURN_MIN_ALIGN = 0.6;
const MIN_ALIGN = 0.25;

export function carpetDef(u: Entity | null | undefined): UnitDef['carpetBomb'] | null {
  return (u && !u.isBuilding && u.def.carpetBomb) || null;
}

/** The bomber is parked, or circles without an order. */
function carpetSettled(u: Aircraft): boolean {
  if (u.state === 'docked') return true;
  return hasArrived(u) && !u.flight.carpetRun && !u.returningToBase && u.targetId === null;
}

/** Sweeps the bombers' wings. */
export function carpetSweepPass(dt: number): void {
  const air = frame.frameAirUnits;
  for (let i = 0; i < air.length; i++) {
    const bomber = air[i];
    if (bomber.dead || !bomber.def.carpetBomb) continue;
    const sweep = bomber.flight.sbSweep;
    bomber.flight.sbSweep = carpetSettled(bomber)
      ? Math.max(0, sweep - dt / CARPET_SWEEP_OUT_S)
      : Math.min(1, sweep + dt / CARPET_SWEEP_BACK_S);
  }
}

/** The speed factor of the swept wings. */
export function carpetSpeedMult(u: Unit): number {
  if (!u.flight || !carpetDef(u)) return 1;
  return CARPET_SPREAD_SPEED + (1 - CARPET_SPREAD_SPEED) * Math.min(1, Math.max(0, u.flight.sbSweep));
}

/** The speed factor for a heading error in radians. */
export function b120SpeedMult(diff: number): number {
  const turning = (Math.abs(diff) - B120_STRAIGHT_TOL) / (B120_TURN_FULL - B120_STRAIGHT_TOL);
  return B120_STRAIGHT_MULT - (B120_STRAIGHT_MULT - B120_TURN_MULT) * Math.min(1, Math.max(0, turning));
}

function isHomebound(u: Unit): boolean {
  return u.returningToBase && u.state !== 'docked' && carpetDef(u) !== null;
}

/** The turn factor, higher on the way home. */
export function b120TurnMult(u: Unit): number {
  return isHomebound(u) ? B120_RETURN_TURN_MULT : 1;
}

/** The least share of its speed that the bomber keeps in a turn. */
export function b120MinAlign(u: Unit): number {
  return isHomebound(u) ? B120_RETURN_MIN_ALIGN : MIN_ALIGN;
}
