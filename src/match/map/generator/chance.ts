import { roll } from '../../world/random';
/**
 * Random numbers and arithmetic for the map generator. Every machine in a match generates the map itself and must get
 * the same bytes. So no sine, power or logarithm may decide a tile: their results differ between machines.
 */

/** A 32-bit number that looks random, but is always the same for the same three arguments. */
export function genHash(x: number, y: number, s: number): number {
  let h = Math.imul(x, 0x9e3779b1) ^ Math.imul(y, 0x85ebca77) ^ Math.imul(s, 0xc2b2ae3d);
  h = Math.imul(h ^ (h >>> 15), 0x2c1b3c6d);
  h = Math.imul(h ^ (h >>> 12), 0x297a2d39);
  return (h ^ (h >>> 15)) >>> 0;
}

/** Returns a random whole number from 0 to n - 1. */
export type Draw = (n: number) => number;

/**
 * A source of random numbers. Each step of the generator has its own, so that a change to one step doesn't alter the
 * others.
 */
export function genStream(seed: number, salt: number): Draw {
  const dice = { state: genHash(seed, salt, 0x5eed) };
  return (n) => Math.floor(roll(dice) * n);
}

/** The square root, rounded down. It is exact on every machine, however `Math.sqrt` rounds there. */
export function isqrt(n: number): number {
  let root = Math.floor(Math.sqrt(n));
  while (root * root > n) root--;
  while ((root + 1) * (root + 1) <= n) root++;
  return root;
}

/** FNV-1a over bytes or character codes. */
export function fnv1a(values: ArrayLike<number>): number {
  let hash = 0x811c9dc5;
  for (let i = 0; i < values.length; i++) hash = Math.imul(hash ^ values[i], 0x01000193);
  return hash >>> 0;
}
