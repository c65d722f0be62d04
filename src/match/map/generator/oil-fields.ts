import { T_GRASS, T_OIL } from '../../world/match-setup';
import { imageOf } from '../../world/symmetry';
import { findBodies, LAND } from '../bodies';
import { genHash, isqrt } from './chance';
import { homeTile, imageTile, type MapPlan, squaredDistance } from './plan';
import { closeStarts } from './starts';

/** Where the wells of an oil field lie, as columns and rows from its middle. A field uses them in this order. */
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

/**
 * The least distance between a home and its fields, and the least where its land has no room farther out, in squared
 * tiles.
 */
const NEAREST_FIELD = 11 * 11;
const NEAREST_CRAMPED_FIELD = 7 * 7;

/** The least distance between two fields in the first `HOME_ROUNDS` rounds, and in later rounds, in squared tiles. */
const HOME_FIELD_GAP = 8 * 8;
const FAR_FIELD_GAP = 10 * 10;

/**
 * The number of rounds in which each home gets a field on its own land. With `centralOil`, the last of these fields is
 * near the middle of the map instead. All of them are kept even if some home has no room for one.
 */
const HOME_ROUNDS = 3;

/**
 * The distance between a home and its field in each of the first rounds, on land maps and on islands. The next round is
 * 34 tiles out, each later one `REACH_STEP` farther. In tiles.
 */
const LAND_REACH = [11, 18, 25];
const ISLAND_REACH = [11, 15, 19];
const REACH_STEP = 9;

/** The oil fields of one home, each given by the tile in its middle. */
export interface HomeFields {
  middles: number[];
  /** Whether the home is the mirror image of an earlier home, its twin. Its wells are then mirrored, too. */
  turned: boolean;
}

/** The number of deposits each field starts with. */
export function wellsPerField(plan: MapPlan): number {
  return plan.oilRich ? 6 : 3;
}

/** Lays oil fields for every home: where there is room, the same number at similar distances. */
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

/** For each home, the number of the earlier home that it mirrors, or -1. */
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
  /** Sites on the home's own land. */
  own: number[];
  /** Sites on the home's own land and on islands without a home. */
  all: number[];
  /** Sites on the home's own land that are nearer to the home than a field should be. */
  cramped: number[];
}

/** Lists for each home the tiles where a field has room: all its wells would lie on open grass. */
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

/** 1 for every grass tile whose eight neighbours are grass as well. */
function findClearGrass(tiles: Uint8Array, size: number): Uint8Array {
  const rows = new Uint8Array(tiles.length);
  const clear = new Uint8Array(tiles.length);
  for (let i = 1; i < tiles.length - 1; i++) {
    rows[i] = tiles[i - 1] === T_GRASS && tiles[i] === T_GRASS && tiles[i + 1] === T_GRASS ? 1 : 0;
  }
  for (let i = size; i < tiles.length - size; i++) clear[i] = rows[i - size] & rows[i] & rows[i + size];
  return clear;
}

/** The site whose distance fits this round best, among those far enough from all other fields; -1 for none. */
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
