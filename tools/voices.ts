/*
 * Speaks each line with a synthesizer, sends it through the speaker's radio and packs it as a
 * sound file, then compares what speech recognition hears with the text. Lines and files are
 * paired by index, so a speaker's `lines` and its entry in `SPEECH` must have the same order and
 * length. Misheard lines are only printed and leave the exit code at 0.
 */
import { mkdirSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { SPEECH, type SpeakerName } from '../src/page/sound/speech';
import { pack } from './music/pack';
import { writeWave } from './music/sampler';
import { ensureSpeech } from './setup/machine';
import { ROOT } from './setup/paths';
import { listenTo, MODEL, wordsOf } from './voices/listener';
import { transmit } from './voices/radios';
import { speak } from './voices/speak';
import { speakers } from './voices/speakers';

const SOUNDS = join(ROOT, 'assets/sounds');

const HELP = `npm run voices -- [tank f44] [--listen]
Turns the lines in tools/voices/speakers.ts into sound files in assets/sounds: all lines, or only those of the speakers
named. Then speech recognition listens to all files, and the lines that it gets wrong are printed.
  --listen  makes no sound files, but only checks those that exist`;

/** Renders everything that the game says in words. */
export async function run(args: string[]): Promise<number> {
  const { values, positionals } = parseArgs({
    args,
    allowPositionals: true,
    options: { listen: { type: 'boolean', default: false }, help: { type: 'boolean', default: false } },
  });
  if (values.help) {
    console.log(HELP);
    return 0;
  }
  const names = Object.keys(speakers) as SpeakerName[];
  const stranger = positionals.find((name) => !names.includes(name as SpeakerName));
  if (stranger) throw new Error(`There is no speaker "${stranger}", only ${names.join(', ')}.`);
  ensureSpeech(MODEL);
  const folder = mkdtempSync(join(tmpdir(), 'drovane-voices-'));
  try {
    if (!values.listen) {
      const wanted = names.filter((name) => positionals.length === 0 || positionals.includes(name));
      // Speakers are rendered side by side, and each needs a folder of its own because the
      // temporary files have the same names for all.
      await Promise.all(wanted.map((name) => render(name, join(folder, name))));
    }
    // Covers all speakers even if only some were rendered, so every sound file must already exist.
    await report(names, folder);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
  return 0;
}

async function render(name: SpeakerName, folder: string): Promise<void> {
  const speaker = speakers[name];
  const wave = join(folder, 'line.wav');
  mkdirSync(folder);
  // One line at a time, since each overwrites the temporary files of the one before.
  for (const [i, line] of speaker.lines.entries()) {
    // The text is also the seed of the radio's noises, so a line gets the same noises each time.
    const sound = transmit(await speak(speaker, line, folder), speaker.radio, line);
    writeWave(wave, { left: sound, right: sound });
    await pack(wave, join(SOUNDS, SPEECH[name][i]), line, true);
  }
}

/** Prints the lines that speech recognition misheard, and the size of all voice files. */
async function report(names: readonly SpeakerName[], folder: string): Promise<void> {
  const lines = names.flatMap((name) =>
    SPEECH[name].map((file, i) => ({ text: speakers[name].lines[i], file: join(SOUNDS, file) })),
  );
  const heard = await listenTo(lines, folder);
  // The text is reduced to what recognition can write: "Missile inbound. Take cover." must be
  // heard as "missile inbound take cover". A line that wasn't understood at all is an empty string
  // and counts as wrong.
  const wrong = lines.flatMap(({ text }, i) =>
    heard[i] === wordsOf(text) ? [] : [`"${text}" was heard as "${heard[i]}"`],
  );
  const bytes = lines.reduce((sum, { file }) => sum + statSync(file).size, 0);
  for (const line of wrong) console.log(line);
  console.log(`${lines.length} lines, ${(bytes / 1e6).toFixed(2)} MB, ${lines.length - wrong.length} understood`);
}
