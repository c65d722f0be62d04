import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ensureVirtualDisplay } from '../../tools/setup/machine';

/** Whether windows can be opened here without disturbing anybody. */
export const hasVirtualDisplay = ensureVirtualDisplay();

export interface Desktop {
  /** A folder for the player's things; gone with the desktop. */
  home: string;
  close: () => void;
}

/** A screen that nobody sees, with a player who starts the game for the first time. */
export async function openDesktop(): Promise<Desktop> {
  const home = mkdtempSync(join(tmpdir(), 'drovane-'));
  // The server picks a free display number and writes it to its third stream. Without `-noreset` it would restart when
  // its last window closes, and a browser that starts at that moment would find no screen.
  const server = spawn('Xvfb', ['-displayfd', '3', '-noreset', '-screen', '0', '1600x1000x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const display = await firstOutput(server);
  Object.assign(process.env, { DISPLAY: `:${display.trim()}`, XDG_DATA_HOME: home });
  return {
    home,
    close: () => {
      server.kill();
      rmSync(home, { recursive: true, force: true, maxRetries: 10, retryDelay: 50 });
    },
  };
}

function firstOutput(server: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.once('exit', () => reject(new Error('The virtual display did not start.')));
    server.stdio[3]?.once('data', (text: Buffer) => resolve(text.toString()));
  });
}
