import type { SideKey } from '../../world/match-setup';
import { opponentOf } from '../turn';
import { CHAT_KINDS, type ChatKind } from './kinds';
import type { ChatCandidate, ChatContext } from './memory';

/** Gives the opponent that plays `side` something to talk about. Does nothing for a side without an opponent. */
export function aiChatEvent(side: SideKey, kind: ChatKind, ctx: ChatContext = {}): void {
  const t = opponentOf(side);
  if (!t) return;
  const { pending } = t.chat;
  const candidate: ChatCandidate = { kind, ctx, at: t.now, talk: false };
  const rival = pending.findIndex((waiting) => waiting.kind === kind);
  if (rival < 0) pending.push(candidate);
  else if (aiChatPriority(candidate) <= aiChatPriority(pending[rival])) pending[rival] = candidate;
  // An urgent remark doesn't wait for the next tick: the match may end with this very step.
  if (CHAT_KINDS[kind].urgent) t.chat.tickAt = 0;
}

/** 1 is the most urgent, 5 the least. */
export function aiChatPriority({ kind, ctx }: ChatCandidate): number {
  return kind === 'lost_building' && ctx.major ? 2 : CHAT_KINDS[kind].priority;
}
