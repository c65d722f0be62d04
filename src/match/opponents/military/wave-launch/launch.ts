import type { Building, Unit } from '../../../world/entity';
import type { SideKey } from '../../../world/match-setup';
import { aiChatWaveLeft } from '../../chat/match-events';
import type { Turn } from '../../turn';
import { aiBuildingKills, aiWaveNote } from '../escalation';

/** The data that all steps of one launch use. */
export interface Launch {
  t: Turn;
  attackers: readonly Unit[];
  force: boolean;
  /** If set, the wave may attack only this rival. */
  punishSide: SideKey | null;
  /** The rival that the strategist prefers to attack. */
  focusSide: SideKey | null;
  /** `lastAttackLaunchTime` as it was before this launch. */
  lastLaunchAt: number;
}

/** A building that the wave may attack. */
export interface WaveTarget {
  e: Building;
  score: number;
  /** Pixels from home. */
  dist: number;
  /** The score, lowered by the distance. */
  adj: number;
}

/** Records a departing wave, and lets the opponent chat about it with the side that is attacked first. */
export function announce({ t, attackers, force }: Launch, sent: readonly Unit[], target: WaveTarget): void {
  aiWaveNote(t, sent.length, aiBuildingKills(t.side));
  aiChatWaveLeft(t, sent, target.e.side, force && sent === attackers);
}
