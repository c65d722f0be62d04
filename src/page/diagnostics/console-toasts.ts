import { showNotification } from '../ui/toasts';

const COLOURS = { good: '#00ff88', undone: '#ffaa44', deadly: '#ff4444' } as const;

/** Tells what the console has done. */
export function dbgSay(text: string, tone: keyof typeof COLOURS): void {
  showNotification(`[DBG] ${text}`, COLOURS[tone]);
}
