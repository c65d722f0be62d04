import { audio } from '../../src/page/sound/audio';

/** A value of the fake graph: it keeps the last one that it was told. */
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

/** Lets everything that plays come to its end. */
export function endSounds(): void {
  for (const source of playing.splice(0)) source.onended?.();
}

/** Gives the engine a sound graph whose clock the test sets: Node has none. */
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
  // Without a studio no sound is mixed down, and each is heard in its layers.
  Object.assign(globalThis, { AudioBuffer, OfflineAudioContext: undefined });
  const audioCtx = { currentTime: 0, sampleRate: 100, state: 'running' };
  Object.assign(audio, { audioCtx, masterGain: new FakeNode(audioCtx), battle: new FakeNode(audioCtx) });
  return audioCtx;
}
