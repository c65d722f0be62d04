import { roll } from '../../src/match/world/random';
import { type InstrumentName, instruments } from './instruments';
import type { Line, Score, Section } from './read-score';

/*
 * Turns a score into played notes: beats become seconds, and notes get slightly uneven, as if people played them.
 */

export interface Performance {
  parts: Part[];
  /** The root of the key, in half tones above c. */
  root: number;
  /** The time at which each section begins, and finally the end of the music, in seconds. */
  sectionTimes: number[];
  /** The length of a beat in the first section, for echoes. */
  secondsPerBeat: number;
}

export interface Part {
  name: string;
  instrument: InstrumentName;
  notes: PlayedNote[];
  /** The part's loudness (0 to 1) at some moments. Between them, it changes evenly. */
  swell: SwellPoint[];
}

export interface PlayedNote {
  /** In seconds. */
  start: number;
  end: number;
  pitch: number;
  /** 0 to 1, with `accent` included. */
  loudness: number;
  accent: number;
}

interface SwellPoint {
  time: number;
  loudness: number;
}

const SHORT_SECONDS = 0.18;
/** To sound human, notes are up to this much early or late, and up to this much louder or softer. */
const UNSTEADY_SECONDS = 0.009;
const UNSTEADY_LOUDNESS = 0.035;
const DOWNBEAT = 0.03;

export function perform(score: Score): Performance {
  const chance = chanceFrom(score.title);
  const parts = new Map<string, Part>();
  const sectionTimes = [0];
  for (const section of score.sections) {
    const start = sectionTimes.at(-1)!;
    for (const line of section.lines) {
      const part = parts.get(line.part) ?? { name: line.part, instrument: line.instrument, notes: [], swell: [] };
      parts.set(line.part, part);
      playLine(part, line, section, start, chance);
    }
    sectionTimes.push(start + secondsAt(section, section.bars * section.barBeats));
  }
  const secondsPerBeat = 60 / score.sections[0].tempo[0];
  return { parts: [...parts.values()], root: score.key.root, sectionTimes, secondsPerBeat };
}

function playLine(part: Part, line: Line, section: Section, sectionStart: number, chance: () => number): void {
  const timeOf = (beat: number) => sectionStart + secondsAt(section, beat);
  const levels = line.dynamics.length > 1 ? line.dynamics : [line.dynamics[0], line.dynamics[0]];
  for (const [i, loudness] of levels.entries()) {
    part.swell.push({ time: timeOf(line.at + (line.beats * i) / (levels.length - 1)), loudness });
  }
  const { sound } = instruments[line.instrument];
  const isPerson = typeof sound !== 'string';
  const early = isPerson ? (sound.slow ?? 0) : 0;
  for (const note of line.notes) {
    const start = timeOf(note.at) - early + (isPerson ? (chance() - 0.5) * 2 * UNSTEADY_SECONDS : 0);
    const end = timeOf(note.at + note.beats);
    const isDownbeat = Math.abs(note.at % section.barBeats) < 1e-6;
    const accent = note.accent + (isDownbeat ? DOWNBEAT : 0) + (chance() - 0.5) * 2 * UNSTEADY_LOUDNESS;
    part.notes.push({
      start: Math.max(0, start),
      end: note.short ? Math.min(end, start + SHORT_SECONDS) : end,
      pitch: note.pitch,
      accent,
      loudness: clamp(loudnessAt(levels, (note.at - line.at) / line.beats) + accent),
    });
  }
}

/** The time of a beat in a section, whose tempo changes evenly from its first value to its last. */
function secondsAt({ tempo: [from, to], bars, barBeats }: Section, beat: number): number {
  const change = (to - from) / (bars * barBeats);
  if (Math.abs(change) < 1e-9) return (beat * 60) / from;
  return (60 / change) * Math.log(1 + (change * beat) / from);
}

function loudnessAt(levels: readonly number[], share: number): number {
  const place = Math.min(share, 0.9999) * (levels.length - 1);
  const before = Math.floor(place);
  return levels[before] + (levels[before + 1] - levels[before]) * (place - before);
}

/** The loudness of a part at a given time, for sounds that get louder and softer while they last. */
export function swellAt(swell: readonly SwellPoint[], time: number): number {
  let i = 1;
  while (i < swell.length - 1 && swell[i].time < time) i++;
  const from = swell[i - 1];
  const to = swell[i] ?? from;
  if (to.time <= from.time) return to.loudness;
  return from.loudness + (to.loudness - from.loudness) * clamp((time - from.time) / (to.time - from.time));
}

export function clamp(value: number): number {
  return Math.min(1, Math.max(0, value));
}

/** Random numbers from 0 to 1. The same name always gives the same numbers, so that a score always sounds the same. */
export function chanceFrom(name: string): () => number {
  const dice = { state: 2166136261 };
  for (const letter of name) dice.state = Math.imul(dice.state ^ letter.charCodeAt(0), 16777619);
  return () => roll(dice);
}
