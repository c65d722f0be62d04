import { audio } from './audio';
import { resumeAudio } from './engine';
import { makeTakes } from './explosions';
import { makeRecordings } from './recordings';
import { loadSpeech } from './speech';
import { playPendingWelcome } from './voices';

/** The limiter turns down only sounds that are louder than this. */
const LIMIT_DB = -3;
/** With the settings in `initAudio`, the browser's limiter also makes all sounds louder. This factor undoes that. */
const LIMIT_MAKEUP = 0.821;

/** While somebody speaks, the battle is quieter above this frequency. Lower sounds don't cover the words. */
const THUNDER_HZ = 200;

/** Makes the audio graph and starts making the recordings. On a machine without sound, the game is silent. */
export function initAudio(): void {
  if (audio.audioCtx || typeof AudioContext === 'undefined') return;
  let ctx: AudioContext;
  try {
    ctx = new AudioContext();
  } catch {
    return;
  }
  const masterGain = new GainNode(ctx, { gain: audio.audioMuted ? 0 : audio.masterVolume });
  const limiter = new DynamicsCompressorNode(ctx, {
    threshold: LIMIT_DB,
    knee: 0,
    ratio: 20,
    attack: 0.002,
    release: 0.12,
  });
  masterGain
    .connect(limiter)
    .connect(new GainNode(ctx, { gain: LIMIT_MAKEUP }))
    .connect(ctx.destination);
  const battle = new BiquadFilterNode(ctx, { type: 'highshelf', frequency: THUNDER_HZ, gain: 0 });
  battle.connect(masterGain);
  Object.assign(audio, { audioCtx: ctx, masterGain, battle });
  // Browsers keep a page silent until the player has done something.
  window.addEventListener('mousedown', resumeAudio);
  window.addEventListener('keydown', resumeAudio);
  void loadSpeech(ctx).then(playPendingWelcome);
  void makeRecordings(ctx.sampleRate).then(makeTakes);
}
