import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { AIState } from '../../world/records/opponents';

/** Lets one opponent speak when it has something to say. */
export function aiChatTick(state: AIState, side: SideKey, dt: number): void {
  pending('aiChatTick');
}
