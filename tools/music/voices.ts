import { chanceFrom, clamp, type Part, type PlayedNote, swellAt } from './perform';
import { filter, movingLowpass, RATE, type Stereo } from './signal';

/* Synthesized voices. They have few high frequencies, since the sounds of the battle lie between 1 and 4 kHz. */

/** Plays a part and adds its sound to `out`. */
type Voice = (part: Part, out: Stereo) => void;

export type VoiceName = 'sub' | 'engine' | 'pulse' | 'bell' | 'reactor' | 'drone' | 'foghorn' | 'wind' | 'sea';

export const voices: Readonly<Record<VoiceName, Voice>> = {
  sub: eachNote(0.15, playSub),
  engine: eachNote(0.12, playEngine),
  pulse: eachNote(0.5, playPulse),
  bell: eachNote(5, playBell),
  reactor: eachNote(2, playReactor),
  drone: eachNote(3, playDrone),
  foghorn: eachNote(1.2, playFoghorn),
  wind: (part, out) => playAir(part, out, WIND),
  sea: (part, out) => playAir(part, out, SEA),
};

/** What a note needs while it sounds; times are seconds from its beginning. */
interface Sounding {
  hz: number;
  seconds: number;
  loudness: number;
  /** The loudness that the part has at this time of the note. */
  swell: (time: number) => number;
  chance: () => number;
}

/**
 * Makes a voice from `begin`, which starts a note and returns its sound as a function of time. The sound is played
 * until `ringSeconds` after the note's end.
 */
function eachNote(
  ringSeconds: number,
  begin: (note: Sounding) => (time: number) => readonly [left: number, right: number],
): Voice {
  return ({ name, notes, swell }, out) => {
    const chance = chanceFrom(name);
    for (const note of notes) {
      const seconds = note.end - note.start;
      const sound = begin({
        hz: hertz(note),
        seconds,
        loudness: note.loudness,
        swell: smoothSwell(swell, note.start),
        chance,
      });
      const first = Math.round(note.start * RATE);
      const last = Math.min(out.left.length, Math.round((note.end + ringSeconds) * RATE));
      for (let i = first; i < last; i++) {
        const [left, right] = sound((i - first) / RATE);
        out.left[i] += left;
        out.right[i] += right;
      }
    }
  };
}

/** Looks up the loudness only every 10 ms, because it changes slowly. */
function smoothSwell(swell: Part['swell'], start: number): (time: number) => number {
  let level = swellAt(swell, start);
  let next = 0;
  return (time) => {
    if (time >= next) {
      level = swellAt(swell, start + time);
      next = time + 0.01;
    }
    return level;
  };
}

function hertz({ pitch }: PlayedNote): number {
  return 440 * 2 ** ((pitch - 69) / 12);
}

// ---------------------------------------------------------------- basses and figures

function playSub({ hz, seconds, loudness }: Sounding): (time: number) => readonly [number, number] {
  return (time) => {
    const phase = 2 * Math.PI * hz * time;
    const tone = Math.sin(phase) + 0.22 * Math.sin(2 * phase) + 0.08 * Math.sin(3 * phase);
    const sample = tone * loudness ** 1.5 * edge(time, seconds, 0.012, 0.1) * 0.4;
    return [sample, sample];
  };
}

/** A running engine: two sawtooth waves that are bright at the start of each note, then muffled. */
function playEngine({ hz, seconds, loudness }: Sounding): (time: number) => readonly [number, number] {
  const saw = sawtooth(hz);
  const twin = sawtooth(hz * 1.004);
  const lowpass = movingLowpass();
  const second = movingLowpass();
  return (time) => {
    const open = 90 + hz * 1.2 + 1100 * loudness ** 2 * Math.exp(-time / 0.16);
    const raw = saw() + 0.7 * twin() + 0.8 * Math.sin(2 * Math.PI * hz * time);
    const tone = second(lowpass(raw, open, 0.9), open * 1.3, 1.4);
    const body = 0.55 + 0.45 * Math.exp(-time / 0.12);
    const sample = Math.tanh(tone * 1.1) * loudness ** 1.4 * body * edge(time, seconds, 0.004, 0.07) * 0.4;
    return [sample, sample];
  };
}

/** A soft plucked note, for patterns that repeat for a long time. */
function playPulse({ hz, seconds, loudness, chance }: Sounding): (time: number) => readonly [number, number] {
  const saw = sawtooth(hz);
  const lowpass = movingLowpass();
  const second = movingLowpass();
  const side = (chance() - 0.5) * 0.5;
  const decay = 0.14 + 0.12 * loudness;
  return (time) => {
    const open = 160 + hz * 0.9 + 1500 * loudness ** 2 * Math.exp(-time / 0.07);
    const raw = saw() * 0.6 + Math.sin(2 * Math.PI * hz * time);
    const tone = second(lowpass(raw, open, 1), open, 1.5);
    const sample = tone * loudness ** 1.4 * Math.exp(-time / decay) * edge(time, seconds + 0.3, 0.003, 0.2) * 0.5;
    return [sample * (1 - side), sample * (1 + side)];
  };
}

/** The tones of a cast bell: frequency as a multiple of its pitch, loudness, and seconds of decay. */
const BELL_TONES = [
  [0.5, 0.5, 3.2],
  [1, 1, 2.1],
  [1.19, 0.55, 1.3],
  [1.5, 0.25, 0.9],
  [2, 0.45, 0.8],
  [2.68, 0.16, 0.35],
] as const;

/** A buoy's bell, which rings on after its note. */
function playBell({ hz, loudness }: Sounding): (time: number) => readonly [number, number] {
  return (time) => {
    let left = 0;
    let right = 0;
    for (const [ratio, gain, decay] of BELL_TONES) {
      const level = gain * Math.exp(-time / decay);
      left += level * Math.sin(2 * Math.PI * hz * ratio * time);
      right += level * Math.sin(2 * Math.PI * (hz * ratio + 0.35) * time);
    }
    const level = loudness ** 1.5 * Math.min(1, time / 0.004) * 0.25;
    return [left * level, right * level];
  };
}

// ---------------------------------------------------------------- surfaces

const SPREAD_CENTS = [-11, -6.5, -2, 2.6, 6, 10.5];

/** A soft, wide sound of several sawtooth waves, which is brighter when it is louder. */
function playReactor({ hz, seconds, swell, chance }: Sounding): (time: number) => readonly [number, number] {
  const saws = SPREAD_CENTS.map((cents) => sawtooth(hz * 2 ** (cents / 1200), chance()));
  const left = movingLowpass();
  const right = movingLowpass();
  const breath = 0.05 + 0.06 * chance();
  const offset = chance() * 7;
  return (time) => {
    const loudness = swell(time);
    const open = 200 + 750 * loudness ** 1.5 + 130 * Math.sin(2 * Math.PI * breath * time + offset);
    let odd = 0;
    let even = 0;
    for (let i = 0; i < saws.length; i += 2) {
      odd += saws[i]();
      even += saws[i + 1]();
    }
    const level = loudness ** 1.5 * edge(time, seconds, 0.9, 1.8) * 0.16;
    return [left(odd + even * 0.3, open, 1.3) * level, right(even + odd * 0.3, open, 1.3) * level];
  };
}

/** A deep hum of two tones with slightly different pitches. Their timbres change slowly, each at its own speed. */
function playDrone({ hz, seconds, swell, chance }: Sounding): (time: number) => readonly [number, number] {
  const drift = [0.031 + 0.02 * chance(), 0.047 + 0.02 * chance()];
  const beat = 0.11 + 0.1 * chance();
  return (time) => {
    const loudness = swell(time);
    const level = loudness ** 1.5 * edge(time, seconds, 2.2, 2.8) * 0.25;
    const [a, b] = drift.map((slow, i) => {
      const depth = (0.4 + 1.6 * loudness) * (1 + Math.sin(2 * Math.PI * slow * time + i));
      const phase = 2 * Math.PI * (hz + (i - 0.5) * beat) * time;
      return Math.sin(phase + depth * Math.sin(phase * 2) * 0.5) + 0.3 * Math.sin(phase * 1.5 + i);
    });
    return [(a + 0.3 * b) * level, (b + 0.3 * a) * level];
  };
}

/** A distant ship's horn: it slides up to its pitch, and slowly becomes louder. */
function playFoghorn({ hz, seconds, loudness, chance }: Sounding): (time: number) => readonly [number, number] {
  const reeds = [0.997, 1, 1.0035].map((detune) => ({ detune, phase: chance() }));
  const lowpass = movingLowpass();
  return (time) => {
    const bend = 1 - 0.035 * Math.exp(-time / 0.25);
    let raw = 0;
    for (const reed of reeds) {
      reed.phase = (reed.phase + (hz * bend * reed.detune) / RATE) % 1;
      raw += 2 * reed.phase - 1;
    }
    const open = 140 + 500 * loudness * clamp(time / 1.2);
    const level = loudness ** 1.4 * edge(time, seconds, 0.5, 1.1) * 0.3;
    const sample = lowpass(raw, open, 1.1) * level;
    return [sample, sample];
  };
}

// ---------------------------------------------------------------- air and water

/** Bands of noise that get louder and softer, each once per `period` (in seconds). */
interface Air {
  bands: readonly { hz: number; q: number; gain: number; period: number; depth: number }[];
}

const WIND: Air = {
  bands: [
    { hz: 210, q: 1.6, gain: 1.6, period: 11, depth: 0.6 },
    { hz: 430, q: 2.6, gain: 1.1, period: 7.3, depth: 0.8 },
    { hz: 6800, q: 0.8, gain: 0.022, period: 13, depth: 0.7 },
  ],
};

/** The bands are the deep roar of the waves, their splashing, and the hiss of the sand on the shore. */
const SEA: Air = {
  bands: [
    { hz: 120, q: 0.6, gain: 2, period: 9.7, depth: 0.7 },
    { hz: 520, q: 0.7, gain: 0.6, period: 9.7, depth: 0.9 },
    { hz: 7200, q: 0.7, gain: 0.045, period: 9.7, depth: 0.95 },
  ],
};

function playAir({ name, notes, swell }: Part, out: Stereo, { bands }: Air): void {
  const ring = 3;
  for (const [side, channel] of [out.left, out.right].entries()) {
    const chance = chanceFrom(`${name} ${side}`);
    const filters = bands.map(({ hz, q }) => filter('bandpass', hz * (1 + 0.07 * side), q));
    for (const note of notes) {
      const seconds = note.end - note.start;
      const first = Math.round(note.start * RATE);
      const last = Math.min(channel.length, Math.round((note.end + ring) * RATE));
      const loudness = smoothSwell(swell, note.start);
      for (let i = first; i < last; i++) {
        const time = (i - first) / RATE;
        const noise = chance() * 2 - 1;
        let sample = 0;
        for (const [band, { gain, period, depth }] of bands.entries()) {
          const wave = 0.5 + 0.5 * Math.sin((2 * Math.PI * (i / RATE)) / period + band * 1.1 + side * 0.5);
          sample += filters[band](noise) * gain * (1 - depth + depth * wave * wave);
        }
        channel[i] += sample * loudness(time) ** 1.5 * edge(time, seconds, 2.5, ring) * 0.5;
      }
    }
  }
}

// ---------------------------------------------------------------- parts of a voice

/** A factor for a note's loudness: it rises at the note's beginning and fades after its end. */
function edge(time: number, seconds: number, attack: number, release: number): number {
  const rise = Math.min(1, time / attack);
  const fall =
    time <= seconds ? 1 : Math.exp((-3 * (time - seconds)) / release) * clamp((seconds + release - time) * 50);
  return rise * rise * (3 - 2 * rise) * fall;
}

/** A sawtooth wave with rounded jumps, so that high notes don't sound harsh. */
function sawtooth(hz: number, phase = 0): () => number {
  const step = hz / RATE;
  return () => {
    phase += step;
    if (phase >= 1) phase -= 1;
    let sample = 2 * phase - 1;
    if (phase < step) {
      const t = phase / step;
      sample -= t + t - t * t - 1;
    } else if (phase > 1 - step) {
      const t = (phase - 1) / step;
      sample -= t * t + t + t + 1;
    }
    return sample;
  };
}
