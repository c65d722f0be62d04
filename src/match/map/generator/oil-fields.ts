import { T_GRASS, T_OIL } from '../../world/match-setup';
import { imageOf } from '../../world/symmetry';
import { findBodies, LAND } from '../bodies';
import { genHash, isqrt } from './chance';
import { homeTile, imageTile, type MapPlan, squaredDistance } from './plan';
import { closeStarts } from './starts';

/** The places of the deposits of an oil field, as column and row from its middle, in the order in which they fill. */
const GEN_WELLS: readonly (readonly [number, number])[] = [
  [0, 0],
  [3, 1],
  [1, 3],
  [-2, 2],
  [2, -2],
  [-3, -1],
  [-1, -3],
  [4, -2],
];
export const FIELD_WELLS = GEN_WELLS.length;

/** Squared tiles between a home and its nearest field, and the same where its land has no more room farther out. */
const NEAREST_FIELD = 11 * 11;
const NEAREST_CRAMPED_FIELD = 7 * 7;

/** Squared tiles between two fields: at home, and farther out. */
const HOME_FIELD_GAP = 8 * 8;
const FAR_FIELD_GAP = 10 * 10;

/** The first rounds lay the oil of a base, on its own land; they are never dropped. */
const HOME_ROUNDS = 3;

/**
 * How far from home the fields of these rounds lie, on land maps and on islands, and how much farther those of each
 * later round; tiles.
 */
const LAND_REACH = [11, 18, 25];
const ISLAND_REACH = [11, 15, 19];
const REACH_STEP = 9;

/** The oil fields of one home, each given by the tile in its middle. */
export interface HomeFields {
  middles: number[];
  /** The home is the mirror image of an earlier one, its twin, and so are its wells. */
  turned: boolean;
}

/** The number of deposits each field starts with. */
export function wellsPerField(plan: MapPlan): number {
  return plan.oilRich ? 6 : 3;
}

/** Lays the same number of oil fields for every home, at similar distances. */
export function layOilFields(plan: MapPlan): HomeFields[] {
  const twins = findTwins(plan);
  const fields = plan.homes.map((_, home): HomeFields => ({ middles: [], turned: twins[home] >= 0 }));
  const { homeSites, centralSites } = findSites(plan);
  const taken: number[] = [];
  const rounds = countRounds(plan);
  for (let round = 0; round < rounds; round++) {
    const before = fields.map(({ middles }) => middles.length);
    const central = centralSites !== null && round >= 2;
    let complete = true;
    for (let home = 0; home < plan.homes.length; home++) {
      let middle = -1;
      if (twins[home] >= 0) {
        // If the twin got no field in this round, this home gets none either.
        const model = fields[twins[home]].middles;
        if (model.length > fields[home].middles.length) middle = imageTile(plan, model[model.length - 1]);
      } else {
        const { own, all, cramped } = homeSites[home];
        const isAtHome = round < HOME_ROUNDS && !central;
        const findAmong = (sites: readonly number[]) =>
          findSite(plan, home, sites, round, central, taken, twins.includes(home));
        middle = findAmong(central ? centralSites : isAtHome ? own : all);
        if (middle < 0 && isAtHome) middle = findAmong(cramped);
      }
      if (middle < 0) {
        complete = false;
        continue;
      }
      fields[home].middles.push(middle);
      taken.push(middle);
    }
    if (complete || round < HOME_ROUNDS) continue;
    fields.forEach(({ middles }, home) => {
      middles.length = before[home];
    });
    break;
  }
  for (const home of fields) {
    for (const middle of home.middles) {
      for (let well = 0; well < wellsPerField(plan); well++) plan.tiles[wellTile(plan, home, middle, well)] = T_OIL;
    }
  }
  return fields;
}

/** The tile of a field's well; the wells of a turned home are mirrored. */
export function wellTile(plan: MapPlan, home: HomeFields, middle: number, well: number): number {
  const [column, row] = GEN_WELLS[well];
  const turnX = home.turned && plan.symmetry !== 'topbottom';
  const turnY = home.turned && plan.symmetry !== 'leftright';
  return middle + (turnY ? -row : row) * plan.size + (turnX ? -column : column);
}

/** For each home the earlier one whose image it is, or -1. */
export function findTwins(plan: MapPlan): number[] {
  const { homes, symmetry, size } = plan;
  return homes.map((home, number) => {
    if (!symmetry) return -1;
    const image = imageOf(symmetry, home, 3, size);
    return homes.findIndex((other, earlier) => earlier < number && closeStarts(other, image));
  });
}

function countRounds(plan: MapPlan): number {
  const homes = plan.homes.length;
  const wanted = Math.floor(((plan.large ? 144 : 66) + 3 * homes - 1) / (3 * homes));
  return Math.max(plan.shape.centralOil ? 5 : HOME_ROUNDS, wanted);
}

interface HomeSites {
  /** On the home's own land. */
  own: number[];
  /** On uninhabited islands as well. */
  all: number[];
  /** On the home's own land, but nearer to the home than a field should be. */
  cramped: number[];
}

/** Lists for each home the tiles around which all wells of a field find open grass. */
function findSites(plan: MapPlan): { homeSites: HomeSites[]; centralSites: number[] | null } {
  const { tiles, size, last, near, own, middle } = plan;
  const { labels } = findBodies(tiles, size, LAND);
  const homeBodies = plan.homes.map((home) => labels[homeTile(plan, home)]);
  const clear = findClearGrass(tiles, size);
  const wells = GEN_WELLS.map(([column, row]) => row * size + column);
  const homeSites = plan.homes.map((): HomeSites => ({ own: [], all: [], cramped: [] }));
  const centralSites: number[] | null = plan.shape.centralOil ? [] : null;
  const centre = middle * size + middle;
  for (let y = 6; y <= last - 6; y++) {
    for (let x = 6; x <= last - 6; x++) {
      const tile = y * size + x;
      if (near[tile] < NEAREST_CRAMPED_FIELD || !wells.every((well) => clear[tile + well] === 1)) continue;
      const home = own[tile];
      const atHome = labels[tile] === homeBodies[home];
      if (near[tile] < NEAREST_FIELD) {
        if (atHome) homeSites[home].cramped.push(tile);
        continue;
      }
      if (atHome) homeSites[home].own.push(tile);
      if (!atHome && !(plan.islands && !homeBodies.includes(labels[tile]))) continue;
      homeSites[home].all.push(tile);
      if (centralSites && 16 * squaredDistance(size, tile, centre) < size * size) centralSites.push(tile);
    }
  }
  return { homeSites, centralSites };
}

/** 1 for every tile that is grass with all its eight neighbours. */
function findClearGrass(tiles: Uint8Array, size: number): Uint8Array {
  const rows = new Uint8Array(tiles.length);
  const clear = new Uint8Array(tiles.length);
  for (let i = 1; i < tiles.length - 1; i++) {
    rows[i] = tiles[i - 1] === T_GRASS && tiles[i] === T_GRASS && tiles[i + 1] === T_GRASS ? 1 : 0;
  }
  for (let i = size; i < tiles.length - size; i++) clear[i] = rows[i - size] & rows[i] & rows[i + size];
  return clear;
}

/** The site that suits the round's distance best and keeps clear of every field so far; -1 for none. */
function findSite(
  plan: MapPlan,
  home: number,
  sites: readonly number[],
  round: number,
  central: boolean,
  taken: readonly number[],
  hasTwin: boolean,
): number {
  const { size, near, seed, middle } = plan;
  const reach = plan.islands ? ISLAND_REACH : LAND_REACH;
  const want = round < HOME_ROUNDS ? reach[round] : 34 + REACH_STEP * (round - HOME_ROUNDS);
  const gap = round < HOME_ROUNDS ? HOME_FIELD_GAP : FAR_FIELD_GAP;
  const start = homeTile(plan, plan.homes[home]);
  const centre = middle * size + middle;
  let best = -1;
  let bestScore = Infinity;
  for (const tile of sites) {
    let score = central
      ? 8 * isqrt(squaredDistance(size, tile, centre)) + 4 * isqrt(squaredDistance(size, tile, start))
      : 8 * Math.abs(isqrt(near[tile]) - want);
    if (score >= bestScore) continue;
    score += genHash(tile, round, seed ^ 91) & 15;
    if (score >= bestScore || !keepsGap(size, tile, taken, gap)) continue;
    if (hasTwin && squaredDistance(size, tile, imageTile(plan, tile)) < gap) continue;
    best = tile;
    bestScore = score;
  }
  return best;
}

export function keepsGap(size: number, tile: number, taken: readonly number[], squaredGap: number): boolean {
  for (const other of taken) if (squaredDistance(size, tile, other) < squaredGap) return false;
  return true;
}
