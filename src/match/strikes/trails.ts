import { spread } from '../effects/chance';
import { fxSpawnInView } from '../effects/in-view';
import { allocEffect } from '../effects/pool';
import { blankEffect } from '../effects/record';
import { cosmeticRandom } from '../world/random';
import type { Effect, EffectKind } from '../world/records/effects';
import type { Missile } from '../world/records/strikes';
import { field, view } from '../world/state';

/** How the puffs of a trail look. Places are px, times seconds, speeds px/s; each `more` is a random addition. */
export interface Puffs {
  /** How far a puff may lie off the trail to either side, across and down. */
  across: number;
  down: number;
  life: number;
  moreLife: number;
  /** Drift to either side. */
  drift: number;
  fall: number;
  moreFall: number;
}

/** True when the missile lays its next puffs, once in `every` seconds; off the screen, it never does. */
export function tickTrail(m: Missile, every: number, dt: number, onScreen: boolean): boolean {
  m.smokeTimer = (m.smokeTimer ?? 0) + dt;
  if (m.smokeTimer < every) return false;
  m.smokeTimer = 0;
  return onScreen;
}

/** Lays puffs around a place; `dx` and `dy` are the drift that all of them share. */
export function layPuffs(count: number, x: number, y: number, look: Readonly<Puffs>, dx = 0, dy = 0): void {
  for (let i = 0; i < count; i++) {
    const puff = laySmoke(x + spread(look.across), y + spread(look.down), look.life + look.moreLife * cosmeticRandom());
    puff.dx = dx + spread(look.drift);
    puff.dy = dy + look.fall + look.moreFall * cosmeticRandom();
  }
}

export function laySmoke(x: number, y: number, life: number): Effect {
  return layEffect('smoke', x, y, life);
}

/** Stands in for an effect that nobody would see. */
const UNSEEN = blankEffect();

/** Adds an effect without the limits of `spawnEffect`; instead, the list of effects is trimmed once a frame. */
export function layEffect(type: EffectKind, x: number, y: number, life: number): Effect {
  if (view.viewW === 0 || !fxSpawnInView(x, y)) return UNSEEN;
  const effect = allocEffect();
  effect.type = type;
  effect.x = x;
  effect.y = y;
  effect.maxLife = life;
  effect.seed = cosmeticRandom() * 2 * Math.PI;
  field.effects.push(effect);
  return effect;
}
