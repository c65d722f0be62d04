// This file is plain JavaScript, because on a fresh checkout it must first install the loader for TypeScript.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

const ROOT = join(import.meta.dirname, '../..');
const CACHE_FOLDER = join(ROOT, '.cache');
/** This file exists, and is written anew each second, while a process installs the packages. */
const INSTALLING = join(CACHE_FOLDER, 'installing');
/** If `INSTALLING` is older than this, the process that wrote it was stopped. */
const SIGN_LASTS_MS = 10_000;

/** The tools that players use. They need no packages for type checks, tests or benchmarks. */
const FOR_PLAYERS = ['start', 'relay', 'build'];
/** These keep running after their output is closed, so that no match is lost. */
const SERVERS = ['start', 'relay', 'dev'];

const [name, ...args] = process.argv.slice(2);

// Packages for development stay if they are already installed.
const omitsDevelopment = FOR_PLAYERS.includes(name) && !existsSync(join(ROOT, 'node_modules/typescript'));

// A program that reads the output may stop early, as `head` does.
process.stdout.on('error', ({ code }) => {
  if (!SERVERS.includes(name)) process.exit(code === 'EPIPE' ? 0 : 1);
});
// An error message that nobody can read ends nothing, and leaves the exit code as it is.
process.stderr.on('error', () => {});

try {
  if (!packagesAreInstalled()) await installPackages();
  const { register } = await import('tsx/esm/api');
  register();
  const tool = await import(`../${name}.ts`);
  process.exitCode = (await tool.run(args)) ?? 0;
} catch (error) {
  // Errors that the user can mend are shown as one sentence, faults of the tool itself with their whole stack trace.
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
    return installed[path]?.version === version && existsSync(join(ROOT, path));
  });
}

/** Two runs of npm at the same time would leave no packages at all, so the second process waits for the first. */
async function installPackages() {
  console.log('Installing the packages that Drovane is built with…');
  mkdirSync(CACHE_FOLDER, { recursive: true });
  while (!takeTurn()) await pause(500);
  const renewal = setInterval(() => writeFileSync(INSTALLING, ''), 1000);
  try {
    if (!packagesAreInstalled()) await runNpm();
  } finally {
    clearInterval(renewal);
    rmSync(INSTALLING, { force: true });
  }
}

function takeTurn() {
  const sign = statSync(INSTALLING, { throwIfNoEntry: false });
  if (sign && Date.now() - sign.mtimeMs > SIGN_LASTS_MS) rmSync(INSTALLING, { force: true });
  try {
    writeFileSync(INSTALLING, '', { flag: 'wx' });
    return true;
  } catch (error) {
    if (error.code === 'EEXIST') return false;
    throw error;
  }
}

async function runNpm() {
  const options = `--no-save --no-audit --no-fund --loglevel=error ${omitsDevelopment ? '--omit=dev' : ''}`;
  // On Windows npm is a script, which only a shell can start.
  const npm = spawn(`npm install ${options}`, { cwd: ROOT, shell: true, stdio: 'inherit' });
  const [exitCode] = await once(npm, 'exit');
  if (exitCode === 0) return;
  throw new Error(
    'The packages could not be installed, for the reason above. Mostly the network is out of reach, or npm may not ' +
      'write into its cache folder: mend that and start again.',
  );
}
