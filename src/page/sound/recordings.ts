import { type Layer, record, type Tone } from './layers';
import { evenOut } from './loudness';

/*
 * Sounds that are synthesized once, when the audio graph starts, and then played like recordings. So a shot of many
 * layers costs no more than one of a single layer, and can be played faster or slower.
 */

/** Each recording is null until it is made. Until then, most callers play a simpler sound. */
export const recordings = {
  deathrayShotBuffer: null as AudioBuffer | null,
  teslaCoilShotBuffer: null as AudioBuffer | null,
  teslaCoilBuffer: null as AudioBuffer | null,
  mortarShotBuffer: null as AudioBuffer | null,
  sniperShotBuffer: null as AudioBuffer | null,
  artilleryShotBuffer: null as AudioBuffer | null,
  navalMissileLaunchBuffer: null as AudioBuffer | null,
  tankShotBuffer: null as AudioBuffer | null,
  samLaunchBuffer: null as AudioBuffer | null,
  missileShieldLaunchBuffer: null as AudioBuffer | null,
  interceptorLaunchBuffer: null as AudioBuffer | null,
  tacticalLaunchBuffer: null as AudioBuffer | null,
  prismShotBuffer: null as AudioBuffer | null,
  heavyArtilleryBuffer: null as AudioBuffer | null,
  torpedoLaunchBuffer: null as AudioBuffer | null,
  missileIncomingBuffer: null as AudioBuffer | null,
  researchCompleteBuffer: null as AudioBuffer | null,
  ommetMumbleBuffer: null as AudioBuffer | null,
  varloMumbleBuffer: null as AudioBuffer | null,
};

export type RecordingName = keyof typeof recordings;

/**
 * Recordings that are louder than the others, and by which factor: the missile warning has to be heard through the
 * battle.
 */
const LOUDER: { [name in RecordingName]?: number } = { missileIncomingBuffer: 2 };

/** The loudness of the cries, compared with the other recordings. It is low, since many soldiers die in a battle. */
const CRY_LOUDNESS = 0.4;

/** The cries of dying soldiers; empty until they are made. */
export const deathCries: AudioBuffer[] = [];

/**
 * Makes the recordings one after the other and evens out their loudness, so that the levels at which they are played
 * can be compared. A recording that fails stays null.
 */
export async function makeRecordings(sampleRate: number): Promise<void> {
  for (const [name, layers] of Object.entries(SCORES) as [RecordingName, readonly Layer[]][]) {
    recordings[name] = await record(layers, sampleRate)
      .then((buffer) => evenOut(buffer, LOUDER[name]))
      .catch(() => null);
  }
  for (const layers of CRIES) {
    await record(layers, sampleRate)
      .then((buffer) => evenOut(buffer, CRY_LOUDNESS))
      .then((cry) => deathCries.push(cry))
      // The other cries are enough.
      .catch(() => {});
  }
}

// ---------------------------------------------------------------- guns

/** The sound of a gun: the crack of the shot, its blast, a low thump and the echo. */
function gun(crackHz: number, blastHz: number, thumpHz: number, seconds: number): Layer[] {
  return [
    { noise: [0.08, 0.2], filter: ['highpass', crackHz], gain: 0.7 },
    {
      noise: [seconds * 0.5, 0.2],
      filter: ['lowpass', [blastHz, ['exp', blastHz / 8, seconds * 0.4]], 0.7],
      gain: [1.6, ['exp', 0.001, seconds * 0.5]],
    },
    {
      hz: [thumpHz, ['exp', thumpHz / 3.2, seconds * 0.3]],
      gain: [0, ['lin', 1, 0.004], ['exp', 0.001, seconds * 0.45]],
      stop: seconds * 0.5,
    },
    {
      noise: [seconds, 0.7],
      filter: ['lowpass', [blastHz / 2, ['exp', 110, seconds]]],
      gain: [0, ['lin', 0.9, 0.06], ['exp', 0.02, seconds]],
    },
  ];
}

/** A high, narrow crack, and its echo from far away. */
const RIFLE: readonly Layer[] = [
  { noise: [0.05, 0.25], filter: ['highpass', 2400], gain: 1 },
  { noise: [0.2, 0.15], filter: ['bandpass', 1300, 0.6], gain: 1.1 },
  { hz: [170, ['exp', 55, 0.08]], gain: [0.5, ['exp', 0.001, 0.12]], stop: 0.13 },
  {
    at: 0.16,
    noise: [0.55, 0.3],
    filter: ['bandpass', [900, ['exp', 350, 0.5]], 0.5],
    gain: [0, ['lin', 0.22, 0.02], ['exp', 0.001, 0.55]],
  },
];

/** A mortar's shot: hollow and short. */
const TUBE: readonly Layer[] = [
  { hz: [210, ['exp', 75, 0.12]], gain: [0, ['lin', 1, 0.004], ['exp', 0.001, 0.28]], stop: 0.3 },
  { noise: [0.18, 0.2], filter: ['bandpass', 430, 1.8], gain: 1.5 },
  { noise: [0.5, 0.3], filter: ['lowpass', [900, ['exp', 120, 0.45]]], gain: [0.5, ['exp', 0.001, 0.5]] },
];

// ---------------------------------------------------------------- beams and sparks

/** An electric arc: a hum, and a crackle that is switched on and off quickly. */
function arc(hz: number, seconds: number): Layer[] {
  const fade = ['exp', 0.001, seconds] as const;
  return [
    {
      wave: 'sawtooth',
      hz: [hz * 2.5, ['exp', hz, seconds * 0.3]],
      filter: ['bandpass', [3200, ['exp', 900, seconds]], 0.8],
      gain: [1.4, ['hold', seconds * 0.3], fade],
      stop: seconds,
    },
    {
      noise: [seconds, 0.6],
      filter: ['bandpass', 3400, 0.9],
      gain: [0.5, ['hold', seconds * 0.4], fade],
      chop: { hz: hz * 0.6, depth: 0.3, stop: seconds * 0.6 },
    },
    { noise: [0.04, 0.3], filter: ['highpass', 1200], gain: 0.9 },
  ];
}

const HEAT_RAY: readonly Layer[] = [
  ...[1, 1.013].map(
    (detune): Tone => ({
      wave: 'sawtooth',
      hz: [1900 * detune, ['exp', 150 * detune, 0.7]],
      filter: ['lowpass', [5200, ['exp', 500, 0.8]], 2],
      gain: [0, ['lin', 0.5, 0.01], ['hold', 0.3], ['exp', 0.001, 0.95]],
      stop: 0.96,
    }),
  ),
  { noise: [0.9, 0.4], filter: ['bandpass', [4200, ['exp', 600, 0.8]], 1.2], gain: [0.7, ['exp', 0.001, 0.9]] },
  { hz: [95, ['exp', 32, 0.6]], gain: [0, ['lin', 0.7, 0.02], ['exp', 0.001, 0.8]], stop: 0.82 },
];

const LIGHT_BEAM: readonly Layer[] = [
  { wave: 'triangle', hz: [1500, ['exp', 520, 0.3]], gain: [0.6, ['exp', 0.001, 0.45]], stop: 0.46 },
  { hz: [2260, ['exp', 790, 0.3]], gain: [0.35, ['exp', 0.001, 0.4]], stop: 0.42 },
  { noise: [0.12, 0.2], filter: ['highpass', 2200], gain: 0.7 },
  { hz: [110, ['exp', 40, 0.15]], gain: [0.6, ['exp', 0.001, 0.25]], stop: 0.26 },
];

// ---------------------------------------------------------------- missiles

/**
 * A rocket's launch: a pop, then the hiss of the motor, which gets lower as the rocket flies away. A low `bodyHz` makes
 * the rocket sound heavy.
 */
function rocket(bodyHz: number, hissHz: number, seconds: number): Layer[] {
  return [
    { hz: [bodyHz, ['exp', bodyHz / 3, 0.2]], gain: [0, ['lin', 0.8, 0.005], ['exp', 0.001, 0.3]], stop: 0.31 },
    { noise: [0.1, 0.25], filter: ['bandpass', 1500, 0.7], gain: 0.6 },
    {
      noise: [seconds, 0.8],
      filter: ['bandpass', [hissHz, ['exp', hissHz / 3, seconds]], 0.6],
      gain: [0, ['lin', 1, 0.06], ['hold', seconds * 0.3], ['exp', 0.001, seconds]],
    },
    {
      noise: [seconds, 0.7],
      filter: ['lowpass', [bodyHz * 4, ['exp', bodyHz, seconds]]],
      gain: [0, ['lin', 1.1, 0.1], ['hold', seconds * 0.25], ['exp', 0.001, seconds * 0.95]],
    },
  ];
}

/** A torpedo's launch: compressed air, the torpedo sliding into the water, and bubbles. */
const TORPEDO_TUBE: readonly Layer[] = [
  { hz: [140, ['exp', 42, 0.2]], gain: [0, ['lin', 0.9, 0.004], ['exp', 0.001, 0.26]], stop: 0.27 },
  {
    noise: [0.8, 0.6],
    filter: ['bandpass', [1000, ['exp', 190, 0.7]], 1.1],
    gain: [0, ['lin', 0.9, 0.05], ['exp', 0.001, 0.8]],
  },
  ...[0.28, 0.39, 0.47, 0.6].map(
    (at, i): Tone => ({
      at,
      hz: [300 + 60 * i, ['exp', 620 + 90 * i, 0.06]],
      gain: [0, ['lin', 0.12, 0.01], ['exp', 0.001, 0.07]],
      stop: 0.08,
    }),
  ),
];

// ---------------------------------------------------------------- alerts

/** Three rising wails of a siren. */
const SIREN: readonly Layer[] = [0, 0.55, 1.1].map((at) => ({
  at,
  wave: 'sawtooth',
  hz: [430, ['exp', 880, 0.4]],
  filter: ['lowpass', 1800],
  gain: [0, ['lin', 0.6, 0.04], ['hold', 0.38], ['exp', 0.001, 0.52]],
  stop: 0.53,
}));

/** Bells: each note with an overtone that fades sooner. */
const CHIME: readonly Layer[] = [659, 988, 1319].flatMap((hz, i): Tone[] => [
  { at: i * 0.12, hz, gain: [0, ['lin', 0.5, 0.005], ['exp', 0.001, 0.9]], stop: 0.92 },
  { at: i * 0.12, hz: hz * 2.76, gain: [0, ['lin', 0.12, 0.005], ['exp', 0.001, 0.3]], stop: 0.32 },
]);

// ---------------------------------------------------------------- voices

/** The two frequencies by which a vowel is recognised, in Hz. */
const VOWELS = {
  a: [730, 1090],
  e: [530, 1840],
  o: [570, 840],
  u: [300, 870],
  m: [250, 900],
} as const;

const SYLLABLE_SECONDS = 0.19;

/** Speech without words: each letter is a syllable that glides into the next, and a space is a pause. */
function mumble(text: string, voiceHz: number): Layer[] {
  const letters = [...text] as (keyof typeof VOWELS | ' ')[];
  return letters.flatMap((letter, i): Tone[] => {
    if (letter === ' ') return [];
    const next = letters[i + 1];
    const glide = VOWELS[next && next !== ' ' ? next : 'm'];
    // The pitch varies from syllable to syllable, and falls before a pause, as at the end of a sentence.
    const pitch = voiceHz * (1 + 0.12 * Math.sin(i * 2.1));
    return VOWELS[letter].map((hz, formant) => ({
      at: i * SYLLABLE_SECONDS,
      wave: 'sawtooth',
      hz: [pitch, ['lin', pitch * (next === ' ' ? 0.82 : 0.97), SYLLABLE_SECONDS]],
      filter: ['bandpass', [hz, ['hold', 0.09], ['lin', glide[formant], SYLLABLE_SECONDS]], 5 + 3 * formant],
      gain: [0, ['lin', formant ? 0.4 : 1, 0.04], ['hold', 0.11], ['lin', 0.05, 0.18], ['lin', 0, 0.2]],
      stop: 0.21,
    }));
  });
}

/** A cry that starts suddenly. Then the pitch falls and the mouth closes. */
function cry(voiceHz: number, seconds: number): Layer[] {
  const mouth = [...VOWELS.a, 2500];
  return [
    ...mouth.map(
      (hz, formant): Tone => ({
        wave: 'sawtooth',
        hz: [voiceHz * 0.85, ['lin', voiceHz * 1.2, 0.07], ['hold', seconds * 0.3], ['exp', voiceHz * 0.55, seconds]],
        filter: ['bandpass', [hz, ['hold', seconds * 0.3], ['exp', hz * 0.7, seconds]], 5 + 2 * formant],
        gain: [0, ['lin', 1 / (1 + formant), 0.02], ['hold', seconds * 0.35], ['exp', 0.001, seconds]],
        stop: seconds,
      }),
    ),
    { noise: [seconds, 0.4], filter: ['bandpass', 1300, 0.8], gain: [0, ['lin', 0.3, 0.03], ['exp', 0.001, seconds]] },
  ];
}

const CRIES: readonly (readonly Layer[])[] = [
  cry(210, 0.42),
  cry(178, 0.55),
  cry(245, 0.34),
  cry(196, 0.7),
  cry(160, 0.46),
  cry(228, 0.6),
  cry(186, 0.3),
];

const SCORES: Readonly<Record<RecordingName, readonly Layer[]>> = {
  tankShotBuffer: gun(1500, 2200, 120, 0.9),
  artilleryShotBuffer: gun(1200, 1300, 85, 1.5),
  heavyArtilleryBuffer: gun(900, 900, 64, 2),
  sniperShotBuffer: RIFLE,
  mortarShotBuffer: TUBE,
  teslaCoilShotBuffer: arc(95, 0.7),
  teslaCoilBuffer: arc(150, 0.4),
  deathrayShotBuffer: HEAT_RAY,
  prismShotBuffer: LIGHT_BEAM,
  samLaunchBuffer: rocket(110, 3200, 1.2),
  interceptorLaunchBuffer: rocket(130, 4200, 0.9),
  missileShieldLaunchBuffer: rocket(150, 5000, 0.8),
  navalMissileLaunchBuffer: rocket(85, 2400, 1.5),
  tacticalLaunchBuffer: rocket(70, 1900, 1.8),
  torpedoLaunchBuffer: TORPEDO_TUBE,
  missileIncomingBuffer: SIREN,
  researchCompleteBuffer: CHIME,
  ommetMumbleBuffer: mumble('maoem uoam eaomu moeam', 105),
  varloMumbleBuffer: mumble('oeam aumoe moa eamuom a', 138),
};
