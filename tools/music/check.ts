import { type Chord, chordHas, type Key, nameOfPitch, parallels } from './harmony';
import { instruments } from './instruments';
import type { Line, Score, Section, WrittenNote } from './read-score';

/** A dissonance of at least this many quarter notes is heard as a mistake. */
const RUB_BEATS = 0.9;
/** The largest interval that is always a step and no leap, in half tones. */
const STEP = 2;
/** The theme's leap from its third note to its fourth, in half tones. It is intended, whatever the chord. */
const THEME_LEAPS = [5, 6];
/** This many equal bars in a row are marked as monotonous. */
const SAME_BARS = 4;

/** The musical faults of a score, one line each. */
export function faultsOf(score: Score): string[] {
  return score.sections.flatMap((section) => {
    const melodies = melodiesOf(section);
    return [
      ...section.lines.flatMap((line) => outOfRange(section, line)),
      ...melodies.flatMap((melody) => strayNotes(section, melody, score.key)),
      ...pairsOf(melodies).flatMap(([high, low]) => [
        ...rubs(section, high, low),
        ...parallelSteps(section, high, low),
      ]),
      ...sameBars(section),
    ];
  });
}

interface Melody {
  part: string;
  notes: WrittenNote[];
}

/** Each part's melody lines as one melody; of notes that begin together, the highest counts. */
function melodiesOf({ lines }: Section): Melody[] {
  const melodies = new Map<string, WrittenNote[]>();
  for (const { part, instrument, notes, isMelody } of lines) {
    if (!isMelody || notes.length < 2 || instrument === 'timpani') continue;
    const top = notes.filter((note) => !notes.some((other) => other.at === note.at && other.pitch > note.pitch));
    melodies.set(part, [...(melodies.get(part) ?? []), ...top]);
  }
  return [...melodies].map(([part, notes]) => ({ part, notes }));
}

function pairsOf<T>(things: readonly T[]): [T, T][] {
  return things.flatMap((one, i) => things.slice(i + 1).map((other): [T, T] => [one, other]));
}

function place({ name, barBeats }: Section, at: number): string {
  return `${name}, bar ${Math.floor(at / barBeats + 1e-6) + 1}, beat ${((at % barBeats) + 1).toFixed(1)}:`;
}

function chordAt({ chords }: Section, at: number): Chord | undefined {
  return chords.find((span) => at < span.at + span.beats - 1e-6)?.chord;
}

function outOfRange(section: Section, { part, instrument, notes }: Line): string[] {
  const [lowest, highest] = instruments[instrument].range;
  const outside = notes.find(({ pitch }) => pitch < lowest || pitch > highest);
  return outside ? [`${place(section, outside.at)} ${part} can't play ${nameOfPitch(outside.pitch)}`] : [];
}

/** Notes outside of their chord that are followed by a leap. */
function strayNotes(section: Section, { part, notes }: Melody, { scale }: Key): string[] {
  return notes.flatMap((note, i) => {
    const chord = chordAt(section, note.at);
    const next = notes[i + 1];
    if (!chord || chordHas(chord, note.pitch) || note.beats < RUB_BEATS) return [];
    // A note that belongs to the next chord was only early, not wrong.
    const later = chordAt(section, note.at + note.beats - 0.1);
    if (later !== chord && later && chordHas(later, note.pitch)) return [];
    if (!next || isStep(note, next, scale)) return [];
    if (i > 0 && THEME_LEAPS.includes(next.pitch - note.pitch) && isStep(notes[i - 1], note, scale)) return [];
    return [`${place(section, note.at)} ${part} leaps from ${nameOfPitch(note.pitch)}, which is not in ${chord.name}`];
  });
}

/** Neighbouring notes of the scale are also a step when they are three half tones apart, as in the hijaz scale. */
function isStep(from: WrittenNote, to: WrittenNote, scale: readonly number[]): boolean {
  const places = [from, to].map(({ pitch }) => scale.indexOf(pitch % 12));
  const areNeighbours = !places.includes(-1) && [1, 6].includes(Math.abs(places[0] - places[1]));
  const halfTones = Math.abs(to.pitch - from.pitch);
  return halfTones <= STEP || (areNeighbours && halfTones === STEP + 1);
}

/** Places where two melodies are a half tone apart for long, whatever their octaves. */
function rubs(section: Section, high: Melody, low: Melody): string[] {
  return high.notes.flatMap((a) =>
    low.notes.flatMap((b) => {
      const from = Math.max(a.at, b.at);
      const beats = Math.min(a.at + a.beats, b.at + b.beats) - from;
      const gap = Math.abs(a.pitch - b.pitch);
      if (beats < RUB_BEATS || (gap % 12 !== 1 && gap !== 11)) return [];
      const chord = chordAt(section, from);
      if (chord && chordHas(chord, a.pitch) && chordHas(chord, b.pitch)) return [];
      const names = `${high.part} ${nameOfPitch(a.pitch)} clashes with ${low.part} ${nameOfPitch(b.pitch)}`;
      return [`${place(section, from)} ${names} over ${chord?.name}`];
    }),
  );
}

/** Two melodies that briefly move in parallel fifths or octaves are heard as one. If they often do, it is intended. */
function parallelSteps(section: Section, high: Melody, low: Melody): string[] {
  const together = high.notes.flatMap((a) => {
    const b = low.notes.find((note) => Math.abs(note.at - a.at) < 1e-6);
    return b ? [{ at: a.at, pitches: [b.pitch, a.pitch] }] : [];
  });
  const marks = together.filter(
    ({ pitches }, i) => i > 0 && pitches[0] !== pitches[1] && parallels(together[i - 1].pitches, pitches) > 0,
  );
  if (marks.length === 0 || marks.length > together.length / 3) return [];
  return marks.map(({ at }) => `${place(section, at)} ${high.part} and ${low.part} move in parallel fifths or octaves`);
}

/** The first place where all parts repeat a bar for too long. */
function sameBars(section: Section): string[] {
  const { bars, barBeats, lines } = section;
  const written = Array.from({ length: bars }, (_, bar) =>
    lines
      .flatMap(({ part, notes }) =>
        notes
          .filter(({ at }) => Math.floor(at / barBeats + 1e-6) === bar)
          .map(({ at, pitch }) => `${part} ${(at - bar * barBeats).toFixed(2)} ${pitch}`),
      )
      .join(),
  );
  let same = 1;
  for (let bar = 1; bar < bars; bar++) {
    same = written[bar] === written[bar - 1] ? same + 1 : 1;
    if (same === SAME_BARS) return [`${place(section, (bar - SAME_BARS + 1) * barBeats)} every part repeats its bar`];
  }
  return [];
}
