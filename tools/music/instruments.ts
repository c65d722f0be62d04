import { parsePitch } from './harmony';
import type { MachineName } from './machines';
import type { VoiceName } from './voices';

/** What plays a part, and its place in the mix. */
interface Instrument {
  /** A preset of the soundfont, a synthesized voice or a machine that is struck. */
  sound: Preset | VoiceName | MachineName;
  range: readonly [lowest: number, highest: number];
  /** Chords and steps are counted upwards from this pitch, unless a score sets another. */
  anchor?: number;
  /** For drums, the pitches of the set from low to high. The score then has strokes instead of notes. */
  drums?: readonly number[];
  /** In dB: makes all instruments equally loud where a score asks for the same loudness. */
  trim: number;
  /** In dB: how much louder or softer the instrument is for its role in the mix. */
  level: number;
  /** -1 is left, 1 right. */
  pan: number;
  /** How much of the sound goes into the hall's reverb. */
  hall: number;
  /** Frequencies above and below these are cut off, in Hz. */
  above?: number;
  below?: number;
  /** Adds echoes that alternate between left and right, this many quarter notes apart. */
  echo?: number;
}

export interface Preset {
  bank: number;
  program: number;
  /** The loudness can change while a note sounds, and not only from note to note. */
  swells?: boolean;
  /** Its attack is slow, so notes begin this many seconds early and overlap a little. */
  slow?: number;
  /** A note rings on for this many seconds after its end, unless the same pitch is struck again. */
  rings?: number;
}

type Place = Omit<Instrument, 'sound' | 'range' | 'anchor'>;

export const instruments = {
  // Strings
  basses: bowed(51, 48, 'c1 g3', 'e1', { trim: 2.5, level: 0, pan: 0.3, hall: 0.3, above: 2600 }),
  celli: bowed(41, 48, 'c2 a4', 'c2', { trim: 1.5, level: 0, pan: 0.22, hall: 0.4, above: 3600 }),
  violas: bowed(31, 48, 'c3 e5', 'c3', { trim: 2.5, level: -1, pan: -0.05, hall: 0.45, above: 2600 }),
  violins: bowed(21, 48, 'g3 e6', 'g3', { trim: -0.5, level: -1, pan: -0.3, hall: 0.55, above: 2600 }),
  shiver: bowed(31, 44, 'c3 e5', 'c3', { trim: 4.5, level: -4, pan: -0.15, hall: 0.6, above: 2200 }),
  spiccato: struck(40, 48, 'c2 a4', 'c2', { trim: 6, level: -2, pan: 0.2, hall: 0.3, above: 2400 }),
  lightspiccato: struck(30, 48, 'c3 e5', 'c3', { trim: 5.5, level: -4, pan: -0.25, hall: 0.35, above: 2200 }),
  pizzicato: struck(40, 45, 'c2 a4', 'c2', { trim: 8, level: -3, pan: 0.15, hall: 0.45 }, 0.3),
  lowpizzicato: struck(50, 45, 'c1 g3', 'e1', { trim: 7, level: -1, pan: 0.3, hall: 0.3 }, 0.4),

  // Brass, reeds and voices
  horns: blown(60, 'f2 f5', 'a2', { trim: -0.5, level: 0, pan: -0.25, hall: 0.6, above: 2400 }),
  trombones: blown(57, 'e2 bb4', 'e2', { trim: -4, level: -1, pan: 0.25, hall: 0.5, above: 1500 }),
  tuba: blown(58, 'd1 f3', 'e1', { trim: -3, level: -2, pan: 0.1, hall: 0.4, above: 1600 }),
  cor: blown(69, 'e3 a5', 'e3', { trim: 3.5, level: 2, pan: 0.1, hall: 0.7, above: 1900 }),
  clarinet: blown(71, 'd3 g5', 'd3', { trim: 2.5, level: 1, pan: -0.12, hall: 0.6, above: 1500 }),
  bassoon: blown(70, 'bb1 d5', 'bb1', { trim: 0.5, level: 1, pan: 0.12, hall: 0.5, above: 2200 }),
  flute: blown(73, 'g3 d6', 'c4', { trim: -0.5, level: 1, pan: -0.2, hall: 0.8, above: 2400 }),
  choir: blown(52, 'c2 a5', 'c3', { trim: 4, level: -3, pan: 0, hall: 0.8, above: 1900 }),

  // Plucked and struck
  piano: struck(8, 0, 'a0 c7', 'c3', { trim: 5, level: -1, pan: -0.1, hall: 0.5, above: 3200 }, 0.5),
  harp: struck(0, 46, 'c1 g6', 'c3', { trim: 3.5, level: -3, pan: -0.4, hall: 0.55 }, 1.6),
  dulcimer: struck(0, 15, 'c2 c6', 'd3', { trim: 11.5, level: -4, pan: 0.3, hall: 0.5, above: 2400 }, 1.2),
  guitar: struck(0, 28, 'e2 c5', 'e2', { trim: 5.5, level: -4, pan: -0.3, hall: 0.25, above: 3000 }),
  marimba: struck(0, 12, 'c2 c6', 'c3', { trim: 5, level: -3, pan: 0.35, hall: 0.45 }, 0.3),
  vibes: struck(0, 11, 'f2 f6', 'f3', { trim: 4.5, level: -4, pan: 0.25, hall: 0.7 }, 1.5),
  timpani: struck(0, 47, 'c2 c4', 'd2', { trim: 7, level: -2, pan: 0.05, hall: 0.45 }, 0.8),

  // Drums
  taiko: drums({ bank: 0, program: 116 }, 'g3 d4 a4', { trim: 5.5, level: -5, pan: 0.05, hall: 0.4, above: 5000 }),
  toms: drums({ bank: 0, program: 117 }, 'c2 f2 bb2 eb3', { trim: 7.5, level: -3, pan: -0.1, hall: 0.35 }),
  snare: drums({ bank: 128, program: 48 }, 'd2', { trim: 6.5, level: -9, pan: -0.1, hall: 0.5 }),
  cymbal: drums({ bank: 128, program: 48 }, 'a3', { trim: 2.5, level: -12, pan: 0.2, hall: 0.6, below: 300 }),

  // Synthesized voices
  sub: voice('sub', 'c0 c3', 'a0', { trim: -5.5, level: -2, pan: 0, hall: 0 }),
  engine: voice('engine', 'a0 c4', 'd1', { trim: 0, level: -2, pan: 0, hall: 0.12 }),
  pulse: voice('pulse', 'c2 c6', 'd3', { trim: -0.5, level: -5, pan: -0.15, hall: 0.35, echo: 0.75 }),
  bell: voice('bell', 'c2 c5', 'a2', { trim: -1.5, level: -5, pan: 0.4, hall: 0.7 }),
  reactor: voice('reactor', 'c1 c6', 'c3', { trim: -2, level: -5, pan: 0, hall: 0.5 }),
  drone: voice('drone', 'c0 c4', 'd1', { trim: -2, level: -9, pan: 0, hall: 0.4 }),
  foghorn: voice('foghorn', 'c1 c4', 'd2', { trim: -8, level: -4, pan: 0.35, hall: 0.9 }),
  wind: voice('wind', 'c2 c6', 'c4', { trim: 10.5, level: -11, pan: 0, hall: 0.3 }),
  sea: voice('sea', 'c2 c6', 'c4', { trim: 6.5, level: -10, pan: 0, hall: 0.15 }),

  // Machines
  boom: machine('boom', { trim: -10, level: 0, pan: 0, hall: 0.45 }),
  kick: machine('kick', { trim: -6, level: -2, pan: 0, hall: 0.08 }),
  anvil: machine('anvil', { trim: -7, level: -7, pan: 0.35, hall: 0.6 }),
  plate: machine('plate', { trim: -13.5, level: -4, pan: 0.1, hall: 0.7 }),
  pump: machine('pump', { trim: -4.5, level: -5, pan: -0.2, hall: 0.3 }),
  steam: machine('steam', { trim: -7.5, level: -12, pan: 0.45, hall: 0.5 }),
  chain: machine('chain', { trim: 2.5, level: -11, pan: -0.45, hall: 0.25 }),
  tick: machine('tick', { trim: 11, level: -10, pan: 0.25, hall: 0.25 }),
} satisfies Record<string, Instrument>;

export type InstrumentName = keyof typeof instruments;

function bowed(bank: number, program: number, range: string, anchor: string, place: Place): Instrument {
  return { sound: { bank, program, swells: true, slow: 0.04 }, ...pitched(range, anchor), ...place };
}

function blown(program: number, range: string, anchor: string, place: Place): Instrument {
  return { sound: { bank: 17, program, swells: true, slow: 0.02 }, ...pitched(range, anchor), ...place };
}

function struck(bank: number, program: number, range: string, anchor: string, place: Place, rings = 0): Instrument {
  return { sound: { bank, program, rings }, ...pitched(range, anchor), ...place };
}

function voice(name: VoiceName, range: string, anchor: string, place: Place): Instrument {
  return { sound: name, ...pitched(range, anchor), ...place };
}

function drums(sound: Preset, set: string, place: Place): Instrument {
  const pitches = set.split(' ').map(parsePitch);
  return { sound, range: [pitches[0], pitches.at(-1)!], drums: pitches, ...place };
}

function machine(name: MachineName, place: Place): Instrument {
  return { sound: name, range: [60, 60], drums: [60, 63, 67], ...place };
}

function pitched(range: string, anchor: string): Pick<Instrument, 'range' | 'anchor'> {
  const [lowest, highest] = range.split(' ').map(parsePitch);
  return { range: [lowest, highest], anchor: parsePitch(anchor) };
}
