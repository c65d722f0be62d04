// Plain JavaScript, since on a fresh checkout it must first install what reads the rest.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const ROOT = join(import.meta.dirname, '../..');

/** What players call. It needs no compiler's checks, no tests and no benchmarks, so their packages stay away. */
const FOR_PLAYERS = ['start', 'relay', 'build'];
/** They go on when nobody reads their output any more: a line of it costs nothing, a match does. */
const SERVERS = ['start', 'relay', 'dev'];

const [name, ...args] = process.argv.slice(2);

// Once there, the packages for development stay.
const omitsDevelopment = FOR_PLAYERS.includes(name) && !existsSync(join(ROOT, 'node_modules/typescript'));
if (!packagesAreInstalled()) installPackages();

// Whoever reads the output may stop early, as `head` does.
process.stdout.on('error', ({ code }) => {
  if (!SERVERS.includes(name)) process.exit(code === 'EPIPE' ? 0 : 1);
});

const { register } = await import('tsx/esm/api');
register();
const tool = await import(`../${name}.ts`);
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
  return Object.entries(wanted).every(([path, { version, optional, dev }]) => {
    if (path === '' || (dev && omitsDevelopment) || (optional && !installed[path])) return true;
    return installed[path]?.version === version;
  });
}

function installPackages() {
  console.log('Installing the packages that Drovane is built with…');
  const npmScript = process.env.npm_execpath;
  const install = ['install', '--no-save', '--no-audit', '--no-fund', '--loglevel=error'];
  if (omitsDevelopment) install.push('--omit=dev');
  const { status } = npmScript
    ? spawnSync(process.execPath, [npmScript, ...install], { cwd: ROOT, stdio: 'inherit' })
    : spawnSync('npm', install, { cwd: ROOT, stdio: 'inherit' });
  if (status === 0) return;
  console.error('The packages could not be installed: check the network connection and try again.');
  process.exit(1);
}
