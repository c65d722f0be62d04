import type { Unit } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { AIIntel, AIState, ArmyMix, KnownBuilding } from '../../world/records/opponents';

/** What an opponent knows of all enemy buildings together; old sightings count half. */
export interface IntelBuildingSummary {
  shields: number;
  aa: number;
  derricks: number;
  launchers: number;
  total: number;
  positions: KnownBuilding[];
}

/** Gets the beliefs ready for a sighting pass. */
export function aiIntelBeginPass(st: AIState): AIIntel {
  return pending('aiIntelBeginPass', { sides: new Map(), seen: new Set(), counts: new Map() });
}

/** Counts one enemy unit in the running pass. */
export function aiIntelSeeUnit(intel: AIIntel, u: Unit): void {
  pending('aiIntelSeeUnit');
}

/** Corrects the beliefs by what the pass saw. */
export function aiIntelEndPass(intel: AIIntel, now: number, ownArmy: number): void {
  pending('aiIntelEndPass');
}

/** The believed size of a rival's army, and what it is made of when it was ever seen. */
export function aiIntelSideArmy(
  st: AIState,
  rival: SideKey,
  ownArmy: number,
  now: number,
): { est: number; mix: ArmyMix | null } {
  return pending('aiIntelSideArmy', { est: ownArmy, mix: null });
}

/** Sums up the known enemy buildings. */
export function aiIntelBuildings(st: AIState, side: SideKey, now: number): IntelBuildingSummary {
  return pending('aiIntelBuildings', { shields: 0, aa: 0, derricks: 0, launchers: 0, total: 0, positions: [] });
}

/** The largest share of each kind of army seen in any of the sides, and how much their launchers threaten; 0 to 1. */
export function aiIntelThreatProfile(
  st: AIState,
  sides: readonly SideKey[],
  launchers: number,
): { air: number; naval: number; armor: number; missile: number } {
  return pending('aiIntelThreatProfile', { air: 0, naval: 0, armor: 0, missile: 0 });
}
