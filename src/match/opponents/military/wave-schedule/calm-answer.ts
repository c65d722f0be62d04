import type { Unit } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import type { SideKey } from '../../../world/match-setup';
import { aiCalmRevengeSize, LAUNCH_WINDOW_S } from '../../calm/answers';
import { AI_CALM_RAID_AT, aiCalmTopSide } from '../../calm/grievances';
import type { Turn } from '../../turn';
import { AI_PUNISH_WAVE_FLOOR } from '../rage';
import { launchAttack } from '../wave-launch';

/*
 * A calm opponent never attacks first. It answers a large assault with a larger force, and many grievances with a raid.
 */

/** Seconds between two revenge attacks, and between two raids. */
const AI_CALM_REVENGE_COOLDOWN_S = 240;
const AI_CALM_RAID_COOLDOWN_S = 120;
/** The share of the free army that a raid takes. */
const AI_CALM_RAID_FRAC = 0.25;

export interface CalmAnswer {
  side: SideKey;
  isRevenge: boolean;
}

/**
 * The rival to attack now; null without a reason, during or soon after another raid, and while the base is under
 * attack.
 */
export function calmAnswer({ pDef, now, calm, military }: Turn): CalmAnswer | null {
  if (!pDef.calm || calm.calmRaid || military.threatLevel >= 2) return null;
  if (calm.calmRevenge && now - calm.lastCalmRevenge >= AI_CALM_REVENGE_COOLDOWN_S) {
    return { side: calm.calmRevenge.side, isRevenge: true };
  }
  if (now - calm.lastCalmRaid < AI_CALM_RAID_COOLDOWN_S) return null;
  const side = aiCalmTopSide(calm.grudge, AI_CALM_RAID_AT);
  return side && { side, isRevenge: false };
}

/** The part of the free army that attacks. */
export function calmShare({ calm }: Turn, { isRevenge }: CalmAnswer, force: Unit[]): Unit[] {
  if (isRevenge) return force.slice(0, aiCalmRevengeSize(calm.calmRevenge?.size ?? 0, force.length));
  const share = Math.ceil(force.length * AI_CALM_RAID_FRAC);
  return share >= AI_PUNISH_WAVE_FLOOR ? force.slice(0, share) : [];
}

/** Launches the answer and records which units left. */
export function launchCalmAnswer(t: Turn, { side: rival, isRevenge }: CalmAnswer, force: readonly Unit[]): void {
  const { now, calm, strategy, military } = t;
  calm.calmRaidSide = rival;
  strategy.punishSide = rival;
  strategy.punishUntil = now + LAUNCH_WINDOW_S;
  calm.calmRaidSent = null;
  calm.calmRaidSentIds = null;
  calm.calmRevengeNow = isRevenge;
  launchAttack(t, force, { waveFloor: AI_PUNISH_WAVE_FLOOR });
  const hasLeft = military.waveId === military.waveIdPending;
  if (hasLeft) {
    calm.calmRaid = {
      side: rival,
      waveId: military.waveId,
      since: now,
      size: calm.calmRaidSent ?? force.length,
      revenge: isRevenge,
      ids: calm.calmRaidSentIds ?? force.map(({ id }) => id),
    };
    calm.grudge.delete(rival);
  }
  calm.calmRaidSide = null;
  strategy.punishSide = null;
  calm.calmRevengeNow = false;
  calm.lastCalmRaid = now;
  log(t, rival, isRevenge, hasLeft ? force.length : 0);
  if (!isRevenge) return;
  calm.calmRevenge = null;
  calm.lastCalmRevenge = now;
}

function log({ side, calm }: Turn, rival: SideKey, isRevenge: boolean, sent: number): void {
  const assault = isRevenge ? ` (their assault: ${calm.calmRevenge?.size})` : '';
  const outcome = sent > 0 ? `with ${sent}${assault}` : 'did not launch';
  hooks.aiLog?.(side, `CALM ${isRevenge ? 'REVENGE' : 'RAID'} at ${rival} ${outcome}`);
}
