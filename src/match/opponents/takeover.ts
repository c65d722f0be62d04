import { pending } from '../world/pending';
import type { PersonalityKey } from '../world/personalities';

/** Runs the opponent that plays the local side on request. */
export function updatePlayerAI(dt: number): void {
  pending('updatePlayerAI');
}

/** Brings the switch of the local side's opponent in line with its slot. */
export function syncPlayerAIDebugPanel(): void {
  pending('syncPlayerAIDebugPanel');
}

/** The console's switch: a computer opponent plays the local side on, or gives it back. */
export function dbgTogglePlayerAI(): void {
  pending('dbgTogglePlayerAI');
}

/** How that opponent plays. */
export function dbgSetPlayerAIType(type: PersonalityKey): void {
  pending('dbgSetPlayerAIType');
}
