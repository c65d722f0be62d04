import { pending } from '../../match/world/pending';
import { getAISlots } from '../../match/world/seats';
import { match } from '../../match/world/state';

/** Removes a guest from the lobby. */
export function mpKickSlot(idx: number, reason?: string): void {
  pending('mpKickSlot');
}

/** Whether this machine sits in somebody else's lobby. */
export function mpLobbyGuest(): boolean {
  return pending('mpLobbyGuest', false);
}

/** Notes whether two or more seats belong to computer opponents. */
export function syncDualAIFlag(): void {
  match.dualAI = getAISlots().length >= 2;
}
