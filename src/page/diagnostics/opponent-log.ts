import { hooks } from '../../match/world/hooks';
import type { SideKey } from '../../match/world/match-setup';
import { getAISlots } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import { clockText } from '../ui/clock-text';
import { dbgSay } from './console-toasts';
import { isMindHidden } from './opponent-view';

/*
 * The log of what the computer opponents decide, and why. Setting `hooks.aiLog` turns it on, since the opponents give
 * their reasons only to that hook. The desktop window writes a text file for each opponent, and handles all requests in
 * the order in which they were sent.
 */

export function isLogOn(): boolean {
  return hooks.aiLog !== undefined;
}

function listen(isOn: boolean): void {
  hooks.aiLog = isOn ? writeLine : undefined;
  hooks.aiConsole = isOn ? writeToConsole : undefined;
}

function writeLine(side: SideKey, message: string): void {
  void globalThis.desktopAPI?.aiLogWrite(side, `[${clockText(clock.gameTime)}] ${message}`);
}

/** The function isn't told whose line it gets. So while any opponent is hidden, no lines are written. */
function writeToConsole(message: string): void {
  if (!getAISlots().some(({ side }) => isMindHidden(side))) console.log(message);
}

/** The debug console's button. Without the desktop window, lines go only to the browser's console, not to files. */
export function dbgToggleAILog(): void {
  listen(!isLogOn());
  const desktop = globalThis.desktopAPI;
  if (desktop) void (isLogOn() ? startFiles(desktop) : stopFiles(desktop));
}

type Desktop = NonNullable<typeof globalThis.desktopAPI>;

async function startFiles(desktop: Desktop): Promise<void> {
  const opponents = opponentsToLog();
  if (opponents.length === 0) {
    giveUp(whyNone());
    return;
  }
  const { success, paths = {}, error = 'unknown' } = await desktop.aiLogStart(opponents);
  if (!success) {
    giveUp(`Failed to start AI log: ${error}`);
    return;
  }
  introduce(opponents, 'AI logging started');
  dbgSay(`AI logging ON — ${Object.keys(paths).length} log file(s) on Desktop`, 'good');
}

async function stopFiles(desktop: Desktop): Promise<void> {
  await desktop.aiLogStop();
  dbgSay('AI logging OFF — saved to Desktop', 'undone');
}

function giveUp(why: string): void {
  listen(false);
  dbgSay(why, 'deadly');
}

/** Starts new files for a new match. Without opponents to log, switches the log off, since it would write nothing. */
export function aiLogRollForNewMatch(): void {
  const desktop = globalThis.desktopAPI;
  if (!desktop || !isLogOn()) return;
  const opponents = opponentsToLog();
  void desktop.aiLogStop();
  if (opponents.length === 0) {
    listen(false);
    return;
  }
  // This doesn't wait for the answer to `aiLogStop`: lines written in the meantime would be lost.
  void desktop.aiLogStart(opponents);
  introduce(opponents, 'AI logging continued in a new file for this match');
}

function opponentsToLog() {
  // A guest's log would stay empty: only the host hears what the opponents decide.
  if (match.isMultiplayer && !match.isHost) return [];
  const shown = getAISlots().filter(({ side }) => !isMindHidden(side));
  return shown.map(({ side, personality }) => ({ side, personality }));
}

/** Why there is no opponent to log. */
function whyNone(): string {
  if (getAISlots().length === 0) return 'No AI players active';
  if (!match.isHost) return "AI players run on the host's machine only";
  return 'Cheats are off in this match: enemy AIs are hidden';
}

function introduce(opponents: ReturnType<typeof opponentsToLog>, opening: string): void {
  for (const { side, personality } of opponents) hooks.aiLog?.(side, `${opening} — personality: ${personality}`);
}
