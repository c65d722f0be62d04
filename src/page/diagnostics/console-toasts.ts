import { CONSOLE, LOST, WARNING } from '../../match/world/tones';
import { showNotification } from '../ui/toasts';

const COLOURS = { good: CONSOLE, undone: WARNING, deadly: LOST } as const;

/** Tells what the console has done. */
export function dbgSay(text: string, tone: keyof typeof COLOURS): void {
  showNotification(`[DBG] ${text}`, COLOURS[tone]);
}
