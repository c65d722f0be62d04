import type { Building } from '../../world/entity';
import { pending } from '../../world/pending';
import type { AIState } from '../../world/records/opponents';

/** Whether any of `launchers` holds a warhead or is on its way to one. */
export function _aiCalmNukeCapped(launchers: readonly Building[]): boolean {
  return pending('_aiCalmNukeCapped', false);
}

/** The missile shields a calm side keeps late in a match, at match time `now`. */
export function _aiCalmShieldLate(now: number): number {
  return pending('_aiCalmShieldLate', 0);
}

/** Whether a calm opponent's Zeus holds its fire now. */
export function _aiCalmZeusHold(st: AIState, now: number): boolean {
  return pending('_aiCalmZeusHold', false);
}
