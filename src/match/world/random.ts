const outcomes: Dice = { state: 1 };
const cosmetics: Dice = { state: 2 };

/** Starts both random streams anew; the same seed gives the same match. */
export function seedChance(seed: number): void {
  outcomes.state = seed >>> 0;
  cosmetics.state = (seed ^ 0x9e3779b9) >>> 0;
}

/** A number in [0, 1) that may decide what happens in the match. */
export function random(): number {
  return roll(outcomes);
}

/** A number between `from` and `to` that may decide what happens in the match. */
export function randomBetween(from: number, to: number): number {
  return from + (to - from) * random();
}

/** A number in [0, 1) for what is only seen or heard. Calling this never changes what happens in the match. */
export function cosmeticRandom(): number {
  return roll(cosmetics);
}

/** The state of a random stream. Any number may start it; every roll changes it. */
interface Dice {
  state: number;
}

/** A number in [0, 1). Mulberry32: small, quick, and the same on every machine. */
export function roll(dice: Dice): number {
  dice.state = (dice.state + 0x6d2b79f5) | 0;
  let t = Math.imul(dice.state ^ (dice.state >>> 15), 1 | dice.state);
  t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
  return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
}
