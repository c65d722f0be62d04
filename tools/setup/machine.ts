import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { findBrowser } from '../../src/shell/browser';

/** Returns the path of the browser that shows the game. If there is none, installs one where that is possible. */
export function ensureBrowser(): string {
  const found = findBrowser();
  if (found) return found;
  if (canInstall()) install('chromium');
  const installed = findBrowser();
  if (installed) return installed;
  throw new Error('Drovane needs Chromium, Chrome or Edge: install one of them and start again.');
}

/** Makes sure that tests can open windows on a virtual screen and type into them. False where that is impossible. */
export function ensureVirtualDisplay(): boolean {
  if (process.platform !== 'linux') return false;
  for (const [program, packageName] of [
    ['Xvfb', 'xvfb'],
    ['xdotool', 'xdotool'],
  ]) {
    if (!findProgram(program) && canInstall()) install(packageName);
    if (!findProgram(program)) return false;
  }
  return true;
}

/** Makes sure that the programs that play and pack the music are installed; installs missing ones if possible. */
export function ensureMusicians(soundfont: string): void {
  for (const [packageName, isThere] of [
    ['fluidsynth', () => findProgram('fluidsynth') !== null],
    ['ffmpeg', () => findProgram('ffmpeg') !== null],
    ['musescore-general-soundfont', () => existsSync(soundfont)],
  ] as const) {
    if (!isThere() && canInstall()) install(packageName);
    if (!isThere())
      throw new Error(`Rendering the music needs Debian's package ${packageName}: install it and start again.`);
  }
}

/** Like `ensureMusicians`, for the programs that speak, pack and recognise the game's voices. */
export function ensureSpeech(model: string): void {
  for (const [packageName, isThere] of [
    ['flite', () => findProgram('flite') !== null],
    ['ffmpeg', () => findProgram('ffmpeg') !== null],
    ['pocketsphinx', () => findProgram('pocketsphinx_batch') !== null],
    ['pocketsphinx-en-us', () => existsSync(model)],
  ] as const) {
    if (!isThere() && canInstall()) install(packageName);
    if (!isThere())
      throw new Error(`Speaking the voices needs Debian's package ${packageName}: install it and start again.`);
  }
}

function findProgram(name: string): string | null {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    const path = join(folder, name);
    if (folder && existsSync(path)) return path;
  }
  return null;
}

function canInstall(): boolean {
  return existsSync('/etc/debian_version') && process.getuid?.() === 0 && findProgram('apt-get') !== null;
}

function install(packageName: string): void {
  console.log(`Installing ${packageName}…`);
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  for (const step of [['update'], ['install', '-y', packageName]]) {
    const { status, stderr } = spawnSync('apt-get', ['-qq', ...step], { env, encoding: 'utf8' });
    if (status !== 0) throw new Error(`${packageName} could not be installed: ${stderr.trim()}`);
  }
}
