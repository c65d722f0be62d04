import { roll } from '../../match/world/random';

const artNoise = { state: 0 };

/**
 * Random numbers for art that flickers. They are seeded with an entity's id and the present sixtieth of a second, so
 * they are the same for the same moment: nothing flickers while paused, and two drawings of one unit agree. Returns a
 * function that draws numbers in [0, 1).
 */
export function artRand(a: number, b: number): () => number {
  artNoise.state = Math.imul(a | 0, 0x9e3779b1) ^ Math.imul((b | 0) + 0x632be5ab, 0x85ebca77);
  return nextArtNoise;
}

function nextArtNoise(): number {
  return roll(artNoise);
}
