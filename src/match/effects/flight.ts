import { cosmeticRandom } from '../world/random';
import type { Effect, EffectKind } from '../world/records/effects';
import { isWaterAt, keepInsideWorld } from '../world/tiles';
import { airPartBreak } from './airframe-break';
import { nearby } from './chance';
import { vehPartFlight } from './fragment-flight';
import { goreFlight } from './gore-flight';
import { spawnEffect } from './pool';
import { type SplashSize, spawnSplash } from './splash';

/** Gravity of pieces that have none of their own, px/s². */
const GRAVITY = 160;
/** A bounce multiplies a fragment's speed by these: upwards, and along the ground. */
const BOUNCE_UP = -0.25;
const BOUNCE_ALONG = 0.55;
/** Seconds in which a fragment sinks after it fell into water. */
const SINK_SECONDS = 0.12;

/** All kinds of effects that fly, fall and bounce, with the size of the splash that each makes in water. */
export const FRAGMENTS: { readonly [kind in EffectKind | '']?: SplashSize } = {
  debris: 'small',
  partdebris: 'small',
  gore: 'small',
  dogLimb: 'small',
  building_chunk: 'medium',
  rotordebris: 'medium',
  spiderLeg: 'medium',
  vehTurret: 'medium',
  vehTrack: 'medium',
  acPart: 'medium',
  shipPart: 'medium',
  vehPart: 'medium',
};

/**
 * Puffs that a flying fragment leaves: one every `every` seconds, in a square of `spread` px. `dy` is in px/s, `life`
 * in seconds.
 */
interface Puff {
  every: number;
  spread: number;
}

interface SmokePuff extends Puff {
  dy: number;
  dyVar: number;
  life: number;
  lifeVar: number;
  /** Only pieces with `smokeTrail` leave this smoke. */
  marked?: boolean;
}

const TRAILS: { readonly [kind in EffectKind | '']?: { above: number; spark?: Puff; smoke: SmokePuff } } = {
  spiderLeg: {
    above: 5,
    spark: { every: 0.06, spread: 8 },
    smoke: { every: 0.1, spread: 6, dy: -5, dyVar: -4, life: 0.8, lifeVar: 0.4 },
  },
  vehTurret: {
    above: 6,
    smoke: { every: 0.07, spread: 5, dy: -6, dyVar: -5, life: 1, lifeVar: 0.5 },
  },
  dogLimb: {
    above: 5,
    spark: { every: 0.08, spread: 6 },
    smoke: { every: 0.05, spread: 4, dy: -3, dyVar: -3, life: 0.6, lifeVar: 0.4, marked: true },
  },
};

/** Moves a fragment for one frame: it flies, bounces or sinks, and some kinds leave a trail. */
export function fly(piece: Effect, dt: number): void {
  piece.x += piece.vx * dt;
  piece.y += piece.vy * dt;
  keepInsideWorld(piece);
  piece.sz += piece.vz * dt;
  piece.vz -= (piece.gravity ?? GRAVITY) * dt;
  // Parts of a sinking ship float for a while.
  if (piece.sz < 0 && !piece.wet && piece.type !== 'shipPart' && isWaterAt(piece.x, piece.y)) {
    drown(piece);
    return;
  }
  land(piece, dt);
  if (piece.sz < 0) {
    piece.sz = 0;
    piece.vz *= BOUNCE_UP;
    piece.vx *= BOUNCE_ALONG;
    piece.vy *= BOUNCE_ALONG;
  }
  trail(piece, dt);
}

function drown(piece: Effect): void {
  piece.wet = true;
  piece.sz = 0;
  piece.vx = 0;
  piece.vy = 0;
  piece.vz = 0;
  piece.maxLife = Math.min(piece.maxLife, piece.age + SINK_SECONDS);
  spawnSplash(piece.x, piece.y, FRAGMENTS[piece.type]);
}

/**
 * Applies the special rules for some kinds of pieces. They run before the bounce, so a height below 0 still tells them
 * that the piece has landed.
 */
function land(piece: Effect, dt: number): void {
  switch (piece.type) {
    case 'acPart':
      if ((piece.acSplitAt ?? -1) >= 0 || piece.acShatter) airPartBreak(piece);
      break;
    case 'vehPart':
    case 'vehTrack':
    case 'vehTurret':
      vehPartFlight(piece, dt);
      break;
    case 'gore':
      goreFlight(piece, dt);
  }
}

function trail(piece: Effect, dt: number): void {
  const trails = TRAILS[piece.type];
  if (!trails || piece.sz <= trails.above) return;
  const { spark, smoke } = trails;
  if (spark) {
    piece.sparkTimer += dt;
    if (piece.sparkTimer > spark.every) {
      piece.sparkTimer = 0;
      spawnEffect('spark', nearby(piece.x, spark.spread / 2), nearby(piece.y, spark.spread / 2));
    }
  }
  if (smoke.marked && !piece.smokeTrail) return;
  piece.smokeTimer += dt;
  if (piece.smokeTimer <= smoke.every) return;
  piece.smokeTimer = 0;
  const puff = spawnEffect('smoke', nearby(piece.x, smoke.spread / 2), nearby(piece.y, smoke.spread / 2));
  if (!puff) return;
  puff.dy = smoke.dy + smoke.dyVar * cosmeticRandom();
  puff.maxLife = smoke.life + smoke.lifeVar * cosmeticRandom();
}
