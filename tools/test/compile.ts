import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build, type Plugin } from 'esbuild';
import { ROOT } from '../setup/paths';

/** Runs before each test file. */
const MANNERS = 'tools/test/manners.ts';

/** Opens the game's page for whoever wants one. */
const PAGE_OPENER = 'tools/setup/page.ts';

interface CompiledTests {
  /** What to run, in the order of the sources. */
  files: string[];
  /** Whether any of them opens the game's page. */
  usePages: boolean;
}

/** Compiles test files into a folder, and the game that they share only once. */
export async function compileTests(files: string[], folder: string): Promise<CompiledTests> {
  const { metafile } = await build({
    absWorkingDir: ROOT,
    entryPoints: files,
    inject: [MANNERS],
    outdir: folder,
    outbase: ROOT,
    bundle: true,
    splitting: true,
    packages: 'external',
    format: 'esm',
    platform: 'node',
    target: 'node20',
    charset: 'utf8',
    // Failures name the line that was written; its text needn't be stored once more.
    sourcemap: 'linked',
    sourcesContent: false,
    logLevel: 'warning',
    metafile: true,
    plugins: [atHome],
  });
  const compiled = files.map((file) => join(folder, file.replace(/\.ts$/, '.js')));
  return { files: compiled, usePages: PAGE_OPENER in metafile.inputs };
}

/** A compiled module still takes its source's folder for its own, and finds what lies there. */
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
