import type { Building } from '../../world/entity';
import { pending } from '../../world/pending';
import type { Attacker } from '../../world/records/effects';
import type { AIBinding, AITick } from '../../world/records/opponents';

/** Pulls badly damaged units back and releases those that have recovered. Runs every 0.5 s. */
export function _tacticalRetreat(ai: AIBinding, baseXPx: number, baseYPx: number): void {
  pending('_tacticalRetreat');
}

/** Answers a hit on a building: rallies defenders and remembers the attacker. May run many times a frame. */
export function _onBuildingDamaged(ai: AIBinding, building: Building, attacker: Attacker, amount: number): void {
  pending('_onBuildingDamaged');
}

/** Focuses the defenders' fire on the enemies at home. Runs every 0.5 s. */
export function defendBase(t: AITick): void {
  pending('defendBase');
}

/** Puts idle units far from home back to work. Runs every 2 s. */
export function reengageIdle(t: AITick): void {
  pending('reengageIdle');
}

/** Sends Harpoons at ships. Runs every 3 s. */
export function huntWithHarpoons(t: AITick): void {
  pending('huntWithHarpoons');
}
