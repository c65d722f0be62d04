import { cosmeticRandom } from '../world/random';
import type { Effect, EffectKind } from '../world/records/effects';
import { nearby } from './chance';
import { spawnEffect } from './pool';

/** While there are no more effects than this, all optional ones are spawned. */
const EFFECT_BUDGET_FREE = 240;
/**
 * With more effects, only a share of the optional ones is spawned. This share falls evenly and would reach 0 after this
 * many more effects, but it is never below `EFFECT_BUDGET_FLOOR`.
 */
const EFFECT_BUDGET_SPAN = 360;
const EFFECT_BUDGET_FLOOR = 0.35;

/** Spawns an effect near the point: at most `px` away on each axis, or at most `py` on the vertical one. */
export function spawnNear(kind: EffectKind, x: number, y: number, px: number, py = px): Effect | null {
  return spawnEffect(kind, nearby(x, px), nearby(y, py));
}

export function spawnSome(count: number, kind: EffectKind, x: number, y: number, px: number, py = px): void {
  for (let i = 0; i < count; i++) spawnNear(kind, x, y, px, py);
}

/** The share of optional effects to spawn while there are `n` effects. */
export function effectBudget(n: number): number {
  return Math.max(EFFECT_BUDGET_FLOOR, Math.min(1, 1 - Math.max(0, n - EFFECT_BUDGET_FREE) / EFFECT_BUDGET_SPAN));
}

/** Reduces a number of optional effects to the share `budget`, but never to none. */
export function thinned(count: number, budget: number): number {
  return count > 0 ? Math.max(1, Math.round(count * budget)) : 0;
}

/** Each `…Var` field is the most that chance adds to the field before it. */
export interface SmokeColumn {
  puffs: number;
  /** How far from the middle the puffs start, in px. */
  spread: number;
  spreadY?: number;
  /** Speed upwards, and twice the highest speed to either side; px/s. */
  rise: number;
  riseVar: number;
  drift: number;
  /** Seconds. */
  life: number;
  lifeVar: number;
  /** Seconds from one puff to the next. */
  every: number;
}

/** Spawns puffs of smoke that rise one after the other. */
export function smokeColumn(x: number, y: number, column: Readonly<SmokeColumn>, budget = 1): void {
  const puffs = thinned(column.puffs, budget);
  for (let i = 0; i < puffs; i++) {
    const puff = spawnNear('smoke', x, y, column.spread, column.spreadY);
    if (!puff) return;
    puff.dy = -column.rise - column.riseVar * cosmeticRandom();
    puff.dx = (cosmeticRandom() - 0.5) * column.drift;
    puff.maxLife = column.life + column.lifeVar * cosmeticRandom();
    // Not drawn before its age reaches 0.
    puff.age = -column.every * i;
  }
}

/** Steam from hot metal in the water: it rises fast and soon fades. */
export const STEAM = { rise: 16, riseVar: 12, drift: 14, life: 0.8, lifeVar: 0.7, every: 0 } as const;

/** Gives a plain piece its form; lengths are px. */
export function shapePiece(piece: Effect, form: 'rect' | 'circle', w: number, h: number, colour: string): void {
  piece.partShape = form;
  piece.partW = w;
  piece.partH = h;
  piece.partColor = colour;
}
