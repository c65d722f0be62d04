import type { Effect } from '../world/records/effects';
import { clock, field } from '../world/state';
import { FRAGMENTS, fly } from './flight';
import { ageMarks } from './marks';
import { EFFECT_CAP, releaseEffect, trimEffects } from './pool';
import { tickRemains } from './remains';

/** A droplet keeps this share of its speed in each 16 ms. */
const BLOOD_KEEPS = 0.92;
const BLOOD_SECONDS = 0.016;

/** Ages effects, marks and remains by `dt` seconds of the match, and drops those whose time is over. */
export function ageEffects(dt: number): void {
  ageEffectList(dt);
  ageMarks(dt);
  tickRemains(dt);
}

function ageEffectList(dt: number): void {
  const { effects } = field;
  clock.effectsIterating = true;
  try {
    // Effects that this loop spawns are appended, so it reaches them as well.
    for (let i = 0; i < effects.length; ) {
      const effect = effects[i];
      effect.age += dt;
      if (effect.age > effect.maxLife) {
        releaseEffect(i);
        continue;
      }
      if (FRAGMENTS[effect.type]) fly(effect, dt);
      else if (effect.type === 'blood') spatter(effect, dt);
      i++;
    }
  } finally {
    clock.effectsIterating = false;
  }
  // With `dt` as the age limit, the effects of this step are dropped last, because they haven't been drawn yet.
  if (effects.length > EFFECT_CAP) trimEffects(effects.length - EFFECT_CAP, dt);
}

function spatter(droplet: Effect, dt: number): void {
  droplet.x += droplet.vx * dt;
  droplet.y += droplet.vy * dt;
  const keeps = BLOOD_KEEPS ** (dt / BLOOD_SECONDS);
  droplet.vx *= keeps;
  droplet.vy *= keeps;
}
