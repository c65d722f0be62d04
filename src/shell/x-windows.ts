import { type ChildProcess, execFile } from 'node:child_process';
import { setTimeout as pause } from 'node:timers/promises';
import { promisify } from 'node:util';

/** The time between two searches for a dialog's window, and the most searches: a window outside of X is never found. */
const POLL_MS = 100;
const MAX_TRIES = 100;

/** Calls Xlib directly, since no usual desktop tool can set the owner of a window. */
const SET_OWNER = `import sys
from ctypes import CDLL, c_ulong, c_void_p
x = CDLL('libX11.so.6')
x.XOpenDisplay.restype = c_void_p
display = c_void_p(x.XOpenDisplay(None))
dialog, owner = (c_ulong(int(window, 16)) for window in sys.argv[1:])
x.XSetTransientForHint(display, dialog, owner)
x.XCloseDisplay(display)`;

/**
 * Makes the desktop keep a dialog above another program's window, which would otherwise cover it after a click. On
 * Wayland or without the tools, this does nothing.
 */
export async function keepAbove(dialog: ChildProcess, ownerPid: number): Promise<void> {
  try {
    const owner = await windowOf(ownerPid);
    let window: string | undefined;
    for (let tries = 0; owner && !window && isRunning(dialog) && tries < MAX_TRIES; tries++) {
      await pause(POLL_MS);
      window = await windowOf(dialog.pid!);
    }
    if (owner && window) await run('python3', ['-c', SET_OWNER, window, owner]);
  } catch {}
}

/** The newest window that a process has on the desktop. */
async function windowOf(pid: number): Promise<string | undefined> {
  const { stdout: list } = await run('xprop', ['-root', '_NET_CLIENT_LIST']);
  for (const window of list.match(/0x[0-9a-f]+/g)?.reverse() ?? []) {
    // A window that has just closed can't be asked any more.
    const { stdout } = await run('xprop', ['-id', window, '_NET_WM_PID']).catch(() => ({ stdout: '' }));
    if (stdout.trimEnd().endsWith(` = ${pid}`)) return window;
  }
  return undefined;
}

function isRunning({ exitCode, signalCode }: ChildProcess): boolean {
  return exitCode === null && signalCode === null;
}

const run = promisify(execFile);
