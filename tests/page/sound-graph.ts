import { audio } from '../../src/page/sound/audio';

/** An audio parameter of the fake graph. It keeps the value that was set last, and the highest so far. */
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
    // Sounds in an `OfflineAudioContext` are recorded, not played.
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

/** The volume of a source, its place from left (-1) to right (1), and the highest frequency that is heard. */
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

/** Gives the game a fake sound graph, since Node has none. Tests set its clock through the returned object. */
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

/** Adds a fake `OfflineAudioContext`, which the game needs to record sounds. */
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
