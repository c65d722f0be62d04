import type { Missile } from '../world/records/strikes';
import { missileImpact } from './impacts';
import { missileFuze } from './seeker';

/** The shortest turn from one heading to another, in radians. */
export function turnBetween(from: number, to: number): number {
  const turn = to - from;
  return turn - 2 * Math.PI * Math.round(turn / (2 * Math.PI));
}

/** Turns the missile towards its aim, by `rate` radians a second at most. */
export function steerAtAim(m: Missile, rate: number, dt: number): void {
  const turn = turnBetween(m.angle, Math.atan2(m.ty - m.y, m.tx - m.x));
  m.angle += Math.max(-rate * dt, Math.min(rate * dt, turn));
}

/** Flies on at a speed that grows by `accel` px/s² up to `top`; a missile without a speed starts at `from`. */
export function flyAhead(m: Missile, from: number, accel: number, top: number, dt: number): void {
  m.speed = Math.min(top, (m.speed || from) + accel * dt);
  moveAhead(m, m.speed, dt);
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
