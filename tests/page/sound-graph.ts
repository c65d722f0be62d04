import { audio } from '../../src/page/sound/audio';

/** An audio parameter of the fake graph. It keeps the value that was set last. */
class Param {
  value = 0;
  setValueAtTime(value: number) {
    this.value = value;
  }
  linearRampToValueAtTime() {}
  exponentialRampToValueAtTime() {}
  setTargetAtTime(value: number) {
    this.value = value;
  }
  cancelScheduledValues() {}
}

/** Any node of the fake graph. */
class FakeNode {
  gain = new Param();
  frequency = new Param();
  pan = new Param();
  out: FakeNode | null = null;
  onended: (() => void) | null = null;
  constructor(_ctx: unknown, options: { gain?: number } = {}) {
    this.gain.value = options.gain ?? 1;
  }
  connect(to: FakeNode) {
    this.out = to;
    return to;
  }
  disconnect() {}
  addEventListener() {}
  start() {
    playing.push(this);
  }
  stop() {}
}

/** Every source that was started and hasn't ended. */
export const playing: FakeNode[] = [];

/** Ends all sounds that are playing. */
export function endSounds(): void {
  for (const source of playing.splice(0)) source.onended?.();
}

/** Gives the game a fake sound graph, since Node has none. Tests set its clock through the returned object. */
export function fakeSoundGraph(): { currentTime: number } {
  const names = ['GainNode', 'BiquadFilterNode', 'StereoPannerNode', 'OscillatorNode', 'AudioBufferSourceNode'];
  for (const name of names) Object.assign(globalThis, { [name]: FakeNode });
  const AudioBuffer = class {
    length: number;
    constructor(options: { length: number }) {
      this.length = options.length;
    }
    getChannelData = () => new Float32Array(this.length);
  };
  // Without an `OfflineAudioContext`, sounds can't be mixed in advance, so each plays as separate layers.
  Object.assign(globalThis, { AudioBuffer, OfflineAudioContext: undefined });
  const audioCtx = { currentTime: 0, sampleRate: 100, state: 'running' };
  Object.assign(audio, { audioCtx, masterGain: new FakeNode(audioCtx), battle: new FakeNode(audioCtx) });
  return audioCtx;
}
