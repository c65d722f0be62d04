import { spread } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { hooks } from '../world/hooks';
import type { Missile } from '../world/records/strikes';

/**
 * What a missile homes in on: heat (`ir`) or radar. Aircraft with chaff use it against `radar`, and flares against
 * `ir`.
 */
export function missileSeeker(m: Missile): 'ir' | 'radar' {
  if (m.seeker) return m.seeker;
  return m.fighterMissile && !m.samMissile && !m.destroyerAA ? 'ir' : 'radar';
}

/** The small explosion of a missile that burns out without doing harm. */
export function samFizzleFx(x: number, y: number): void {
  spawnEffect('explosion', x, y);
  spawnEffect('smoke', x, y);
  spawnEffect('smoke', x + spread(6), y + spread(6));
  for (let i = 0; i < 3; i++) spawnEffect('spark', x + spread(7.5), y + spread(7.5));
  hooks.playExplosion?.(x, y, false);
}
