import { roll } from '../../world/random';
/**
 * The generator's own arithmetic. Every machine of a match makes the map for itself and must get the same
 * bytes, so whatever decides a tile is whole numbers in a fixed order: no sine, no power, no logarithm.
 */

/** A 32-bit number that looks random and depends on the three given ones alone. */
export function genHash(x: number, y: number, s: number): number {
  let h = Math.imul(x, 0x9e3779b1) ^ Math.imul(y, 0x85ebca77) ^ Math.imul(s, 0xc2b2ae3d);
  h = Math.imul(h ^ (h >>> 15), 0x2c1b3c6d);
  h = Math.imul(h ^ (h >>> 12), 0x297a2d39);
  return (h ^ (h >>> 15)) >>> 0;
}

/** Draws a whole number from 0 to n - 1. */
export type Draw = (n: number) => number;

/** A stream of draws; each step of the generator has its own, so that tuning one leaves the others alone. */
export function genStream(seed: number, salt: number): Draw {
  const dice = { state: genHash(seed, salt, 0x5eed) };
  return (n) => Math.floor(roll(dice) * n);
}

/** The whole part of the square root, exact whatever the machine's own root rounds to. */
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
