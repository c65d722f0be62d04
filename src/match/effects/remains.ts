import type { Entity } from '../world/entity';
import type { Effect, Remains } from '../world/records/effects';
import { field } from '../world/state';

/** Seconds from a death until its remains are gone, and the seconds before that in which they fade. */
export const REMAINS_LIFE = 20;
export const REMAINS_FADE = 2.5;
const MAX_REMAINS = 240;
/** After this many seconds a dead soldier's entity leaves the field, and his body is drawn as remains. */
export const CORPSE_HANDOVER = 4;

/** Leaves something lying on the field. */
export function addRemains(r: Remains): void {
  const { remains } = field;
  // A unit that dies a second time still leaves only one body.
  if (r.kind === 'corpse' || r.kind === 'wreck') dropRemainsOf(r.e);
  // When the list is full, the first entry is removed, whatever its age.
  if (remains.length >= MAX_REMAINS) remains.splice(0, remains.length - MAX_REMAINS + 1);
  remains.push(r);
}

/** Takes a body or a wreck off the field; the pieces that it has lost stay. */
export function dropRemainsOf(dead: Entity): void {
  const { remains } = field;
  const place = remains.findIndex((lying) => 'e' in lying && lying.e === dead);
  if (place >= 0) remains.splice(place, 1);
}

/** Ends the effect of a thrown piece that has come to rest, and leaves the piece as remains. */
export function leaveLying(piece: Effect, remains: Remains): void {
  piece.vx = 0;
  piece.vy = 0;
  piece.vz = 0;
  piece.spinRate = 0;
  piece.maxLife = piece.age;
  addRemains(remains);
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

/** Seconds in which the charred figure collapses and its heap of ash grows. */
export const ASH_CRUMBLE_TIME = 0.45;
