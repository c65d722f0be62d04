import {
  MAP_MODES,
  MAP_TILES,
  type MapModeKey,
  type MapSize,
  SLOT_BASES,
  T_WATER,
  TERRAIN_PALETTES,
  type TerrainPalette,
  TILE,
} from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import type { LoadedMap } from '../world/records/ground';
import { inlandBase, scaleSlotBases } from '../world/start-positions';
import { ground, match } from '../world/state';
import { findBodies, LAND } from './bodies';
import { islandStart } from './generator/starts';

/** An ocean covers at least this share of the map's edge; rivers and lakes cover less than half as much. */
const OCEAN_RIM = 0.7;

/** Chooses the kind of map. An unknown key changes nothing. */
export function setMapMode(key: string): void {
  if (!Object.hasOwn(MAP_MODES, key)) return;
  const mode = MAP_MODES[key as MapModeKey];
  match.mapMode = key as MapModeKey;
  match.moreOcean = mode.ocean;
  match.islandMaps = mode.islands;
}

/**
 * Sets the map mode and the seed from a loaded map's recipe. Without a recipe, the tiles decide: the map has an ocean
 * if most of its edge and at least one usual start are under water. It has islands if, in addition, the places of the
 * home islands aren't all connected by land.
 */
export function recogniseMapMode(map: LoadedMap): void {
  if (map.recipe) {
    setMapMode(map.recipe.mapMode);
    match.currentMapSeed = map.recipe.seed;
    return;
  }
  const isInOcean = liesInOcean(map);
  match.islandMaps = isInOcean && hasHomeIslands(map);
  match.moreOcean = isInOcean && !match.islandMaps;
}

function liesInOcean({ tileData, width }: LoadedMap): boolean {
  const last = width - 1;
  let wet = 0;
  for (let i = 0; i < last; i++) {
    for (const tile of [i, i * width + last, last * width + i + 1, (i + 1) * width]) {
      if (tileData[tile] === T_WATER) wet++;
    }
  }
  return wet > OCEAN_RIM * 4 * last && SLOT_BASES.some((start) => tileData[middleTile(start, width)] === T_WATER);
}

function hasHomeIslands({ tileData, width }: LoadedMap): boolean {
  const { labels } = findBodies(tileData, width, LAND);
  const homes = SLOT_BASES.map((_, place) => labels[middleTile(islandStart(place, width), width)]);
  // Places under water don't count, as land will be made there. If all are under water, each becomes an island.
  return new Set(homes.filter((label) => label !== 0)).size !== 1;
}

/** The middle tile of a Command Center at this start. */
function middleTile({ x, y }: Point, width: number): number {
  return (y + 1) * width + x + 1;
}

/** The top-left tile of the Command Center at each of the eight start positions. */
export function startPlaces(): Point[] {
  return SLOT_BASES.map((base, position) =>
    match.islandMaps ? islandStart(position, ground.MAP_W) : inlandBase(base, match.moreOcean),
  );
}

/** Sets the map's size, and with it the size of the world and the start positions. */
export function setMapSize(size: MapSize): void {
  const tiles = MAP_TILES[size];
  match.mapSize = size;
  Object.assign(ground, { MAP_W: tiles, MAP_H: tiles, WORLD_W: tiles * TILE, WORLD_H: tiles * TILE });
  scaleSlotBases();
}

/** The ground colours of the current map. */
export function getTerrainPalette(): Readonly<TerrainPalette> {
  return TERRAIN_PALETTES[MAP_MODES[match.mapMode]?.terrain] ?? TERRAIN_PALETTES.classic;
}
