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

/** The small puff of a missile that goes out without harm. */
export function samFizzleFx(x: number, y: number): void {
  spawnEffect('explosion', x, y);
  spawnEffect('smoke', x, y);
  spawnEffect('smoke', x + spread(6), y + spread(6));
  for (let i = 0; i < 3; i++) spawnEffect('spark', x + spread(7.5), y + spread(7.5));
  hooks.playExplosion?.(x, y, false);
}

/** Notes for the guests of a match what they are to see at a place; answers the note. */
export function missileFxEvent(kind: string, x: number, y: number, details?: object): object | null {
  if (!match.isMultiplayer || !match.isHost) return null;
  const note = { t: kind, x: Math.round(x), y: Math.round(y), ...details };
  hooks.recordImpact?.(note);
  return note;
}
