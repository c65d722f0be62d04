import { cosmeticRandom } from '../world/random';
import type { Effect } from '../world/records/effects';
import { field } from '../world/state';
import { effectBudget, spawnNear, spawnSome, thinned } from './bursts';
import { eitherWay } from './chance';
import { deathOffscreen } from './in-view';
import { spawnEffect } from './pool';

/** Drawn pixels per unit of height, for falling aircraft and for the parts that fly off them. */
export const AIR_ALT_PROJ = 0.28;

/** A torn piece of skin: a part that any aircraft can lose. */
export const AIR_PART_FALLBACK = 'shard';

const AIR_SPLIT_PARTS: ReadonlySet<string> = new Set([
  ...['shard', 'stubwing', 'pylon', 'enginepod', 'solarwing', 'thrusterpod', 'chingun'],
  ...['fwingL', 'fwingR', 'fstabL', 'fstabR', 'btipL', 'btipR', 'bengineL', 'bengineR', 'twingL', 'twingR'],
]);

/**
 * The odds that a part of an aircraft breaks in the air (`snap`) or on the ground (`shatter`); then the same for a
 * shard of such a part. A shard of a shard doesn't break.
 */
const AIR_SPLIT_ODDS = [
  { snap: 0.4, shatter: 0.35 },
  { snap: 0.15, shatter: 0.17 },
];

/** A part snaps after at least the first and at most the second number of seconds in flight. */
const AIR_SPLIT_T_MIN = 0.35;
const AIR_SPLIT_T_MAX = 1.1;
/** Below this height nobody would see a part snap, so it shatters on the ground instead. */
const AIR_SPLIT_MIN_ALT = 8;
const AIR_SPLIT_SCALE = 0.8;

/** Decides whether and when a piece breaks. The lower the `budget`, the fewer pieces do. */
export function decideFate(piece: Effect, budget: number): void {
  piece.acSplitAt = -1;
  piece.acShatter = false;
  const odds = AIR_SPLIT_ODDS[piece.acGen ?? 0];
  if (!odds || !AIR_SPLIT_PARTS.has(piece.acPartId ?? '')) return;
  const roll = cosmeticRandom();
  if (roll < odds.snap * budget) {
    piece.acSplitAt = AIR_SPLIT_T_MIN + cosmeticRandom() * (AIR_SPLIT_T_MAX - AIR_SPLIT_T_MIN);
  } else piece.acShatter = roll < (odds.snap + odds.shatter) * budget;
}

/**
 * Breaks a flying piece of an aircraft if its time has come; returns whether it broke. A height below 0 means that the
 * piece has just landed.
 */
export function airPartBreak(ef: Effect): boolean {
  if (ef.wet) return false;
  const splitAt = ef.acSplitAt ?? -1;
  if (splitAt >= 0 && ef.age >= splitAt) {
    if (ef.sz > AIR_SPLIT_MIN_ALT) return splitPart(ef, IN_THE_AIR);
    ef.acSplitAt = -1;
    ef.acShatter = true;
  }
  return ef.acShatter === true && ef.sz < 0 && splitPart(ef, ON_THE_GROUND);
}

/**
 * What a break looks like. Each pair is the least value and the most that chance adds. `kick` and `rise` are in px/s,
 * `smokeLife` is in seconds.
 */
interface Break {
  kick: readonly [number, number];
  /** Share of its speed that the piece passes on to its shards. */
  keeps: number;
  sparks: number;
  rise: readonly [number, number];
  smokeLife: number;
}

const IN_THE_AIR: Break = { kick: [25, 45], keeps: 0.85, sparks: 5, rise: [10, 6], smokeLife: 0.6 };
const ON_THE_GROUND: Break = { kick: [18, 28], keeps: 0.45, sparks: 4, rise: [6, 4], smokeLife: 0.9 };

function splitPart(piece: Effect, how: Readonly<Break>): boolean {
  piece.acSplitAt = -1;
  piece.acShatter = false;
  if (deathOffscreen(piece.x, piece.y)) return false;
  const budget = effectBudget(field.effects.length);
  const generation = (piece.acGen ?? 0) + 1;
  const count = generation === 1 && cosmeticRandom() < 0.5 ? 3 : 2;
  let made = 0;
  while (made < count && throwShard(piece, generation, how, budget)) made++;
  if (made === 0) return false;
  showBreak(piece, how, budget);
  // The piece isn't drawn any more, and the next frame drops it.
  piece.age = piece.maxLife + 0.001;
  return true;
}

function throwShard(piece: Effect, generation: number, how: Readonly<Break>, budget: number): boolean {
  const shard = spawnNear('acPart', piece.x, piece.y, 3);
  if (!shard) return false;
  const isLanding = how === ON_THE_GROUND;
  shard.acType = piece.acType;
  shard.teamColorIdx = piece.teamColorIdx;
  shard.acPartId = AIR_PART_FALLBACK;
  shard.acGen = generation;
  shard.acScale = (piece.acScale ?? 1) * AIR_SPLIT_SCALE;
  const angle = cosmeticRandom() * Math.PI * 2;
  const kick = how.kick[0] + how.kick[1] * cosmeticRandom();
  shard.vx = piece.vx * how.keeps + Math.cos(angle) * kick;
  shard.vy = piece.vy * how.keeps + Math.sin(angle) * kick;
  shard.sz = isLanding ? 0 : piece.sz;
  shard.vz = isLanding ? 18 + 26 * cosmeticRandom() : Math.max(0, piece.vz) * 0.6 + 10 + 30 * cosmeticRandom();
  shard.spinRate = eitherWay(Math.abs(piece.spinRate ?? 4) * (1.3 + 0.8 * cosmeticRandom()));
  decideFate(shard, budget);
  return true;
}

function showBreak(piece: Effect, how: Readonly<Break>, budget: number): void {
  // Where the piece is drawn.
  const y = piece.y - AIR_ALT_PROJ * Math.max(0, piece.sz);
  spawnSome(thinned(how.sparks, budget), 'spark', piece.x, y, 4);
  const puff = spawnEffect('smoke', piece.x, y);
  if (!puff) return;
  puff.dy = -how.rise[0] - how.rise[1] * cosmeticRandom();
  puff.maxLife = how.smokeLife + 0.4 * cosmeticRandom();
  puff.fxScale = 1.4;
}
