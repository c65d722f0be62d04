import { cosmeticRandom } from '../world/random';

/* Random numbers for what is only seen. They never change what happens in the match. */

/** A random offset of up to `px` to either side. */
export function spread(px: number): number {
  return (cosmeticRandom() * 2 - 1) * px;
}

/** A coordinate at most `px` off to either side. */
export function nearby(centre: number, px: number): number {
  return centre + spread(px);
}

/** The amount with a random sign. */
export function eitherWay(amount: number): number {
  return cosmeticRandom() < 0.5 ? amount : -amount;
}

/** A random amount: at least `least`, and up to `more` above it. */
export type Span = readonly [least: number, more: number];

export function within([least, more]: Span): number {
  return least + more * cosmeticRandom();
}
