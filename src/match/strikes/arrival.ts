import { nearestOnWay } from '../world/geometry';
import type { Missile } from '../world/records/strikes';
import { missileImpact } from './impacts';

/** Makes the missile explode, and returns true, once it is within `radius` px of its aim or has flown past it. */
export function arrive(m: Missile, radius: number, dt: number): boolean {
  const dx = m.tx - m.x;
  const dy = m.ty - m.y;
  const isThere = dx * dx + dy * dy < radius * radius;
  if (!isThere && m.vx * dx + m.vy * dy >= 0) return false;
  missileFuze(m, dt, radius * radius);
  missileImpact(m);
  return true;
}

/**
 * Moves an arrived missile to the point where it explodes: the aim itself if the last step came close enough to it,
 * else the point of that step nearest to the aim. `r2` is the arrival radius squared, in px².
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
