import { audio } from '../../src/page/sound/audio';

/** A value of the fake graph: it keeps the last one that it was told, and the highest on its course. */
class Param {
  value: number;
  top = 0;
  constructor(value = 0) {
    this.value = value;
  }
  setValueAtTime(value: number) {
    this.value = value;
    this.top = Math.max(this.top, value);
  }
  linearRampToValueAtTime(value: number) {
    this.top = Math.max(this.top, value);
  }
  exponentialRampToValueAtTime() {}
  setTargetAtTime(value: number) {
    this.setValueAtTime(value);
  }
  cancelScheduledValues() {}
}

/** Any node of the fake graph. */
class FakeNode {
  gain: Param;
  frequency = new Param();
  pan = new Param();
  out: FakeNode | null = null;
  onended: (() => void) | null = null;
  constructor(
    private ctx: unknown,
    { gain = 1 }: { gain?: number } = {},
  ) {
    this.gain = new Param(gain);
  }
  connect(to: FakeNode) {
    this.out = to;
    return to;
  }
  disconnect() {}
  addEventListener() {}
  start() {
    // Sounds in the studio are recorded, not played.
    if (this.ctx === audio.audioCtx) playing.push(this);
  }
  stop() {}
}

/** Every source that was started and hasn't ended. */
export const playing: FakeNode[] = [];

/** Ends all sounds that are playing. */
export function endSounds(): void {
  for (const source of playing.splice(0)) source.onended?.();
}

/** How loud a source is, how far to the right or, below 0, to the left, and up to which frequency it is heard. */
export function heardFrom(source: FakeNode): { level: number; pan: number; cutoff: number } {
  const sound = { level: 1, pan: 0, cutoff: 20_000 };
  for (let node: FakeNode | null = source; node; node = node.out) {
    sound.level *= node.gain.top || node.gain.value;
    sound.pan += node.pan.value;
    // The last filter is the one for the distance.
    sound.cutoff = node.frequency.value || sound.cutoff;
  }
  return sound;
}

/** Gives the engine a sound graph whose clock the test sets: Node has none. */
export function fakeSoundGraph(): { currentTime: number } {
  const names = ['GainNode', 'BiquadFilterNode', 'StereoPannerNode', 'OscillatorNode', 'AudioBufferSourceNode'];
  for (const name of names) Object.assign(globalThis, { [name]: FakeNode });
  const AudioBuffer = class {
    length: number;
    duration: number;
    constructor(options: { length: number; sampleRate: number }) {
      this.length = options.length;
      this.duration = options.length / options.sampleRate;
    }
    getChannelData = () => new Float32Array(this.length);
  };
  // Without an `OfflineAudioContext`, sounds can't be mixed in advance, so each plays as separate layers.
  Object.assign(globalThis, { AudioBuffer, OfflineAudioContext: undefined });
  const audioCtx = { currentTime: 0, sampleRate: 100, state: 'running' };
  Object.assign(audio, { audioCtx, masterGain: new FakeNode(audioCtx), battle: new FakeNode(audioCtx) });
  return audioCtx;
}

/** From now on, sounds are mixed down when they are first played, and recordings can be made. */
export function openStudio(): void {
  Object.assign(globalThis, {
    OfflineAudioContext: class {
      currentTime = 0;
      destination = new FakeNode(this);
      constructor(
        _channels: number,
        public length: number,
        public sampleRate: number,
      ) {}
      startRendering = async () => new AudioBuffer(this);
    },
  });
}
