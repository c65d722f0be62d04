import { roll } from '../../match/world/random';

const artNoise = { state: 0 };

/**
 * Random numbers in [0, 1) for art that flickers. The seed is made of `a`, such as an entity's id, and of `b`, the time
 * in sixtieths of a second. So the same moment always gives the same numbers: nothing flickers while paused, and two
 * drawings of one unit look the same. Returns a function that gives the next number.
 */
export function artRand(a: number, b: number): () => number {
  artNoise.state = Math.imul(a | 0, 0x9e3779b1) ^ Math.imul((b | 0) + 0x632be5ab, 0x85ebca77);
  return nextArtNoise;
}

function nextArtNoise(): number {
  return roll(artNoise);
}
