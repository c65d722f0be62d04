import { UDEF, type UnitTable, type UnitType } from './units';

/** Radii in px of ships, and of the types whose radius doesn't follow from their turn rate. */
const RADII: UnitTable<{ moveType: 'sea' }, number> = {
  AIRCRAFT_CARRIER: 40,
  DREADNOUGHT: 41,
  SPIDER_ARTILLERY: 32,
  BATTLESHIP: 28,
  DESTROYER: 22,
  AEGIS: 22,
  ZEUS_SUB: 26,
  SUBMARINE: 16,
  PT_BOAT: 14,
};

/** How much room a unit of each type takes on the ground or at sea, in px around its centre. */
export const UNIT_RADIUS = Object.fromEntries(
  (Object.keys(UDEF) as UnitType[]).map((type) => [type, RADII[type] ?? usualRadius(type)]),
) as Readonly<Record<UnitType, number>>;

function usualRadius(type: UnitType): number {
  const { turnRate } = UDEF[type];
  if (turnRate < 2) return 20;
  return turnRate < 5 ? 16 : 12;
}
