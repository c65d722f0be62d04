import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The names under which browsers are looked for on the PATH. */
const PROGRAM_NAMES = ['chromium', 'google-chrome', 'google-chrome-stable', 'microsoft-edge', 'microsoft-edge-stable'];
/** Looked for last: on Ubuntu, this program only starts the snap, which is on the PATH as `chromium`, too. */
const STARTER_NAME = 'chromium-browser';
const MAC_APPLICATIONS = ['Chromium', 'Google Chrome', 'Microsoft Edge'];
const WINDOWS_PROGRAMS = [
  'Google/Chrome/Application/chrome.exe',
  'Microsoft/Edge/Application/msedge.exe',
  'Chromium/Application/chrome.exe',
];
const WINDOWS_FOLDERS = ['PROGRAMFILES', 'PROGRAMFILES(X86)', 'LOCALAPPDATA'];

/** The player's Chromium, Chrome or Edge, unless the variable DROVANE_BROWSER names another browser. */
export function findBrowser(): string | null {
  const chosen = process.env.DROVANE_BROWSER;
  return [...(chosen ? [chosen] : []), ...usualPlaces()].find((path) => existsSync(path)) ?? null;
}

function usualPlaces(): string[] {
  if (process.platform === 'win32') {
    const folders = WINDOWS_FOLDERS.map((name) => process.env[name]).filter((folder) => folder !== undefined);
    return folders.flatMap((folder) => WINDOWS_PROGRAMS.map((program) => join(folder, program)));
  }
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  const onPath = [
    ...folders.flatMap((folder) => PROGRAM_NAMES.map((name) => join(folder, name))),
    ...folders.map((folder) => join(folder, STARTER_NAME)),
  ];
  if (process.platform !== 'darwin') return onPath;
  return [...MAC_APPLICATIONS.map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`), ...onPath];
}
