import { BDEF, type BuildingType } from './buildings';
import { UDEF, type UnitDef, type UnitType } from './units';

/** A set of unit types or building types, which can be asked about any entity's type. */
type TypeSet = ReadonlySet<UnitType | BuildingType>;

/** The unit types for whose row `holds` returns true. */
function unitsThat(holds: (def: Readonly<UnitDef>) => boolean): TypeSet {
  return new Set((Object.keys(UDEF) as UnitType[]).filter((type) => holds(UDEF[type])));
}

/** People, animals and walking machines, but not the Spider Artillery, which counts as a vehicle. */
export const FOOT_SOLDIERS = unitsThat(({ body }) => body === 'person' || body === 'walker');

export const TRACKED_TYPES = unitsThat(({ body }) => body === 'tracks');
export const WHEELED_TYPES = unitsThat(({ body }) => body === 'wheels');
/** The vehicles, which leave a wreck. */
export const VEH_WRECK_TYPES = unitsThat(({ body }) => body === 'tracks' || body === 'wheels' || body === 'legs');

export const ROTOR_UNITS = unitsThat(({ body }) => body === 'rotors');

export const NAVAL_TYPES = unitsThat(({ moveType }) => moveType === 'sea');
export const AMPHIBIOUS_TYPES = unitsThat(({ moveType }) => moveType === 'amphibious');

export const DIVERS = unitsThat(({ subDive }) => subDive === true);
/** Units that detect dived submarines. A Zeus can't. */
export const SUBMARINE_HUNTERS = unitsThat(
  ({ subDive, zeusSub, destroyerBarrage, torpedoDrop }) =>
    Boolean(subDive && !zeusSub) || destroyerBarrage === true || torpedoDrop === true,
);

/** Units whose turret turns independently of the hull. */
export const TURRETED = unitsThat(({ turreted }) => turreted === true);

/** The huge machines from the Experimental Factory. */
export const EXPERIMENTAL_TYPES = unitsThat(({ from }) => from === 'EXPERIMENTAL_FACTORY');

export const TRANSPORT_TYPES = unitsThat(({ carryCapInf = 0 }) => carryCapInf > 0);

/** Derricks, platforms and walls. With the victory condition `base`, they don't keep a side in the match. */
export const VICTORY_OUTLYING: TypeSet = new Set(
  (Object.keys(BDEF) as BuildingType[]).filter((type) => BDEF[type].income || BDEF[type].wall),
);
