import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { ROOT } from './setup/paths';

/** Folders with a tsconfig.json, which says what types their files may use. The last covers tests and tools, too. */
const PROJECTS = ['src', 'src/page', 'src/shell', '.'];

/** Checks all projects at once. An error that two of them find is printed once. */
export async function run(): Promise<number> {
  const results = await Promise.all(PROJECTS.map(checkProject));
  const lines = new Set(results.flatMap((result) => result.output.split('\n').filter(Boolean)));
  for (const line of lines) console.log(line);
  return results.some((result) => result.exitCode !== 0) ? 1 : 0;
}

function checkProject(project: string): Promise<{ exitCode: number | null; output: string }> {
  return new Promise((resolve, reject) => {
    const compiler = join(ROOT, 'node_modules/typescript/bin/tsc');
    const child = spawn(process.execPath, [compiler, '-p', project, '--pretty', 'false'], { cwd: ROOT });
    let output = '';
    const collect = (chunk: Buffer) => {
      output += chunk;
    };
    child.stdout.on('data', collect);
    child.stderr.on('data', collect);
    child.on('error', reject);
    child.on('close', (exitCode) => resolve({ exitCode, output }));
  });
}
