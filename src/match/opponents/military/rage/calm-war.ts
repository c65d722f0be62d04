import { NEVER } from '../../../world/entity-fields';
import { hooks } from '../../../world/hooks';
import { LAUNCH_WINDOW_S } from '../../calm/answers';
import { aiCalmNukeCause, aiCalmTopSide } from '../../calm/grievances';
import { aiChatEvent } from '../../chat/candidates';
import type { Turn } from '../../turn';

/** The least grievance that leads to war: a calm opponent goes to war over any, however small. */
const ANY_GRIEVANCE = 0.01;
/** For this many seconds after it has gone to war, a calm opponent's rage meter stays empty. */
const AI_CALM_BREAK_REST_S = 240;

/** Chooses the side that a calm opponent goes to war with, and whether it may use warheads against that side. */
export function declareCalmWar(t: Turn): void {
  const { side, now, calm, strategy } = t;
  const escalation = calm.calmEsc && now < calm.calmEsc.until ? calm.calmEsc.side : null;
  const enemy = aiCalmTopSide(calm.grudge, ANY_GRIEVANCE) ?? escalation;
  const cause = enemy && aiCalmNukeCause(t, enemy);
  calm.calmWarSide = enemy;
  calm.calmWarNuke = cause !== null;
  strategy.punishSide = enemy;
  strategy.punishUntil = enemy ? now + LAUNCH_WINDOW_S : NEVER;
  const deterrent = cause ? `released: ${cause}` : 'held: no nuke, silo round or base pressure from them';
  hooks.aiLog?.(side, `CALM BREAKING POINT at ${enemy} (desp ${calm.calmDesp.toFixed(2)}, deterrent ${deterrent})`);
}

/** Takes back the permission to punish when the war didn't begin. */
export function endCalmWarWindow({ strategy }: Turn): void {
  strategy.punishSide = null;
  strategy.punishUntil = NEVER;
}

/** The war settles all grievances, and the opponent rests for a while. */
export function settleCalmWar({ side, now, strategy, calm }: Turn): void {
  strategy.punishSide = null;
  calm.grudge.clear();
  calm.calmRestUntil = now + AI_CALM_BREAK_REST_S;
  aiChatEvent(side, 'escalate_3', { to: calm.calmWarSide });
}
