import { readFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build, type Plugin } from 'esbuild';
import { ROOT } from '../setup/paths';

/** Runs before each test file. */
const MANNERS = 'tools/test/manners.ts';

/** Runs before the tests of each file that shares its process with others. */
const FRESH_START = '../../tools/test/fresh-start';

/** All tests that open the game's page import this file. */
const PAGE_OPENER = 'tools/setup/page.ts';

/** Each file in these folders has its own process: it uses sockets or windows, or changes the page permanently. */
const ALONE = ['tests', 'tests/play', 'tests/relay', 'tests/shell'];

interface CompiledTests {
  /** The files to run, in the order of their sources. */
  files: string[];
  /** Whether any of them opens the game's page. */
  usePages: boolean;
}

/**
 * Compiles test files into a folder. They share the game, which is compiled only once. The files of one folder become a
 * single file, since loading the game and warming it up takes longer than most tests.
 */
export async function compileTests(sources: string[], folder: string): Promise<CompiledTests> {
  const entries = [...new Set(sources.map((file) => (ALONE.includes(dirname(file)) ? file : dirname(file))))];
  const { metafile } = await build({
    absWorkingDir: ROOT,
    entryPoints: entries.map((entry) => ({ in: entry, out: outputOf(entry) })),
    inject: [MANNERS],
    outdir: folder,
    bundle: true,
    splitting: true,
    packages: 'external',
    format: 'esm',
    platform: 'node',
    target: 'node20',
    charset: 'utf8',
    // Failures only name lines of the source files, so the source maps don't need to hold the files' text.
    sourcemap: 'linked',
    sourcesContent: false,
    logLevel: 'warning',
    metafile: true,
    plugins: [atHome, oneOf(sources)],
  });
  const files = entries.map((entry) => join(folder, `${outputOf(entry)}.js`));
  return { files, usePages: PAGE_OPENER in metafile.inputs };
}

/** The name of the compiled file. It ends with `.test`, by which Node's runner recognises test files. */
function outputOf(entry: string): string {
  return entry.endsWith('.ts') ? entry.slice(0, -'.ts'.length) : `${entry}.test`;
}

/** Compiles a folder's chosen test files as one file, in which each is a suite with hooks of its own. */
function oneOf(sources: string[]): Plugin {
  return {
    name: 'one of many',
    setup({ onResolve, onLoad }) {
      onResolve({ filter: /^tests\/\w+$/ }, ({ path }) => ({ path, namespace: 'subject' }));
      onLoad({ filter: /.*/, namespace: 'subject' }, ({ path }) => {
        const files = sources.filter((file) => dirname(file) === path).map((file) => basename(file));
        const suites = files.map(
          (file) => `describe('${path}/${file}', () => { startAfresh(); require('./${file}'); });`,
        );
        const imports = `import { describe } from 'node:test'; import { startAfresh } from '${FRESH_START}';`;
        return { contents: [imports, ...suites].join('\n'), resolveDir: join(ROOT, path) };
      });
    },
  };
}

/** Gives compiled modules the path of their source, so that they find the files beside it. */
const atHome: Plugin = {
  name: 'at home',
  setup({ onLoad }) {
    onLoad({ filter: /[\\/](tests|tools|shell)[\\/].*\.ts$/ }, async ({ path }) => {
      const text = await readFile(path, 'utf8');
      const contents = text
        .replaceAll('import.meta.dirname', JSON.stringify(dirname(path)))
        .replaceAll('import.meta.url', JSON.stringify(pathToFileURL(path).href));
      return { contents, loader: 'ts' };
    });
  },
};
