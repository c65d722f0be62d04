import type { Entity, Unit } from '../world/entity';
import type { Missile } from '../world/records/strikes';
import { missileImpact } from './impacts';

/** The shortest turn from one heading to another, in radians. */
export function turnBetween(from: number, to: number): number {
  const turn = to - from;
  return turn - 2 * Math.PI * Math.round(turn / (2 * Math.PI));
}

/** True for an aircraft that can be chased: one that has landed on a carrier is safe. */
export function isFlying(e: Entity | null | undefined): e is Unit {
  return !!e && !e.dead && !e.isBuilding && e.state !== 'docked';
}

/** Turns the missile towards its aim, by `rate` radians a second at most. */
export function steerAtAim(m: Missile, rate: number, dt: number): void {
  const turn = turnBetween(m.angle, Math.atan2(m.ty - m.y, m.tx - m.x));
  m.angle += Math.max(-rate * dt, Math.min(rate * dt, turn));
}

/** Flies on at a speed that grows by `accel` px/s² up to `top`; a missile without a speed starts at `from`. */
export function flyAhead(m: Missile, from: number, accel: number, top: number, dt: number): void {
  moveAhead(m, speedUp(m, from, accel, top, dt), dt);
}

export function speedUp(m: Missile, from: number, accel: number, top: number, dt: number): number {
  m.speed = Math.min(top, (m.speed || from) + accel * dt);
  return m.speed;
}

/** Moves the missile along its heading. */
export function moveAhead(m: Missile, speed: number, dt: number): void {
  m.vx = Math.cos(m.angle) * speed;
  m.vy = Math.sin(m.angle) * speed;
  m.x += m.vx * dt;
  m.y += m.vy * dt;
}

/** Sets the missile off once it is within `radius` px of its aim or has flown past it; true when it did. */
export function arrive(m: Missile, radius: number, dt: number): boolean {
  return arriveSeenFrom(m.x, m.y, m, radius, dt);
}

/** The same, judged from another place than the missile's own. */
export function arriveSeenFrom(x: number, y: number, m: Missile, radius: number, dt: number): boolean {
  const dx = m.tx - x;
  const dy = m.ty - y;
  const isThere = dx * dx + dy * dy < radius * radius;
  if (!isThere && m.vx * dx + m.vy * dy >= 0) return false;
  missileFuze(m, dt, radius * radius);
  missileImpact(m);
  return true;
}

/**
 * Moves an arrived missile to the point where it goes off; `r2` is the arrival radius squared, in px². A fast missile
 * may have passed its aim within its last step: it goes off on it, or abeam of it when it has missed.
 */
export function missileFuze(m: Missile, dt: number, r2: number): void {
  const stepX = m.vx * dt;
  const stepY = m.vy * dt;
  const fromX = m.x - stepX;
  const fromY = m.y - stepY;
  const share = nearestOnWay(stepX, stepY, m.tx - fromX, m.ty - fromY);
  const nearX = fromX + share * stepX;
  const nearY = fromY + share * stepY;
  if ((m.tx - nearX) ** 2 + (m.ty - nearY) ** 2 < r2) {
    m.x = m.tx;
    m.y = m.ty;
  } else if (!Number.isNaN(nearX + nearY)) {
    m.x = nearX;
    m.y = nearY;
  }
}

/** How much of a way, 0 to 1, lies behind the place where it passes nearest to a point; both start where the way does. */
export function nearestOnWay(wayX: number, wayY: number, pointX: number, pointY: number): number {
  const lengthSq = wayX * wayX + wayY * wayY;
  return lengthSq > 0 ? Math.max(0, Math.min(1, (pointX * wayX + pointY * wayY) / lengthSq)) : 0;
}
