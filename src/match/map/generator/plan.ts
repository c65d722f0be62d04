import type { MapModeKey } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import type { Symmetry } from '../../world/symmetry';

/** How the ground of a map mode is made. */
interface LandShape {
  /** How much of the ground outside homes and seas the noise turns into water, in thousandths. */
  share: number;
  /** Size in tiles of the largest bumps of the noise on a 160-tile map. */
  cell: number;
  /** Number of rivers on a 160-tile map. */
  rivers: number;
  /** Mean width in tiles of the ocean round a 160-tile map; 0 for none. */
  coast: number;
  /** Radius in tiles of a sea in the middle of a 160-tile map; 0 for none. */
  sea: number;
  /**
   * A wide strait from edge to edge. `width` and `largeWidth` are half its width in tiles; with `neck`, land crosses
   * it.
   */
  strait?: { width: number; largeWidth: number; neck: boolean; longestBridge: number; longestLargeBridge: number };
  /** Eight inlets separate the starts. */
  inlets?: boolean;
  /** Each home has two oil fields nearby; all others lie round the middle of the map. */
  centralOil?: boolean;
}

/** Island modes don't use these values: `layIslands` makes their land. */
const ALL_SEA: LandShape = { share: 0, cell: 0, rivers: 0, coast: 0, sea: 0 };

export const GEN_MODES: Readonly<Record<MapModeKey, LandShape>> = {
  classic: { share: 90, cell: 32, rivers: 2, coast: 0, sea: 0 },
  continental: { share: 40, cell: 30, rivers: 2, coast: 15, sea: 0 },
  islands: ALL_SEA,
  'team-island': ALL_SEA,
  mirror: { share: 110, cell: 30, rivers: 1, coast: 0, sea: 0 },
  plains: { share: 45, cell: 20, rivers: 0, coast: 0, sea: 0 },
  'river-delta': { share: 30, cell: 24, rivers: 5, coast: 0, sea: 0 },
  lakelands: { share: 230, cell: 26, rivers: 0, coast: 0, sea: 0 },
  'inland-sea': { share: 30, cell: 24, rivers: 0, coast: 0, sea: 42 },
  'great-river': {
    share: 35,
    cell: 26,
    rivers: 0,
    coast: 0,
    sea: 0,
    strait: { width: 6, largeWidth: 8, neck: false, longestBridge: 20, longestLargeBridge: 26 },
  },
  'land-bridge': {
    share: 15,
    cell: 28,
    rivers: 0,
    coast: 12,
    sea: 0,
    strait: { width: 7, largeWidth: 12, neck: true, longestBridge: 14, longestLargeBridge: 14 },
  },
  peninsulas: { share: 15, cell: 28, rivers: 0, coast: 12, sea: 0, inlets: true },
  archipelago: ALL_SEA,
  'oil-basin': { share: 130, cell: 16, rivers: 0, coast: 0, sea: 0, centralOil: true },
};

/** The parts of a seat that the map depends on. */
export interface PlannedSeat {
  team: number;
  /** Equal for allies. */
  faction: string;
  colorIdx: number;
  /** Index of its start position; on island modes the same as `colorIdx`. */
  position: number;
}

/** Everything the steps of the generator share. Tiles are indexed row by row. */
export interface MapPlan {
  seed: number;
  /** The map's width and height, in tiles. */
  size: number;
  middle: number;
  /** The last row and column. */
  last: number;
  large: boolean;
  ocean: boolean;
  islands: boolean;
  oilRich: boolean;
  shape: LandShape;
  archipelago: boolean;
  teamIslands: boolean;
  symmetry: Symmetry | null;
  seats: PlannedSeat[];
  /** On island modes: which of the eight island places each colour gets. */
  places: number[];
  /** The top-left tile of the Command Center at each of the eight positions. */
  bases: Point[];
  /**
   * The starts that get dry ground and oil; two that are close together count once. A mirrored map adds their mirror
   * images.
   */
  homes: Point[];
  /** Squared distance of each tile to the nearest home's middle, and that home's number. */
  near: Int32Array;
  own: Uint8Array;
  tiles: Uint8Array;
}

/** The mirror image of a tile on a mirrored map. */
export function imageTile(plan: MapPlan, tile: number): number {
  const { size, last, symmetry } = plan;
  const x = tile % size;
  const y = (tile - x) / size;
  const column = symmetry === 'topbottom' ? x : last - x;
  const row = symmetry === 'leftright' ? y : last - y;
  return row * size + column;
}

/** Squared distance between two tiles given by their index. */
export function squaredDistance(size: number, a: number, b: number): number {
  const ax = a % size;
  const bx = b % size;
  const dy = (a - ax - (b - bx)) / size;
  return (ax - bx) * (ax - bx) + dy * dy;
}

/** The tile in the middle of a home's Command Center. */
export function homeTile(plan: MapPlan, home: Point): number {
  return (home.y + 1) * plan.size + home.x + 1;
}
