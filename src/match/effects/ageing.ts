import { airPartBreak } from '../destruction/aircraft-parts';
import { vehPartFlight } from '../destruction/fragment-flight';
import { goreFlight } from '../destruction/gore';
import { cosmeticRandom } from '../world/random';
import type { Effect, EffectKind } from '../world/records/effects';
import { airTrailFreeList, isWaterAt, trackFreeList, wakeFreeList } from '../world/rules';
import { clock, field } from '../world/state';
import { TRACK_MAX_AGE, WAKE_GEO } from '../world/type-sets';
import { effectFreeList, spawnEffect, stockEffects, trimEffects } from './pool';
import { type SplashSize, spawnSplash, tickRemains } from './splash';

/** More effects than this are trimmed once a frame; some reach the field past `spawnEffect`. */
const EFFECT_CAP = 600;

/** What falls when it has no gravity of its own, px/s². */
const GRAVITY = 160;
/** What a bounce leaves of a fragment's speed upwards and along the ground. */
const BOUNCE_UP = -0.25;
const BOUNCE_ALONG = 0.55;
/** Seconds until a fragment has sunk. */
const SINK_SECONDS = 0.12;

/** A droplet keeps this share of its speed in each 16 ms. */
const BLOOD_KEEPS = 0.92;
const BLOOD_SECONDS = 0.016;

/** Whatever flies, falls and bounces, and the splash it makes. */
const FRAGMENTS: { readonly [kind in EffectKind | '']?: SplashSize } = {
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

/** One kind of puff that a flying fragment leaves; `spread` px on each axis, `dy` px/s and `life` seconds. */
interface Puff {
  every: number;
  spread: number;
}

interface SmokePuff extends Puff {
  dy: number;
  dyVar: number;
  life: number;
  lifeVar: number;
  /** Only from pieces that are marked for it. */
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

/** Records that lie ready when a match begins, so that its first battles needn't make them. */
const TRACK_STOCK = 600;
const WAKE_STOCK = 300;
const AIR_TRAIL_STOCK = 800;

/** Fills up the pools of effects, marks and trails: what lay on the last match's field did not come back to them. */
export function stockPools(): void {
  stockEffects();
  while (trackFreeList.length < TRACK_STOCK) {
    trackFreeList.push({ x: 0, y: 0, angle: 0, age: 0, utype: 'INFANTRY', seen: false });
  }
  while (wakeFreeList.length < WAKE_STOCK) {
    wakeFreeList.push({ x: 0, y: 0, angle: 0, spd: 0, age: 0, utype: 'PT_BOAT', uid: 0, seed: 0, seen: false });
  }
  while (airTrailFreeList.length < AIR_TRAIL_STOCK) {
    airTrailFreeList.push({ x: 0, y: 0, dx: 0, dy: 0, age: 0, maxLife: 0, shadowTrail: false });
  }
}

/** Ages everything that is only seen by `dt` seconds of the match, and drops what has outlived its life. */
export function ageEffects(dt: number): void {
  ageEffectList(dt);
  ageTrails(dt);
  tickRemains(dt);
  ageTracks(dt);
  ageWakes(dt);
}

function ageEffectList(dt: number): void {
  const { effects } = field;
  clock.effectsIterating = true;
  try {
    // What the walk itself spawns is appended and reached as well.
    for (let i = 0; i < effects.length; ) {
      const effect = effects[i];
      effect.age += dt;
      if (effect.age > effect.maxLife) {
        effectFreeList.push(effect);
        dropAt(effects, i);
        continue;
      }
      if (FRAGMENTS[effect.type]) fly(effect, dt);
      else if (effect.type === 'blood') spatter(effect, dt);
      i++;
    }
  } finally {
    clock.effectsIterating = false;
  }
  // What has not been drawn yet goes last.
  if (effects.length > EFFECT_CAP) trimEffects(effects.length - EFFECT_CAP, dt);
}

/** The last record takes the freed place, so that nothing is shifted. */
function dropAt<T>(list: T[], i: number): void {
  list[i] = list[list.length - 1];
  list.length--;
}

function fly(piece: Effect, dt: number): void {
  piece.x += piece.vx * dt;
  piece.y += piece.vy * dt;
  piece.sz += piece.vz * dt;
  piece.vz -= (piece.gravity ?? GRAVITY) * dt;
  // What a sinking ship throws lies on the water for a while.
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

/** What some pieces do on their way; they tell a landing by a height below 0. */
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
      spawnEffect('spark', piece.x + scatter(spark.spread), piece.y + scatter(spark.spread));
    }
  }
  if (smoke.marked && !piece.smokeTrail) return;
  piece.smokeTimer += dt;
  if (piece.smokeTimer <= smoke.every) return;
  piece.smokeTimer = 0;
  const puff = spawnEffect('smoke', piece.x + scatter(smoke.spread), piece.y + scatter(smoke.spread));
  if (!puff) return;
  puff.dy = smoke.dy + smoke.dyVar * cosmeticRandom();
  puff.maxLife = smoke.life + smoke.lifeVar * cosmeticRandom();
}

function scatter(spread: number): number {
  return spread * (cosmeticRandom() - 0.5);
}

function spatter(droplet: Effect, dt: number): void {
  droplet.x += droplet.vx * dt;
  droplet.y += droplet.vy * dt;
  const keeps = BLOOD_KEEPS ** (dt / BLOOD_SECONDS);
  droplet.vx *= keeps;
  droplet.vy *= keeps;
}

function ageTrails(dt: number): void {
  const { airTrails } = field;
  for (let i = 0; i < airTrails.length; ) {
    const puff = airTrails[i];
    puff.age += dt;
    if (puff.age < puff.maxLife) i++;
    else {
      airTrailFreeList.push(puff);
      dropAt(airTrails, i);
    }
  }
}

function ageTracks(dt: number): void {
  const { tracks } = field;
  for (let i = 0; i < tracks.length; ) {
    const mark = tracks[i];
    mark.age += dt;
    if (mark.age < TRACK_MAX_AGE) i++;
    else {
      trackFreeList.push(mark);
      dropAt(tracks, i);
    }
  }
}

function ageWakes(dt: number): void {
  const { wakes } = field;
  for (let i = 0; i < wakes.length; ) {
    const wake = wakes[i];
    wake.age += dt;
    if (wake.age < (WAKE_GEO[wake.utype]?.maxAge ?? 0)) i++;
    else {
      wakeFreeList.push(wake);
      dropAt(wakes, i);
    }
  }
}
