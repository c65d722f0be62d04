import { readdirSync, readFileSync } from 'node:fs';
import { join, posix, sep } from 'node:path';
import { ROOT } from './setup/paths';

/** What a folder's files may import besides the folder itself. The first row that fits a file counts. */
const ARROWS: [folder: string, mayImport: string[]][] = [
  ['src/match/', []],
  ['src/multiplayer/', ['src/match/', 'src/relay/protocol', 'src/relay/presence']],
  ['src/page/ui/', ['src/match/']],
  [
    'src/page/input/',
    ['src/match/', 'src/multiplayer/', 'src/page/ui/', 'src/page/drawing/', 'src/page/sound/', 'src/page/sandbox/'],
  ],
  ['src/page/', ['src/match/', 'src/multiplayer/']],
  ['src/relay/', []],
  ['src/shell/', ['src/relay/', 'src/page/desktop']],
];

/**
 * Inside these folders, each file or subfolder may import from its own row and from the rows above it. What isn't
 * listed forms one more row at the end.
 */
const ORDERS: Record<string, string[][]> = {
  'src/match/': [
    ['world'],
    ['map'],
    ['vision'],
    ['effects'],
    ['orders', 'movement', 'combat', 'strikes', 'air', 'destruction'],
    ['economy'],
    ['order'],
    ['opponents'],
    ['sandbox'],
    ['start-bases'],
    ['start'],
    ['frame-lists'],
    ['step'],
  ],
  'src/multiplayer/': [
    ['checks', 'player-names', 'messages', 'hooks'],
    ['wire'],
    ['records'],
    ['net'],
    ['line'],
    ['host'],
    ['guest'],
    ['orders'],
    ['session'],
    ['timers'],
  ],
  'src/page/drawing/': [
    ['types', 'surface', 'brush', 'gradients', 'art-noise', 'stride', 'memory'],
    ['pictures'],
    ['sprites'],
    ['rigs'],
    ['buildings'],
    ['infantry'],
    ['units'],
    ['entity-picture'],
    ['terrain'],
    ['remains'],
    ['effects'],
    ['projectiles'],
    ['overlays'],
    ['minimap'],
    ['impostors'],
    ['field'],
  ],
};

/** Folders that may not import Node's modules, and those that may not import packages. */
const NO_NODE = ['src/match/', 'src/multiplayer/', 'src/page/', 'src/relay/'];
const NO_PACKAGES = ['src/match/'];

const IMPORTS = /^(?:import|export) (?:[^;'"]* from )?'([^']+)'|\bimport\('([^']+)'\)/gm;

/** `npm run check:arrows`: prints the imports that the tables above forbid. */
export async function run(): Promise<number> {
  const wrong = sourceFiles().flatMap(wrongImports);
  for (const line of wrong) console.log(line);
  return wrong.length > 0 ? 1 : 0;
}

function sourceFiles(): string[] {
  const names = readdirSync(join(ROOT, 'src'), { recursive: true, encoding: 'utf8' });
  return names.filter((name) => name.endsWith('.ts')).map((name) => `src/${name.split(sep).join('/')}`);
}

function wrongImports(file: string): string[] {
  const text = readFileSync(join(ROOT, file), 'utf8');
  const imported = [...text.matchAll(IMPORTS)].map((found) => found[1] ?? found[2]);
  return imported.filter((target) => !isAllowed(file, target)).map((target) => `${file} may not import ${target}`);
}

function isAllowed(file: string, target: string): boolean {
  const isIn = (folder: string) => file.startsWith(folder);
  if (target.startsWith('node:')) return !NO_NODE.some(isIn);
  if (!target.startsWith('.')) return !NO_PACKAGES.some(isIn);
  const path = posix.join(posix.dirname(file), target);
  const [folder, mayImport] = ARROWS.find(([start]) => isIn(start)) ?? ['src/', []];
  return [folder, ...mayImport].some((start) => path.startsWith(start)) && isInOrder(file, path);
}

function isInOrder(file: string, path: string): boolean {
  const folder = Object.keys(ORDERS).find((start) => file.startsWith(start) && path.startsWith(start));
  return folder === undefined || rowIn(folder, path) <= rowIn(folder, file);
}

/** The index of the row in `ORDERS[folder]` to which a file belongs. */
function rowIn(folder: string, path: string): number {
  const [room] = path.slice(folder.length).replace(/\.ts$/, '').split('/');
  const row = ORDERS[folder].findIndex((rooms) => rooms.includes(room));
  return row < 0 ? ORDERS[folder].length : row;
}
