import { genHash } from './chance';

/**
 * Smooth noise over a square map, one value from 0 to 4095 per tile; `cell` is the size of its largest bumps, in tiles.
 */
export function genNoise(size: number, seed: number, cell: number, salt: number, octaves: number): Uint16Array {
  const sums = new Int32Array(size * size);
  let totalWeight = 0;
  for (let octave = 0; octave < octaves; octave++) {
    const weight = 1 << (octaves - 1 - octave);
    totalWeight += weight;
    addOctave(sums, size, Math.max(2, cell >> octave), genHash(seed, salt, octave + 1) | 0, weight, octave % 2 === 1);
  }
  const noise = new Uint16Array(sums.length);
  for (let i = 0; i < sums.length; i++) noise[i] = (sums[i] / totalWeight) | 0;
  return noise;
}

/** Adds one octave of the noise. Every second octave is rotated by about 37 degrees, which hides the grid. */
function addOctave(sums: Int32Array, size: number, cell: number, salt: number, weight: number, turned: boolean): void {
  const span = turned ? 5 * cell : cell;
  const reach = turned ? 7 * size + 1 : size;
  const columns = Math.floor(reach / span) + 2;
  const lattice = latticeValues(columns, salt);
  const cells = new Uint16Array(reach);
  const eased = new Uint16Array(reach);
  for (let at = 0; at < reach; at++) {
    cells[at] = Math.floor(at / span);
    const t = Math.floor((1024 * (at % span)) / span);
    eased[at] = Math.floor((t * t * (3072 - 2 * t)) / 1048576);
  }
  for (let y = 0, i = 0; y < size; y++) {
    let u = turned ? 3 * y : 0;
    let v = turned ? 4 * y + 3 * size : y;
    for (let x = 0; x < size; x++, i++) {
      const corner = cells[v] * columns + cells[u];
      const across = eased[u];
      const upper = lattice[corner] + (((lattice[corner + 1] - lattice[corner]) * across) >> 10);
      const below = corner + columns;
      const lower = lattice[below] + (((lattice[below + 1] - lattice[below]) * across) >> 10);
      sums[i] += weight * (upper + (((lower - upper) * eased[v]) >> 10));
      if (turned) {
        u += 4;
        v -= 3;
      } else u++;
    }
  }
}

function latticeValues(columns: number, salt: number): Int32Array {
  const lattice = new Int32Array(columns * columns);
  for (let row = 0, i = 0; row < columns; row++) {
    for (let column = 0; column < columns; column++, i++) lattice[i] = genHash(column, row, salt) >>> 20;
  }
  return lattice;
}
