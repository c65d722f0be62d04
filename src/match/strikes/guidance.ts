import type { Entity, Unit } from '../world/entity';
import { turnBetween } from '../world/geometry';
import type { Missile } from '../world/records/strikes';

/** Whether a missile can chase a unit: it must be alive and not parked. Doesn't check that it is an aircraft. */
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
