import type { Unit } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import type { SideKey } from '../../../world/match-setup';
import type { AIState, AITick } from '../../../world/records/opponents';
import { aiCalmRevengeSize } from '../../calm/answers';
import { aiCalmTopSide } from '../../calm/grievances';
import { AI_PUNISH_WAVE_FLOOR } from '../rage';

/*
 * A calm opponent sends no waves of its own accord. It answers: a large assault with a force that outnumbers it, and
 * a long list of grievances with a raid.
 */

/** Seconds between two revenges, and between two raids. */
const AI_CALM_REVENGE_COOLDOWN_S = 240;
const AI_CALM_RAID_COOLDOWN_S = 120;
/** The grievances that open a raid at a side, and the share of the free army that it takes. */
export const AI_CALM_RAID_AT = 4;
const AI_CALM_RAID_FRAC = 0.25;
/** Seconds for which the launch aims at that side alone. */
const LAUNCH_WINDOW_S = 5;

export interface CalmAnswer {
  side: SideKey;
  isRevenge: boolean;
}

/** Whom a calm opponent answers now; null while it has no reason, is out already or has its hands full at home. */
export function calmAnswer({ st, pDef, now }: AITick): CalmAnswer | null {
  if (!pDef.calm || st.calmRaid || st.threatLevel >= 2) return null;
  if (st.calmRevenge && now - st.lastCalmRevenge >= AI_CALM_REVENGE_COOLDOWN_S) {
    return { side: st.calmRevenge.side, isRevenge: true };
  }
  if (now - st.lastCalmRaid < AI_CALM_RAID_COOLDOWN_S) return null;
  const side = aiCalmTopSide(st.grudge, AI_CALM_RAID_AT);
  return side && { side, isRevenge: false };
}

/** The part of the free army that goes. */
export function calmShare(st: AIState, { isRevenge }: CalmAnswer, force: Unit[]): Unit[] {
  if (isRevenge) return force.slice(0, aiCalmRevengeSize(st.calmRevenge?.size ?? 0, force.length));
  const share = Math.ceil(force.length * AI_CALM_RAID_FRAC);
  return share >= AI_PUNISH_WAVE_FLOOR ? force.slice(0, share) : [];
}

/** Launches the answer and writes down who went. */
export function launchCalmAnswer(t: AITick, { side: rival, isRevenge }: CalmAnswer, force: readonly Unit[]): void {
  const { st, now } = t;
  st.calmRaidSide = rival;
  st.punishSide = rival;
  st.punishUntil = now + LAUNCH_WINDOW_S;
  st.calmRaidSent = null;
  st.calmRaidSentIds = null;
  st.calmRevengeNow = isRevenge;
  t.h.launchAttack(force, t.phase, { waveFloor: AI_PUNISH_WAVE_FLOOR });
  const hasLeft = st.waveId === st.waveIdPending;
  if (hasLeft) {
    st.calmRaid = {
      side: rival,
      waveId: st.waveId,
      since: now,
      size: st.calmRaidSent ?? force.length,
      revenge: isRevenge,
      ids: st.calmRaidSentIds ?? force.map(({ id }) => id),
    };
    st.grudge.delete(rival);
  }
  st.calmRaidSide = null;
  st.punishSide = null;
  st.calmRevengeNow = false;
  st.lastCalmRaid = now;
  log(t, rival, isRevenge, hasLeft ? force.length : 0);
  if (!isRevenge) return;
  st.calmRevenge = null;
  st.lastCalmRevenge = now;
}

function log({ st, side }: AITick, rival: SideKey, isRevenge: boolean, sent: number): void {
  const assault = isRevenge ? ` (their assault: ${st.calmRevenge?.size})` : '';
  const outcome = sent > 0 ? `with ${sent}${assault}` : 'did not launch';
  hooks.aiLog?.(side, `CALM ${isRevenge ? 'REVENGE' : 'RAID'} at ${rival} ${outcome}`);
}
