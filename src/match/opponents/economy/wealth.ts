import type { Unit } from '../../world/entity';
import { pending } from '../../world/pending';
import type { Personality, PersonalityKey } from '../../world/personalities';

/** How rich a bank makes a side, 0 to 6. */
export function _aiRichTier(oil: number): number {
  return pending('_aiRichTier', 0);
}

/** How many units a side may have; 0 is no limit. `surge` is an opened war chest. */
export function _aiArmyCap(pDef: Readonly<Personality>, richTier: number, surge: boolean, isleExtra: number): number {
  return pending('_aiArmyCap', pDef.armyCap ?? 0);
}

/** Whether a side may buy the late research levels. */
export function _aiResearchSink(
  pDef: Readonly<Personality>,
  island: boolean,
  richTier: number,
  homeFull: boolean,
  fixedCap: boolean,
): boolean {
  return pending('_aiResearchSink', false);
}

/** Whether an island side keeps a lot free for its Tech Center. */
export function _aiTechLotWanted(
  pDef: Readonly<Personality>,
  island: boolean,
  techCenters: number,
  ladder?: readonly PersonalityKey[],
): boolean {
  return pending('_aiTechLotWanted', false);
}

/** Whether a unit is too slow to go with a calm side's wave. */
export function _aiCalmTooSlowForWave(u: Unit): boolean {
  return pending('_aiCalmTooSlowForWave', false);
}
