/*
 * Runs the benchmarks named on the command line, or the whole list, and prints their merged
 * figures as a table or as JSON. A single benchmark runs right here. Several are run one after
 * another, each in a child process that starts this same command with one name and hands its
 * figures back as JSON on stdout.
 */
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { benchBattle } from './bench/battle';
import { benchBattleDrawing } from './bench/battle-drawing';
import { benchCrowd } from './bench/crowd';
import { benchDrawing } from './bench/drawing';
import type { Figures } from './bench/figures';
import { benchFleetDrawing } from './bench/fleet-drawing';
import { benchFrames } from './bench/frames';
import { benchGrids } from './bench/grids';
import { benchGuest } from './bench/guest';
import { benchHand } from './bench/hand';
import { benchHost } from './bench/host';
import { benchMaps } from './bench/maps';
import { benchMemory } from './bench/memory';
import { benchPaths } from './bench/paths';
import { benchRelay } from './bench/relay';
import { benchTerrain } from './bench/terrain';
import { benchWar } from './bench/war';

/**
 * The keys are the names accepted on the command line, and their order is the order of a full run.
 */
const BENCHMARKS: Record<string, () => Promise<Figures>> = {
  maps: benchMaps,
  grids: benchGrids,
  frames: benchFrames,
  paths: benchPaths,
  'crowd-2000': () => benchCrowd(2000),
  'crowd-5000': () => benchCrowd(5000),
  'crowd-10000': () => benchCrowd(10_000),
  battle: benchBattle,
  war: benchWar,
  terrain: benchTerrain,
  drawing: benchDrawing,
  'battle-drawing': benchBattleDrawing,
  'fleet-drawing': benchFleetDrawing,
  hand: benchHand,
  memory: benchMemory,
  host: benchHost,
  guest: benchGuest,
  relay: benchRelay,
};

const HELP = `npm run bench -- [NAMES] [--json]
Measures how fast the game is, in part beside packages that do the same work. Without NAMES, it runs all benchmarks:
${Object.keys(BENCHMARKS).join(', ')}.
  --json  prints the result as JSON, in the last line`;

export async function run(args: string[]): Promise<number> {
  const { values, positionals } = parseArgs({
    args,
    allowPositionals: true,
    options: { json: { type: 'boolean', default: false }, help: { type: 'boolean', default: false } },
  });
  if (values.help) {
    console.log(HELP);
    return 0;
  }
  const names = positionals.length > 0 ? positionals : Object.keys(BENCHMARKS);
  // `hasOwn` also rejects inherited names such as "toString", which a plain lookup would find. All
  // names are checked before the first benchmark starts, so a typo can't waste a long run.
  const unknown = names.find((name) => !Object.hasOwn(BENCHMARKS, name));
  if (unknown) throw new Error(`There is no benchmark "${unknown}", only ${Object.keys(BENCHMARKS).join(', ')}.`);

  const figures: Figures = {};
  for (const name of names) {
    // With one name, the benchmark must run in this process: the child gets exactly one name too,
    // and would otherwise start children without end. Figures of the same name overwrite earlier
    // ones.
    Object.assign(figures, names.length === 1 ? await BENCHMARKS[name]() : runAlone(name));
  }
  // `runAlone` reads just the last line of a child's output, so the JSON has to stay on one line
  // and be printed last.
  if (values.json) console.log(JSON.stringify(figures));
  else console.table(figures);
  return 0;
}

/** Runs a benchmark in its own process, because earlier benchmarks change how the compiler optimises the code. */
function runAlone(name: string): Figures {
  // Progress goes to stderr, which keeps stdout free for the result.
  console.error(`${name}…`);
  const starter = join(import.meta.dirname, 'run.mjs');
  const { status, stdout } = spawnSync(process.execPath, [starter, 'bench', name, '--json'], {
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // The status is null if a signal ended the child or it couldn't start, so that counts as a
  // failure too.
  if (status !== 0) throw new Error(`The benchmark "${name}" failed.`);
  return JSON.parse(stdout.trim().split('\n').at(-1) ?? '');
}
