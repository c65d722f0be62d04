import { spawn } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { faultsOf } from './music/check';
import { loudnessCurve, shareBetween } from './music/measure';
import { mix } from './music/mix';
import { pack } from './music/pack';
import { type Performance, perform } from './music/perform';
import { readScore, type Score } from './music/read-score';
import { runProgram, SOUNDFONT, writeWave } from './music/sampler';
import { RATE, type Stereo } from './music/signal';
import { ensureMusicians } from './setup/machine';
import { ROOT } from './setup/paths';

const SCORES = join(ROOT, 'tools/music/scores');
const SOUNDS = join(ROOT, 'assets/sounds');

const HELP = `npm run music -- [3] [--check] [--parts]
Turns the scores in tools/music/scores into sound files in assets/sounds: all scores, or only those with these numbers.
  --check  makes no sound files, but lists musical faults in the scores, such as notes that clash
  --parts  also shows how loud each part is in each section`;

/** Renders the game's music. */
export async function run(args: string[]): Promise<number> {
  const { values, positionals } = parseArgs({
    args,
    allowPositionals: true,
    options: {
      check: { type: 'boolean', default: false },
      parts: { type: 'boolean', default: false },
      help: { type: 'boolean', default: false },
    },
  });
  if (values.help) {
    console.log(HELP);
    return 0;
  }
  const files = readdirSync(SCORES).sort();
  const wanted = positionals.length > 0 ? files.filter((file) => positionals.includes(file[0])) : files;
  if (wanted.length === 0) throw new Error(`There is no score ${positionals.join(', ')}, only 1 to ${files.length}.`);
  if (values.check) {
    for (const file of wanted) console.log([file, ...faultsOf(readFile(file))].join('\n  '));
    return 0;
  }
  ensureMusicians(SOUNDFONT);
  if (wanted.length > 1) return renderSideBySide(wanted, values.parts);
  await render(wanted[0], values.parts);
  return 0;
}

function readFile(file: string): Score {
  return readScore(readFileSync(join(SCORES, file), 'utf8'), file);
}

/** Renders each score in its own process, so that all of them together take only as long as the longest. */
async function renderSideBySide(files: readonly string[], withParts: boolean): Promise<number> {
  const codes = await Promise.all(
    files.map(
      (file) =>
        new Promise<number>((resolve) => {
          const options = withParts ? ['--parts'] : [];
          const tool = join(ROOT, 'tools/run.mjs');
          const child = spawn(process.execPath, [tool, 'music', file[0], ...options], { stdio: 'inherit' });
          child.on('close', (code) => resolve(code ?? 1));
        }),
    ),
  );
  return Math.max(...codes);
}

async function render(file: string, withParts: boolean): Promise<void> {
  const score = readFile(file);
  const performance = perform(score);
  const folder = mkdtempSync(join(tmpdir(), 'drovane-music-'));
  const table: string[] = [];
  try {
    const sound = await mix(performance, score.hall, folder, (part, stem) => {
      if (withParts) table.push(part.name.padEnd(16) + loudnessBySection(performance, stem));
    });
    const wave = join(folder, 'whole.wav');
    const packed = join(SOUNDS, `game_music${file[0]}.mp3`);
    writeWave(wave, sound);
    await pack(wave, packed, score.title);
    table.push(`${'all'.padEnd(16)}${loudnessBySection(performance, sound)}`);
    const names = score.sections.map(({ name }) => name.slice(0, 7).padStart(8)).join('');
    if (withParts) console.log(`\n${score.title}\n${' '.repeat(16)}${names}\n${table.join('\n')}`);
    console.log(await figuresOf(packed, sound));
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

function loudnessBySection({ sectionTimes }: Performance, sound: Stereo): string {
  const curve = loudnessCurve(sound);
  return sectionTimes
    .slice(1)
    .map((end, i) => {
      const seconds = curve.slice(Math.round(sectionTimes[i]), Math.round(end));
      const power = seconds.reduce((sum, lufs) => sum + 10 ** (lufs / 10), 0) / seconds.length;
      return (!(power > 1e-6) ? '·' : (10 * Math.log10(power)).toFixed(0)).padStart(8);
    })
    .join('');
}

/** The packed file's figures, measured by ffmpeg. */
async function figuresOf(packed: string, sound: Stereo): Promise<string> {
  const said = await runProgram('ffmpeg', [
    '-hide_banner',
    '-i',
    packed,
    '-af',
    'ebur128=peak=true',
    '-f',
    'null',
    '-',
  ]);
  const summary = said.slice(said.lastIndexOf('Summary:'));
  const figure = (name: string) => /-?[\d.]+/.exec(summary.slice(summary.indexOf(name) + name.length))?.[0];
  const seconds = Math.round(sound.left.length / RATE);
  return [
    basename(packed),
    `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`,
    `${(statSync(packed).size / 1e6).toFixed(2)} MB`,
    `${figure('I:')} LUFS`,
    `range ${figure('LRA:')} LU`,
    `true peak ${figure('Peak:')} dB`,
    `1 to 4 kHz ${(100 * shareBetween(sound, 1000, 4000)).toFixed(1)} %`,
  ].join('  ');
}
