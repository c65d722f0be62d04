import { combatTimeout } from '../combat/staggered-rounds';
import type { Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { cosmeticRandom } from '../world/random';
import type { Effect } from '../world/records/effects';
import { peaceActive, peaceBlockedAt } from '../world/rules';
import { field } from '../world/state';
import { isWalkable } from '../world/tiles';
import { explode } from './blasts';
import { spawnSome } from './bursts';
import { spawnEffect } from './pool';
import { triggerScreenShake } from './screen-response';

/** By what went in: a bullet or a fragment, a shell or a rocket, a bomb or a hull. Lives are in seconds. */
const SPLASH_SIZES = {
  small: { size: 0.55, life: 0.45 },
  medium: { size: 1, life: 0.7 },
  large: { size: 2.1, life: 1.2 },
} as const;

export type SplashSize = keyof typeof SPLASH_SIZES;

/** A plume of water. */
export function spawnSplash(x: number, y: number, kind: SplashSize = 'medium'): Effect | null {
  const splash = spawnEffect('splash', x, y);
  if (!splash) return null;
  const { size, life } = SPLASH_SIZES[kind];
  splash.size = size;
  splash.maxLife = life;
  return splash;
}

/** Draws one effect at `k` times its size, with the ground that it covers; passes it through. */
export function scaleEffectFx<E extends Effect | null>(ef: E, k: number | undefined): E {
  if (!ef || !k || k === 1) return ef;
  ef.fxScale = k;
  ef.dx *= k;
  ef.dy *= k;
  if (ef.type === 'debris') {
    ef.vx *= k;
    ef.vy *= k;
    if (ef.size !== undefined) ef.size *= k;
  } else if (ef.type === 'spark' && ef.particles) {
    for (const particle of ef.particles) {
      particle.vx *= k;
      particle.vy *= k;
    }
  }
  return ef;
}

/** The beam's blast: further explosions within this many px, and the radius of a type that doesn't say its own. */
const DEATHRAY_SCATTER_PX = 80;
const DEATHRAY_AOE = 120;
const DEATHRAY_BURN = 0.45;

/** Everything of a Deathray beam's blast but the damage; `aoe` is its radius in px. */
export function deathrayBlastFx(x: number, y: number, aoe: number): void {
  hooks.playMissileImpact?.(x, y);
  triggerScreenShake(10, 0.7, x, y);
  explode('bigexplosion', x, y);
  spawnEffect('shockwave', x, y);
  for (let i = 0; i < 6; i++) {
    const angle = cosmeticRandom() * Math.PI * 2;
    const distance = cosmeticRandom() * DEATHRAY_SCATTER_PX;
    const ex = x + Math.cos(angle) * distance;
    const ey = y + Math.sin(angle) * distance;
    combatTimeout(() => spawnEffect('explosion', ex, ey), i * 50 + cosmeticRandom() * 60);
  }
  spawnSome(10, 'smoke', x, y, 50);
  spawnSome(5, 'fire', x, y, 30);
  spawnSome(6, 'debris', x, y, 25);
  const burn = spawnEffect('scorch', x, y);
  if (burn) burn.scorchR = Math.max(burn.scorchR ?? 0, DEATHRAY_BURN * (aoe || DEATHRAY_AOE));
}

/** True when a soldier thrown by a blast may slide onto the point. */
export function shoveOpen(e: Unit, x: number, y: number): boolean {
  if (!isWalkable(Math.floor(x / TILE), Math.floor(y / TILE), e.moveType)) return false;
  return !(peaceActive() && peaceBlockedAt(e.side, x, y));
}

/** Ages what lies on the field and drops what has lain long enough. */
export function tickRemains(dt: number): void {
  const { remains } = field;
  let kept = 0;
  for (let i = 0; i < remains.length; i++) {
    const lying = remains[i];
    lying.age += dt;
    if (lying.age < lying.life) remains[kept++] = lying;
  }
  remains.length = kept;
}
