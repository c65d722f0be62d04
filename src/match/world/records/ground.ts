import type { MapModeKey } from '../match-setup';
import type { Point, Tile } from './geometry';

export { T_BRIDGE, T_GRASS, T_OIL, T_WATER, type TileKind } from '../match-setup';

export type CritterType = 'RABBIT' | 'SHEEP' | 'DEER';

/** Where a neutral animal stands at the start of a match. */
export interface CritterSpawn extends Tile {
  type: CritterType;
}

/** Fish that swim around together under the surface; only decoration. */
export interface FishSchool extends Tile {
  /** The middle of its home tile, in world pixels. */
  x: number;
  y: number;
  count: number;
  /** Heading in radians. */
  dir: number;
  /** World pixels per second. */
  speed: number;
}

export interface KelpPatch extends Tile {
  size: number;
}

/** What a map was generated from. */
export interface MapRecipe {
  seed: number;
  mapMode: MapModeKey;
  oilRich: boolean;
  /** The start positions for which it was generated, in the order of the players' seats. */
  starts: MapStart[];
}

/** The top-left tile of a player's first Command Center. */
export interface MapStart extends Point {
  /** The number of the start position; on island maps, the number of the player's colour. */
  position: number;
  team: number;
}

/** A map that came from a file, a scene or a host, checked and ready to be installed. */
export interface LoadedMap {
  name: string;
  width: number;
  height: number;
  /** Tile kinds row by row, `width` × `height` of them. */
  tileData: Uint8Array;
  /** Ascending tile indices of the offshore deposits; absent when the source doesn't tell them. */
  seaOil?: number[];
  /** Absent when the map was drawn by hand, or saved before files had a recipe. */
  recipe?: MapRecipe;
  /** The host has sent this map for one match only. After the match, it is dropped. */
  fromHost?: boolean;
  /** Set for the map of a scene: water at its start positions isn't turned into land. */
  exact?: boolean;
}

/** The members of a `.drovanemap` text, in the order in which they are written. */
export interface MapFile {
  format: 'drovanemap';
  version: number;
  name: string;
  created: string;
  width: number;
  height: number;
  /** Base64 of the tile bytes. */
  tileData: string;
  seaOil: number[];
  recipe?: MapRecipe;
}
