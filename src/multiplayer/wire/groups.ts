import type { BuildingDef, BuildingType } from '../../match/world/buildings';
import type { UnitDef, UnitType } from '../../match/world/units';

/*
 * Most members of an entity's record come in groups, each for the types that have the thing. The host tells by these
 * tables and its guests read by them, so that whatever is told is also read.
 */

/** Whether a type has the thing, as its row says. */
type Has<Def, Type> = (def: Def, type: Type) => unknown;
type UnitGroups = Readonly<Record<string, Has<UnitDef, UnitType>>>;
type BuildingGroups = Readonly<Record<string, Has<BuildingDef, BuildingType>>>;

/** What even a wreck still has. */
export const EQUIPMENT = {
  ammo: ({ maxAmmo, interceptors }) => maxAmmo || interceptors,
  battery: ({ interceptors }) => interceptors,
  deployment: ({ deployable, mobileRadar }) => deployable || mobileRadar,
  rockets: ({ rocketSalvo }) => rocketSalvo,
  secondMount: ({ megaTank, dreadnought }) => megaTank || dreadnought,
  dive: ({ subDive }) => subDive,
  tubes: ({ zeusSub }) => zeusSub,
  cargo: ({ carryCapInf }) => carryCapInf,
  drones: ({ maxDrones }) => maxDrones,
  droneCarrier: (_, type) => type === 'MINI_DRONE',
  basing: ({ fixedWing }) => fixedWing,
  hangar: ({ carrier }) => carrier,
  airOperation: ({ carrier }) => carrier,
} satisfies UnitGroups;

/** What only the living do and need. */
export const ACTIVITY = {
  knockdown: ({ body }) => body === 'person',
  treatment: ({ healer }) => healer,
  charge: ({ prismBeam }) => prismBeam,
  missileCells: ({ battleshipCannons }) => battleshipCannons,
  tacticalTube: ({ tactical }) => tactical,
  closeInGuns: ({ ciws }) => ciws,
  dronesInside: ({ maxDrones }) => maxDrones,
  wayHome: ({ moveType }) => moveType === 'air',
  fuel: ({ fuel }) => fuel,
  station: ({ awacs }) => awacs,
  heatSeekers: ({ a2a }) => a2a,
  carpetRun: ({ carpetBomb }) => carpetBomb,
} satisfies UnitGroups;

export const BUILDING_GROUPS = {
  production: ({ canTrain }) => canTrain,
  airOperation: ({ airbase }) => airbase,
  research: (_, type) => type === 'TECH_CENTER',
  garrison: ({ garrisonCap }) => garrisonCap,
  ammo: ({ maxAmmo }) => maxAmmo,
  boughtAmmo: ({ paidAmmo }) => paidAmmo,
  shield: (_, type) => type === 'MISSILE_SHIELD',
  aim: ({ attackType }) => attackType !== 'none',
  reload: (_, type) => type === 'MISSILE_LAUNCHER' || type === 'SHADOW_LAUNCHER',
  strikes: (_, type) => type === 'TACTICAL_LAUNCHER',
} satisfies BuildingGroups;

/** Finds for each type what there is to do about the groups that it has. */
export function byType<Type extends string, Def, Group extends string, Deed>(
  defs: Readonly<Record<Type, Def>>,
  groups: Readonly<Record<Group, Has<Def, Type>>>,
  deeds: Readonly<Record<NoInfer<Group>, Deed>>,
): Readonly<Record<Type, readonly Deed[]>> {
  const result = {} as Record<Type, Deed[]>;
  for (const type in defs) {
    result[type] = [];
    for (const group in groups) if (groups[group](defs[type], type)) result[type].push(deeds[group]);
  }
  return result;
}
