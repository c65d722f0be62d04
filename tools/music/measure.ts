/*
 * Measures how loud a sound is to the ear, as a whole and second by second, and how its energy is
 * spread over frequencies. Both loudness measures average the same overlapping K-weighted powers
 * and turn to LUFS only afterwards. The frequency share works on the raw samples instead.
 */
import { filter, RATE, type Stereo, transform } from './signal';

/** The mean loudness of a sound to human ears (ITU-R BS.1770), in LUFS. */
export function loudnessOf(sound: Stereo): number {
  const powers = momentaryPowers(sound);
  const heard = powers.filter((power) => lufs(power) > -70);
  if (heard.length === 0) return Number.NEGATIVE_INFINITY;
  // If the blocks above -70 average -14 LUFS, those at -24 or below are dropped too, so that quiet
  // passages don't pull the result down.
  const threshold = lufs(mean(heard)) - 10;
  return lufs(mean(heard.filter((power) => lufs(power) > threshold)));
}

/** The loudness of every second of a sound, in LUFS. */
export function loudnessCurve(sound: Stereo): number[] {
  const powers = momentaryPowers(sound);
  const perSecond = 10;
  return Array.from({ length: Math.floor(powers.length / perSecond) }, (_, i) =>
    lufs(mean(powers.slice(i * perSecond, (i + 1) * perSecond))),
  );
}

/** The K-weighted power of each 0.4 s of sound, measured every 0.1 s. */
function momentaryPowers({ left, right }: Stereo): number[] {
  const step = RATE / 10;
  const tenths = new Float64Array(Math.floor(left.length / step));
  for (const channel of [left, right]) {
    // Filters carry state from sample to sample, so each channel needs its own pair.
    const shelf = filter('highshelf', 1681.97, 0.7072, 4);
    const floor = filter('highpass', 38.135, 0.5003);
    for (let i = 0; i < tenths.length * step; i++) tenths[Math.floor(i / step)] += floor(shelf(channel[i])) ** 2 / step;
  }
  const powers: number[] = [];
  for (let i = 3; i < tenths.length; i++) {
    powers.push((tenths[i] + tenths[i - 1] + tenths[i - 2] + tenths[i - 3]) / 4);
  }
  return powers;
}

function lufs(power: number): number {
  // The tiny addend keeps silence finite, at about -120.7.
  return -0.691 + 10 * Math.log10(power + 1e-12);
}

function mean(values: readonly number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / Math.max(1, values.length);
}

/** The share of a sound's energy that lies between two frequencies. */
export function shareBetween({ left, right }: Stereo, fromHz: number, toHz: number): number {
  const size = 4096;
  let inside = 0;
  let whole = 0;
  for (let start = 0; start + size <= left.length; start += size) {
    const real = new Float64Array(size);
    const imaginary = new Float64Array(size);
    for (let i = 0; i < size; i++) {
      const window = 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / size);
      real[i] = left[start + i] * window;
      imaginary[i] = right[start + i] * window;
    }
    // One transform serves both channels: bins i and size - i mix left and right, but their summed
    // energy is that of both, so the loop must cover both halves.
    transform(real, imaginary);
    for (let i = 1; i < size; i++) {
      const hz = (Math.min(i, size - i) * RATE) / size;
      const energy = real[i] ** 2 + imaginary[i] ** 2;
      whole += energy;
      if (hz >= fromHz && hz < toHz) inside += energy;
    }
  }
  return inside / whole;
}
