import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { ChatContext, ChatKind } from '../../world/records/opponent-chat';

/** Hands the opponent of `side` something it may talk about; nothing happens for a side without one. */
export function aiChatEvent(side: SideKey, kind: ChatKind, ctx?: ChatContext): void {
  pending('aiChatEvent');
}

/** Forgets everything that was said, at the start of a match. */
export function aiChatReset(): void {
  pending('aiChatReset');
}
