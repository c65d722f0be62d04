import { NEVER } from '../../../world/entity-fields';
import { hooks } from '../../../world/hooks';
import type { AIState, AITick } from '../../../world/records/opponents';
import { _aiCalmNukeCause, _aiCalmTopSide } from '../../calm/grievances';
import { aiChatEvent } from '../../chat/candidates';

/** Any grievance at all names the side that a calm opponent breaks with. */
const ANY_GRIEVANCE = 0.01;
/** Seconds for which the launch aims at that side alone. */
const LAUNCH_WINDOW_S = 5;
/** Seconds after its breaking point in which a calm opponent's meter stays empty. */
const AI_CALM_BREAK_REST_S = 240;

/** Chooses the side that a calm opponent goes to war with, and whether it has given cause for the deterrent. */
export function declareCalmWar({ st, side, now }: AITick): void {
  const escalation = st._calmEsc && now < st._calmEsc.until ? st._calmEsc.side : null;
  const enemy = _aiCalmTopSide(st._grudge, ANY_GRIEVANCE) ?? escalation;
  const cause = enemy && _aiCalmNukeCause(st, now, enemy);
  st._calmWarSide = enemy;
  st._calmWarNuke = cause !== null;
  st._punishSide = enemy;
  st._punishUntil = enemy ? now + LAUNCH_WINDOW_S : NEVER;
  const deterrent = cause ? `released: ${cause}` : 'held: no nuke, silo round or base pressure from them';
  hooks.aiLog?.(side, `CALM BREAKING POINT at ${enemy} (desp ${st._calmDesp.toFixed(2)}, deterrent ${deterrent})`);
}

/** The war didn't begin. */
export function endCalmWarWindow(st: AIState): void {
  st._punishSide = null;
  st._punishUntil = NEVER;
}

/** With the war all accounts are settled. */
export function settleCalmWar({ st, side, now }: AITick): void {
  st._punishSide = null;
  st._grudge.clear();
  st._calmRestUntil = now + AI_CALM_BREAK_REST_S;
  aiChatEvent(side, 'escalate_3', { name: st._calmWarSide });
}
