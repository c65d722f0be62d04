import { pending } from '../world/pending';

/** Runs the opponent that plays the local side on request. */
export function updatePlayerAI(dt: number): void {
  pending('updatePlayerAI');
}

/** Runs the opponents that hold the seats of players who dropped out. */
export function updateTakeoverAIs(dt: number): void {
  pending('updateTakeoverAIs');
}

/** Brings the switch of the local side's opponent in line with its slot. */
export function syncPlayerAIDebugPanel(): void {
  pending('syncPlayerAIDebugPanel');
}

/** The local side is its player's own again, as every match begins. */
export function resetPlayerAI(): void {
  pending('resetPlayerAI');
}
