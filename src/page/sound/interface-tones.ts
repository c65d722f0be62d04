import { audio } from './audio';
import { type Layer, startLayer, type Tone } from './layers';

/** Seconds before a tone may repeat, so that many completions or losses at once give a single tone. */
const REPEAT_GAP = 0.3;

/** When each tone was last played, in seconds of the audio clock. */
const lastUIPlayTime = new Map<string, number>();

/** Plays a tone of the interface, which doesn't come from a point in the world. */
export function playUI(tone: string): void {
  const { audioCtx, audioMuted, masterGain } = audio;
  if (!audioCtx || audioMuted) return;
  const now = audioCtx.currentTime;
  const last = lastUIPlayTime.get(tone);
  if (last !== undefined && now - last < REPEAT_GAP) return;
  lastUIPlayTime.set(tone, now);
  for (const note of TONES.get(tone) ?? []) startLayer(audioCtx, note, 1, masterGain!);
}

function note(at: number, hz: Tone['hz'], gain: number, fade: number, wave?: OscillatorType): Tone {
  return { at, wave, hz, gain: [gain, ['exp', 0.001, fade]], stop: fade + 0.02 };
}

/** Equally long notes, which start `gap` seconds apart. */
function run(notes: readonly number[], gap: number, gain: number, fade: number, wave?: OscillatorType): Tone[] {
  return notes.map((hz, i) => note(i * gap, hz, gain, fade, wave));
}

/** A falling wail, played twice. */
const BASE_ATTACK: readonly Layer[] = [0, 0.3].map((at) => ({
  at,
  wave: 'sawtooth',
  hz: [880, ['exp', 520, 0.24]],
  gain: [0.001, ['lin', 0.1, 0.02], ['exp', 0.001, 0.26]],
  stop: 0.28,
}));

const TONES: ReadonlyMap<string, readonly Layer[]> = new Map([
  ['select', [note(0, [520, ['jump', 780, 0.04]], 0.12, 0.12)]],
  ['click', [{ ...note(0, 900, 0.08, 0.05), stop: 0.06 }]],
  ['error', [note(0, [220, ['jump', 160, 0.09]], 0.1, 0.2, 'square')]],
  ['complete', run([523, 659, 784, 1047], 0.1, 0.13, 0.18)],
  ['unitready', run([660, 880], 0.1, 0.11, 0.14)],
  ['alert', run([660, 660], 0.28, 0.14, 0.2, 'square')],
  ['baseattack', BASE_ATTACK],
  ['notify', [note(0, [880, ['jump', 1100, 0.07]], 0.09, 0.18)]],
  ['victory', run([523, 659, 784, 1047, 1319], 0.15, 0.16, 0.35).map((tone) => ({ ...tone, stop: 0.38 }))],
  ['defeat', run([440, 349, 294, 220], 0.22, 0.14, 0.4, 'sawtooth')],
]);
