/*
 * Scatters land animals, fish schools and kelp by drawing random tiles and dropping those that
 * don't fit. The functions only read the plan and the depths, and return new lists. Each opens its
 * own random stream from the seed, so extra draws in one don't shift the results of the others.
 */
import { T_GRASS, TILE } from '../../world/match-setup';
import type { CritterSpawn, CritterType, FishSchool, KelpPatch } from '../../world/records/ground';
import { genStream } from './chance';
import type { MapPlan } from './plan';

/** Herds keep this distance from homes, in squared tiles. */
const HERD_GAP = 16 * 16;

const MOST_SCHOOLS = 20;
const MOST_KELP = 40;
/**
 * Bounds the attempts for fish and for kelp: a map with little fitting water gets fewer instead of
 * looping on.
 */
const TRIES = 400;

/** A herd has `fewest` animals, plus a random number below `more`. */
const HERDS: readonly { type: CritterType; fewest: number; more: number }[] = [
  { type: 'RABBIT', fewest: 1, more: 2 },
  { type: 'SHEEP', fewest: 3, more: 3 },
  { type: 'DEER', fewest: 2, more: 2 },
];

export function placeCritters(plan: MapPlan): CritterSpawn[] {
  const { size, tiles, near } = plan;
  const draw = genStream(plan.seed, 61);
  const critters: CritterSpawn[] = [];
  for (let herds = plan.large ? 14 : 7; herds > 0; herds--) {
    for (let attempt = 0; attempt < 40; attempt++) {
      // The margin of 4 keeps animals, up to 2 tiles away, inside the map, so their tiles need no
      // bounds check.
      const row = 4 + draw(size - 8);
      const column = 4 + draw(size - 8);
      if (tiles[row * size + column] !== T_GRASS || near[row * size + column] < HERD_GAP) continue;
      const herd = HERDS[draw(HERDS.length)];
      for (let animals = herd.fewest + draw(herd.more); animals > 0; animals--) {
        const tx = column + draw(5) - 2;
        const ty = row + draw(5) - 2;
        // An animal that misses the grass is dropped, not redrawn, so a herd can end up smaller
        // than `fewest`.
        if (tiles[ty * size + tx] === T_GRASS) critters.push({ type: herd.type, tx, ty });
      }
      break;
    }
  }
  return critters;
}

export function placeFish(plan: MapPlan, depths: Uint16Array): FishSchool[] {
  const { size } = plan;
  const draw = genStream(plan.seed, 62);
  const schools: FishSchool[] = [];
  for (let attempt = 0; attempt < TRIES && schools.length < MOST_SCHOOLS; attempt++) {
    const tx = draw(size);
    const ty = draw(size);
    // Drawn before the tests, so that each attempt uses five draws whether or not it succeeds.
    const count = 5 + draw(7);
    // One of 64 directions in radians; a draw of 16 gives a quarter turn.
    const dir = (draw(64) * Math.PI) / 32;
    const speed = 6 + draw(9);
    if (depths[ty * size + tx] < 3) continue;
    // Schools lie at least 10 tiles apart; exactly 10 is allowed.
    if (schools.some((other) => (other.tx - tx) ** 2 + (other.ty - ty) ** 2 < 100)) continue;
    schools.push({ tx, ty, x: (tx + 0.5) * TILE, y: (ty + 0.5) * TILE, count, dir, speed });
  }
  return schools;
}

export function placeKelp(plan: MapPlan, depths: Uint16Array): KelpPatch[] {
  const { size } = plan;
  const draw = genStream(plan.seed, 63);
  const patches: KelpPatch[] = [];
  for (let attempt = 0; attempt < TRIES && patches.length < MOST_KELP; attempt++) {
    const tx = draw(size);
    const ty = draw(size);
    const patch = { tx, ty, size: 2 + draw(4) };
    const depth = depths[ty * size + tx];
    // Fish need a depth of 3 or more, so with the same depths the two never share a tile. Patches
    // may overlap each other.
    if (depth === 1 || depth === 2) patches.push(patch);
  }
  return patches;
}
