import { NEVER } from '../../../world/entity-fields';
import { hooks } from '../../../world/hooks';
import type { AIState, AITick } from '../../../world/records/opponents';
import { aiCalmNukeCause, aiCalmTopSide } from '../../calm/grievances';
import { aiChatEvent } from '../../chat/candidates';

/** Any grievance at all names the side that a calm opponent breaks with. */
const ANY_GRIEVANCE = 0.01;
/** Seconds for which the launch aims at that side alone. */
const LAUNCH_WINDOW_S = 5;
/** Seconds after its breaking point in which a calm opponent's meter stays empty. */
const AI_CALM_BREAK_REST_S = 240;

/** Chooses the side that a calm opponent goes to war with, and whether it has given cause for the deterrent. */
export function declareCalmWar({ st, side, now }: AITick): void {
  const escalation = st.calmEsc && now < st.calmEsc.until ? st.calmEsc.side : null;
  const enemy = aiCalmTopSide(st.grudge, ANY_GRIEVANCE) ?? escalation;
  const cause = enemy && aiCalmNukeCause(st, now, enemy);
  st.calmWarSide = enemy;
  st.calmWarNuke = cause !== null;
  st.punishSide = enemy;
  st.punishUntil = enemy ? now + LAUNCH_WINDOW_S : NEVER;
  const deterrent = cause ? `released: ${cause}` : 'held: no nuke, silo round or base pressure from them';
  hooks.aiLog?.(side, `CALM BREAKING POINT at ${enemy} (desp ${st.calmDesp.toFixed(2)}, deterrent ${deterrent})`);
}

/** The war didn't begin. */
export function endCalmWarWindow(st: AIState): void {
  st.punishSide = null;
  st.punishUntil = NEVER;
}

/** With the war all accounts are settled. */
export function settleCalmWar({ st, side, now }: AITick): void {
  st.punishSide = null;
  st.grudge.clear();
  st.calmRestUntil = now + AI_CALM_BREAK_REST_S;
  aiChatEvent(side, 'escalate_3', { name: st.calmWarSide });
}
