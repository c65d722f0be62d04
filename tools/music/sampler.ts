import { spawn } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Preset } from './instruments';
import { clamp, type Part, type PlayedNote, swellAt } from './perform';
import { RATE, type Stereo } from './signal';

export const SOUNDFONT = '/usr/share/sounds/sf3/MuseScore_General_Full.sf3';

/** Presets of this bank are drums. MIDI plays drums on its tenth channel. */
const DRUM_BANK = 128;
const DRUM_CHANNEL = 9;
/** An instrument that `swells` gets a new loudness this often, in ms. */
const SWELL_MS = 25;
/** Time for the last note to ring out. */
const RING_MS = 4000;
/** A key is released this long before its next stroke. */
const KEY_MS = 12;

const NOTE_ON = 0x90;
const NOTE_OFF = 0x80;
const CONTROL = 0xb0;
const PROGRAM = 0xc0;
const BANK_SELECT = 0;
const BREATH = 2;

/** Plays a part with a preset of the soundfont. The temporary files for this go into `folder`. */
export async function playPreset(preset: Preset, part: Part, folder: string): Promise<Stereo> {
  const midi = join(folder, `${part.name}.mid`);
  const wave = join(folder, `${part.name}.wav`);
  writeFileSync(midi, midiFile(preset, part));
  const quietly = ['-ni', '-q', '-R', '0', '-C', '0', '-g', '1', '-r', String(RATE)];
  const settings = ['-o', 'synth.dynamic-sample-loading=1', '-o', 'synth.polyphony=512', '-O', 'float', '-T', 'wav'];
  await runProgram('fluidsynth', [...quietly, ...settings, '-F', wave, SOUNDFONT, midi]);
  return readWave(wave);
}

export function runProgram(program: string, args: readonly string[]): Promise<string> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: ['ignore', 'ignore', 'pipe'] });
    let said = '';
    child.stderr.on('data', (text) => (said += text));
    child.on('error', reject);
    child.on('close', (code) => {
      if (code === 0) resolve(said);
      else reject(new Error(`${program} ended with ${code}: ${said.slice(-400).trim()}`));
    });
  });
}

// ---------------------------------------------------------------- MIDI

interface MidiEvent {
  ms: number;
  bytes: readonly number[];
}

/** One track in which a tick is a millisecond. */
function midiFile(preset: Preset, part: Part): Buffer {
  const channel = preset.bank === DRUM_BANK ? DRUM_CHANNEL : 0;
  const events: MidiEvent[] = [
    { ms: 0, bytes: [CONTROL | channel, BANK_SELECT, preset.bank === DRUM_BANK ? 0 : preset.bank] },
    { ms: 0, bytes: [PROGRAM | channel, preset.program] },
    ...(preset.swells ? swellEvents(part) : []),
    ...noteEvents(part.notes, channel, preset),
  ];
  events.sort((a, b) => a.ms - b.ms || order(a) - order(b));
  const track: number[] = [0, 0xff, 0x51, 3, 0x0f, 0x42, 0x40];
  let now = 0;
  for (const { ms, bytes } of events) {
    track.push(...lengthBytes(ms - now), ...bytes);
    now = ms;
  }
  track.push(...lengthBytes(RING_MS), 0xff, 0x2f, 0);
  const header = Buffer.from([0x4d, 0x54, 0x68, 0x64, 0, 0, 0, 6, 0, 0, 0, 1, 0x03, 0xe8, 0x4d, 0x54, 0x72, 0x6b]);
  const size = Buffer.alloc(4);
  size.writeUInt32BE(track.length);
  return Buffer.concat([header, size, Buffer.from(track)]);
}

/** Sorts events of the same moment: a note that ends frees its key before the next note begins. */
function order({ bytes }: MidiEvent): number {
  const kind = bytes[0] & 0xf0;
  return kind === NOTE_OFF ? 0 : kind === NOTE_ON ? 2 : 1;
}

/** Notes ring on for `rings` seconds after their end, but a key is always free before it is struck again. */
function noteEvents(notes: readonly PlayedNote[], channel: number, { slow = 0, rings = 0 }: Preset): MidiEvent[] {
  const struckAgain = new Map<number, number>();
  const fromLast = [...notes].sort((a, b) => b.start - a.start);
  return fromLast.flatMap(({ start, end, pitch, loudness }) => {
    const begin = Math.round(start * 1000);
    const free = Math.min(
      Math.round((end + slow / 2 + rings) * 1000),
      struckAgain.get(pitch) ?? Number.POSITIVE_INFINITY,
    );
    struckAgain.set(pitch, begin - KEY_MS);
    return [
      { ms: begin, bytes: [NOTE_ON | channel, pitch, Math.max(1, Math.round(127 * loudness))] },
      { ms: Math.max(begin + 1, free), bytes: [NOTE_OFF | channel, pitch, 0] },
    ];
  });
}

/** Long notes swell a little and accents are loudest at their beginning, as on string and wind instruments. */
function swellEvents({ notes, swell }: Part): MidiEvent[] {
  const events: MidiEvent[] = [];
  const byStart = [...notes].sort((a, b) => a.start - b.start);
  const end = Math.max(0, ...notes.map((note) => note.end)) * 1000;
  let current = 0;
  let last = -1;
  for (let ms = 0; ms <= end; ms += SWELL_MS) {
    const time = ms / 1000;
    while (byStart[current + 1] && byStart[current + 1].start <= time) current++;
    const note = byStart[current];
    const share = clamp((time - note.start) / (note.end - note.start));
    const bloom = Math.min(1, (note.end - note.start) / 3) * 0.09 * Math.sin(Math.PI * share ** 0.7);
    const attack = note.accent * Math.exp(-Math.max(0, time - note.start) / 0.3);
    const value = Math.round(127 * clamp(swellAt(swell, time) + bloom - 0.03 + attack));
    if (value !== last) events.push({ ms, bytes: [CONTROL, BREATH, value] });
    last = value;
  }
  return events;
}

/** A number as MIDI stores it, with seven bits in each byte. The highest bit is set in all bytes but the last. */
function lengthBytes(value: number): number[] {
  const bytes = [value & 0x7f];
  for (let rest = value >> 7; rest > 0; rest >>= 7) bytes.unshift((rest & 0x7f) | 0x80);
  return bytes;
}

// ---------------------------------------------------------------- wave files

/** Reads stereo sound of 32-bit floats. */
export function readWave(path: string): Stereo {
  const file = readFileSync(path);
  let at = 12;
  while (file.toString('latin1', at, at + 4) !== 'data') at += 8 + file.readUInt32LE(at + 4);
  const length = Math.floor(Math.min(file.readUInt32LE(at + 4), file.length - at - 8) / 8);
  const sound = { left: new Float32Array(length), right: new Float32Array(length) };
  for (let i = 0; i < length; i++) {
    sound.left[i] = file.readFloatLE(at + 8 + i * 8);
    sound.right[i] = file.readFloatLE(at + 12 + i * 8);
  }
  return sound;
}

export function writeWave(path: string, { left, right }: Stereo): void {
  const bytes = left.length * 8;
  const file = Buffer.alloc(44 + bytes);
  file.write('RIFF', 0);
  file.writeUInt32LE(36 + bytes, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(3, 20);
  file.writeUInt16LE(2, 22);
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE * 8, 28);
  file.writeUInt16LE(8, 32);
  file.writeUInt16LE(32, 34);
  file.write('data', 36);
  file.writeUInt32LE(bytes, 40);
  for (let i = 0; i < left.length; i++) {
    file.writeFloatLE(left[i], 44 + i * 8);
    file.writeFloatLE(right[i], 48 + i * 8);
  }
  writeFileSync(path, file);
}
