import type { Building, Unit } from '../../world/entity';
import { pending } from '../../world/pending';
import type { PersonalityKey } from '../../world/personalities';
import type { ResearchKey, SideResearch } from '../../world/research';
import type { BuildCheck } from './build-check';

export interface ResearchPick {
  key: ResearchKey;
  /** The level it buys. */
  level: number;
  cost: number;
}

/** Whether a research improves anything the side owns. */
export function _aiResearchUseful(key: ResearchKey, buildings: readonly Building[], units: readonly Unit[]): boolean {
  return pending('_aiResearchUseful', true);
}

/** The next research of a personality's plan that the side can use and pay for. */
export function _aiPickResearch(
  personality: PersonalityKey,
  levels: Readonly<SideResearch>,
  buildings: readonly Building[],
  units: readonly Unit[],
  canAfford: (cost: number) => boolean,
  late: boolean,
): ResearchPick | null {
  return pending('_aiPickResearch', null);
}

/** Buys for the economy, then research, then production buildings. */
export function runEconomyTiers(check: BuildCheck): void {
  pending('runEconomyTiers');
}

/** Buys defences, radar, shields and the first Missile Launcher. */
export function runDefenceTier(check: BuildCheck): void {
  pending('runDefenceTier');
}

/** Buys Shadow and Tactical Launchers and guards for the derricks. */
export function runSpecialTiers(check: BuildCheck): void {
  pending('runSpecialTiers');
}
