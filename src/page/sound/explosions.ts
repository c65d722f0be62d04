import { cosmeticRandom } from '../../match/world/random';
import { audio } from './audio';
import { noiseStep, releaseChain, sndAllow, sndAllowAlways, worldChain } from './engine';
import { anyTake, keepTape, type Layer, playLayers, type Tone } from './layers';
import { FAINTEST, sndVol } from './placement';
import { admitSound, between } from './world-sound';

// ---------------------------------------------------------------- explosions

/**
 * The settings of a kind of explosion. Each variant of its sound gets a random value within each `Range`, and one of
 * the `count` values of each `Steps`.
 */
interface Blast {
  kind: 'blast' | 'cannon';
  key: string;
  gap: number;
  /** The variants of the sound that have been made so far. */
  takes: (readonly Layer[])[];
  /** After this time, the explosion's filter is free for another sound. */
  overMs: number;
  length: Steps;
  burst: { decay: number; from: Range; gain: number };
  thump: { from: Range; seconds: Range; gain: number };
  crack: { length: Steps; gain: number };
  crunch: { length: Steps; gain: number };
}
type Range = readonly [from: number, to: number];
type Steps = readonly [base: number, step: number, count: number];

const BIG: Blast = {
  kind: 'blast',
  key: 'bigboom',
  gap: 0.18,
  takes: [],
  overMs: 2600,
  length: [1.3, 0.1, 6],
  burst: { decay: 0.45, from: [300, 460], gain: 1.6 },
  thump: { from: [40, 70], seconds: [0.6, 1.1], gain: 1.4 },
  crack: { length: [0.15, 0.05, 4], gain: 0.5 },
  crunch: { length: [0.4, 0.1, 3], gain: 0.45 },
};

const SMALL: Blast = {
  kind: 'cannon',
  key: 'boom',
  gap: 0.06,
  takes: [],
  overMs: 1200,
  length: [0.4, 0.05, 6],
  burst: { decay: 0.3, from: [550, 850], gain: 0.85 },
  thump: { from: [55, 90], seconds: [0.2, 0.4], gain: 0.6 },
  crack: { length: [0.08, 0.03, 4], gain: 0.35 },
  crunch: { length: [0.15, 0.05, 3], gain: 0.3 },
};

/** How many variants of a sound are made: enough that nobody notices when one is repeated. */
const TAKES = 16;

/** An explosion at a world point; `big` picks the heavy blast. */
export function playExplosion(wx: number, wy: number, big?: boolean): void {
  const blast = big ? BIG : SMALL;
  const volume = admitSound(wx, wy, blast.kind, blast.key, blast.gap);
  if (volume === 0) return;
  const chain = worldChain(wx, wy, blast.kind);
  const layers = anyTake(blast.takes, () => blastLayers(blast));
  playLayers(layers, between(0.85, 1.15) * volume, chain?.input);
  // The chain is released after a fixed time, since any of the layers may be the last to end.
  setTimeout(releaseChain, blast.overMs, chain);
}

/** Makes the variants of explosions and drone roars before the first battle needs them. */
export async function makeTakes(): Promise<void> {
  for (let i = 0; i < TAKES; i++) {
    await addTake(SMALL.takes, blastLayers(SMALL));
    await addTake(BIG.takes, blastLayers(BIG));
    await addTake(roars, roarLayers());
  }
}

async function addTake(takes: (readonly Layer[])[], take: readonly Layer[]): Promise<void> {
  await keepTape(take);
  takes.push(take);
}

/**
 * Every explosion has the burst, and big ones also have the thump and the shrapnel. Chance decides about the other
 * layers.
 */
function blastLayers(blast: Blast): Layer[] {
  const isBig = blast === BIG;
  const pitch = between(0.8, 1.2);
  const variant = cosmeticRandom();
  const layers = [burst(blast, pitch)];
  if (isBig || variant > 0.3) layers.push(thump(blast, pitch, variant < 0.5 ? 'sine' : 'triangle'));
  if (isBig || variant > 0.5) layers.push(shrapnel(blast));
  if (variant > 0.6) layers.push(crunch(blast));
  if (isBig && variant < 0.3) layers.push(rumble());
  return layers;
}

function burst({ length, burst: { decay, from, gain } }: Blast, rate: number): Layer {
  const seconds = noiseStep(...length);
  return {
    noise: [seconds, decay * noiseStep(0.85, 0.06, 5)],
    rate,
    filter: ['lowpass', [between(...from), ['exp', between(40, 80), seconds]]],
    gain,
  };
}

function thump({ thump: { from, seconds, gain } }: Blast, pitch: number, wave: OscillatorType): Tone {
  const length = between(...seconds);
  return {
    wave,
    hz: [between(...from) * pitch, ['exp', between(15, 25), length]],
    gain: [gain, ['exp', 0.001, length + 0.05]],
    stop: length + 0.06,
  };
}

function shrapnel({ crack: { length, gain } }: Blast): Layer {
  return {
    at: between(0, 0.06),
    noise: [noiseStep(...length), noiseStep(0.08, 0.02, 4)],
    rate: between(0.9, 1.5),
    filter: ['highpass', between(1800, 3000)],
    gain,
  };
}

function crunch({ crunch: { length, gain } }: Blast): Layer {
  return {
    noise: [noiseStep(...length), noiseStep(0.2, 0.05, 3)],
    rate: between(0.7, 1.2),
    filter: ['bandpass', between(400, 800), between(0.4, 1)],
    gain,
  };
}

function rumble(): Tone {
  return {
    wave: 'sawtooth',
    hz: [between(30, 50), ['hold', 0.1], ['exp', 12, 1.2]],
    filter: ['lowpass', 80],
    gain: [0, ['lin', 0.35, 0.15], ['exp', 0.001, 1.3]],
    stop: 1.3,
  };
}

// ---------------------------------------------------------------- impacts

/** A strategic strike is heard at least this loud, wherever it lands. */
const SILO_LEAST = 0.5;

/**
 * The impact of a missile or a death ray. `silo` marks a strategic missile: its impact is heard everywhere, however
 * many sounds are playing.
 */
export function playMissileImpact(wx: number, wy: number, silo?: boolean): void {
  if (!audio.audioCtx || audio.audioMuted) return;
  const kind = silo ? 'nuke' : 'blast';
  const volume = Math.max(silo ? SILO_LEAST : 0, sndVol(wx, wy, kind));
  if (volume < FAINTEST || !(silo ? sndAllowAlways('strike', 0.4) : sndAllow('impact', 0.4))) return;
  const chain = worldChain(wx, wy, kind);
  const [rumbling] = playLayers(IMPACT, volume, chain?.input);
  rumbling.addEventListener('ended', () => releaseChain(chain));
}

/** A long rumble, which ends last, and a tone that falls very low. */
const IMPACT: readonly Layer[] = [
  { noise: [2.2, 0.5], filter: ['lowpass', [500, ['exp', 40, 2.2]]], gain: 2 },
  { hz: [45, ['exp', 12, 1.2]], gain: [1.8, ['exp', 0.001, 1.3]], stop: 1.35 },
];

/** A torpedo that explodes under water. */
export function playTorpedoHit(wx: number, wy: number): void {
  const volume = admitSound(wx, wy, 'cannon', 'torphit', 0.1);
  if (volume > 0) playLayers(UNDERWATER, volume);
}

const UNDERWATER: readonly Layer[] = [
  { hz: [80, ['exp', 24, 0.45]], gain: [0.9, ['exp', 0.001, 0.5]], stop: 0.52 },
  { noise: [0.5, 0.4], filter: ['lowpass', [700, ['exp', 120, 0.45]]], gain: 0.9 },
  { noise: [0.3, 0.35], filter: ['highpass', 1800], gain: [0.001, ['lin', 0.35, 0.06], ['exp', 0.001, 0.3]] },
];

// ---------------------------------------------------------------- the Shadow Drone

const ROAR_SECONDS = 0.32;
/**
 * Roars whose volume is below this aren't played. The limit is higher than `FAINTEST`, since a drone roars several
 * times a second.
 */
const ROAR_FAINTEST = 0.05;

const roars: (readonly Layer[])[] = [];

/** One burst of a Shadow Drone's roar. */
export function playShadowDroneBuzz(wx: number, wy: number): void {
  const volume = sndVol(wx, wy, 'engine');
  if (volume >= ROAR_FAINTEST && sndAllow('drone_buzz', 0.15)) playLayers(anyTake(roars, roarLayers), volume);
}

function roarLayers(): Layer[] {
  return [
    {
      noise: droneNoise(ROAR_SECONDS),
      filter: ['lowpass', between(900, 1100), 0.8],
      gain: [0.05, ['lin', 0.08, 0.05], ['lin', 0.06, 0.224], ['lin', 0.001, ROAR_SECONDS]],
    },
    thrust(between(42, 50), between(38, 50)),
    thrust(between(120, 150), between(105, 130)),
  ];
}

function thrust(from: number, to: number): Tone {
  return {
    wave: 'sawtooth',
    hz: [from, ['lin', to, ROAR_SECONDS]],
    filter: ['bandpass', 100, 1.2],
    gain: [0.035, ['lin', 0.05, 0.06], ['lin', 0.001, ROAR_SECONDS]],
    stop: ROAR_SECONDS,
  };
}

let droneNoiseBuf: AudioBuffer | null = null;

/** Noise that doesn't die away; all bursts share it. */
function droneNoise(dur: number): AudioBuffer {
  const { sampleRate } = audio.audioCtx!;
  const length = Math.round(sampleRate * dur);
  if (droneNoiseBuf?.length === length && droneNoiseBuf.sampleRate === sampleRate) return droneNoiseBuf;
  droneNoiseBuf = new AudioBuffer({ length, sampleRate });
  const samples = droneNoiseBuf.getChannelData(0);
  for (let i = 0; i < length; i++) samples[i] = cosmeticRandom() * 2 - 1;
  return droneNoiseBuf;
}
