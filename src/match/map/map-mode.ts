import {
  MAP_MODES,
  MAP_TILES,
  type MapModeKey,
  type MapSize,
  TERRAIN_PALETTES,
  type TerrainPalette,
  TILE,
} from '../world/match-setup';
import { scaleSlotBases } from '../world/start-positions';
import { ground, match } from '../world/state';

/** Chooses the kind of map. A key that is none changes nothing. */
export function setMapMode(key: string): void {
  if (!Object.hasOwn(MAP_MODES, key)) return;
  const mode = MAP_MODES[key as MapModeKey];
  match.mapMode = key as MapModeKey;
  match.moreOcean = mode.ocean;
  match.islandMaps = mode.islands;
  match.noRivers = mode.noRivers;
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
