import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { runProgram } from '../music/sampler';

export const MODEL = '/usr/share/pocketsphinx/model/en-us';

export interface Line {
  text: string;
  /** The sound file with the spoken text. */
  file: string;
}

/**
 * Runs speech recognition on the finished files. For each file, returns the line that it understood, or '' if it
 * understood none. The temporary files for this go into `folder`.
 */
export async function listenTo(lines: readonly Line[], folder: string): Promise<string[]> {
  const names = lines.map((_, i) => `line${i}`);
  const choice = lines.map(({ text }) => wordsOf(text)).join(' | ');
  writeFileSync(join(folder, 'names'), names.join('\n'));
  writeFileSync(join(folder, 'choice'), `#JSGF V1.0;\ngrammar lines;\npublic <line> = ${choice};\n`);
  const plain = ['-ac', '1', '-ar', '16000', '-c:a', 'pcm_s16le', '-bitexact'];
  for (const [i, { file }] of lines.entries()) {
    await runProgram('ffmpeg', ['-y', '-v', 'error', '-i', file, ...plain, join(folder, `${names[i]}.wav`)]);
  }
  const language = ['-hmm', join(MODEL, 'en-us'), '-dict', join(MODEL, 'cmudict-en-us.dict')];
  const sounds = [
    '-ctl',
    join(folder, 'names'),
    '-cepdir',
    folder,
    '-cepext',
    '.wav',
    '-adcin',
    'yes',
    '-adchdr',
    '44',
  ];
  const answers = join(folder, 'answers');
  await runProgram('pocketsphinx_batch', [...language, ...sounds, '-jsgf', join(folder, 'choice'), '-hyp', answers]);
  // Each answer ends with the file's name and a score, in brackets.
  const heard = readFileSync(answers, 'utf8').split('\n');
  return lines.map((_, i) => heard[i].replace(/ ?\([^(]*\)$/, ''));
}

/** A line as speech recognition writes it. */
export function wordsOf(text: string): string {
  return text.toLowerCase().replace(/[^a-z' ]/g, '');
}
