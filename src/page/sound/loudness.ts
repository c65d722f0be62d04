/** The usual loudness of a recording, measured as the mean level of its loudest part. */
const LOUDNESS = 0.14;
/** The length of a recording's loudest part: about as long as the ear takes to judge a loudness. */
const WINDOW_SECONDS = 0.4;
/**
 * The highest peak that a recording may get. Short cracks reach it: they would need a far higher peak to seem as loud
 * as a blast.
 */
const HIGHEST_PEAK = 1.4;

/**
 * Brings a recording to the loudness of all others, or to a multiple of it. Peaks don't tell the loudness: a held note
 * is far louder than a shot with the same peak.
 */
export async function evenOut(buffer: AudioBuffer, multiple = 1): Promise<AudioBuffer> {
  const weighed = (await weigh(buffer)).getChannelData(0);
  const samples = buffer.getChannelData(0);
  const gain = Math.min(
    (multiple * LOUDNESS) / loudestLevel(weighed, buffer.sampleRate),
    HIGHEST_PEAK / peakOf(samples),
  );
  for (let i = 0; i < samples.length; i++) samples[i] *= gain;
  return buffer;
}

/** The sound weighted like human hearing, which is better for treble and poor for the deepest bass. */
function weigh(buffer: AudioBuffer): Promise<AudioBuffer> {
  const studio = new OfflineAudioContext(1, buffer.length, buffer.sampleRate);
  const source = new AudioBufferSourceNode(studio, { buffer });
  source
    .connect(new BiquadFilterNode(studio, { type: 'highshelf', frequency: 1700, gain: 4 }))
    .connect(new BiquadFilterNode(studio, { type: 'highpass', frequency: 38, Q: -6 }))
    .connect(studio.destination);
  source.start();
  return studio.startRendering();
}

function loudestLevel(samples: Float32Array, sampleRate: number): number {
  const length = Math.round(WINDOW_SECONDS * sampleRate);
  let sum = 0;
  let loudest = 0;
  for (let i = 0; i < samples.length; i++) {
    sum += samples[i] ** 2;
    if (i >= length) sum -= samples[i - length] ** 2;
    loudest = Math.max(loudest, sum);
  }
  return Math.sqrt(loudest / length);
}

function peakOf(samples: Float32Array): number {
  let peak = 0;
  for (const sample of samples) peak = Math.max(peak, Math.abs(sample));
  return peak;
}
