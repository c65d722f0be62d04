import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ensureVirtualDisplay } from '../../tools/setup/machine';

/** Whether there is a virtual display, on which test windows disturb nobody. */
export const hasVirtualDisplay = ensureVirtualDisplay();

export interface Desktop {
  /** A folder for the player's files. `close` deletes it. */
  home: string;
  close: () => void;
}

/** Opens a virtual display with an empty home folder, as if the player had never started the game. */
export async function openDesktop(): Promise<Desktop> {
  const home = mkdtempSync(join(tmpdir(), 'drovane-'));
  // The server picks a free display number and writes it to file descriptor 3. Without `-noreset`, it would restart
  // when its last window closes, and a browser that starts at that moment would find no display.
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
