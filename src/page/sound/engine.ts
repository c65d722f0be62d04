import { cosmeticRandom } from '../../match/world/random';
import { audio } from './audio';
import { type SoundClass, sndCutoff, sndPan } from './placement';

/** Resumes a suspended audio graph. */
export function resumeAudio(): void {
  // A browser that still refuses is asked again at the next click.
  if (audio.audioCtx?.state === 'suspended') audio.audioCtx.resume().catch(() => {});
}

// ---------------------------------------------------------------- who may sound

export const MAX_CONCURRENT_SOUNDS = 24;

/** When a sound with each key was last allowed, in seconds of the audio clock. */
const sndCooldown = new Map<string, number>();

/** Allows a sound unless too many play, or one with its key was allowed less than `gap` seconds ago. */
export function sndAllow(key: string, gap: number): boolean {
  return audio.activeSoundCount < MAX_CONCURRENT_SOUNDS && sndAllowAlways(key, gap);
}

/** Like `sndAllow`, but ignores how many sounds are playing. Used for sounds that the player has to hear. */
export function sndAllowAlways(key: string, gap: number): boolean {
  if (!audio.audioCtx) return false;
  const now = audio.audioCtx.currentTime;
  if ((sndCooldown.get(key) ?? 0) + gap > now) return false;
  sndCooldown.set(key, now);
  return true;
}

/** Counts the layers of one sound as one voice until the last has ended. */
export function sndVoice(layers: readonly AudioScheduledSourceNode[]): void {
  if (layers.length === 0) return;
  audio.activeSoundCount++;
  let playing = layers.length;
  for (const layer of layers) {
    const release = layer.onended;
    layer.onended = (event) => {
      release?.call(layer, event);
      if (--playing === 0) endVoice();
    };
  }
}

function endVoice(): void {
  audio.activeSoundCount = Math.max(0, audio.activeSoundCount - 1);
}

// ---------------------------------------------------------------- a place in the world

/** A filter and a panner that put one sound at its place. */
interface WorldChain {
  /** Where the sound enters. */
  input: AudioNode;
  lp: BiquadFilterNode;
  pan: StereoPannerNode | null;
}

const IDLE_CHAINS = 48;
const sndChains: WorldChain[] = [];

/**
 * A chain with the settings for a sound at this point. They don't change while the sound plays, even if the camera
 * moves.
 */
export function worldChain(wx: number, wy: number, kind?: SoundClass): WorldChain | null {
  if (!audio.audioCtx) return null;
  const chain = sndChains.pop() ?? newChain(audio.audioCtx);
  chain.lp.frequency.value = sndCutoff(wx, wy, kind);
  if (chain.pan) chain.pan.pan.value = sndPan(wx);
  return chain;
}

function newChain(ctx: AudioContext): WorldChain {
  const lp = new BiquadFilterNode(ctx, { type: 'lowpass', Q: 0.7 });
  const pan = typeof StereoPannerNode === 'undefined' ? null : new StereoPannerNode(ctx);
  if (pan) lp.connect(pan);
  (pan ?? lp).connect(audio.battle!);
  return { input: lp, lp, pan };
}

export function releaseChain(chain: WorldChain | null): void {
  if (!chain) return;
  if (sndChains.length < IDLE_CHAINS) {
    sndChains.push(chain);
    return;
  }
  chain.lp.disconnect();
  chain.pan?.disconnect();
}

// ---------------------------------------------------------------- recordings

/**
 * Plays a recording as one voice. With a point, it is muffled and panned as if it came from there; `volume` must
 * already include the distance.
 */
export function playBuf(
  buffer: AudioBuffer,
  volume: number,
  rate?: number,
  wx?: number,
  wy?: number,
  kind?: SoundClass,
): AudioBufferSourceNode {
  const chain = wx === undefined ? null : worldChain(wx, wy!, kind);
  const source = startClip(buffer, volume, rate, chain?.input, () => {
    endVoice();
    releaseChain(chain);
  });
  audio.activeSoundCount++;
  return source;
}

/** A playing recording and the node that sets its level. */
export type Clip = AudioBufferSourceNode & { level: GainNode };

/** Plays a recording without counting it in `activeSoundCount`. */
export function startClip(
  buffer: AudioBuffer,
  volume: number,
  rate = 1,
  out: AudioNode = audio.battle!,
  onEnd?: () => void,
): Clip {
  const ctx = audio.audioCtx!;
  const source = new AudioBufferSourceNode(ctx, { buffer, playbackRate: rate || 1 });
  const level = new GainNode(ctx, { gain: volume });
  source.connect(level).connect(out);
  source.onended = () => {
    source.disconnect();
    level.disconnect();
    onEnd?.();
  };
  source.start();
  return Object.assign(source, { level });
}

// ---------------------------------------------------------------- noise

/** About 16 MB, which is enough for all noises of a great battle. */
const NOISE_CACHE_MAX_SAMPLES = 4_100_000;

/** The noises that are kept, the one used least recently first. */
const noiseBufCache = new Map<string, AudioBuffer>();
let noiseCacheSamples = 0;

/** `duration` seconds of fading white noise. After the share `decay` of that time, 37 % of the level is left. */
export function makeNoise(duration: number, decay: number): AudioBuffer {
  const seconds = noiseArgument(duration);
  const share = noiseArgument(decay);
  const key = `${seconds}_${share}`;
  const kept = noiseBufCache.get(key);
  if (kept) noiseBufCache.delete(key);
  const buffer = kept ?? fadingNoise(seconds, share);
  noiseBufCache.set(key, buffer);
  if (!kept) {
    noiseCacheSamples += buffer.length;
    dropOldNoise();
  }
  return buffer;
}

function noiseArgument(value: number): number {
  const rounded = quantNoise(value);
  return rounded > 0 ? rounded : 0.01;
}

/** Rounds to two decimals, so that similar sounds can share a noise. */
function quantNoise(value: number): number {
  return Math.round(value * 100) / 100;
}

/** Picks one of `count` values from `base` upwards at random. So sounds vary, but need only a few noises. */
export function noiseStep(base: number, step: number, count: number): number {
  return base + step * Math.floor(cosmeticRandom() * count);
}

function fadingNoise(seconds: number, share: number): AudioBuffer {
  const { sampleRate } = audio.audioCtx!;
  const length = Math.ceil(sampleRate * seconds);
  const buffer = new AudioBuffer({ length, sampleRate });
  const samples = buffer.getChannelData(0);
  const fade = Math.exp(-1 / (length * share));
  let level = 1;
  for (let i = 0; i < length; i++) {
    samples[i] = (cosmeticRandom() * 2 - 1) * level;
    level *= fade;
  }
  return buffer;
}

function dropOldNoise(): void {
  for (const [key, { length }] of noiseBufCache) {
    if (noiseCacheSamples <= NOISE_CACHE_MAX_SAMPLES || noiseBufCache.size === 1) return;
    noiseBufCache.delete(key);
    noiseCacheSamples -= length;
  }
}
