import { instruments } from './instruments';
import { type MachineName, playMachine } from './machines';
import { loudnessOf } from './measure';
import { chanceFrom, type Part, type Performance } from './perform';
import { playPreset } from './sampler';
import { convolve, decibels, filter, filterAll, RATE, type Stereo, silence } from './signal';
import { type VoiceName, voices } from './voices';

/** In LUFS: as loud as published music, since a battle at the default volume would cover anything quieter. */
const LOUDNESS = -12;
/** The highest sample of the finished music. Packing the file can raise it by as much as a decibel. */
const CEILING_DB = -2.3;
/** How long the hall rings after the last bar. */
const RING_SECONDS = 5;

/** Plays all parts and mixes them with the reverb of a hall. `onStem` gets each part's sound before it is mixed in. */
export async function mix(
  { parts, root, sectionTimes, secondsPerBeat }: Performance,
  hallSeconds: number,
  folder: string,
  onStem?: (part: Part, stem: Stereo) => void,
): Promise<Stereo> {
  const seconds = sectionTimes.at(-1)! + RING_SECONDS;
  const sum = silence(seconds);
  const hall = silence(seconds);
  // One after the other: all parts at once would fill the memory.
  for (const part of parts) {
    const stem = place(await playPart(part, root, seconds, folder), part, secondsPerBeat);
    onStem?.(part, stem);
    add(sum, stem, 1);
    add(hall, stem, instruments[part.instrument].hall);
  }
  add(sum, hallOf(hall, hallSeconds), 1);
  return master(sum);
}

async function playPart(part: Part, root: number, seconds: number, folder: string): Promise<Stereo> {
  const { sound } = instruments[part.instrument];
  if (typeof sound !== 'string') return playPreset(sound, part, folder);
  const stem = silence(seconds);
  if (Object.hasOwn(voices, sound)) voices[sound as VoiceName](part, stem);
  else playMachine(sound as MachineName, part, root, stem);
  return stem;
}

function add(sum: Stereo, sound: Stereo, gain: number): void {
  const length = Math.min(sum.left.length, sound.left.length);
  for (let i = 0; i < length; i++) {
    sum.left[i] += sound.left[i] * gain;
    sum.right[i] += sound.right[i] * gain;
  }
}

// ---------------------------------------------------------------- one part

function place(stem: Stereo, part: Part, secondsPerBeat: number): Stereo {
  const { trim, level, pan, above, below, echo } = instruments[part.instrument];
  if (above) filterAll(stem, 'lowpass', above, 0.6);
  if (below) filterAll(stem, 'highpass', below, 0.7);
  const gain = decibels(trim + level);
  const left = gain * Math.min(1, 1 - pan * 0.8);
  const right = gain * Math.min(1, 1 + pan * 0.8);
  for (let i = 0; i < stem.left.length; i++) {
    stem.left[i] *= left;
    stem.right[i] *= right;
  }
  if (echo) addEcho(stem, echo * secondsPerBeat);
  return stem;
}

/** The echoes alternate between left and right, each softer and duller than the last. */
function addEcho({ left, right }: Stereo, seconds: number): void {
  const delay = Math.round(seconds * RATE);
  const dullLeft = filter('lowpass', 1400);
  const dullRight = filter('lowpass', 1400);
  const echoLeft = new Float32Array(left.length);
  const echoRight = new Float32Array(left.length);
  for (let i = delay; i < left.length; i++) {
    const from = i - delay;
    echoLeft[i] = dullLeft(0.34 * right[from] + 0.42 * echoRight[from]);
    echoRight[i] = dullRight(0.34 * left[from] + 0.42 * echoLeft[from]);
  }
  for (let i = 0; i < left.length; i++) {
    left[i] += echoLeft[i];
    right[i] += echoRight[i];
  }
}

// ---------------------------------------------------------------- the hall

const HALL_DELAY_SECONDS = 0.028;
const HALL_GAIN = 0.9;

/** The reverb of a large, dark concrete hall. */
function hallOf({ left, right }: Stereo, seconds: number): Stereo {
  const hall = {
    left: convolve(left, answerOf(seconds, 'left')),
    right: convolve(right, answerOf(seconds, 'right')),
  };
  filterAll(hall, 'highpass', 130, 0.7);
  return hall;
}

/** The hall's echo of a single clap: noise that fades, the high frequencies first. */
function answerOf(seconds: number, side: string): Float32Array {
  const chance = chanceFrom(`hall ${side}`);
  const answer = new Float32Array(Math.ceil(seconds * RATE));
  const bands = [
    { through: filter('lowpass', 420), decay: seconds / 6.2 },
    { through: filter('bandpass', 1000, 0.6), decay: seconds / 9 },
    { through: filter('highpass', 2600), decay: seconds / 16 },
  ];
  const delay = HALL_DELAY_SECONDS * RATE;
  let energy = 0;
  for (let i = Math.round(delay); i < answer.length; i++) {
    const time = (i - delay) / RATE;
    const noise = chance() * 2 - 1;
    let sample = 0;
    for (const { through, decay } of bands) sample += through(noise) * Math.exp(-time / decay);
    answer[i] = sample * Math.min(1, time / 0.02);
    energy += answer[i] ** 2;
  }
  const gain = HALL_GAIN / Math.sqrt(energy);
  for (let i = 0; i < answer.length; i++) answer[i] *= gain;
  return answer;
}

// ---------------------------------------------------------------- the whole

/** Around this frequency, shots, commands and warnings must be heard, so the music is turned down there. */
const BATTLE_HZ = 2000;
const BATTLE_DB = -6;
/** Around this frequency, drums and basses add up and would cover everything else. */
const RUMBLE_HZ = 62;
const RUMBLE_DB = -4;

function master(sum: Stereo): Stereo {
  filterAll(sum, 'highpass', 28, 0.7);
  filterAll(sum, 'bell', BATTLE_HZ, 0.55, BATTLE_DB);
  filterAll(sum, 'bell', RUMBLE_HZ, 0.5, RUMBLE_DB);
  level(sum);
  for (let round = 0; round < 3; round++) {
    amplify(sum, decibels(LOUDNESS - loudnessOf(sum)));
    limit(sum, decibels(CEILING_DB));
  }
  return sum;
}

function amplify({ left, right }: Stereo, gain: number): void {
  for (let i = 0; i < left.length; i++) {
    left[i] *= gain;
    right[i] *= gain;
  }
}

/** How much of the difference in dB between quiet and loud passages is kept. */
const KEPT_RANGE = 0.55;
const LEVEL_SECONDS = 2.5;
const LEVEL_STEP = RATE / 20;

/** Makes quiet and loud passages more equal: engines would cover quiet ones, and loud ones would cover warnings. */
function level({ left, right }: Stereo): void {
  const powers = new Float64Array(Math.ceil(left.length / LEVEL_STEP));
  for (let i = 0; i < left.length; i++) powers[Math.floor(i / LEVEL_STEP)] += left[i] ** 2 + right[i] ** 2;
  // Smoothed forwards and backwards, so that the volume already falls before a loud passage begins.
  smooth(powers);
  smooth(powers.reverse());
  powers.reverse();
  const target = powers.reduce((sum, power) => sum + power, 0) / powers.length;
  const gains = powers.map((power) => Math.min(2, (target / Math.max(power, 1e-9)) ** ((1 - KEPT_RANGE) / 2)));
  for (let i = 0; i < left.length; i++) {
    const place = i / LEVEL_STEP;
    const before = gains[Math.floor(place)];
    const gain = before + ((gains[Math.floor(place) + 1] ?? before) - before) * (place % 1);
    left[i] *= gain;
    right[i] *= gain;
  }
}

function smooth(values: Float64Array): void {
  const share = 1 - Math.exp(-LEVEL_STEP / RATE / LEVEL_SECONDS);
  let value = values[0];
  for (let i = 0; i < values.length; i++) values[i] = value += share * (values[i] - value);
}

/** Turns the sound down shortly before a peak, and up again after it. */
function limit({ left, right }: Stereo, ceiling: number): void {
  const ahead = Math.round(0.004 * RATE);
  const back = 1 - Math.exp(-1 / (0.09 * RATE));
  const needed = new Float32Array(left.length).fill(1);
  for (let i = 0; i < left.length; i++) {
    const peak = Math.max(Math.abs(left[i]), Math.abs(right[i]));
    if (peak > ceiling) {
      for (let k = Math.max(0, i - ahead); k <= i; k++) needed[k] = Math.min(needed[k], ceiling / peak);
    }
  }
  let gain = 1;
  for (let i = 0; i < left.length; i++) {
    gain = needed[i] < gain ? gain + (needed[i] - gain) * 0.08 : gain + (needed[i] - gain) * back;
    const safe = Math.min(gain, ceiling / Math.max(ceiling, Math.abs(left[i]), Math.abs(right[i])));
    left[i] *= safe;
    right[i] *= safe;
  }
}
