import type { Building, Unit } from '../../../world/entity';
import type { SideKey } from '../../../world/match-setup';
import { aiChatWaveLeft } from '../../chat/match-events';
import type { Turn } from '../../turn';
import { aiBuildingKills, aiWaveNote } from '../escalation';

/** What the steps of one launch share. */
export interface Launch {
  t: Turn;
  attackers: readonly Unit[];
  force: boolean;
  /** The only rival that this wave may hit, if there is one, and the rival that the strategist prefers. */
  punishSide: SideKey | null;
  focusSide: SideKey | null;
  /** When the previous wave left. */
  lastLaunchAt: number;
}

/** A building that the wave may go for. */
export interface WaveTarget {
  e: Building;
  score: number;
  /** Pixels from home. */
  dist: number;
  /** The score, lowered by the distance. */
  adj: number;
}

/** Writes a departing wave down and lets the opponent talk about it, to the side that it strikes first. */
export function announce({ t, attackers, force }: Launch, sent: readonly Unit[], target: WaveTarget): void {
  aiWaveNote(t, sent.length, aiBuildingKills(t.side));
  aiChatWaveLeft(t, sent, target.e.side, force && sent === attackers);
}
