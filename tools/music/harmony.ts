/** Pitches are numbers of half tones, 60 being c4; a pitch class is a pitch without its octave. */
const LETTERS: Readonly<Record<string, number>> = { c: 0, d: 2, e: 4, f: 5, g: 7, a: 9, b: 11 };

export function parsePitch(name: string): number {
  const [, letter = '', sign, octave] = /^([a-g])(#|b)?(-?\d)$/.exec(name) ?? [];
  if (!letter) throw new Error(`"${name}" is no pitch.`);
  return LETTERS[letter] + signOf(sign) + 12 * (Number(octave) + 1);
}

export function nameOfPitch(pitch: number): string {
  const names = ['c', 'c#', 'd', 'eb', 'e', 'f', 'f#', 'g', 'ab', 'a', 'bb', 'b'];
  return `${names[pitch % 12]}${Math.floor(pitch / 12) - 1}`;
}

function parseClass(name: string): number {
  const [, letter = '', sign] = /^([a-g])(#|b)?$/.exec(name.toLowerCase()) ?? [];
  if (!letter) throw new Error(`"${name}" is no note.`);
  return (LETTERS[letter] + signOf(sign) + 12) % 12;
}

function signOf(sign: string | undefined): number {
  return sign === '#' ? 1 : sign === 'b' ? -1 : 0;
}

// ---------------------------------------------------------------- keys and chords

const MODES: Readonly<Record<string, readonly number[]>> = {
  minor: [0, 2, 3, 5, 7, 8, 10],
  dorian: [0, 2, 3, 5, 7, 9, 10],
  phrygian: [0, 1, 3, 5, 7, 8, 10],
  hijaz: [0, 1, 4, 5, 7, 8, 10],
  major: [0, 2, 4, 5, 7, 9, 11],
};

export interface Key {
  root: number;
  /** The pitch classes of the key's scale, from the root upwards. */
  scale: readonly number[];
}

export function parseKey(root = 'd', mode = 'minor'): Key {
  const steps = MODES[mode];
  if (!steps) throw new Error(`"${mode}" is no mode, only ${Object.keys(MODES).join(', ')}.`);
  const base = parseClass(root);
  return { root: base, scale: steps.map((step) => (base + step) % 12) };
}

const QUALITIES: Readonly<Record<string, readonly number[]>> = {
  '': [0, 4, 7],
  m: [0, 3, 7],
  5: [0, 7],
  sus2: [0, 2, 7],
  sus4: [0, 5, 7],
  dim: [0, 3, 6],
  aug: [0, 4, 8],
  6: [0, 4, 7, 9],
  m6: [0, 3, 7, 9],
  7: [0, 4, 7, 10],
  m7: [0, 3, 7, 10],
  maj7: [0, 4, 7, 11],
  m7b5: [0, 3, 6, 10],
  add9: [0, 4, 7, 14],
  madd9: [0, 3, 7, 14],
};

export interface Chord {
  name: string;
  root: number;
  /** Half tones above the root. */
  steps: readonly number[];
  bass: number;
}

export function parseChord(name: string): Chord {
  const [, root = '', quality = '', bass] = /^([A-G][#b]?)([^/]*)(?:\/([A-G][#b]?))?$/.exec(name) ?? [];
  const steps = QUALITIES[quality];
  if (!root || !steps) throw new Error(`"${name}" is no chord.`);
  return { name, root: parseClass(root), steps, bass: parseClass(bass ?? root) };
}

export function chordHas(chord: Chord, pitch: number): boolean {
  const above = (pitch - chord.root + 120) % 12;
  return above === (chord.bass - chord.root + 12) % 12 || chord.steps.some((step) => step % 12 === above);
}

/** The pitch of a `degree` of the chord: 1 is its root in the octave above `anchor`, 3 its third, 0 its bass. */
export function pitchOfDegree(degree: number, chord: Chord, key: Key, anchor: number): number {
  if (degree === 0) return atOrAbove(anchor, chord.bass);
  const root = atOrAbove(anchor, chord.root);
  const step = Math.abs(degree) - 1;
  const octave = Math.floor(step / 7) - (degree < 0 ? 1 : 0);
  return root + 12 * octave + halfTones(step % 7, chord, key);
}

/** Thirds, fifths and sevenths come from the chord, the steps between them from the key. */
function halfTones(step: number, { root, steps }: Chord, { scale }: Key): number {
  const own = { 0: 0, 2: steps[1], 4: steps[2] ?? steps[1], 6: steps[3] }[step];
  if (own !== undefined && own < 12) return own;
  const place = scale.indexOf(root);
  if (place < 0) return [0, 2, 3, 5, 7, 8, 10][step];
  return (scale[(place + step) % 7] - root + 12) % 12;
}

function atOrAbove(anchor: number, pitchClass: number): number {
  return anchor + ((pitchClass - anchor + 120) % 12);
}

// ---------------------------------------------------------------- voices of a chord

const VOICES = 4;
/** How far above the anchor the highest voice may lie, in half tones. */
const REACH = 19;

/** The four voices of a chord that move least from the last chord's voices and avoid parallels. */
export function voicingOf(chord: Chord, anchor: number, before?: readonly number[]): readonly number[] {
  const tones: number[] = [];
  for (let pitch = anchor; pitch <= anchor + REACH; pitch++) {
    if (chord.steps.some((step) => (chord.root + step) % 12 === pitch % 12)) tones.push(pitch);
  }
  let best: readonly number[] = [];
  let leastCost = Number.POSITIVE_INFINITY;
  for (const voices of choose(tones, VOICES)) {
    const cost = costOf(voices, chord, anchor, before);
    if (cost >= leastCost) continue;
    best = voices;
    leastCost = cost;
  }
  return best;
}

function* choose(tones: readonly number[], count: number, from = 0): Generator<number[]> {
  if (count === 0) yield [];
  for (let i = from; count > 0 && i <= tones.length - count; i++) {
    for (const rest of choose(tones, count - 1, i + 1)) yield [tones[i], ...rest];
  }
}

function costOf(voices: readonly number[], chord: Chord, anchor: number, before?: readonly number[]): number {
  const classes = new Set(voices.map((pitch) => pitch % 12));
  let cost = 20 * (chord.steps.length - classes.size);
  for (let i = 1; i < voices.length; i++) {
    const gap = voices[i] - voices[i - 1];
    // Notes that are too close sound muddy, and notes that are too far apart sound like two chords.
    if (gap < 3) cost += 4;
    if (gap > 9) cost += 3;
  }
  const thirds = voices.filter((pitch) => (pitch - chord.root + 120) % 12 === chord.steps[1] % 12).length;
  if (chord.steps.length > 2 && thirds > 1) cost += 4;
  if (before?.length !== voices.length) return cost + Math.abs(voices[0] - anchor - 3);
  for (let i = 0; i < voices.length; i++) cost += Math.abs(voices[i] - before[i]);
  return cost + 8 * parallels(before, voices);
}

/** Counts the pairs of voices that move in the same direction from one fifth or octave to another. */
export function parallels(before: readonly number[], after: readonly number[]): number {
  let count = 0;
  for (let high = 1; high < after.length; high++) {
    for (let low = 0; low < high; low++) {
      const gap = (after[high] - after[low]) % 12;
      const moved = after[high] - before[high];
      if ((gap === 0 || gap === 7) && moved !== 0 && gap === (before[high] - before[low]) % 12) {
        if (Math.sign(moved) === Math.sign(after[low] - before[low])) count++;
      }
    }
  }
  return count;
}
