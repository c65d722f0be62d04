import { type Chord, type Key, parseChord, parseKey, parsePitch, pitchOfDegree, voicingOf } from './harmony';
import { type InstrumentName, instruments } from './instruments';

/*
 * A score is text. It begins with the title, key and hall of the piece, then come the sections. Most lines of a section
 * name a part and say what it plays, with "|" between bars. The notes of a bar share its time evenly:
 *
 *   d3 - f3 e3   in 4/4, a half note and two quarter notes: "-" makes the note before it longer
 *   d3+a3        two notes at the same time
 *   [f3 e3]      two notes in the time of one
 *   .            a rest
 *   d3! d3'      a note with an accent, and a short note
 *   1 3 5 8 -5   steps of the current chord, which the line "chords" names: 1 is its root, -5 is an octave below 5
 *   0            the bass note of the current chord
 *   *            the whole chord, with notes that are close to those of the last chord
 *   % %4x2       the last bar again, and the last four bars twice
 *
 * Drums have strokes instead of notes: X is loud, x normal, o soft and r a roll. 1, 2 and 3 are the drums of a set,
 * from low to high. Two things may stand before the first bar: "@d3" is the note from which steps and chords are
 * counted upwards, and "(p<f>mp)" is the loudness from the first bar to the last. If a part has several lines in a
 * section, it plays them one after another. "celli" and "celli.low" are two parts with the same instrument.
 */

export interface Score {
  title: string;
  key: Key;
  /** How long the hall rings, in seconds. */
  hall: number;
  sections: Section[];
}

export interface Section {
  name: string;
  /** Quarter notes in a bar. */
  barBeats: number;
  /** Quarter notes in a minute, at the beginning and at the end. */
  tempo: readonly [number, number];
  bars: number;
  chords: ChordSpan[];
  lines: Line[];
}

interface ChordSpan {
  at: number;
  beats: number;
  chord: Chord;
}

export interface Line {
  part: string;
  instrument: InstrumentName;
  at: number;
  beats: number;
  /** Loudness at evenly spaced moments of the line, 0 to 1. */
  dynamics: readonly number[];
  notes: WrittenNote[];
  /** Whether the line names its notes, as a melody does, instead of taking them from the chords. */
  isMelody: boolean;
}

/** Times are quarter notes from the beginning of the section. */
export interface WrittenNote {
  at: number;
  beats: number;
  pitch: number;
  accent: number;
  short?: boolean;
}

/** How much louder or softer than the line a stroke is. */
const STROKES: Readonly<Record<string, number>> = { X: 0.2, x: 0, o: -0.28, r: -0.12 };
const ROLL_STROKES_PER_BEAT = 8;
/** Each of the four notes of a chord is this much softer, so that the chord is as loud as a single note. */
const CHORD_SOFTER = 0.14;

const DYNAMICS: Readonly<Record<string, number>> = {
  n: 0.04,
  ppp: 0.16,
  pp: 0.27,
  p: 0.38,
  mp: 0.49,
  mf: 0.6,
  f: 0.73,
  ff: 0.86,
  fff: 0.97,
};

interface Draft extends Section {
  /** The loudness at the end of each part's last line. */
  levels: Map<string, number>;
  /** The notes of the last whole chord (`*`) that each part played. */
  voicings: Map<string, readonly number[]>;
}

export function readScore(text: string, fileName: string): Score {
  const score: Score = { title: fileName, key: parseKey('d', 'phrygian'), hall: 3, sections: [] };
  let section: Draft | null = null;
  for (const [index, whole] of text.split('\n').entries()) {
    const line = whole.replace(/(^|\s)#\s.*$/, '').trim();
    if (line === '') continue;
    const [word = '', ...rest] = line.split(/\s+/);
    try {
      if (word === 'section') {
        section = newSection(rest.join(' '), section);
        score.sections.push(section);
      } else if (section) readSectionLine(section, score.key, word, line.slice(word.length).trim());
      else readHead(score, word, rest);
    } catch (error) {
      throw new Error(`${fileName}, line ${index + 1}: ${(error as Error).message}`);
    }
  }
  for (const { name, bars } of score.sections) {
    if (bars === 0) throw new Error(`${fileName}: the section ${name} has no bars.`);
  }
  return score;
}

function readHead(score: Score, word: string, rest: readonly string[]): void {
  if (word === 'title') score.title = rest.join(' ');
  else if (word === 'key') score.key = parseKey(rest[0], rest[1]);
  else if (word === 'hall') score.hall = Number(rest[0]);
  else throw new Error(`"${word}" can't stand before the first section, only title, key and hall.`);
}

function newSection(name: string, before: Draft | null): Draft {
  return {
    name,
    barBeats: before?.barBeats ?? 4,
    tempo: before ? [before.tempo[1], before.tempo[1]] : [90, 90],
    bars: 0,
    chords: [],
    lines: [],
    levels: before?.levels ?? new Map(),
    voicings: before?.voicings ?? new Map(),
  };
}

function readSectionLine(section: Draft, key: Key, word: string, rest: string): void {
  if (word === 'metre') {
    const [count = 4, unit = 4] = rest.split('/').map(Number);
    section.barBeats = (count * 4) / unit;
  } else if (word === 'tempo') {
    const [from = 90, to = from] = rest.split('>').map(Number);
    section.tempo = [from, to];
  } else if (word === 'chords') {
    readChords(section, rest);
  } else {
    section.lines.push(readLine(section, key, word, rest));
  }
}

function readChords(section: Draft, text: string): void {
  for (const bar of barsOf(text)) {
    const at = section.bars++ * section.barBeats;
    const names = bar.split(/\s+/);
    const beats = section.barBeats / names.length;
    for (const [i, name] of names.entries()) {
      const last = section.chords.at(-1);
      if (name === '-' && last) last.beats += beats;
      else section.chords.push({ at: at + i * beats, beats, chord: parseChord(name) });
    }
  }
}

function readLine(section: Draft, key: Key, part: string, rest: string): Line {
  const instrument = part.split('.')[0] as InstrumentName;
  if (!Object.hasOwn(instruments, instrument)) throw new Error(`There is no instrument "${instrument}".`);
  const [, anchor, dynamics, text = ''] = /^(?:@(\S+)\s+)?(?:\(([^)]+)\)\s*)?(.*)$/.exec(rest) ?? [];
  const bars = barsOf(text);
  const before = section.lines.filter((line) => line.part === part).at(-1);
  const at = before ? before.at + before.beats : 0;
  const levels = readDynamics(dynamics, section.levels.get(part));
  const line: Line = {
    part,
    instrument,
    at,
    beats: bars.length * section.barBeats,
    dynamics: levels.map((level) => (text.includes('*') ? Math.max(0, level - CHORD_SOFTER) : level)),
    notes: [],
    isMelody: /[a-g][#b]?\d/.test(text),
  };
  if (at + line.beats > section.bars * section.barBeats + 1e-6) {
    throw new Error(
      `${part} has ${bars.length + at / section.barBeats} bars, the chords of the section ${section.bars}.`,
    );
  }
  section.levels.set(part, levels.at(-1)!);
  const { range, drums } = instruments[instrument];
  const reader: Reader = {
    section,
    key,
    line,
    drums,
    anchor: anchor ? parsePitch(anchor) : (instruments[instrument].anchor ?? range[0]),
    ringing: [],
  };
  for (const [i, bar] of bars.entries()) {
    const start = at + i * section.barBeats;
    if (drums) readStrokes(reader, bar, start, section.barBeats);
    else readPlaces(reader, placesOf(bar), start, section.barBeats);
  }
  return line;
}

/** The bars, with repeats written out. */
function barsOf(text: string): string[] {
  const bars: string[] = [];
  for (const bar of text.replace(/\|\s*$/, '').split('|')) {
    const again = /^%(\d*)(?:x(\d+))?$/.exec(bar.trim());
    if (!again) {
      if (bar.trim() === '') throw new Error('A bar is empty.');
      bars.push(bar.trim());
      continue;
    }
    const count = Number(again[1] || 1);
    if (count > bars.length) throw new Error(`There are no ${count} bars to play again.`);
    const repeated = bars.slice(-count);
    for (let times = Number(again[2] ?? 1); times > 0; times--) bars.push(...repeated);
  }
  return bars;
}

function readDynamics(text: string | undefined, last = DYNAMICS['mp']): number[] {
  if (!text) return [last];
  return text.split(/[<>=]/).map((name) => {
    const level = DYNAMICS[name.trim()];
    if (level === undefined) throw new Error(`"${name}" is no loudness.`);
    return level;
  });
}

// ---------------------------------------------------------------- what stands in a bar

interface Reader {
  section: Draft;
  key: Key;
  line: Line;
  drums: readonly number[] | undefined;
  anchor: number;
  /** The notes that a "-" makes longer. */
  ringing: WrittenNote[];
}

function readStrokes({ line, drums }: Reader, bar: string, start: number, barBeats: number): void {
  const strokes = bar.replace(/\s+/g, '');
  const beats = barBeats / strokes.length;
  for (const [i, stroke] of [...strokes].entries()) {
    if (stroke === '.') continue;
    const at = start + i * beats;
    const drum = Number(stroke);
    const accent = drum ? 0 : STROKES[stroke];
    const pitch = drums![(drum || 1) - 1];
    if (accent === undefined || pitch === undefined) throw new Error(`"${stroke}" is no stroke of ${line.instrument}.`);
    const count = stroke === 'r' ? Math.max(2, Math.round(ROLL_STROKES_PER_BEAT * beats)) : 1;
    for (let hit = 0; hit < count; hit++) {
      line.notes.push({ at: at + (hit * beats) / count, beats: beats / count, pitch, accent });
    }
  }
}

/** One place of a bar, or several that share it. */
type Place = string | Place[];

function placesOf(bar: string): Place[] {
  const open: Place[][] = [[]];
  for (const token of bar.match(/\[|\]|[^\s[\]]+/g) ?? []) {
    if (token === '[') {
      open.push([]);
    } else if (token === ']') {
      const group = open.pop()!;
      if (open.length === 0) throw new Error('A "]" has no "[".');
      open.at(-1)!.push(group);
    } else {
      open.at(-1)!.push(token);
    }
  }
  if (open.length > 1) throw new Error('A "[" has no "]".');
  return open[0];
}

function readPlaces(reader: Reader, places: readonly Place[], start: number, beats: number): void {
  const each = beats / places.length;
  for (const [i, place] of places.entries()) {
    const at = start + i * each;
    if (typeof place === 'string') readPlace(reader, place, at, each);
    else readPlaces(reader, place, at, each);
  }
}

function readPlace(reader: Reader, place: string, at: number, beats: number): void {
  if (place === '-') {
    for (const note of reader.ringing) note.beats += beats;
    return;
  }
  reader.ringing = [];
  if (place === '.') return;
  const [, names = '', marks = ''] = /^(.*?)([!']*)$/.exec(place) ?? [];
  const accent = marks.includes('!') ? 0.14 : 0;
  const short = marks.includes("'");
  for (const name of names.split('+')) {
    for (const pitch of pitchesOf(reader, name, at)) {
      const note: WrittenNote = { at, beats, pitch, accent, short };
      reader.ringing.push(note);
      reader.line.notes.push(note);
    }
  }
}

function pitchesOf({ section, key, line, anchor }: Reader, name: string, at: number): readonly number[] {
  if (/^[a-g]/.test(name)) return [parsePitch(name)];
  const span = section.chords.find((chord) => at < chord.at + chord.beats - 1e-6);
  if (!span) throw new Error(`"${name}" needs a chord, but the line "chords" has none here.`);
  if (name === '*') {
    const voicing = voicingOf(span.chord, anchor, section.voicings.get(line.part));
    section.voicings.set(line.part, voicing);
    return voicing;
  }
  const degree = Number(name);
  if (!Number.isInteger(degree)) throw new Error(`"${name}" is no note.`);
  return [pitchOfDegree(degree, span.chord, key, anchor)];
}
