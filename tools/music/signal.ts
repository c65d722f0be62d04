/** Samples per second in all sounds. */
export const RATE = 44100;

export interface Stereo {
  left: Float32Array;
  right: Float32Array;
}

export function silence(seconds: number): Stereo {
  const length = Math.ceil(seconds * RATE);
  return { left: new Float32Array(length), right: new Float32Array(length) };
}

export function decibels(db: number): number {
  return 10 ** (db / 20);
}

// ---------------------------------------------------------------- filters

export type FilterKind = 'lowpass' | 'highpass' | 'bandpass' | 'bell' | 'highshelf';

/** Makes a second-order filter, which remembers one channel's last samples. `db` is the gain of a bell or shelf. */
export function filter(kind: FilterKind, hz: number, q = Math.SQRT1_2, db = 0): (sample: number) => number {
  const w = (2 * Math.PI * Math.min(hz, RATE * 0.45)) / RATE;
  const cos = Math.cos(w);
  const alpha = Math.sin(w) / (2 * q);
  const a = 10 ** (db / 40);
  const shelf = 2 * Math.sqrt(a) * alpha;
  const [b0, b1, b2, a0, a1, a2] = {
    lowpass: [(1 - cos) / 2, 1 - cos, (1 - cos) / 2, 1 + alpha, -2 * cos, 1 - alpha],
    highpass: [(1 + cos) / 2, -1 - cos, (1 + cos) / 2, 1 + alpha, -2 * cos, 1 - alpha],
    bandpass: [alpha, 0, -alpha, 1 + alpha, -2 * cos, 1 - alpha],
    bell: [1 + alpha * a, -2 * cos, 1 - alpha * a, 1 + alpha / a, -2 * cos, 1 - alpha / a],
    highshelf: [
      a * (a + 1 + (a - 1) * cos + shelf),
      -2 * a * (a - 1 + (a + 1) * cos),
      a * (a + 1 + (a - 1) * cos - shelf),
      a + 1 - (a - 1) * cos + shelf,
      2 * (a - 1 - (a + 1) * cos),
      a + 1 - (a - 1) * cos - shelf,
    ],
  }[kind] as [number, number, number, number, number, number];
  let x1 = 0;
  let x2 = 0;
  let y1 = 0;
  let y2 = 0;
  return (x) => {
    const y = (b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2) / a0;
    x2 = x1;
    x1 = x;
    y2 = y1;
    y1 = y;
    return y;
  };
}

export function filterAll(sound: Stereo, kind: FilterKind, hz: number, q?: number, db?: number): void {
  for (const channel of [sound.left, sound.right]) {
    const through = filter(kind, hz, q, db);
    for (let i = 0; i < channel.length; i++) channel[i] = through(channel[i]);
  }
}

/** A lowpass whose cutoff may change with every sample. With `damping` 2 it sounds dull, with 0.5 it rings. */
export function movingLowpass(): (sample: number, hz: number, damping: number) => number {
  let low = 0;
  let band = 0;
  return (x, hz, damping) => {
    const g = Math.tan((Math.PI * Math.min(hz, RATE * 0.4)) / RATE);
    const high = (x - (damping + g) * band - low) / (1 + g * (g + damping));
    const nextBand = g * high + band;
    const nextLow = g * nextBand + low;
    band = g * high + nextBand;
    low = g * nextBand + nextLow;
    return nextLow;
  };
}

// ---------------------------------------------------------------- spectra

/** The Fourier transform in place; the length is a power of two. */
export function transform(real: Float64Array, imaginary: Float64Array): void {
  const size = real.length;
  for (let i = 1, j = 0; i < size; i++) {
    let bit = size >> 1;
    for (; j & bit; bit >>= 1) j ^= bit;
    j ^= bit;
    if (i < j) {
      [real[i], real[j]] = [real[j], real[i]];
      [imaginary[i], imaginary[j]] = [imaginary[j], imaginary[i]];
    }
  }
  const cos = new Float64Array(size / 2);
  const sin = new Float64Array(size / 2);
  for (let i = 0; i < size / 2; i++) {
    cos[i] = Math.cos((2 * Math.PI * i) / size);
    sin[i] = -Math.sin((2 * Math.PI * i) / size);
  }
  for (let half = 1; half < size; half *= 2) {
    const stride = size / (2 * half);
    for (let start = 0; start < size; start += 2 * half) {
      for (let k = 0; k < half; k++) {
        const a = start + k;
        const b = a + half;
        const c = cos[k * stride];
        const s = sin[k * stride];
        const re = real[b] * c - imaginary[b] * s;
        const im = real[b] * s + imaginary[b] * c;
        real[b] = real[a] - re;
        imaginary[b] = imaginary[a] - im;
        real[a] += re;
        imaginary[a] += im;
      }
    }
  }
}

/** One channel as it sounds in a room; `answer` is what the room returns for a single clap. */
export function convolve(sound: Float32Array, answer: Float32Array): Float32Array {
  const block = 2 ** Math.ceil(Math.log2(answer.length));
  const size = 2 * block;
  const roomReal = new Float64Array(size);
  const roomImaginary = new Float64Array(size);
  roomReal.set(answer);
  transform(roomReal, roomImaginary);
  const out = new Float32Array(sound.length);
  // Each transform handles two blocks: the first as its real part, the second as its imaginary part.
  for (let start = 0; start < sound.length; start += 2 * block) {
    const real = new Float64Array(size);
    const imaginary = new Float64Array(size);
    real.set(sound.subarray(start, start + block));
    imaginary.set(sound.subarray(Math.min(start + block, sound.length), start + 2 * block));
    transform(real, imaginary);
    for (let i = 0; i < size; i++) {
      const re = real[i] * roomReal[i] - imaginary[i] * roomImaginary[i];
      // Conjugated, so that the next `transform` works as the inverse.
      imaginary[i] = -(real[i] * roomImaginary[i] + imaginary[i] * roomReal[i]);
      real[i] = re;
    }
    transform(real, imaginary);
    for (let i = 0; i < size; i++) {
      if (start + i < out.length) out[start + i] += real[i] / size;
      if (start + block + i < out.length) out[start + block + i] -= imaginary[i] / size;
    }
  }
  return out;
}
