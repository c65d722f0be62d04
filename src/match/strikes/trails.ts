import { _allocEffect } from '../effects/pool';
import { cosmeticRandom } from '../world/random';
import type { Effect } from '../world/records/effects';
import type { Missile } from '../world/records/strikes';
import { field } from '../world/state';

/** How the puffs of a trail look. Places are px, times seconds, speeds px/s; each `more` is a random addition. */
export interface Puffs {
  /** How far they lie off to either side, across and down. */
  across: number;
  down: number;
  life: number;
  moreLife: number;
  /** Drift to either side. */
  drift: number;
  fall: number;
  moreFall: number;
}

/** Up to `px` to either side of nothing. */
export function spread(px: number): number {
  return (cosmeticRandom() * 2 - 1) * px;
}

/** True when the missile lays its next puffs, once every so many seconds; unseen, it saves every other time. */
export function isTrailDue(m: Missile, every: number, dt: number, onScreen: boolean): boolean {
  m.smokeTimer = (m.smokeTimer ?? 0) + dt;
  if (m.smokeTimer < every) return false;
  m.smokeTimer = 0;
  if (onScreen) return true;
  m._smokeSkip = !m._smokeSkip;
  return m._smokeSkip;
}

/** Lays puffs around a place; `dx` and `dy` are the drift that all of them share. */
export function layPuffs(count: number, x: number, y: number, look: Readonly<Puffs>, dx = 0, dy = 0): void {
  for (let i = 0; i < count; i++) {
    const puff = laySmoke(x + spread(look.across), y + spread(look.down), look.life + look.moreLife * cosmeticRandom());
    puff.dx = dx + spread(look.drift);
    puff.dy = dy + look.fall + look.moreFall * cosmeticRandom();
  }
}

/** One puff, put on the field past the caps: trails are trimmed with everything else once a frame. */
export function laySmoke(x: number, y: number, life: number): Effect {
  const puff = _allocEffect();
  puff.type = 'smoke';
  puff.x = x;
  puff.y = y;
  puff.maxLife = life;
  puff.seed = cosmeticRandom() * 2 * Math.PI;
  field.effects.push(puff);
  return puff;
}
