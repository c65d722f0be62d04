import { noteBlast } from '../effects/blasts';
import { spawnSome } from '../effects/bursts';
import { type Span, spread, within } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { triggerScreenFlash, triggerScreenShake, triggerScreenVignette } from '../effects/screen-response';
import { hooks } from '../world/hooks';
import { cosmeticRandom } from '../world/random';
import type { Effect, EffectKind } from '../world/records/effects';
import { clock, field } from '../world/state';
import { isWaterAt } from '../world/tiles';
import { combatTimeout } from '../world/timers';
import { missileWaterFx } from './sea-plumes';
import { laySmoke } from './trails';

/** How great an impact is. The first three are strategic missiles. */
export type ImpactClass = 'nuclear' | 'upgraded' | 'plain' | 'rocket' | 'ordinary';

/** How an impact looks. Lengths are in px, times in seconds, speeds in px/s; a box is given by its full width. */
interface ImpactLook {
  isStrategic: boolean;
  /** The box in which smoke and sparks appear. */
  spread: number;
  shake: number;
  shakeSeconds: number;
  /** Opacity and seconds of the white flash. */
  flash?: readonly [alpha: number, seconds: number];
  burst?: Burst;
  debris: number;
  debrisBox: number;
  fires: number;
  fireRadius: number;
  blood: number;
  bloodBox: number;
}

/** The fireballs, smoke and sparks of everything but a nuclear blast. */
interface Burst {
  kind: EffectKind;
  /** When more pressure waves follow the first one, in milliseconds. */
  waves?: readonly number[];
  /** Fireballs in the middle. */
  centre: number;
  fireballs: number;
  fireballAt: Span;
  /** The fireballs start at random moments within this many milliseconds. */
  fireballDelay: number;
  smoke: number;
  smokeLife: Span;
  sideways: number;
  rise: Span;
  sparks: number;
}

const NOTHING_STREWN = { debris: 0, debrisBox: 0, fires: 0, fireRadius: 0, blood: 0, bloodBox: 0 };

export const IMPACTS: Readonly<Record<ImpactClass, Readonly<ImpactLook>>> = {
  nuclear: {
    isStrategic: true,
    spread: 320,
    shake: 40,
    shakeSeconds: 2.5,
    flash: [0.8, 0.3],
    ...NOTHING_STREWN,
    blood: 10,
    bloodBox: 320,
  },
  upgraded: {
    isStrategic: true,
    spread: 240,
    shake: 24,
    shakeSeconds: 1.6,
    flash: [0.35, 0.25],
    burst: {
      kind: 'bigexplosion',
      waves: [200, 400],
      centre: 2,
      fireballs: 35,
      fireballAt: [15, 170],
      fireballDelay: 450,
      smoke: 70,
      smokeLife: [6, 4],
      sideways: 22,
      rise: [30, 25],
      sparks: 30,
    },
    debris: 22,
    debrisBox: 90,
    fires: 18,
    fireRadius: 190,
    blood: 12,
    bloodBox: 200,
  },
  plain: {
    isStrategic: true,
    spread: 180,
    shake: 18,
    shakeSeconds: 1.2,
    flash: [0.25, 0.2],
    burst: {
      kind: 'bigexplosion',
      waves: [200],
      centre: 1,
      fireballs: 25,
      fireballAt: [15, 120],
      fireballDelay: 300,
      smoke: 50,
      smokeLife: [5, 3],
      sideways: 18,
      rise: [25, 20],
      sparks: 20,
    },
    debris: 15,
    debrisBox: 60,
    fires: 12,
    fireRadius: 130,
    blood: 8,
    bloodBox: 140,
  },
  rocket: {
    isStrategic: false,
    spread: 45,
    shake: 4,
    shakeSeconds: 0.3,
    burst: {
      kind: 'explosion',
      centre: 1,
      fireballs: 3,
      fireballAt: [8, 15],
      fireballDelay: 0,
      smoke: 6,
      smokeLife: [2, 1],
      sideways: 6,
      rise: [10, 8],
      sparks: 3,
    },
    ...NOTHING_STREWN,
  },
  ordinary: {
    isStrategic: false,
    spread: 70,
    shake: 6,
    shakeSeconds: 0.4,
    burst: {
      kind: 'bigexplosion',
      centre: 1,
      fireballs: 5,
      fireballAt: [15, 20],
      fireballDelay: 0,
      smoke: 10,
      smokeLife: [3.5, 2],
      sideways: 8,
      rise: [18, 12],
      sparks: 4,
    },
    ...NOTHING_STREWN,
  },
};

/** Everything that is seen and heard of an impact. `k` scales it; 1 is the usual size. */
export function showImpact(kind: ImpactClass, x: number, y: number, k: number): void {
  const look = IMPACTS[kind];
  hooks.playMissileImpact?.(x, y, look.isStrategic);
  triggerScreenShake(look.shake * k, look.shakeSeconds, x, y);
  if (look.flash) triggerScreenFlash(look.flash[0], look.flash[1], x, y);
  if (kind === 'nuclear') nuclearFx(x, y, k);
  else if (!look.isStrategic && isWaterAt(x, y)) missileWaterFx(x, y, kind === 'rocket', k);
  else if (look.burst) burst(look.burst, look.spread, x, y, k);
  strew(look, x, y);
}

// ---------------------------------------------------------------- fire and smoke

function burst(look: Readonly<Burst>, width: number, x: number, y: number, k: number): void {
  noteBlast(x, y);
  if (isCoveredByOthers()) return;
  for (let i = 0; i < look.centre; i++) scaleEffectFx(spawnEffect(look.kind, x, y), k);
  if (look.waves) {
    spawnEffect('shockwave', x, y);
    for (const delay of look.waves) combatTimeout(() => spawnEffect('shockwave', x, y), delay);
  }
  for (let i = 0; i < look.fireballs; i++) {
    const angle = (i / look.fireballs) * 2 * Math.PI + 0.3 * cosmeticRandom();
    const distance = within(look.fireballAt) * k;
    lightFireball(look, x + Math.cos(angle) * distance, y + Math.sin(angle) * distance, k);
  }
  const off = (width / 2) * k;
  for (let i = 0; i < look.smoke; i++) {
    const puff = laySmoke(x + spread(off), y + spread(off), within(look.smokeLife));
    puff.dx = spread(look.sideways / 2);
    puff.dy = -within(look.rise);
    scaleEffectFx(puff, k);
  }
  for (let i = 0; i < look.sparks; i++) scaleEffectFx(spawnEffect('spark', x + spread(off), y + spread(off)), k);
}

/** More bursts than this at the same moment only cover each other. */
const MOST_AT_ONCE = 20;

function isCoveredByOthers(): boolean {
  return field.blasts.at(-1 - MOST_AT_ONCE)?.at === clock.gameTime;
}

function lightFireball(look: Readonly<Burst>, x: number, y: number, k: number): void {
  const delay = Math.floor(look.fireballDelay * cosmeticRandom());
  const light = () => scaleEffectFx(spawnEffect(look.kind, x, y), k);
  if (delay > 0) combatTimeout(light, delay);
  else light();
}

/** Debris, burning ground and blood around a strategic missile. */
function strew(look: Readonly<ImpactLook>, x: number, y: number): void {
  spawnSome(look.debris, 'debris', x, y, look.debrisBox / 2);
  for (let i = 0; i < look.fires; i++) {
    const angle = cosmeticRandom() * 2 * Math.PI;
    const distance = cosmeticRandom() * look.fireRadius;
    spawnEffect('fire', x + Math.cos(angle) * distance, y + Math.sin(angle) * distance);
  }
  spawnSome(look.blood, 'blood', x, y, look.bloodBox / 2);
}

// ---------------------------------------------------------------- the nuclear blast

/** Seconds of the whole show, from the flash to the last of the cloud. */
export const NUKE_LIFE = 18;
const CRATER_RADIUS = 150;

/**
 * One effect draws the flash, the fireball and the cloud. Hundreds of separate effects would leave no room in the pool
 * for all others on the battlefield.
 */
function nuclearFx(x: number, y: number, k: number): void {
  triggerScreenVignette(0.4, 1.5, x, y);
  const blast = scaleEffectFx(spawnEffect('nukeblast', x, y), k);
  if (blast) blast.maxLife = NUKE_LIFE;
  burnCrater(x, y, k);
  for (let i = 0; i < 10; i++) {
    const angle = cosmeticRandom() * 2 * Math.PI;
    const distance = cosmeticRandom() * 260 * k;
    const fireX = x + Math.cos(angle) * distance;
    const fireY = y + Math.sin(angle) * distance;
    if (!isWaterAt(fireX, fireY)) spawnEffect('fire', fireX, fireY);
  }
  spawnSome(12, 'debris', x, y, 100 * k);
}

function burnCrater(x: number, y: number, k: number): void {
  const crater = spawnEffect('scorch', x, y);
  if (crater) crater.scorchR = CRATER_RADIUS * k;
}

/** Scales an effect and its drift by `k`, and returns the effect. */
function scaleEffectFx<E extends Effect | null>(ef: E, k: number | undefined): E {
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
