// Starts a tool: `node tools/run.mjs NAME ARGUMENTS` calls `run(arguments)` of tools/NAME.ts.
// Plain JavaScript, since on a fresh checkout it must first install what reads the rest.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const ROOT = join(import.meta.dirname, '..');

if (!packagesAreInstalled()) installPackages();

// Whoever reads the output may stop early, as `head` does.
process.stdout.on('error', ({ code }) => process.exit(code === 'EPIPE' ? 0 : 1));

const [name, ...args] = process.argv.slice(2);
const { register } = await import('tsx/esm/api');
register();
const tool = await import(`./${name}.ts`);
try {
  process.exitCode = (await tool.run(args)) ?? 0;
} catch (error) {
  // What a person can mend is said in one sentence; a fault of the tool itself needs its whole trace.
  const isForPeople = error.constructor === Error || error.code?.startsWith('ERR_PARSE_ARGS');
  console.error(isForPeople ? error.message : error);
  process.exitCode = 1;
}

/** Whether node_modules holds exactly the versions of the lock file; packages for other systems may be absent. */
function packagesAreInstalled() {
  const installedList = join(ROOT, 'node_modules/.package-lock.json');
  if (!existsSync(installedList)) return false;
  const wanted = JSON.parse(readFileSync(join(ROOT, 'package-lock.json'), 'utf8')).packages;
  const installed = JSON.parse(readFileSync(installedList, 'utf8')).packages;
  return Object.entries(wanted).every(([path, { version, optional }]) => {
    if (path === '' || (optional && !installed[path])) return true;
    return installed[path]?.version === version;
  });
}

function installPackages() {
  console.log('Installing the packages that Drovane is built with…');
  const npmScript = process.env.npm_execpath;
  const install = ['install', '--no-save', '--no-audit', '--no-fund', '--loglevel=error'];
  const { status } = npmScript
    ? spawnSync(process.execPath, [npmScript, ...install], { cwd: ROOT, stdio: 'inherit' })
    : spawnSync('npm', install, { cwd: ROOT, stdio: 'inherit' });
  if (status === 0) return;
  console.error('The packages could not be installed: check the network connection and try again.');
  process.exit(1);
}
