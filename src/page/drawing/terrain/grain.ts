import type { TerrainPalette } from '../../../match/world/match-setup';
import { hash } from './noise';

/** The grain repeats after this many pixels, a power of two. */
export const GRAIN_SIZE = 256;

interface Fibre {
  count: number;
  /** Pixels from root to tip, and how far the tip may lean. */
  length: number;
  lean: number;
  /** Brightness, on a scale to 255, that the lightest fibre adds to the ground, and that the darkest one takes away. */
  light: number;
  dark: number;
}

/** Meadow, steppe and snow, seen from close by. */
const FIBRES: Readonly<Record<TerrainPalette['detailType'], Fibre>> = {
  grass: { count: 9000, length: 5, lean: 2, light: 9, dark: 9 },
  scrub: { count: 7000, length: 2, lean: 3, light: 6, dark: 7 },
  frost: { count: 3500, length: 1, lean: 5, light: 5, dark: 5 },
};

/**
 * The fine grain of the ground: thousands of short fibres, lighter or darker than the ground, so that a meadow doesn't
 * look smooth from close by. Each value can simply be added to a packed colour: it changes red, green and blue by the
 * same amount.
 */
export function weaveGrain(kind: TerrainPalette['detailType']): Int32Array {
  const { count, length, lean, light, dark } = FIBRES[kind];
  const grain = new Int32Array(GRAIN_SIZE * GRAIN_SIZE);
  for (let i = 0; i < count; i++) {
    const rootX = hash(i, 1, 101);
    const rootY = hash(i, 2, 102);
    const tilt = ((hash(i, 3, 103) / 255) * 2 - 1) * lean;
    const size = 1 + Math.round((length - 1) * (0.5 + hash(i, 4, 104) / 510));
    const tone = Math.round((hash(i, 5, 105) / 255) * (light + dark) - dark);
    for (let step = 0; step < size; step++) {
      // A fibre stands out more at its tip than at its root.
      const x = Math.round(rootX + (tilt * step) / length) & (GRAIN_SIZE - 1);
      const y = (rootY - step) & (GRAIN_SIZE - 1);
      grain[y * GRAIN_SIZE + x] = Math.round(tone * (0.6 + (0.4 * step) / size)) * 0x010101;
    }
  }
  return grain;
}
