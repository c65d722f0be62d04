import { T_OIL, T_WATER } from '../../world/match-setup';
import { findBodies, SEA } from '../bodies';
import { genHash, isqrt } from './chance';
import { FIELD_WELLS, findTwins, type HomeFields, keepsGap, wellsPerField, wellTile } from './oil-fields';
import { imageTile, type MapPlan } from './plan';

/**
 * Deposits lie at least this many tiles from the shore and from the map's edge, in a sea of at least this many tiles.
 */
const OPEN_DEPTH = 4;
const OPEN_RIM = 3;
const SMALLEST_SEA = 120;

/** The least distance between two deposits, in squared tiles. */
const DEPOSIT_GAP = 5 * 5;

/**
 * Places the offshore deposits in rounds, one for each home per round. On land maps, a home without free water gets
 * wells on its own oil fields instead. Once these fields are full, the rounds end for all homes.
 */
export function layOffshoreOil(plan: MapPlan, depths: Uint16Array, fields: readonly HomeFields[] | null): Set<number> {
  const { sites, openTiles } = findSites(plan, depths);
  const twins = findTwins(plan);
  const deposits = plan.homes.map((): number[] => []);
  const taken: number[] = [];
  const rounds = countRounds(plan, openTiles);
  for (let round = 0; round < rounds; round++) {
    const before = deposits.map((own) => own.length);
    for (let home = 0; home < plan.homes.length; home++) {
      const twin = twins[home];
      let tile = -1;
      if (twin < 0) tile = findSite(plan, sites[home], round, taken, twins.includes(home));
      else if (deposits[twin].length > before[twin]) tile = imageTile(plan, deposits[twin][before[twin]]);
      if (tile < 0) continue;
      deposits[home].push(tile);
      taken.push(tile);
    }
    if (!fields || deposits.every((own, home) => round + 1 - own.length <= spareWells(plan, fields[home]))) continue;
    deposits.forEach((own, home) => {
      own.length = before[home];
    });
    break;
  }
  if (fields && !plan.islands) evenOut(plan, fields, deposits);
  return new Set(deposits.flat().sort((a, b) => a - b));
}

/** How many missing deposits a home can get as wells on land; on islands none. */
function spareWells(plan: MapPlan, fields: HomeFields): number {
  return plan.islands ? 0 : (FIELD_WELLS - wellsPerField(plan)) * fields.middles.length;
}

function countRounds(plan: MapPlan, openTiles: number): number {
  const homes = plan.homes.length;
  let rounds = Math.floor(openTiles / (60 * homes));
  if (plan.islands) rounds = Math.max(12, Math.min(24, rounds));
  else if (plan.ocean) rounds = Math.min(8, rounds);
  else rounds = Math.min(rounds, Math.max(2, Math.min(8, Math.floor(24 / homes))));
  return plan.oilRich ? 2 * rounds : rounds;
}

function findSites(plan: MapPlan, depths: Uint16Array): { sites: number[][]; openTiles: number } {
  const { size, last, own, seed } = plan;
  const seas = findBodies(plan.tiles, size, SEA);
  const sites = plan.homes.map((): number[] => []);
  let openTiles = 0;
  for (let y = OPEN_RIM; y <= last - OPEN_RIM; y++) {
    for (let x = OPEN_RIM; x <= last - OPEN_RIM; x++) {
      const tile = y * size + x;
      if (depths[tile] < OPEN_DEPTH || seas.sizes[seas.labels[tile]] < SMALLEST_SEA) continue;
      openTiles++;
      if ((genHash(tile, 3, seed) & 3) === 0) sites[own[tile]].push(tile);
    }
  }
  return { sites, openTiles };
}

function findSite(
  plan: MapPlan,
  sites: readonly number[],
  round: number,
  taken: readonly number[],
  hasTwin: boolean,
): number {
  const { size, near, seed, large } = plan;
  const want = large ? 24 + 5 * (round % 12) : 14 + 3 * (round % 12);
  let best = -1;
  let bestScore = Infinity;
  for (const tile of sites) {
    let score = 8 * Math.abs(isqrt(near[tile]) - want);
    if (score >= bestScore) continue;
    score += genHash(tile, round, seed ^ 17) & 31;
    if (score >= bestScore || !keepsGap(size, tile, taken, DEPOSIT_GAP)) continue;
    if (hasTwin && !keepsGap(size, tile, [imageTile(plan, tile)], DEPOSIT_GAP)) continue;
    best = tile;
    bestScore = score;
  }
  return best;
}

/** Homes with fewer deposits at sea than others get the missing ones on land, in their outermost fields first. */
function evenOut(plan: MapPlan, fields: readonly HomeFields[], deposits: readonly number[][]): void {
  const most = Math.max(...deposits.map((own) => own.length));
  fields.forEach((home, number) => {
    let missing = most - deposits[number].length;
    for (let well = wellsPerField(plan); well < FIELD_WELLS; well++) {
      for (let field = home.middles.length - 1; field >= 0 && missing > 0; field--, missing--) {
        plan.tiles[wellTile(plan, home, home.middles[field], well)] = T_OIL;
      }
    }
  });
}

/**
 * For each water tile, the number of steps to the nearest tile that isn't water, diagonal steps included; 0 for all
 * other tiles.
 */
export function measureDepths(tiles: Uint8Array, size: number): Uint16Array {
  const depths = new Uint16Array(tiles.length);
  const last = size - 1;
  for (let y = 0, i = 0; y < size; y++) {
    for (let x = 0; x < size; x++, i++) {
      if (tiles[i] !== T_WATER) continue;
      let nearest = 0xfffe;
      if (x > 0) nearest = Math.min(nearest, depths[i - 1]);
      if (y > 0) {
        nearest = Math.min(nearest, depths[i - size]);
        if (x > 0) nearest = Math.min(nearest, depths[i - size - 1]);
        if (x < last) nearest = Math.min(nearest, depths[i - size + 1]);
      }
      depths[i] = nearest + 1;
    }
  }
  for (let y = last, i = tiles.length - 1; y >= 0; y--) {
    for (let x = last; x >= 0; x--, i--) {
      let nearest = depths[i] - 1;
      if (nearest <= 0) continue;
      if (x < last) nearest = Math.min(nearest, depths[i + 1]);
      if (y < last) {
        nearest = Math.min(nearest, depths[i + size]);
        if (x > 0) nearest = Math.min(nearest, depths[i + size - 1]);
        if (x < last) nearest = Math.min(nearest, depths[i + size + 1]);
      }
      depths[i] = nearest + 1;
    }
  }
  return depths;
}
