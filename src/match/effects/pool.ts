import { hooks } from '../world/hooks';
import { dropAt } from '../world/lists';
import { perMatch } from '../world/per-match';
import type { Effect, EffectKind } from '../world/records/effects';
import { clock, field, view } from '../world/state';
import { isWaterAt } from '../world/tiles';
import { startAs } from './kinds';
import { blankEffect, resetEffect } from './record';

/*
 * Every short-lived picture on the field. Nothing here decides anything: a match that nobody watches has no effects
 * at all, and comes out the same.
 */

/**
 * The most effects; how many are dropped at once when there are that many; and the number of effects from which flying
 * pieces leave no more trails.
 */
export const EFFECT_CAP = 600;
const TRIMMED_AT_ONCE = 20;
const TRAILS_UP_TO = 420;

/** Effects that last long, or take long to draw, have limits of their own: beyond them the oldest one goes. */
const CAPS: { readonly [kind in EffectKind]?: number } = { bloodpool: 90, scorch: 60, nukeblast: 16, moabblast: 16 };

/** Marks that stay on the ground and can't appear on water. */
const GROUND_MARKS: ReadonlySet<EffectKind> = new Set<EffectKind>(['scorch', 'bloodpool', 'bloodsplat']);

/**
 * Never trimmed: the marks, smoke that ends soon by itself, and great blasts, which are a single record for many
 * seconds.
 */
const PROTECTED: ReadonlySet<EffectKind | ''> = new Set<EffectKind>([
  'scorch',
  'bloodpool',
  'bldgsmoke',
  'nukeblast',
  'moabblast',
]);

/**
 * Makes an effect and puts it on the field. Null when there is nothing to see: a mark on water, or anything in a match
 * without a view.
 */
export function spawnEffect(
  type: EffectKind,
  x: number,
  y: number,
  tx?: number,
  ty?: number,
  damage?: number,
): Effect | null {
  if (type === 'move_marker') hooks.coPresenceOrder?.('move', x, y);
  else if (type === 'attack_marker') hooks.coPresenceOrder?.('attack', x, y);
  if (view.viewW === 0 || (GROUND_MARKS.has(type) && isWaterAt(x, y))) return null;
  const effect = allocEffect();
  effect.type = type;
  effect.x = x;
  effect.y = y;
  effect.tx = tx ?? x;
  effect.ty = ty ?? y;
  effect.damage = damage ?? 0;
  startAs(type, effect, tx !== undefined && ty !== undefined);
  makeRoom(type);
  field.effects.push(effect);
  return effect;
}

/** On a crowded field, flying pieces leave no drips, splats, embers or sparks. */
export function hasRoomForTrails(): boolean {
  return field.effects.length < TRAILS_UP_TO;
}

/** While the list is being aged, nothing may leave it; `ageEffects` trims it afterwards. */
function makeRoom(type: EffectKind): void {
  if (clock.effectsIterating) return;
  const cap = CAPS[type];
  if (cap !== undefined) retireOldest(type, cap);
  if (field.effects.length >= EFFECT_CAP) trimEffects(TRIMMED_AT_ONCE, 0);
}

function retireOldest(type: EffectKind, cap: number): void {
  const { effects } = field;
  let count = 0;
  let oldest = -1;
  for (let i = 0; i < effects.length; i++) {
    if (effects[i].type !== type) continue;
    count++;
    if (oldest < 0 || effects[i].age > effects[oldest].age) oldest = i;
  }
  if (count >= cap) releaseEffect(oldest);
}

/** Takes an effect off the field; its record serves the next one. */
export function releaseEffect(i: number): void {
  const { effects } = field;
  effectFreeList.push(effects[i]);
  dropAt(effects, i);
}

/** Where the next trim goes on, so that none has to pass the long-lived marks at the front again. */
const trim = perMatch(() => ({ cursor: 0 }));

/** What a trim spares, pass by pass, until it has freed enough. */
const SPARED: readonly ((type: EffectKind | '', isFresh: boolean) => boolean)[] = [
  (type, isFresh) => type !== 'smoke' || isFresh,
  (type, isFresh) => type === 'bigexplosion' || isFresh,
  () => false,
];

/**
 * Frees up to `maxRemove` effects: smoke first, then all others but great fireballs, and only then those too and
 * effects younger than `freshAge` seconds. The trails of a great battle and the blood of a struck base would otherwise
 * push the strikes themselves out of the picture.
 */
export function trimEffects(maxRemove: number, freshAge: number): void {
  const { effects } = field;
  const atMost = effects.length;
  let freed = 0;
  let i = trim.cursor;
  for (let pass = 0; pass < SPARED.length && freed < maxRemove; pass++) {
    for (let visited = 0; visited < atMost && freed < maxRemove && effects.length > 0; visited++) {
      if (i >= effects.length) i = 0;
      const { type, age } = effects[i];
      if (PROTECTED.has(type) || SPARED[pass](type, age >= 0 && age <= freshAge)) i++;
      else {
        releaseEffect(i);
        freed++;
      }
    }
  }
  trim.cursor = i;
}

// ---------------------------------------------------------------- the records

/** Used records, for the next effects. */
const effectFreeList: Effect[] = [];

const STOCK = 1000;

/** Fills up the pool before a match, so that its first battles needn't make records. */
export function stockEffects(): void {
  while (effectFreeList.length < STOCK) effectFreeList.push(blankEffect());
}

/** A record ready to fill, not yet on the field. */
export function allocEffect(): Effect {
  const used = effectFreeList.pop();
  if (!used) return blankEffect();
  resetEffect(used);
  return used;
}
