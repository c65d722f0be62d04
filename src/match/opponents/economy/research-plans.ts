import type { BuildingType } from '../../world/buildings';
import { AI_PERSONALITIES, type PersonalityKey } from '../../world/personalities';
import type { ResearchKey } from '../../world/research';
import type { UnitType } from '../../world/units';
import type { EvolveSchedule } from '../turn';

/** The order in which each personality works through its research. A personality without a plan follows Normal's. */
export const AI_RESEARCH_ORDER: { readonly [personality in PersonalityKey]?: readonly ResearchKey[] } = {
  // biome-ignore format: a plan reads as one list
  normal: [
    'infantryArmor', 'vehicleArmor', 'derrickBoost', 'targetingOptics', 'fireControl', 'buildingArmor',
    'aircraftArmor', 'aircraftFlares', 'overclockedPower', 'fieldSalvage', 'samRange', 'veteranCore',
    'shipArmor', 'himarsRange', 'sentinelRange', 'aegisRange', 'sentinelRate', 'aegisRate',
    'sentinelSpeed', 'aegisSpeed', 'radarRange', 'tacticalRange', 'tacticalDamage', 'wallMaterial',
  ],
  // biome-ignore format: as above
  aggressive: [
    'fireControl', 'vehicleArmor', 'targetingOptics', 'veteranCore', 'infantryArmor', 'derrickBoost',
    'aircraftArmor', 'aircraftFlares', 'buildingArmor', 'fieldSalvage', 'overclockedPower', 'shipArmor',
    'himarsRange', 'samRange', 'tacticalRange', 'tacticalDamage', 'sentinelRange', 'aegisRange',
    'sentinelRate', 'aegisRate', 'sentinelSpeed', 'aegisSpeed', 'radarRange', 'wallMaterial',
  ],
  // biome-ignore format: as above
  defensive: [
    'buildingArmor', 'wallMaterial', 'infantryArmor', 'samRange', 'radarRange', 'sentinelRange',
    'aegisRange', 'sentinelRate', 'aegisRate', 'sentinelSpeed', 'aegisSpeed', 'vehicleArmor',
    'derrickBoost', 'overclockedPower', 'targetingOptics', 'fireControl', 'aircraftArmor', 'aircraftFlares',
    'shipArmor', 'fieldSalvage', 'veteranCore', 'himarsRange', 'tacticalRange', 'tacticalDamage',
  ],
  // biome-ignore format: as above
  techer: [
    'derrickBoost', 'overclockedPower', 'targetingOptics', 'fireControl', 'vehicleArmor', 'aircraftArmor',
    'aircraftFlares', 'veteranCore', 'infantryArmor', 'buildingArmor', 'fieldSalvage', 'samRange',
    'shipArmor', 'himarsRange', 'tacticalRange', 'tacticalDamage', 'sentinelRange', 'aegisRange',
    'sentinelRate', 'aegisRate', 'sentinelSpeed', 'aegisSpeed', 'radarRange', 'wallMaterial',
  ],
  // biome-ignore format: as above
  extreme: [
    'derrickBoost', 'overclockedPower', 'targetingOptics', 'fireControl', 'vehicleArmor', 'aircraftArmor',
    'aircraftFlares', 'veteranCore', 'infantryArmor', 'buildingArmor', 'fieldSalvage', 'shipArmor',
    'samRange', 'himarsRange', 'tacticalRange', 'tacticalDamage', 'sentinelRange', 'aegisRange',
    'sentinelRate', 'aegisRate', 'sentinelSpeed', 'aegisSpeed', 'radarRange', 'wallMaterial',
  ],
  // biome-ignore format: as above
  calm: [
    'derrickBoost', 'buildingArmor', 'wallMaterial', 'overclockedPower', 'samRange', 'infantryArmor',
    'radarRange', 'sentinelRange', 'aegisRange', 'sentinelRate', 'aegisRate', 'sentinelSpeed',
    'aegisSpeed', 'vehicleArmor', 'targetingOptics', 'fireControl', 'aircraftArmor', 'aircraftFlares',
    'shipArmor', 'fieldSalvage', 'veteranCore', 'himarsRange', 'tacticalRange', 'tacticalDamage',
  ],
};

/** `@naval` is a dock or any ship, `@air` an airfield or any aircraft. */
type ResearchNeed = BuildingType | UnitType | '@naval' | '@air';

/** What a side must own before it buys a research item. Items that aren't listed need nothing. */
export const AI_RESEARCH_NEEDS: { readonly [key in ResearchKey]?: ResearchNeed } = {
  samRange: 'SAM_TOWER',
  himarsRange: 'HIMARS',
  sentinelRange: 'SENTINEL',
  sentinelRate: 'SENTINEL',
  sentinelSpeed: 'SENTINEL',
  aegisRange: 'AEGIS',
  aegisRate: 'AEGIS',
  aegisSpeed: 'AEGIS',
  radarRange: 'RADAR',
  tacticalRange: 'TACTICAL_LAUNCHER',
  tacticalDamage: 'TACTICAL_LAUNCHER',
  shipArmor: '@naval',
  aircraftArmor: '@air',
  aircraftFlares: '@air',
  wallMaterial: 'WALL',
};

/** The levels above this one are bought only by a side that has nothing better to spend its oil on. */
export const AI_RESEARCH_LATE_LEVEL = 3;

/** The personality that takes over from a player who dropped out. */
export const AI_TAKEOVER_PERSONALITY: PersonalityKey = 'normal';

/** The personality that a side starts with: the first of its ladder for an evolving one, Normal for an unknown name. */
export function resolveActivePersonality(name: string | null | undefined): PersonalityKey {
  if (!name || !Object.hasOwn(AI_PERSONALITIES, name)) return 'normal';
  const key = name as PersonalityKey;
  return AI_PERSONALITIES[key].evolveLadder?.[0] ?? key;
}

/** Chooses the random delays between the steps of an evolving opponent, in seconds. */
export function rollEvolveSchedule(rand: () => number): number[] {
  return (AI_PERSONALITIES.evolving.evolveDelays ?? []).map(([min, max]) => min + (max - min) * rand());
}

/**
 * The stage that a schedule has reached at match time `t`, and when the next one begins. After a long gap it advances
 * several stages at once.
 */
export function evolveAdvance(ev: Readonly<EvolveSchedule>, t: number): { stage: number; nextAt: number } {
  let { stage, nextAt } = ev;
  while (stage < ev.delays.length && t >= nextAt) {
    stage++;
    if (stage < ev.delays.length) nextAt += ev.delays[stage];
  }
  return { stage, nextAt };
}
