import { chanceFrom, type Part } from './perform';
import { type FilterKind, filter, RATE, type Stereo } from './signal';

/*
 * Machines that are struck like drums. Their sounds are made of tones and noise, like those of the battle.
 */

/** All times are in seconds, and `at` counts from the stroke. */
interface Layer {
  /** A tone that falls from one pitch to another, mostly within `fall` seconds. A layer without `hz` is noise. */
  hz?: readonly [from: number, to: number, fall: number];
  filter?: readonly [kind: FilterKind, hz: number, q: number];
  gain: number;
  at?: number;
  attack?: number;
  /** The time after which 37 % of the loudness is left. */
  decay: number;
  /** Set if the layer is heard as a note. It then follows the piece's key, and `hz` is its pitch in the key of c. */
  isTuned?: boolean;
}

/** Struck metal: tones that fit no scale. The higher ones end sooner. */
function metal(hz: number, ratios: readonly number[], decay: number, gain: number): Layer[] {
  return ratios.map((ratio, i) => ({
    hz: [hz * ratio, hz * ratio, 1],
    gain: gain / (1 + i * 0.55),
    decay: decay / (1 + i * 0.5),
    attack: 0.002,
    isTuned: true,
  }));
}

const machines = {
  boom: [
    { hz: [88, 34, 0.12], gain: 1, decay: 0.5, attack: 0.003 },
    { filter: ['lowpass', 240, 0.7], gain: 1.1, decay: 0.16 },
    { filter: ['lowpass', 110, 0.8], gain: 1, decay: 0.7, attack: 0.05 },
  ],
  kick: [
    { hz: [130, 46, 0.035], gain: 1, decay: 0.15, attack: 0.002 },
    { filter: ['lowpass', 700, 0.7], gain: 0.4, decay: 0.015 },
  ],
  anvil: [
    ...metal(262, [1, 1.52, 2.41, 3.02], 0.5, 0.4),
    ...metal(4700, [1, 1.31, 1.58], 0.09, 0.09),
    { filter: ['bandpass', 600, 1], gain: 0.7, decay: 0.02 },
  ],
  plate: [
    ...metal(65.4, [1, 1.34, 1.83, 2.27, 3.11, 3.9, 5.05, 6.6], 1.9, 0.45),
    { filter: ['bandpass', 480, 0.7], gain: 0.9, decay: 0.22, attack: 0.004 },
    { filter: ['highpass', 5200, 0.7], gain: 0.06, decay: 0.5 },
  ],
  // The counterweight lands, then the valve lets out air.
  pump: [
    { hz: [96, 52, 0.05], gain: 0.9, decay: 0.11, attack: 0.003 },
    { filter: ['bandpass', 240, 1.4], gain: 0.9, decay: 0.05 },
    { at: 0.16, filter: ['bandpass', 380, 1.3], gain: 0.8, decay: 0.16, attack: 0.09 },
    { at: 0.16, filter: ['highpass', 5500, 0.7], gain: 0.08, decay: 0.08, attack: 0.07 },
  ],
  steam: [
    { filter: ['highpass', 5600, 0.7], gain: 0.6, decay: 0.3, attack: 0.04 },
    { filter: ['bandpass', 560, 0.9], gain: 0.5, decay: 0.2, attack: 0.03 },
  ],
  chain: [0, 0.018, 0.041, 0.06].map(
    (at): Layer => ({ at, filter: ['bandpass', 6400 + at * 30000, 2], gain: 0.7, decay: 0.016 }),
  ),
  tick: [
    { filter: ['bandpass', 6800, 1.5], gain: 0.6, decay: 0.008 },
    { filter: ['bandpass', 420, 1], gain: 0.7, decay: 0.012 },
  ],
} satisfies Record<string, readonly Layer[]>;

export type MachineName = keyof typeof machines;

/** A machine has this many different strokes, played in turn. */
const TAKES = 7;

/** `root` is the root of the key, in half tones above c. */
export function playMachine(name: MachineName, part: Part, root: number, out: Stereo): void {
  const chance = chanceFrom(part.name);
  const takes = new Map<number, Float32Array[]>();
  for (const [i, { start, pitch, loudness }] of part.notes.entries()) {
    if (!takes.has(pitch)) takes.set(pitch, recordTakes(machines[name], pitch - 60, root, chance));
    const take = takes.get(pitch)![i % TAKES];
    const level = loudness ** 1.6;
    const side = (chance() - 0.5) * 0.24;
    const first = Math.round(start * RATE);
    const length = Math.min(take.length, out.left.length - first);
    for (let k = 0; k < length; k++) {
      out.left[first + k] += take[k] * level * (1 - side);
      out.right[first + k] += take[k] * level * (1 + side);
    }
  }
}

function recordTakes(layers: readonly Layer[], shift: number, root: number, chance: () => number): Float32Array[] {
  const key = root > 6 ? root - 12 : root;
  return Array.from({ length: TAKES }, () => {
    const seconds = Math.max(...layers.map(({ at = 0, attack = 0, decay }) => at + attack + decay * 7));
    const take = new Float32Array(Math.ceil(seconds * RATE));
    const unsteady = 0.985 + 0.03 * chance();
    for (const layer of layers) {
      const pitch = layer.isTuned ? 2 ** ((shift + key) / 12) : 2 ** (shift / 12) * unsteady;
      recordLayer(layer, pitch, 0.85 + 0.3 * chance(), chance, take);
    }
    return take;
  });
}

function recordLayer(layer: Layer, pitch: number, level: number, chance: () => number, take: Float32Array): void {
  const { at = 0, attack = 0.001, decay, gain, hz } = layer;
  const through = layer.filter && filter(layer.filter[0], layer.filter[1] * pitch, layer.filter[2]);
  let phase = 0;
  for (let i = Math.round(at * RATE); i < take.length; i++) {
    const time = i / RATE - at;
    let sample = chance() * 2 - 1;
    if (hz) {
      phase += ((hz[1] + (hz[0] - hz[1]) * Math.exp(-time / hz[2])) * pitch) / RATE;
      sample = Math.sin(2 * Math.PI * phase);
    }
    if (through) sample = through(sample);
    take[i] += sample * gain * level * Math.min(1, time / attack) * Math.exp(-Math.max(0, time - attack) / decay);
  }
}
