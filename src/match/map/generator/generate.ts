import { hooks } from '../../world/hooks';
import { MAP_MODES, SLOT_BASES } from '../../world/match-setup';
import { cosmeticRandom } from '../../world/random';
import { getActiveSlots } from '../../world/seats';
import { inlandBase } from '../../world/start-positions';
import { ground, match } from '../../world/state';
import { chooseSymmetry } from '../../world/symmetry';
import { teamKeyOf } from '../../world/teams';
import { recipeOf } from '../recipe';
import { bridgeLand } from './bridges';
import { installMap, noteIslands } from './install';
import { layIslands } from './islands';
import { layLand } from './land';
import { layOffshoreOil, measureDepths } from './offshore-oil';
import { layOilFields } from './oil-fields';
import { GEN_MODES, type MapPlan, type PlannedSeat } from './plan';
import { homesOf, islandPlaces, islandStart, measureHomes } from './starts';
import { tidy } from './tidying';
import { digWaterways } from './waterways';

/**
 * Generates the map of a match and puts it into `ground`. The result depends only on the seed, the map's mode and size,
 * the seats and the oil rule, so every machine in a match gets the same bytes.
 */
export function generateMap(customSeed?: number): void {
  match.currentMapSeed = (customSeed ?? 0) >>> 0 || freshSeed();
  makeMap(planMap(match.currentMapSeed, match.oilRich));
}

export function makeMap(plan: MapPlan): void {
  if (plan.islands) {
    layIslands(plan);
    tidy(plan);
  } else {
    layLand(plan);
    const courses = digWaterways(plan);
    tidy(plan);
    bridgeLand(plan, courses);
  }
  finishMap(plan);
}

/** Places the oil on finished land and puts the map into `ground`. */
export function finishMap(plan: MapPlan): void {
  const fields = layOilFields(plan);
  const depths = measureDepths(plan.tiles, plan.size);
  const seaOil = layOffshoreOil(plan, depths, fields);
  installMap(plan, seaOil, depths);
  if (plan.islands) noteIslands(plan.bases);
  ground.recipe = recipeOf(plan);
}

/** The island of the player with this colour, as an index into the start positions. */
export function genPlace(colorIdx: number): number {
  return islandPlaces(planSeats(true), match.currentMapSeed, match.mapMode === 'team-island')[colorIdx];
}

/** A random seed for a new map; never 0. */
export function freshSeed(): number {
  const drawn = hooks.freshSeed?.() ?? cosmeticRandom() * 0x100000000;
  return drawn >>> 0 || 1;
}

/** Gathers what the map depends on and decides where everybody starts. */
export function planMap(seed: number, oilRich: boolean): MapPlan {
  const size = ground.MAP_W;
  const mode = MAP_MODES[match.mapMode] ?? MAP_MODES.classic;
  const seats = planSeats(mode.islands);
  const places = islandPlaces(seats, seed, match.mapMode === 'team-island');
  const symmetry = match.mapMode === 'mirror' ? chooseSymmetry(seats) : null;
  const bases = mode.islands
    ? places.map((place) => islandStart(place, size))
    : SLOT_BASES.map((base) => inlandBase(base, mode.ocean));
  const starts = seats.map((seat) => bases[seat.position]);
  const homes = homesOf(starts, size, symmetry);
  return {
    seed,
    size,
    middle: size >> 1,
    last: size - 1,
    large: size > 160,
    ocean: mode.ocean,
    islands: mode.islands,
    oilRich,
    shape: GEN_MODES[match.mapMode],
    archipelago: match.mapMode === 'archipelago',
    teamIslands: match.mapMode === 'team-island',
    symmetry,
    seats,
    places,
    bases,
    homes,
    ...measureHomes(homes, size),
    tiles: new Uint8Array(size * size),
  };
}

/** The active seats with their start positions. On islands, a seat's colour decides its position. */
function planSeats(islands: boolean): PlannedSeat[] {
  const seats = getActiveSlots().map((slot): PlannedSeat => {
    const { team, colorIdx } = slot;
    const picked = match.spawnAssignments[match.gameSlots.indexOf(slot)];
    return { team, colorIdx, faction: teamKeyOf(slot), position: islands ? colorIdx : (picked ?? colorIdx) };
  });
  return seats.length > 0 ? seats : [{ team: 0, colorIdx: 0, faction: '', position: 0 }];
}
