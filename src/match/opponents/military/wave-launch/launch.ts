import type { Unit } from '../../../world/entity';
import type { SideKey } from '../../../world/match-setup';
import type { AIBinding, Phase } from '../../../world/records/opponents';
import { aiChatEvent } from '../../chat/candidates';
import { aiChatWave } from '../../chat/match-events';
import { aiBuildingKills, aiWaveNote } from '../escalation';

/** What the steps of one launch share. */
export interface Launch {
  ai: AIBinding;
  attackers: readonly Unit[];
  phase: Phase;
  force: boolean;
  now: number;
  /** The one rival that may be hit now, and the one the strategist leans on. */
  punishSide: SideKey | null;
  focusSide: SideKey | null;
  /** When the wave before this one left. */
  lastLaunchAt: number;
}

/** Writes a departing wave down and lets the opponent talk about it. */
export function announce({ ai: { st, side }, now, punishSide, focusSide }: Launch, sent: readonly Unit[]): void {
  aiWaveNote(st, now, sent.length, aiBuildingKills(side));
  aiChatEvent(side, 'attack_launched', { ...aiChatWave(sent), name: punishSide ?? focusSide });
}
