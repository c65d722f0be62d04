import { spawnEffect } from '../effects/pool';
import { hooks } from '../world/hooks';
import type { Missile } from '../world/records/strikes';
import { match } from '../world/state';
import { spread } from './trails';

/** What a missile homes with: flares fool the one kind, chaff the other. */
export function missileSeeker(m: Missile): 'ir' | 'radar' {
  if (m.seeker) return m.seeker;
  return m.fighterMissile && !m.samMissile && !m.destroyerAA ? 'ir' : 'radar';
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
  const lengthSq = stepX * stepX + stepY * stepY;
  const along = lengthSq === 0 ? 1 : ((m.tx - fromX) * stepX + (m.ty - fromY) * stepY) / lengthSq;
  const share = Math.max(0, Math.min(1, along));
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

/** The small puff of a missile that goes out without harm. */
export function samFizzleFx(x: number, y: number): void {
  spawnEffect('explosion', x, y);
  spawnEffect('smoke', x, y);
  spawnEffect('smoke', x + spread(6), y + spread(6));
  for (let i = 0; i < 3; i++) spawnEffect('spark', x + spread(7.5), y + spread(7.5));
  hooks.playExplosion?.(x, y, false);
}

/** Notes an impact that guests only have to show. */
export function _missileFxEvent(kind: string, x: number, y: number): void {
  if (match.isMultiplayer && match.isHost) hooks.recordImpact?.({ t: kind, x: Math.round(x), y: Math.round(y) });
}
