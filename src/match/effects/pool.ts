import { hooks } from '../world/hooks';
import { dropAt } from '../world/lists';
import { perMatch } from '../world/per-match';
import type { Effect, EffectKind } from '../world/records/effects';
import { clock, field, view } from '../world/state';
import { isWaterAt } from '../world/tiles';
import { startAs } from './kinds';
import { blankEffect, resetEffect } from './record';

/*
 * All short-lived effects on the field. They are only for show: a match without a view has no effects at all, and the
 * same result.
 */

/**
 * The most effects on the field; how many are dropped at once when this number is reached; and the number of effects up
 * to which flying pieces leave trails.
 */
export const EFFECT_CAP = 600;
const TRIMMED_AT_ONCE = 20;
const TRAILS_UP_TO = 420;

/**
 * The most effects of a kind that lasts long, or takes long to draw. When one more is spawned, the oldest one is
 * dropped.
 */
const CAPS: { readonly [kind in EffectKind]?: number } = { bloodpool: 90, scorch: 60, nukeblast: 16, moabblast: 16 };

/** Marks that stay on the ground and can't appear on water. */
const GROUND_MARKS: ReadonlySet<EffectKind> = new Set<EffectKind>(['scorch', 'bloodpool', 'bloodsplat']);

/**
 * These kinds are never trimmed: burn marks and pools of blood, the smoke of buildings, which soon ends by itself, and
 * the biggest blasts, which last for many seconds but need only one record each.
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

/** While `ageEffects` goes through the list, no effect may be removed here. It trims the list afterwards. */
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

/** Takes an effect off the field and keeps its record for a new effect. */
export function releaseEffect(i: number): void {
  const { effects } = field;
  effectFreeList.push(effects[i]);
  dropAt(effects, i);
}

/**
 * The place in the list where the next trim continues. So it doesn't have to pass the long-lived marks at the front
 * every time.
 */
const trim = perMatch(() => ({ cursor: 0 }));

/**
 * Tells for each pass of a trim which effects it spares. The next pass only runs if the last one didn't free enough.
 */
const SPARED: readonly ((type: EffectKind | '', isFresh: boolean) => boolean)[] = [
  (type, isFresh) => type !== 'smoke' || isFresh,
  (type, isFresh) => type === 'bigexplosion' || isFresh,
  () => false,
];

/**
 * Frees up to `maxRemove` effects: smoke first, then everything else except big explosions, then these too. Effects
 * younger than `freshAge` seconds are only freed in the last pass. Without this order, the smoke and blood of a large
 * battle would push out the explosions.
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
