import type { BridgeAnswer } from './bridge';
import { pending } from './pending';

const NOT_AVAILABLE: BridgeAnswer = { success: false, error: 'Opponent logs are not available yet.' };

/** Opens one log file for each computer opponent. */
export async function aiLogStart(_sides: unknown): Promise<BridgeAnswer> {
  return pending('aiLogStart', NOT_AVAILABLE);
}

export async function aiLogWrite(_side: unknown, _line: unknown): Promise<void> {
  return pending('aiLogWrite', undefined);
}

export async function aiLogStop(): Promise<BridgeAnswer> {
  return pending('aiLogStop', { success: false });
}
