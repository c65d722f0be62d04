import { chanceFrom } from '../music/perform';
import { convolve, decibels, type FilterKind, filter, RATE } from '../music/signal';

/** A radio set, and the noises around the speaker. */
interface Radio {
  /** The frequencies that get through, in Hz. */
  band: readonly [from: number, to: number];
  /** How much the set distorts the voice: 1 is clean, 4 is harsh. */
  drive: number;
  /** The echo of the walls around the speaker. `hz` is the pitch at which they ring. */
  walls?: { seconds: number; hz: number; db: number };
  around: readonly Sound[];
  /** The speaker wears a mask, and breathes in before releasing the talk button. */
  breathes?: boolean;
}

/** A constant noise or tone. `db` is its loudness compared with the voice. */
interface Sound {
  db: number;
  filter?: readonly [kind: FilterKind, hz: number, q: number];
  /** The pitch of a tone. Without it, the sound is noise. */
  hz?: number;
  /** Gets louder and softer this many times a second, like an engine. */
  beats?: number;
}

const radios = {
  handset: { band: [420, 3300], drive: 3, around: [{ db: -24, filter: ['bandpass', 2200, 0.6] }] },
  intercom: {
    band: [260, 3600],
    drive: 2.2,
    around: [
      { db: -13, filter: ['lowpass', 420, 0.8], beats: 23 },
      { db: -25, filter: ['bandpass', 900, 2], beats: 46 },
    ],
  },
  fieldTelephone: {
    band: [500, 2600],
    drive: 1.6,
    around: [
      { db: -26, hz: 600 },
      { db: -30, filter: ['bandpass', 1500, 0.7] },
    ],
  },
  machine: {
    band: [130, 5200],
    drive: 1.6,
    walls: { seconds: 0.09, hz: 1100, db: -6 },
    around: [
      { db: -20, hz: 55, beats: 5 },
      { db: -24, filter: ['bandpass', 320, 5], beats: 11 },
    ],
  },
  bridge: {
    band: [300, 4200],
    drive: 1.7,
    walls: { seconds: 0.16, hz: 900, db: -9 },
    around: [{ db: -17, filter: ['bandpass', 700, 0.5], beats: 0.7 }],
  },
  hull: {
    band: [160, 3400],
    drive: 1.2,
    walls: { seconds: 0.6, hz: 700, db: -8 },
    around: [
      { db: -21, hz: 98 },
      { db: -27, hz: 1480, beats: 1.1 },
    ],
  },
  operationsRoom: {
    band: [220, 6500],
    drive: 1.2,
    walls: { seconds: 0.12, hz: 1500, db: -14 },
    around: [{ db: -27, hz: 1900, beats: 4 }],
  },
  generator: {
    band: [330, 3900],
    drive: 2,
    around: [
      { db: -24, hz: 400 },
      { db: -28, hz: 800, beats: 12 },
    ],
  },
  oxygenMask: {
    band: [260, 3300],
    drive: 2.4,
    walls: { seconds: 0.03, hz: 900, db: -5 },
    around: [{ db: -22, filter: ['lowpass', 500, 0.7] }],
    breathes: true,
  },
  cockpit: {
    band: [380, 4300],
    drive: 2.6,
    walls: { seconds: 0.02, hz: 1300, db: -6 },
    around: [{ db: -18, filter: ['bandpass', 2600, 1.5] }],
    breathes: true,
  },
  headquarters: { band: [150, 7000], drive: 1, walls: { seconds: 0.5, hz: 1200, db: -15 }, around: [] },
} satisfies Record<string, Radio>;

export type RadioName = keyof typeof radios;

const PRESS_SECONDS = 0.045;
const RELEASE_SECONDS = 0.11;
const BREATH_SECONDS = 0.38;
/** The line is silent for this long before the first word, and again after the last one. */
const PAUSE_SECONDS = 0.05;
const SQUELCH_DB = -20;
/** The highest sample of a line. Packing the file adds a little. The game itself makes all lines equally loud. */
const PEAK = 0.7;

/** A spoken line as heard over the radio, with a short hiss before and after it. `name` is the seed of its noises. */
export function transmit(voice: Float32Array, radioName: RadioName, name: string): Float32Array {
  const radio: Radio = radios[radioName];
  const chance = chanceFrom(name);
  const first = samples(PRESS_SECONDS + PAUSE_SECONDS);
  const spoken = first + voice.length + samples(PAUSE_SECONDS);
  const released = spoken + (radio.breathes ? samples(BREATH_SECONDS) : 0);
  const line = new Float32Array(released + samples(RELEASE_SECONDS));
  line.set(atMicrophone(voice, radio), first);
  if (radio.walls) addWalls(line, radio.walls, chance);
  if (radio.breathes) addBreath(line, spoken, chance);
  for (const sound of radio.around) addSound(line.subarray(samples(PRESS_SECONDS), released), sound, chance);
  // After the talk button is released, nothing more is sent, not even an echo.
  line.fill(0, released);
  addSquelch(line.subarray(0, samples(PRESS_SECONDS)), chance);
  addSquelch(line.subarray(released), chance);
  const heard = atSpeaker(line, radio);
  const gain = PEAK / heard.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);
  return heard.map((sample) => sample * gain);
}

function samples(seconds: number): number {
  return Math.round(seconds * RATE);
}

// ---------------------------------------------------------------- the voice

/** Every voice is brought to this power, which is the mean of its squared samples. */
const VOICE_POWER = 0.03;
/** How much of the difference between soft and loud syllables is kept. It is little, so that both are understood. */
const KEPT_RANGE = 0.2;
const LEVEL_SECONDS = 0.03;
/** Anything softer than this share of the mean is a pause, not a syllable. */
const PAUSE_POWER = 1 / 30;

/** Makes the loudness of a voice more even, as a radio does. */
function steady(voice: Float32Array): Float32Array {
  const whole = powerOf(voice);
  const share = 1 - Math.exp(-1 / (LEVEL_SECONDS * RATE));
  let power = whole;
  const out = voice.map((sample) => {
    power += share * (sample ** 2 - power);
    return sample * (whole / Math.max(power, whole * PAUSE_POWER)) ** ((1 - KEPT_RANGE) / 2);
  });
  const gain = Math.sqrt(VOICE_POWER / powerOf(out));
  return out.map((sample) => sample * gain);
}

function powerOf(sound: Float32Array): number {
  let sum = 0;
  for (const sample of sound) sum += sample ** 2;
  return sum / sound.length;
}

/** Consonants, which the synthesizer speaks too softly, lie above this frequency and are raised by this many dB. */
const CLEAR_HZ = 1500;
const CLEAR_DB = 10;

/** `steady` comes after the filters. Otherwise, low frequencies that nobody will hear would make syllables softer. */
function atMicrophone(voice: Float32Array, { band: [from, to] }: Radio): Float32Array {
  return steady(
    through(voice, [filter('highshelf', CLEAR_HZ, 0.6, CLEAR_DB), filter('highpass', from), filter('lowpass', to)]),
  );
}

/** The receiver distorts what is too loud for it, and cuts off low and high frequencies again. */
function atSpeaker(line: Float32Array, { band: [from, to], drive }: Radio): Float32Array {
  const bent = line.map((sample) => Math.tanh(sample * drive) / drive);
  return through(bent, [filter('highpass', from), filter('lowpass', to)]);
}

function through(sound: Float32Array, filters: readonly ((sample: number) => number)[]): Float32Array {
  return sound.map((sample) => filters.reduce((heard, pass) => pass(heard), sample));
}

// ---------------------------------------------------------------- what is around it

function addWalls(line: Float32Array, { seconds, hz, db }: NonNullable<Radio['walls']>, chance: () => number): void {
  const rings = filter('bandpass', hz, 0.8);
  const answer = Float32Array.from(
    { length: samples(seconds) },
    (_, i) => rings(chance() * 2 - 1) * Math.exp((-5 * i) / samples(seconds)),
  );
  const gain = decibels(db) / Math.sqrt(powerOf(answer) * answer.length);
  const heard = convolve(line, answer);
  for (let i = 0; i < line.length; i++) line[i] += heard[i] * gain;
}

/** A breath in through the mask's valve: a hiss that rises and fades. */
function addBreath(line: Float32Array, from: number, chance: () => number): void {
  const valve = filter('bandpass', 1100, 1.2);
  const length = samples(BREATH_SECONDS);
  for (let i = 0; i < length; i++) {
    line[from + i] += valve(chance() * 2 - 1) * 0.35 * Math.sin((Math.PI * i) / length) ** 2;
  }
}

function addSound(line: Float32Array, { db, filter: shape, hz, beats }: Sound, chance: () => number): void {
  const shaped = shape && filter(...shape);
  const sound = line.map((_, i) => {
    const time = i / RATE;
    const source = hz ? Math.sin(2 * Math.PI * hz * time) : chance() * 2 - 1;
    const level = beats ? 0.3 + 0.7 * Math.cos(Math.PI * beats * time) ** 4 : 1;
    return (shaped ? shaped(source) : source) * level;
  });
  const gain = decibels(db) * Math.sqrt(VOICE_POWER / powerOf(sound));
  for (let i = 0; i < line.length; i++) line[i] += sound[i] * gain;
}

/** The hiss of an open channel. */
function addSquelch(part: Float32Array, chance: () => number): void {
  const gain = decibels(SQUELCH_DB);
  for (let i = 0; i < part.length; i++) part[i] += (chance() * 2 - 1) * gain * Math.min(1, (part.length - i) / 200);
}
