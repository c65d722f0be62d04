import { cosmeticRandom } from '../../match/world/random';
import { audio } from './audio';
import { makeNoise, sndVoice, startClip } from './engine';

/*
 * A synthesized sound is a list of layers. Each layer has a tone or a noise, a level and perhaps a filter. Times are in
 * seconds from the start of the layer.
 */

/**
 * How a value changes: `exp` and `lin` reach `value` at the time `at`, `jump` sets it at that time, `hold` keeps the
 * last value until `until`, and `near` approaches `value` from the time `from` on.
 */
type Step =
  | readonly [move: 'exp' | 'lin' | 'jump', value: number, at: number]
  | readonly [move: 'hold', until: number]
  | readonly [move: 'near', value: number, from: number, tau: number];

/** A fixed value, or a first value and the steps that follow. */
type Course = number | readonly [start: number, ...steps: Step[]];

interface Common {
  filter?: readonly [type: BiquadFilterType, hz: Course, q?: number];
  /** Multiples of the sound's level; the faintest value, 0.001, stands for silence and is never scaled. */
  gain: Course;
  /** The layer begins this many seconds after the start of the sound. */
  at?: number;
}

export interface Tone extends Common {
  /** Default: a sine. */
  wave?: OscillatorType;
  hz: Course;
  stop: number;
}

interface Noise extends Common {
  /** The length and the decay of a noise to make, or a finished noise. */
  noise: readonly [seconds: number, decay: number] | AudioBuffer;
  rate?: number;
  /** Switches the level up and down by `depth`, `hz` times a second. */
  chop?: { hz: number; depth: number; stop: number };
}

export type Layer = Tone | Noise;

const SILENCE = 0.001;

// ---------------------------------------------------------------- playing

/**
 * Each sound's layers, mixed into one buffer when the sound is first played, or earlier. A buffer costs far less to
 * play than the layers. Null while a sound is being mixed, and if that has failed.
 */
const tapes = new WeakMap<readonly Layer[], AudioBuffer | null>();

/**
 * Plays the layers as one voice and returns their sources. Without `out`, the sound doesn't come from a point in the
 * world.
 */
export function playLayers(
  layers: readonly Layer[],
  level: number,
  out: AudioNode = audio.battle!,
): AudioScheduledSourceNode[] {
  const tape = tapes.get(layers);
  if (tape === undefined) void keepTape(layers);
  const sources = tape
    ? [startClip(tape, level, 1, out)]
    : layers.map((layer) => startLayer(audio.audioCtx!, layer, level, out));
  sndVoice(sources);
  return sources;
}

/** Mixes a sound into one buffer for the next time it is played. If that fails, its layers are played every time. */
export async function keepTape(layers: readonly Layer[]): Promise<void> {
  tapes.set(layers, null);
  tapes.set(layers, await record(layers, audio.audioCtx!.sampleRate).catch(() => null));
}

/** Picks a random variant of a sound. If there are none yet, the first one is made. */
export function anyTake(takes: (readonly Layer[])[], make: () => readonly Layer[]): readonly Layer[] {
  if (takes.length === 0) takes.push(make());
  return takes[Math.floor(cosmeticRandom() * takes.length)];
}

/** The end is faded out, since a sudden end clicks. */
const FADE_SECONDS = 0.005;

/** Mixes the layers into one buffer at their full level. */
export async function record(layers: readonly Layer[], sampleRate: number): Promise<AudioBuffer> {
  const seconds = Math.max(...layers.map(endOf)) + FADE_SECONDS;
  const studio = new OfflineAudioContext(1, Math.ceil(seconds * sampleRate), sampleRate);
  for (const layer of layers) startLayer(studio, layer, 1, studio.destination);
  const buffer = await studio.startRendering();
  const samples = buffer.getChannelData(0);
  const fade = Math.ceil(FADE_SECONDS * sampleRate);
  for (let i = 1; i <= fade; i++) samples[samples.length - i] *= (i - 1) / fade;
  return buffer;
}

function endOf(layer: Layer): number {
  const at = layer.at ?? 0;
  if (!('noise' in layer)) return at + layer.stop;
  const { noise, rate = 1 } = layer;
  return at + ('duration' in noise ? noise.duration : noise[0]) / rate;
}

// ---------------------------------------------------------------- one layer

/** Starts one layer, which disconnects itself when it has ended. */
export function startLayer(
  ctx: BaseAudioContext,
  layer: Layer,
  level: number,
  out: AudioNode,
): AudioScheduledSourceNode {
  const begin = ctx.currentTime + (layer.at ?? 0);
  const source = 'noise' in layer ? noiseSource(ctx, layer) : toneSource(ctx, layer, begin);
  const gain = new GainNode(ctx);
  follow(gain.gain, layer.gain, begin, level);
  const filter = layer.filter ? filterNode(ctx, layer.filter, begin) : null;
  if (filter) source.connect(filter).connect(gain);
  else source.connect(gain);
  gain.connect(out);
  const chopper = 'noise' in layer && layer.chop ? startChopper(ctx, layer.chop, begin, level, gain.gain) : null;
  source.onended = () => {
    source.disconnect();
    filter?.disconnect();
    gain.disconnect();
    chopper?.disconnect();
  };
  source.start(begin);
  if (!('noise' in layer)) source.stop(begin + layer.stop);
  return source;
}

function noiseSource(ctx: BaseAudioContext, { noise, rate = 1 }: Noise): AudioBufferSourceNode {
  const buffer = 'getChannelData' in noise ? noise : makeNoise(noise[0], noise[1]);
  return new AudioBufferSourceNode(ctx, { buffer, playbackRate: rate });
}

function toneSource(ctx: BaseAudioContext, { wave = 'sine', hz }: Tone, begin: number): OscillatorNode {
  const source = new OscillatorNode(ctx, { type: wave });
  follow(source.frequency, hz, begin);
  return source;
}

function filterNode(ctx: BaseAudioContext, [type, hz, q]: NonNullable<Layer['filter']>, begin: number): AudioNode {
  const filter = new BiquadFilterNode(ctx, q === undefined ? { type } : { type, Q: q });
  follow(filter.frequency, hz, begin);
  return filter;
}

/** Adds a square wave to the level; returns the node that carries the wave. */
function startChopper(
  ctx: BaseAudioContext,
  { hz, depth, stop }: NonNullable<Noise['chop']>,
  begin: number,
  level: number,
  gain: AudioParam,
): AudioNode {
  const square = new OscillatorNode(ctx, { type: 'square', frequency: hz });
  const swing = new GainNode(ctx, { gain: depth * level });
  square.connect(swing).connect(gain);
  square.start(begin);
  square.stop(begin + stop);
  return swing;
}

/** Schedules a course for a parameter of the audio graph. */
function follow(param: AudioParam, course: Course, begin: number, scale = 1): void {
  if (typeof course === 'number') {
    param.value = course * scale;
    return;
  }
  let value = scaled(course[0], scale);
  // Chromium lets a tone that starts between two blocks of samples begin with the value from before `begin`.
  param.value = value;
  param.setValueAtTime(value, begin);
  for (let i = 1; i < course.length; i++) {
    const step = course[i] as Step;
    if (step[0] === 'hold') {
      param.setValueAtTime(value, begin + step[1]);
      continue;
    }
    value = scaled(step[1], scale);
    const at = begin + step[2];
    if (step[0] === 'near') param.setTargetAtTime(value, at, step[3]);
    else if (step[0] === 'jump') param.setValueAtTime(value, at);
    else if (step[0] === 'lin') param.linearRampToValueAtTime(value, at);
    else param.exponentialRampToValueAtTime(value, at);
  }
}

function scaled(value: number, scale: number): number {
  return value === SILENCE ? SILENCE : value * scale;
}
