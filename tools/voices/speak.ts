import { join } from 'node:path';
import { readWave, runProgram } from '../music/sampler';
import { RATE } from '../music/signal';
import type { Speaker } from './speakers';

/** The synthesizer's samples per second. */
const VOICE_RATE = 16000;
/** A voice begins and ends where it is louder than this share of its peak. */
const SILENCE = 0.02;

/** Returns a line as the speaker says it, without any radio. The temporary files for this go into `folder`. */
export async function speak(
  { voice, hz, liltHz, pace, size }: Speaker,
  line: string,
  folder: string,
): Promise<Float32Array> {
  const raw = join(folder, 'raw.wav');
  const wave = join(folder, 'voice.wav');
  // The voice is slowed down by `size` below, to sound bigger. Pitch and pace are corrected for that here.
  const features = {
    int_f0_target_mean: hz * size,
    int_f0_target_stddev: liltHz * size,
    duration_stretch: pace / size,
  };
  const settings = Object.entries(features).flatMap(([name, value]) => ['--setf', `${name}=${value.toFixed(3)}`]);
  await runProgram('flite', ['-voice', voice, ...settings, '-t', line, '-o', raw]);
  const resized = `asetrate=${Math.round(VOICE_RATE / size)},aresample=${RATE}`;
  await runProgram('ffmpeg', ['-y', '-v', 'error', '-i', raw, '-af', resized, '-ac', '2', '-c:a', 'pcm_f32le', wave]);
  return withoutSilence(readWave(wave).left);
}

function withoutSilence(voice: Float32Array): Float32Array {
  const least = SILENCE * voice.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);
  const isHeard = (sample: number) => Math.abs(sample) > least;
  return voice.slice(voice.findIndex(isHeard), voice.findLastIndex(isHeard) + 1);
}
