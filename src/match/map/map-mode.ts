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

/** An ocean round the map covers at least this share of its rim; rivers and lakes never reach half of that. */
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
 * Chooses the kind of a loaded map, and the seed that decides where its islands lie. A drawn map tells neither: it has
 * an ocean if its rim and a usual start are under water, and islands if the home islands' places aren't connected.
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
  // Places under water don't count, as land will be made there. If all are under water, the map has islands, too.
  return new Set(homes.filter((label) => label !== 0)).size !== 1;
}

/** The tile in the middle of the Command Center that would stand at a start. */
function middleTile({ x, y }: Point, width: number): number {
  return (y + 1) * width + x + 1;
}

/** The top-left tile of the Command Center at each of the eight start positions. */
export function startPlaces(): Point[] {
  return SLOT_BASES.map((base, position) =>
    match.islandMaps ? islandStart(position, ground.MAP_W) : inlandBase(base, match.moreOcean),
  );
}

/** Chooses the map's size: the world and its start positions follow. */
export function setMapSize(size: MapSize): void {
  const tiles = MAP_TILES[size];
  match.mapSize = size;
  Object.assign(ground, { MAP_W: tiles, MAP_H: tiles, WORLD_W: tiles * TILE, WORLD_H: tiles * TILE });
  scaleSlotBases();
}

/** The colours of the present map's ground; the same record each time. */
export function getTerrainPalette(): Readonly<TerrainPalette> {
  return TERRAIN_PALETTES[MAP_MODES[match.mapMode]?.terrain] ?? TERRAIN_PALETTES.classic;
}
