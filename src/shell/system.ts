import { execFile, spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { accessSync, constants, mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';

/** The folder for the player's settings. It is made if needed, and checked to be writable. */
export function openProfileFolder(browserPath: string): string {
  try {
    const folder = profileFolder(browserPath);
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    accessSync(folder, constants.W_OK);
    return folder;
  } catch (error) {
    const { message } = error as Error;
    throw new Error(`Drovane can't keep your settings (${message}): set HOME to a folder that you may write to.`);
  }
}

function profileFolder(browserPath: string): string {
  // A browser that is installed as a snap can't write into hidden folders of the home.
  if (browserPath.startsWith('/snap/')) return join(homedir(), 'snap/chromium/common/drovane');
  if (process.platform === 'win32') return join(process.env.LOCALAPPDATA ?? homedir(), 'Drovane');
  if (process.platform === 'darwin') return join(homedir(), 'Library/Application Support/Drovane');
  return join(process.env.XDG_DATA_HOME || join(homedir(), '.local/share'), 'drovane');
}

/**
 * Programs that print the path of the desktop folder, which players may have moved, for instance into a synchronised
 * folder.
 */
const DESKTOP_FINDERS: { readonly [platform: string]: readonly [program: string, args: string[]] } = {
  linux: ['xdg-user-dir', ['DESKTOP']],
  win32: [
    'powershell',
    [
      '-NoProfile',
      '-Command',
      "[Console]::OutputEncoding = [Text.Encoding]::UTF8; [Environment]::GetFolderPath('Desktop')",
    ],
  ],
};

export async function desktopFolder(): Promise<string> {
  const usual = join(homedir(), 'Desktop');
  const finder = DESKTOP_FINDERS[process.platform];
  if (!finder) return usual;
  try {
    return (await promisify(execFile)(...finder)).stdout.trim() || usual;
  } catch {
    return usual;
  }
}

/**
 * The address at which the running game can be reached. Each profile has its own address, so one game can run for each
 * profile.
 */
export function instanceAddress(profile: string): string {
  const name = `drovane-${createHash('sha1').update(profile).digest('hex').slice(0, 16)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  // An abstract socket leaves no file behind when the game is killed.
  return process.platform === 'linux' ? `\0${name}` : join(profile, 'instance.sock');
}

export function openInSystemBrowser(link: string): void {
  const opener = { darwin: ['open'], win32: ['rundll32', 'url.dll,FileProtocolHandler'] }[process.platform as string];
  const [program, ...args] = opener ?? ['xdg-open'];
  const child = spawn(program, [...args, link], { stdio: 'ignore', detached: true });
  child.on('error', () => {});
  child.unref();
}
