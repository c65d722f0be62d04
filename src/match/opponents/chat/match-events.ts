import type { Entity, Unit } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { ChatContext } from '../../world/records/opponent-chat';
import type { AIState } from '../../world/records/opponents';
import type { UnitType } from '../../world/units';

/** Tells the opponents involved of a death; `value` is what the victim's type costs. */
export function aiChatOnDeath(
  victim: Entity,
  attacker: { type: string; side: SideKey } | null | undefined,
  value: number,
): void {
  pending('aiChatOnDeath');
}

/** Raises the crisis and the concession line; `buildingCount` leaves walls out. True when the crisis was raised. */
export function aiChatCrisisCheck(state: AIState, side: SideKey, buildingCount: number): boolean {
  return pending('aiChatCrisisCheck', false);
}

/** A building of the side turned out a unit; true when the first of a special type was announced. */
export function aiChatFielded(state: AIState, side: SideKey, type: UnitType): boolean {
  return pending('aiChatFielded', false);
}

/** The shape of a departing wave, for the context of its announcement. */
export function aiChatWave(units: readonly Unit[]): ChatContext {
  return pending('aiChatWave', {});
}

/** The rival an opponent addresses when an event names none. */
export function aiChatRival(state: AIState, side: SideKey): SideKey | null {
  return pending('aiChatRival', null);
}

/** The side that has hurt the opponent lately. */
export function aiChatHurter(state: AIState): SideKey | null {
  return pending('aiChatHurter', null);
}
